import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { userEvent } from 'vitest/browser';
import { ModalProvider, useModalRegistry } from './ModalContext.tsx';
import { RenameDialog } from './rename-dialog.tsx';

test('a session is renamed by keyboard, but never to blanks', async () => {
  const onSubmit = vi.fn();
  let closeTopModal = () => false;
  function Session() {
    const [open, setOpen] = useState(true);
    const [name, setName] = useState('');
    ({ closeTopModal } = useModalRegistry());
    return (
      <RenameDialog
        open={open}
        onOpenChange={setOpen}
        title="Rename Session"
        value={name}
        onValueChange={setName}
        onSubmit={() => onSubmit(name)}
      />
    );
  }
  const screen = await render(<Session />, { wrapper: ModalProvider });
  const save = screen.getByRole('button', { name: 'Save' });

  await expect.element(screen.getByPlaceholder('Enter a name...')).toHaveFocus();
  await userEvent.keyboard('  {Enter}');
  await expect.element(save).toBeDisabled();
  expect(onSubmit).not.toHaveBeenCalled();

  await userEvent.keyboard('Notes{Enter}');
  expect(onSubmit.mock.calls).toEqual([['  Notes']]);
  await save.click();
  expect(onSubmit).toHaveBeenCalledTimes(2);

  // The window is asked to close.
  expect(closeTopModal()).toBe(true);
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  expect(closeTopModal()).toBe(false);
});
