import { expect, test } from 'vitest';
import { getFileTypeLabel } from './file-type-label.ts';

test.each([
  ['text', 'text/x-c++', 'a.txt', 'C++'],
  ['unknown', 'application/octet-stream', 'notes.TXT', 'Text'],
  ['unknown', '', 'yaml', 'YAML'],
  ['office', 'application/x-iwork', 'deck.key', 'Document'],
  ['image', 'image/avif', undefined, 'Image'],
  ['unknown', 'constructor', 'constructor', 'File'],
] as const)('a file of kind %s, type "%s" and name %s is called %s', (type, mimeType, name, label) => {
  expect(getFileTypeLabel(type, mimeType, name)).toBe(label);
});
