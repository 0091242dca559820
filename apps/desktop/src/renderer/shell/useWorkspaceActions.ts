import { useEffect, useEffectEvent } from 'react';
import { useActionRegistry } from '../actions/index.ts';
import { useAppShellContext } from '../shell-context/AppShellContext.tsx';

const PLACES = [1, 2, 3, 4, 5, 6, 7, 8, 9] as const;

/** Each of the first nine workspaces has a hotkey that shows it in this window. */
export function useWorkspaceActions(): void {
  const { register } = useActionRegistry();
  const { workspaces, onSelectWorkspace } = useAppShellContext();
  const find = useEffectEvent((place: number) => workspaces[place - 1]);
  const select = useEffectEvent((place: number) => {
    const workspace = workspaces[place - 1];
    if (workspace) onSelectWorkspace(workspace.id);
  });
  useEffect(() => {
    const endings = PLACES.map((place) =>
      register({
        actionId: `nav.switchWorkspace${place}`,
        handler: () => select(place),
        enabled: () => find(place) !== undefined,
      }),
    );
    return () => endings.forEach((end) => end());
  }, [register]);
}
