import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { page } from 'vitest/browser';
import type { QueuedMessageItem } from '#contract';
import { QueuedMessagesPanel } from './QueuedMessagesPanel.tsx';

const stored = (name: string) => ({
  ...{ id: name, type: 'text' as const, name, mimeType: 'text/plain', size: 5 },
  storedPath: `/attachments/1234_${name}`,
});
const item: QueuedMessageItem = {
  ...{ id: 'q', content: 'Read these', createdAt: 0 },
  storedAttachments: [stored('Ä b.txt'), stored('gone.txt')],
};
const sessionCommand = vi.fn();
const onKeepFiles = vi.fn();
const takeFiles = vi.fn();

beforeEach(() => {
  vi.resetAllMocks();
  vi.stubGlobal('windowBridge', {
    sessionCommand,
    async readFileAttachment(path: string) {
      if (path.includes('gone')) throw new Error('It is not there any more.');
      // A long text comes cut, and with all of its bytes.
      return { ...stored('1234_Ä b.txt'), path, text: 'cut', base64: btoa('whole') };
    },
  });
  vi.spyOn(console, 'error').mockImplementation(() => {});
});

test.each([
  { name: 'a composer takes the files by their own names', isComposerThere: true },
  { name: 'without a composer, the window keeps them for the next one', isComposerThere: false },
])('$name', async ({ isComposerThere }) => {
  const listen = (event: WindowEventMap['zentrove:paste-files']) => {
    event.preventDefault();
    takeFiles(event.detail);
  };
  if (isComposerThere) window.addEventListener('zentrove:paste-files', listen);
  sessionCommand.mockResolvedValue(true);
  await render(<QueuedMessagesPanel sessionId="s" queuedMessages={[item]} onKeepFiles={onKeepFiles} />);
  await expect.element(page.getByText('2 attachments')).toBeVisible();
  await page.getByRole('button', { name: 'Edit' }).click();
  await expect.poll(() => takeFiles.mock.calls.length + onKeepFiles.mock.calls.length).toBe(1);
  expect(sessionCommand).toHaveBeenCalledExactlyOnceWith('s', { type: 'queueEdit', queueItemId: 'q' });
  if (isComposerThere) {
    const { files, ...rest } = takeFiles.mock.calls[0]![0];
    expect(rest).toEqual({ sessionId: 's', keepNames: true });
    expect([files.length, files[0].name, await files[0].text()]).toEqual([1, 'Ä b.txt', 'whole']);
  } else {
    expect(onKeepFiles).toHaveBeenCalledWith([expect.objectContaining({ name: 'Ä b.txt' })]);
  }
  window.removeEventListener('zentrove:paste-files', listen);
});

test('a message that has gone already brings no files into the composer', async () => {
  sessionCommand.mockResolvedValue(false);
  await render(<QueuedMessagesPanel sessionId="s" queuedMessages={[item]} onKeepFiles={onKeepFiles} />);
  const edit = page.getByRole('button', { name: 'Edit' });
  await edit.click();
  await expect.poll(() => sessionCommand.mock.calls.length).toBe(1);
  await expect.element(edit).toBeEnabled();
  expect(onKeepFiles).not.toHaveBeenCalled();
});
