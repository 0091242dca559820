import { useWorkspaceSettings } from './useWorkspaceSettings.ts';

/** Whether a workspace lets its apps start programs on this computer. */
export function useLocalServersEnabled(workspaceId: string): { value: boolean } {
  return { value: useWorkspaceSettings(workspaceId).value?.localMcpEnabled ?? true };
}
