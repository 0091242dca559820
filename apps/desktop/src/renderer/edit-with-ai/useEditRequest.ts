import { reasonOf } from '@zentrove/core/text/reason-of';
import { useEffect, useRef, useState } from 'react';
import type { CreateSessionOptions, Session } from '#contract';
import type { ChatDisplayProps } from '../chat/ChatDisplay.tsx';
import type { FilesToSend } from '../sessions/attached-files.ts';
import { useAppShellContext } from '../shell-context/AppShellContext.tsx';
import { buildEditChatLink } from './edit-chat-link.ts';
import { buildEditPrompt } from './edit-prompt.ts';
import type { EditPopoverProps } from './EditPopover.tsx';

/** What the user has asked for, when it has not reached the agent. */
interface UnsentRequest {
  text: string;
  files: Awaited<FilesToSend>;
  reason: string;
}

type Request = Pick<
  EditPopoverProps,
  'context' | 'model' | 'systemPromptPreset' | 'permissionMode' | 'workingDirectory' | 'inlineExecution'
>;

/**
 * Sends what the user writes in one opening of the popover: to a session of its own, which no list shows, or to a new chat.
 * @param onUnsent gets back a request that nobody has heard
 * @param onHandedOver hears that a chat goes on with the request
 */
export function useEditRequest(
  { context, inlineExecution, ...request }: Request,
  onUnsent: (request: UnsentRequest) => void,
  onHandedOver: () => void,
) {
  const { activeWorkspaceId, onCreateSession, onSendMessage } = useAppShellContext();
  const [sessionId, setSessionId] = useState<string>();
  /** However fast the user writes, there is one. */
  const creation = useRef<Promise<Session>>(undefined);
  const isThere = useRef(false);
  useEffect(() => {
    isThere.current = true;
    return () => void (isThere.current = false);
  }, []);

  function openSession(): Promise<Session> {
    creation.current ??= onCreateSession(activeWorkspaceId, toSessionOptions(context.filePath, request));
    return creation.current;
  }

  async function sendHere(text: string, files: FilesToSend | undefined): Promise<void> {
    const { prompt, badges } = buildEditPrompt(context, text);
    let session: Session;
    try {
      session = await openSession();
    } catch (error) {
      creation.current = undefined;
      throw error;
    }
    // Nobody would see what the agent does there, nor answer it.
    if (!isThere.current) throw new Error('The popover was opened anew or is gone.');
    setSessionId(session.id);
    const hasArrived = await onSendMessage(session.id, prompt, files, undefined, badges);
    if (!hasArrived) throw new Error('The conversation says why.');
  }

  async function sendToNewChat(text: string, files: FilesToSend | undefined): Promise<void> {
    if (files) throw new Error('Files can be added in the chat that opens. Leave them out here.');
    await window.windowBridge.openUrl(buildEditChatLink(context, text, request));
    onHandedOver();
  }

  const send: ChatDisplayProps['onSendMessage'] = (text, files) => {
    const sending = inlineExecution ? sendHere(text, files) : sendToNewChat(text, files);
    sending.catch(async (error: unknown) => {
      console.error('Failed to send an edit request:', error);
      onUnsent({ text, files: (await files) ?? [], reason: reasonOf(error) });
    });
  };

  return { sessionId, send };
}

function toSessionOptions(
  filePath: string,
  {
    model = 'haiku',
    systemPromptPreset = 'mini',
    permissionMode = 'ask',
    workingDirectory = 'none',
  }: Omit<Request, 'context'>,
): CreateSessionOptions {
  return {
    model,
    systemPromptPreset,
    permissionMode,
    workingDirectory,
    // In a folder the agent makes something new, and asks.
    ...(!filePath.endsWith('/') && { fileToChange: filePath }),
    hidden: true,
  };
}
