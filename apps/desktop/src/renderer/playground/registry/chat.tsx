import type { Session } from '#contract';
import { ChatDisplay } from '../../components/app-shell/ChatDisplay.tsx';
import { Notice } from '../../components/Notice.tsx';
import { message, permissionRequest, session } from '../samples.ts';
import type { ComponentEntry } from './types.ts';

const answer = message('assistant', 'The time zones are read from the profile, so I will ch', {
  isStreaming: true,
});
const request = permissionRequest();

export const chatComponents: ComponentEntry[] = [
  {
    name: 'ChatDisplay',
    variants: [
      { name: 'Conversation', preview: () => chat() },
      { name: 'Empty', preview: () => chat({ messages: [] }) },
      { name: 'Loading', preview: () => chat({ messages: [] }, { messagesLoading: true }) },
      {
        name: 'Working',
        preview: () => chat({ messages: [...session().messages, answer], isProcessing: true }),
      },
      {
        name: 'Asking for permission',
        preview: () =>
          chat(
            { isProcessing: true },
            { pendingStructuredPrompt: { type: 'permission', requestId: request.requestId, request } },
          ),
      },
    ],
  },
  {
    name: 'Notice',
    variants: [
      {
        name: 'Failure',
        preview: () => (
          <Notice
            title="This chat could not be loaded"
            text="Its messages are still on this computer."
            action="Try Again"
            onAction={() => console.info('[Playground] Try Again')}
          />
        ),
      },
    ],
  },
];

function chat(fields: Partial<Session> = {}, props: Partial<Parameters<typeof ChatDisplay>[0]> = {}) {
  return (
    <ChatDisplay
      session={session(fields)}
      workspaceName="Playground"
      onSendMessage={(text) => console.info('[Playground] Message submitted:', text)}
      onRespondToPermission={(...answers) => console.info('[Playground] Permission answered:', ...answers)}
      {...props}
    />
  );
}
