import { cutText } from '@zentrove/core/text/cut-text';
import { getNotificationsEnabled } from '@zentrove/shared/settings/app-settings';
import type { Message, Workspace } from '#contract';
import { mainLog } from '../logger.ts';
import { canNotify, showNotification } from './notifications.ts';

/** What a notification needs of a session. */
interface ToldSession {
  id: string;
  workspace: Workspace;
  name?: string;
  hidden?: boolean;
}

const SHORTENED_FROM = 200;
const LONGEST_TEXT = 100;

/** Tells the user that a session has come to rest. */
export function tellOfTurn(session: ToldSession & { messages: Readonly<Message>[] }): void {
  tell(session, () => describeTurn(session.messages));
}

/** Tells the user that a session goes on when he has answered. Gives whether he had to be told. */
export function tellOfQuestion(session: ToldSession): boolean {
  return tell(session, async () => 'Waits for your answer');
}

/** Not while the user looks at the workspace. The host does it, since each of several windows would tell it again. */
function tell({ id, workspace, name, hidden }: ToldSession, describe: () => Promise<string>): boolean {
  if (hidden || !canNotify(workspace.id) || !getNotificationsEnabled()) return false;
  describe()
    .then((text) => showNotification(name || 'New message', shorten(text), workspace.id, id))
    .catch((error: unknown) => mainLog.warn('Cannot tell the user of session', id, error));
  return true;
}

async function describeTurn(messages: Readonly<Message>[]): Promise<string> {
  // An answer to an earlier question has been told already.
  const news = messages.slice(messages.findLastIndex(({ role }) => role === 'user') + 1);
  const outcome = news.findLast(
    ({ role, isIntermediate }) =>
      role === 'error' || role === 'plan' || (role === 'assistant' && !isIntermediate),
  );
  // The reader of Markdown is large, and no window waits for it.
  const { stripMarkdown } = await import('./strip-markdown.ts');
  const text = stripMarkdown(cutText(outcome?.content ?? '', SHORTENED_FROM));
  if (outcome?.role === 'error') return `This could not be finished. ${text}`;
  return text || 'Zentrove has a new message for you';
}

function shorten(text: string): string {
  return text.length > LONGEST_TEXT ? `${cutText(text, LONGEST_TEXT - 3)}...` : text;
}
