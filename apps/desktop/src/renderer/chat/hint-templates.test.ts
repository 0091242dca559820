import { expect, test } from 'vitest';
import { HINT_TEMPLATES, parseHintTemplate } from './hint-templates.ts';

/** Writes badges in brackets. */
const show = (template: string) =>
  parseHintTemplate(template).map((part) => (part.type === 'text' ? part.content : `[${part.label}]`));

test.each([
  [HINT_TEMPLATES[3]!, ['Transcribe a ', '[voice memo]', ' and turn it into ', '[Notion]', ' tasks']],
  ['{skill} in {folder}', ['[skill]', ' in ', '[folder]']],
  ['Ask {user} or {file:}', ['Ask {user} or {file:}']],
])('the badges of "%s" stand in its text', (template, parts) => {
  expect(show(template)).toEqual(parts);
});
