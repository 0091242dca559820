import type { ComponentProps, ReactNode } from 'react';
import { ActionRegistryProvider } from '../../actions/index.ts';
import { FocusProvider } from '../../focus/FocusContext.tsx';
import { NavigationProvider } from '../../navigation/NavigationContext.tsx';
import { useAppShellContext } from '../../shell-context/AppShellContext.tsx';
import { AppShell } from '../../shell/AppShell.tsx';
import { session } from '../samples.ts';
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

const sessions = [session()];

/** The part of the window in which a page stands. */
export function PagePlace({
  children,
  context,
}: Pick<SampleWindowProps, 'context'> & { children: ReactNode }) {
  return (
    <WindowOfChats sessions={sessions} context={context}>
      <WindowAround>
        <div className="flex h-full w-full bg-background">{children}</div>
      </WindowAround>
    </WindowOfChats>
  );
}

function Shell() {
  return <AppShell contextValue={useAppShellContext()} />;
}
