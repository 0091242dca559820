import type { WorkspaceSettingChange, WorkspaceSettings } from '#contract/channels/workspace-content';
import { createHostValue } from '../environment/host-value.ts';

/** What the user has set for a workspace. Undefined until the host has answered, null when it cannot be read. */
export const useWorkspaceSettings = createHostValue<WorkspaceSettings | null | undefined>({
  initial: undefined,
  ask: (workspaceId) => window.windowBridge.getWorkspaceSettings(workspaceId),
  listen: (_workspaceId, { askAgain }) => window.windowBridge.onSettingsChanged(askAgain),
});

export async function saveWorkspaceSetting(...change: WorkspaceSettingChange): Promise<void> {
  await window.windowBridge.updateWorkspaceSetting(...change);
}
