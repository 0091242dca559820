import { PAGES } from './testing/halls.ts';
import { testEntries } from './testing/test-entries.tsx';

testEntries((category) => PAGES.includes(category));
