import type { ComponentProps, ReactNode } from 'react';
import { ActionRegistryProvider } from '../../actions/index.ts';
import { FocusProvider } from '../../focus/FocusContext.tsx';
import { NavigationProvider } from '../../navigation/NavigationContext.tsx';
import { useAppShellContext } from '../../shell-context/AppShellContext.tsx';
import { AppShell } from '../../shell/AppShell.tsx';
import { WindowOfChats } from './WindowOfChats.tsx';

type SampleWindowProps = Omit<ComponentProps<typeof WindowOfChats>, 'children'>;

/** All that the user sees of a workspace, with no host behind it. */
export function SampleWindow(props: SampleWindowProps) {
  return (
    <WindowOfChats {...props}>
      <WindowAround>
        <Shell />
      </WindowAround>
    </WindowOfChats>
  );
}

/** What stands around the shell in every window. */
export function WindowAround({ children }: { children: ReactNode }) {
  const { activeWorkspaceId, onCreateSession, onDeleteSession, onInputChange } = useAppShellContext();
  return (
    <ActionRegistryProvider>
      <FocusProvider>
        <NavigationProvider
          workspaceId={activeWorkspaceId}
          {...{ onCreateSession, onDeleteSession, onInputChange }}
        >
          {children}
        </NavigationProvider>
      </FocusProvider>
    </ActionRegistryProvider>
  );
}

function Shell() {
  return <AppShell contextValue={useAppShellContext()} />;
}
