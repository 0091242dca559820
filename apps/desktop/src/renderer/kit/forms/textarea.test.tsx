import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { userEvent } from 'vitest/browser';
import { Textarea } from './textarea.tsx';

test('a text area grows with its lines and shrinks back to four rem', async () => {
  const screen = await render(<Textarea aria-label="Notes" />);
  const field = screen.getByLabelText('Notes');
  const getHeight = () => field.element().getBoundingClientRect().height;
  expect(getHeight()).toBe(60);
  await field.fill('line\n'.repeat(9));
  expect(getHeight()).toBeGreaterThan(160);
  await userEvent.clear(field);
  expect(getHeight()).toBe(60);
});
