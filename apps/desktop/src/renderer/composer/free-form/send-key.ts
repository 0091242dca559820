import type { KeyboardEvent } from 'react';
import type { SendMessageKey } from '#contract';

/** What Enter means: "now" goes ahead of the turn that is running. Undefined for a new line, and for any other key. */
export function readSendKey(
  { key, shiftKey, ctrlKey, metaKey }: Pick<KeyboardEvent, 'key' | 'shiftKey' | 'ctrlKey' | 'metaKey'>,
  sendKey: SendMessageKey,
): 'send' | 'now' | undefined {
  if (key !== 'Enter') return undefined;
  const isCommand = ctrlKey || metaKey;
  if (sendKey === 'cmd-enter') return isCommand ? 'send' : undefined;
  if (isCommand) return 'now';
  return shiftKey ? undefined : 'send';
}
