import { expect, test } from 'vitest';
import { closeMarks } from './close-marks.ts';

test.each([
  ['A **bold wo', 'A **bold wo**'],
  ['A **bold *and mo', 'A **bold *and mo***'],
  ['A **bold** word', 'A **bold** word'],
  ['A **bold** word and **', 'A **bold** word and'],
  ['Some `code * and', 'Some `code * and`'],
  ['Some `code` and ~~mo', 'Some `code` and ~~mo~~'],
  ['Some ~~words~', 'Some ~~words~~'],
  ['Some ``a ` b`', 'Some ``a ` b``'],
  ['Call **`', 'Call'],
  ['One<br', 'One'],
  ['Some `List<Str', 'Some `List<Str`'],
  ['1 < 2', '1 < 2'],
  ['See [', 'See'],
  ['See [the **no', 'See the **no**'],
  ['See **[the notes]', 'See **the notes**'],
  ['See [1] and [2', 'See [1] and 2'],
  ['Call `a[0', 'Call `a[0`'],
  ['See [the notes](https://exam', 'See the notes'],
  ['See ![a picture](https://exam', 'See a picture'],
  ['See **[the notes](https://exam', 'See **the notes**'],
  ['See [the notes](https://example.com) and', 'See [the notes](https://example.com) and'],
  ['* one\n* **two', '* one\n* **two**'],
  ['2 * 3 and a_b_c and \\*d', '2 * 3 and a_b_c and \\*d'],
  ['- **One\n\n  other', '- **One\n\n  other'],
  ['| a | **b', '| a | **b**'],
])('%s', (text, closed) => {
  expect(closeMarks(text)).toBe(closed);
});
