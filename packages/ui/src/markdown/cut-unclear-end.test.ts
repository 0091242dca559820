import { expect, test } from 'vitest';
import { cutUnclearEnd } from './cut-unclear-end.ts';

test.each([
  ['Here are the steps:\n-', 'Here are the steps:\n'],
  ['- One\n- [ ', '- One\n'],
  ['- One\n- [ ] Tw', '- One\n- [ ] Tw'],
  ['- [ ]', ''],
  ['In\n12', 'In\n'],
  ['In\n12 days', 'In\n12 days'],
  ['12', '12'],
  ['So:\n\n| a | b', 'So:\n\n'],
  ['So:\n\n| a | b |\n', 'So:\n\n'],
  ['So:\n\n| a | b |\n| -', 'So:\n\n'],
  ['So:\n\n| a | b |\n| - | -', 'So:\n\n| a | b |\n| - | -'],
  ['So:\n\n| a | b |\n| c\n', 'So:\n\n| a | b |\n| c\n'],
  ['| a | b |\n| - | - |\n| c', '| a | b |\n| - | - |\n| c'],
  ['One\n\nTwo', 'One\n\nTwo'],
])('%j is read as %j', (text, clear) => {
  expect(cutUnclearEnd(text)).toBe(clear);
});
