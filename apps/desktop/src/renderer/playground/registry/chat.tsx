import { useHydrateAtoms } from 'jotai/utils';
import type { ComponentProps, PropsWithChildren } from 'react';
import { AuthRequestCard } from '../../chat/AuthRequestCard.tsx';
import { ChatDisplay } from '../../chat/ChatDisplay.tsx';
import { SavedPreferences } from '../../chat/SavedPreferences.tsx';
import { Notice } from '../../kit/display/Notice.tsx';
import { ProblemStrip } from '../../problems/ProblemStrip.tsx';
import { windowWorkspaceIdAtom } from '../../workspace/workspace.ts';
import { mockPermissionRequest } from '../adapters/permission-request.ts';
import { conversation, message, problems, session, toolCall } from '../samples.ts';
import { flag, text } from './props.ts';
import type { ComponentEntry } from './types.ts';

const answer = message('assistant', 'The time zones are read from the profile, so I will ch', {
  isStreaming: true,
});
const request = mockPermissionRequest();
const question = [
  message('user', 'What else lies there?'),
  message('assistant', 'I list the folder, since the report may have been moved.', { isIntermediate: true }),
  toolCall(
    'Bash',
    { command: request.command, description: 'List the projects' },
    { toolStatus: 'executing' },
  ),
];
const pendingStructuredPrompt = { type: 'permission', requestId: request.requestId, request };

const access = message('auth-request', '', {
  authRequestId: 'mock-access-1',
  authRequestType: 'credential',
  authSourceSlug: 'linear-api',
  authSourceName: 'Linear',
  authStatus: 'pending',
  authCredentialMode: 'bearer',
  authHint: 'It stands in the settings of your account.',
});

/** The sources of a card are those of the window's workspace. */
function InWorkspace({ children }: PropsWithChildren) {
  useHydrateAtoms([[windowWorkspaceIdAtom, 'playground-workspace']]);
  return children;
}

export const chatComponents: ComponentEntry[] = [
  {
    id: 'chat-display',
    name: 'ChatDisplay',
    category: 'Chat',
    description: 'The transcript of one session, and what the user answers with',
    component: ChatDisplay,
    props: [flag('messagesLoading')],
    variants: [
      { name: 'Empty', props: { session: session({ messages: [] }) } },
      { name: 'Loading', props: { session: session({ messages: [] }), messagesLoading: true } },
      {
        name: 'Working',
        props: { session: session({ messages: [...session().messages, answer], isProcessing: true }) },
      },
      {
        name: 'Asking for permission',
        props: {
          session: session({ messages: [...conversation, ...question], isProcessing: true }),
          pendingStructuredPrompt,
        },
      },
    ],
    mockData: () =>
      ({
        session: session(),
        workspaceName: 'Playground',
        onSendMessage: (text) => console.log('[Playground] Message submitted:', text),
        onRespondToPermission: (...values) => console.log('[Playground] Permission answered:', ...values),
        onRespondToUserInput: (...values) => console.log('[Playground] Questions answered:', ...values),
      }) satisfies ComponentProps<typeof ChatDisplay>,
    wrapper: ({ children }) => <div className="flex h-full flex-col">{children}</div>,
    layout: 'full',
  },
  {
    id: 'saved-preferences',
    name: 'SavedPreferences',
    category: 'Chat',
    description: 'What the agent has saved of the user',
    component: SavedPreferences,
    props: [],
    mockData: () => ({ sessionId: 'mock-session', toolUseId: 'mock-call' }),
  },
  {
    id: 'auth-request-card',
    name: 'AuthRequestCard',
    category: 'Chat',
    description: 'The agent needs access to a service',
    component: AuthRequestCard,
    props: [],
    variants: [
      { name: 'Browser', props: { message: { ...access, authRequestType: 'oauth' } } },
      { name: 'Password', props: { message: { ...access, authCredentialMode: 'basic' } } },
      { name: 'Failed', props: { message: { ...access, authStatus: 'failed', authError: 'No answer' } } },
    ],
    mockData: () => ({ message: access, sessionId: 'mock-session' }),
    wrapper: InWorkspace,
  },
  {
    id: 'problem-strip',
    name: 'ProblemStrip',
    category: 'Chat',
    description: 'Says above everything else what is wrong, for as long as it lasts',
    component: ProblemStrip,
    props: [],
    variants: [
      { name: 'One', props: { problems: problems.slice(1) } },
      {
        name: 'Many',
        props: {
          problems: Array.from({ length: 12 }, (_, index) => ({ ...problems[1], id: String(index) })),
        },
      },
    ],
    mockData: () => ({ problems }),
    wrapper: ({ children }) => <div className="h-full bg-navigator">{children}</div>,
    layout: 'top',
  },
  {
    id: 'notice',
    name: 'Notice',
    category: 'Chat',
    description: 'Stands in place of something that cannot be shown',
    component: Notice,
    props: [
      text('title', 'This chat could not be loaded'),
      text('text', 'Its messages are still on this computer.'),
      text('action', 'Try Again'),
    ],
    mockData: () => ({ onAction: () => console.log('[Playground] Action chosen') }),
  },
];
