import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { userEvent } from 'vitest/browser';
import { FreeFormInput } from './FreeFormInput.tsx';

test('a draft is carried on at its end, and sent without the blanks around it', async () => {
  const submit = vi.fn();
  const screen = await render(
    <FreeFormInput
      isProcessing={false}
      inputValue="Half a thought"
      autoFocus
      onSubmit={submit}
      onStop={() => {}}
    />,
  );
  const field = screen.getByRole('textbox');
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard(', and more ');
  await expect.element(field).toHaveValue('Half a thought, and more ');
  await userEvent.keyboard('{Enter}');
  expect(submit.mock.calls).toEqual([['Half a thought, and more']]);
  await expect.element(field).toHaveValue('');
});
