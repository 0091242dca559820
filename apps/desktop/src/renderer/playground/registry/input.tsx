import type { ReactNode } from 'react';
import type { PermissionRequest as PermissionRequestRecord } from '#contract';
import { FreeFormInput } from '../../components/app-shell/input/FreeFormInput.tsx';
import { PermissionRequest } from '../../components/app-shell/input/structured/PermissionRequest.tsx';
import { permissionRequest } from '../samples.ts';
import type { ComponentEntry } from './types.ts';

export const inputComponents: ComponentEntry[] = [
  {
    name: 'FreeFormInput',
    variants: [
      { name: 'Idle', preview: () => composer() },
      { name: 'With text', preview: () => composer({ inputValue: 'One line\nand another one' }) },
      { name: 'Agent works', preview: () => composer({ isProcessing: true }) },
    ],
  },
  {
    name: 'PermissionRequest',
    variants: [
      { name: 'Command', preview: () => permission() },
      { name: 'Long command', preview: () => permission({ command: 'sleep 1\n'.repeat(40) }) },
      {
        name: 'File',
        preview: () =>
          permission({ toolName: 'Write', command: undefined, description: 'Write: notes/today.md' }),
      },
    ],
  },
];

function composer(props: { inputValue?: string; isProcessing?: boolean } = {}) {
  return frame(
    <FreeFormInput
      isProcessing={false}
      onSubmit={(text) => console.info('[Playground] Message submitted:', text)}
      onStop={() => console.info('[Playground] Stop requested')}
      {...props}
    />,
  );
}

function permission(fields: Partial<PermissionRequestRecord> = {}) {
  return frame(
    <PermissionRequest
      request={permissionRequest(fields)}
      onResponse={(allowed) => console.info('[Playground] Permission answered:', allowed)}
    />,
  );
}

function frame(children: ReactNode) {
  return <div className="m-auto w-full max-w-chat p-6">{children}</div>;
}
