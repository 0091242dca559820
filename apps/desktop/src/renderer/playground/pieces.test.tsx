import { CONVERSATION, PAGES, WRITING } from './testing/halls.ts';
import { testEntries } from './testing/test-entries.tsx';

const others = new Set([...CONVERSATION, ...WRITING, ...PAGES]);
testEntries((category) => !others.has(category));
