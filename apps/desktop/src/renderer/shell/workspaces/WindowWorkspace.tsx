import { useAppShellContext } from '../../shell-context/AppShellContext.tsx';
import { WorkspaceSwitcher } from './WorkspaceSwitcher.tsx';

export function WindowWorkspace() {
  const { workspaces, activeWorkspaceId, onSelectWorkspace, onRefreshWorkspaces } = useAppShellContext();
  return (
    <WorkspaceSwitcher
      workspaces={workspaces}
      activeWorkspaceId={activeWorkspaceId}
      onSelect={(workspaceId) => onSelectWorkspace(workspaceId)}
      onWorkspaceCreated={() => void onRefreshWorkspaces()}
    />
  );
}
