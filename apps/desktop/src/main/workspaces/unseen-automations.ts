import { stat } from 'node:fs/promises';
import { resolveAutomationsConfigPath } from '@zentrove/shared/automations/automations-file';
import { loadStoredConfig } from '@zentrove/shared/settings/stored-config';
import type { Workspace } from '#contract';
import { mainLog } from '../logger.ts';
import type { WorkspaceWatchers } from './workspace-watchers.ts';

/** How often the host looks for automations where no window has been. The first windows come before. */
const LOOK_MS = 5000;

/**
 * Has automations run in all workspaces, also where no window has been since the start, or whose drive comes back later.
 * @param follow follows all files of a workspace
 */
export function runUnseenAutomations(
  watchers: WorkspaceWatchers,
  follow: (workspaceId: string) => Promise<void>,
): void {
  /** When the automations of each workspace were written, by its id. */
  const known = new Map<string, number | undefined>();
  /** A drive that is away may not answer for minutes, and a few open questions would hold up all other files. */
  const asked = new Set<string>();
  /** One after the other: thirty at once would hold up the windows. */
  let following = Promise.resolve();

  const look = async (workspace: Workspace) => {
    const { id, rootPath } = workspace;
    if (asked.has(rootPath) || watchers.follows(workspace)) return;
    asked.add(rootPath);
    const file = await stat(resolveAutomationsConfigPath(rootPath)).catch(() => undefined);
    asked.delete(rootPath);
    if (file?.mtimeMs === known.get(id)) return;
    // The user may have opened it meanwhile, or taken it off the list.
    if (watchers.follows(workspace) || !listWorkspaces().some((one) => one.id === id)) return;
    known.set(id, file?.mtimeMs);
    if (!file) await watchers.forget(rootPath);
    else if (!watchers.runSchedules(workspace)) {
      following = following
        .then(() => follow(id))
        .catch((error: unknown) => mainLog.error('Failed to follow the workspace', rootPath, error));
    }
  };
  const timer = setInterval(() => {
    if (watchers.isClosing) clearInterval(timer);
    else for (const workspace of listWorkspaces()) void look(workspace);
  }, LOOK_MS).unref();
}

/** Of two entries with one id or one folder, as copied by hand, everybody finds the first. */
function listWorkspaces(): Workspace[] {
  const { workspaces = [] } = loadStoredConfig() ?? {};
  return workspaces.filter(
    ({ id, rootPath }, index) =>
      workspaces.findIndex((one) => one.id === id || one.rootPath === rootPath) === index,
  );
}
