import { WRITING } from './testing/halls.ts';
import { testEntries } from './testing/test-entries.tsx';

testEntries((category) => WRITING.includes(category));
