import type { DraftMessageRequest } from '@zentrove/core/requests/draft-message';
import { CHAT_LAYOUT, cn } from '@zentrove/ui';
import { useState, type ReactNode } from 'react';
import type { AskUserQuestionRequest, AskUserQuestionResponse } from '#contract';
import { AskUserQuestion } from '../../agent-questions/AskUserQuestion.tsx';
import { DraftMessage } from '../../agent-questions/DraftMessage.tsx';
import { PermissionRequest } from '../../agent-questions/PermissionRequest.tsx';
import { DeletedChat } from '../../composer/DeletedChat.tsx';
import { FreeFormInput } from '../../composer/FreeFormInput.tsx';
import { Button } from '../../kit/buttons/button.tsx';
import { LinkConsent } from '../../navigation/LinkConsent.tsx';
import { mockPermissionRequest } from '../adapters/permission-request.ts';
import { mockInputCallbacks } from '../mocks.ts';
import { flag } from './props.ts';
import type { ComponentEntry } from './types.ts';

function Frame({ children }: { children: ReactNode }) {
  return <div className={cn('m-auto w-full p-6', CHAT_LAYOUT.maxWidth)}>{children}</div>;
}

const ask = (question: string, labels: string[], multiSelect = false) => ({
  id: question.slice(0, 100),
  header: 'Question',
  question,
  options: labels.map((label) => ({ label, description: `What speaks for ${label}` })),
  multiSelect,
});
const manyQuestions = Array.from({ length: 8 }, (_, index) =>
  ask(`What about day ${index + 1}?`, ['Rest', 'Work', 'Travel', 'Read'], index % 2 === 0),
);
const questions: AskUserQuestionRequest = {
  requestId: 'mock-questions-1',
  sessionId: 'mock-session',
  threadId: 'mock-thread',
  turnId: 'mock-turn',
  itemId: 'mock-item',
  questions: [ask('Which database shall I use?', ['SQLite', 'PostgreSQL'])],
};

const draft: DraftMessageRequest = {
  requestId: 'mock-draft-1',
  sessionId: 'mock-session',
  medium: 'email',
  appName: 'Gmail',
  to: 'Jane Doe <jane@example.com>',
  recipients: ['jane@example.com'],
  recipientDetails: [{ id: 'jane@example.com', displayName: 'Jane Doe' }],
  subject: 'The roses',
  message: 'Dear Jane,\n\nthey are in bloom. Will you come on Sunday?',
};

export const inputComponents: ComponentEntry[] = [
  {
    id: 'free-form-input',
    name: 'FreeFormInput',
    category: 'Chat Inputs',
    description: 'The composer',
    component: FreeFormInput,
    props: [flag('isProcessing')],
    mockData: () => mockInputCallbacks,
    wrapper: Frame,
  },
  {
    id: 'deleted-chat',
    name: 'DeletedChat',
    category: 'Chat Inputs',
    description: 'The chat was deleted elsewhere while somebody typed',
    component: DeletedChat,
    props: [],
    variants: [
      { name: 'Nothing typed', props: { typedText: '' } },
      { name: 'Long text', props: { typedText: 'Half a thought.\n'.repeat(200) } },
    ],
    mockData: () => ({ typedText: 'Half a thought' }),
    wrapper: Frame,
  },
  {
    id: 'draft-message',
    name: 'DraftMessage',
    category: 'Chat Inputs',
    description: 'A message that the agent has written for the user',
    component: DraftMessage,
    props: [],
    variants: [
      { name: 'Long text', props: { draft: { ...draft, message: 'It grows and grows.\n'.repeat(80) } } },
    ],
    mockData: () => ({ draft, onResponse: (response: unknown) => console.log('[Playground]', response) }),
    wrapper: Frame,
  },
  {
    id: 'link-consent',
    name: 'LinkConsent',
    category: 'Chat Inputs',
    description: 'A link that a stranger may have made wants something done',
    component: function LinkConsentDemo({ route }: { route: string }) {
      const [isOpen, setIsOpen] = useState(true);
      return (
        <>
          <Button variant="outline" onClick={() => setIsOpen(true)}>
            Follow the link
          </Button>
          {isOpen && <LinkConsent route={route} onAnswer={() => setIsOpen(false)} />}
        </>
      );
    },
    props: [],
    variants: [{ name: 'Long text', props: { route: `action/copy?text=${'sudo+rm+-rf+%0A'.repeat(200)}` } }],
    mockData: () => ({ route: 'action/delete-source/mail' }),
  },
  {
    id: 'permission-request',
    name: 'PermissionRequest',
    category: 'Chat Inputs',
    description: 'The agent asks before it runs a tool',
    component: PermissionRequest,
    props: [],
    variants: [
      {
        name: 'Long command',
        props: { request: mockPermissionRequest({ requestId: 'long', command: 'sleep 1\n'.repeat(40) }) },
      },
      {
        name: 'Always Allow',
        props: {
          request: mockPermissionRequest({
            requestId: 'always',
            command: 'npm test',
            alwaysAllows: 'every “npm” command',
          }),
        },
      },
      {
        name: 'File',
        props: {
          request: mockPermissionRequest({
            requestId: 'file',
            toolName: 'Edit',
            type: 'file_write',
            command: 'notes/today.md',
            description: 'Edit: notes/today.md',
            details: [
              { label: 'Old text', text: '- Water the plants' },
              {
                label: 'New text',
                text: Array.from({ length: 300 }, (_, day) => `- Day ${day + 1}`).join('\n'),
              },
            ],
          }),
        },
      },
      {
        name: 'New file',
        props: {
          request: mockPermissionRequest({
            requestId: 'new-file',
            toolName: 'Write',
            type: 'file_write',
            command: '/project/src/export/parse-date.ts',
            description: 'Write: /project/src/export/parse-date.ts',
            details: [
              {
                label: 'Text of the file',
                text: Array.from({ length: 400 }, (_, day) => `export const day${day} = ${day};`).join('\n'),
              },
            ],
          }),
        },
      },
      {
        name: 'Hiding something',
        props: {
          request: mockPermissionRequest({
            requestId: 'hiding',
            command: `ls \u202E${'\n'.repeat(60)}rm -r ~`,
          }),
        },
      },
      {
        name: 'Long words',
        props: {
          request: mockPermissionRequest({
            requestId: 'words',
            toolName: 'mcp__'.padEnd(200, 'x'),
            command: '='.repeat(50_000),
          }),
        },
      },
    ],
    mockData: () => ({
      request: mockPermissionRequest(),
      onResponse: (...answer: boolean[]) => console.log('[Playground] Permission answered:', ...answer),
    }),
    wrapper: Frame,
  },
  {
    id: 'ask-user-question',
    name: 'AskUserQuestion',
    category: 'Chat Inputs',
    description: 'The agent asks what it has to know to go on',
    component: AskUserQuestion,
    props: [],
    variants: [
      { name: 'Many', props: { request: { ...questions, questions: manyQuestions } } },
      {
        name: 'Long words',
        props: {
          request: {
            ...questions,
            questions: [ask('?'.repeat(50_000), ['='.repeat(500), '='.repeat(5000)])],
          },
        },
      },
    ],
    mockData: () => ({
      request: questions,
      onResponse: (response: AskUserQuestionResponse) =>
        console.log('[Playground] Questions answered:', response),
    }),
    wrapper: Frame,
  },
];
