import { CHAT_LAYOUT, cn } from '@zentrove/ui';
import type { ReactNode } from 'react';
import { PermissionRequest } from '../../agent-questions/PermissionRequest.tsx';
import { FreeFormInput } from '../../composer/FreeFormInput.tsx';
import { mockPermissionRequest } from '../adapters/permission-request.ts';
import { mockInputCallbacks } from '../mocks.ts';
import { flag } from './props.ts';
import type { ComponentEntry } from './types.ts';

function Frame({ children }: { children: ReactNode }) {
  return <div className={cn('m-auto w-full p-6', CHAT_LAYOUT.maxWidth)}>{children}</div>;
}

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
    id: 'permission-request',
    name: 'PermissionRequest',
    category: 'Chat Inputs',
    description: 'The agent asks before it runs a tool',
    component: PermissionRequest,
    props: [],
    variants: [
      {
        name: 'Long command',
        props: { request: mockPermissionRequest({ command: 'sleep 1\n'.repeat(40) }) },
      },
      {
        name: 'File',
        props: {
          request: mockPermissionRequest({
            toolName: 'Write',
            command: undefined,
            description: 'Write: notes/today.md',
          }),
        },
      },
    ],
    mockData: () => ({
      request: mockPermissionRequest(),
      onResponse: (allowed: boolean) => console.log('[Playground] Permission answered:', allowed),
    }),
    wrapper: Frame,
  },
];
