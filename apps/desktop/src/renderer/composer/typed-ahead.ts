import { flushSync } from 'react-dom';
import type { RichTextInputHandle } from '../shell-context/handles.ts';

interface TypedAhead {
  /** Has the focus until the composer is there. */
  field: HTMLTextAreaElement;
  /** Known as soon as the chat is. */
  sessionId?: string;
}

const waiting = new Set<TypedAhead>();

/**
 * Keeps what is typed while the host makes a chat, for its composer.
 *
 * @param openSessionId whose composer gets it when there is no new chat
 */
export async function typeAhead(
  createChat: () => Promise<string>,
  openSessionId: string | undefined,
): Promise<string> {
  const focused = document.activeElement;
  const own: TypedAhead = { field: addField() };
  waiting.add(own);
  own.field.focus();
  try {
    own.sessionId = await createChat();
    return own.sessionId;
  } catch (error) {
    own.sessionId = openSessionId;
    if (focused instanceof HTMLElement) focused.focus();
    throw error;
  }
}

/** For a composer that has just got the focus. */
export function takeTypedAhead(sessionId: string | undefined, composer: RichTextInputHandle | null): void {
  const own = [...waiting].find((one) => one.sessionId !== undefined && one.sessionId === sessionId);
  if (!own) return;
  waiting.delete(own);
  own.field.remove();
  const [first = '', ...rest] = own.field.value;
  // The composer may still be drawn just now.
  queueMicrotask(() => {
    // It may become a capital, before the next one comes.
    if (first) flushSync(() => composer?.type(first));
    if (rest.length > 0) composer?.type(rest.join(''));
  });
}

function addField(): HTMLTextAreaElement {
  const field = document.createElement('textarea');
  field.ariaLabel = 'New chat';
  // Where the browser need not scroll to show the caret.
  field.className = 'sr-only top-0';
  field.tabIndex = -1;
  document.body.append(field);
  return field;
}
