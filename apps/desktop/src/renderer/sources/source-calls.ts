import { reasonOf } from '@zentrove/core/text/reason-of';
import { toast } from '../kit/toasts/toast.ts';
import { saveWorkspaceSetting } from '../settings-values/useWorkspaceSettings.ts';

// What the page of an app asks of the host.

/** Lets agents use an app again that is switched off. */
export function enableSource(workspaceId: string, slug: string): Promise<void> {
  return orTell(window.windowBridge.enableSource(workspaceId, slug));
}

/** Lets the apps of a workspace start their programs. */
export function enableLocalServers(workspaceId: string): Promise<void> {
  return orTell(saveWorkspaceSetting(workspaceId, 'localMcpEnabled', true));
}

/** Finds out whether an API or a folder can be used again. Its page shows how that went. */
export function trySource(workspaceId: string, slug: string): Promise<void> {
  return orTell(window.windowBridge.trySource(workspaceId, slug), 'It could not be tried out');
}

async function orTell(change: Promise<void>, failure = 'It could not be switched on'): Promise<void> {
  try {
    await change;
  } catch (error) {
    toast.error(failure, { description: reasonOf(error) });
  }
}
