import { CONVERSATION } from './testing/halls.ts';
import { testEntries } from './testing/test-entries.tsx';

testEntries((category) => CONVERSATION.includes(category));
