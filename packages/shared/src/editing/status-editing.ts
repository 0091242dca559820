import { uniqueIdFromName } from '@zentrove/core/ids/entity-id';
import { getDefaultStatusConfig, type StatusConfig } from '@zentrove/core/statuses/status-config';
import { modifySession } from '../sessions/session-changes.ts';
import { listSessionHeaders } from '../sessions/session-store.ts';
import { loadStatusConfig, saveStatusConfig } from '../statuses/status-store.ts';

export { entityIdFromName as generateStatusSlug } from '@zentrove/core/ids/entity-id';

export type CreateStatusInput = Pick<StatusConfig, 'label' | 'color' | 'icon' | 'category'>;

export function createStatus(workspaceRoot: string, input: CreateStatusInput): StatusConfig {
  const config = loadStatusConfig(workspaceRoot);
  const { label, color, icon, category } = input;
  const status: StatusConfig = {
    id: uniqueIdFromName(label, 'status', (id) => config.statuses.some((other) => other.id === id)),
    label,
    color,
    icon,
    category,
    isFixed: false,
    isDefault: false,
    order: Math.max(-1, ...config.statuses.map((other) => other.order)) + 1,
  };
  config.statuses.push(status);
  saveStatusConfig(workspaceRoot, config);
  return status;
}

export function updateStatus(
  workspaceRoot: string,
  statusId: string,
  changes: Partial<CreateStatusInput>,
): StatusConfig {
  const config = loadStatusConfig(workspaceRoot);
  const status = findStatus(config.statuses, statusId);
  const {
    label = status.label,
    color = status.color,
    icon = status.icon,
    category = status.category,
  } = changes;
  if (status.isFixed && category !== status.category)
    throw new Error('Cannot change category of fixed status');
  Object.assign(status, { label, color, icon, category });
  saveStatusConfig(workspaceRoot, config);
  return status;
}

/** Deletes a status that the user has made. Its sessions move to "todo", which goes on after the return. */
export function deleteStatus(workspaceRoot: string, statusId: string): { migrated: number } {
  const config = loadStatusConfig(workspaceRoot);
  const status = findStatus(config.statuses, statusId);
  if (status.isFixed) throw new Error(`Cannot delete fixed status '${statusId}'`);
  if (status.isDefault) throw new Error(`Cannot delete default status '${statusId}'. Modify it instead.`);
  config.statuses.splice(config.statuses.indexOf(status), 1);
  saveStatusConfig(workspaceRoot, config);
  return { migrated: migrateSessionsFromDeletedStatus(workspaceRoot, statusId) };
}

/** Puts the named statuses first, in this order. The others keep their `order`. */
export function reorderStatuses(workspaceRoot: string, statusIds: string[]): void {
  const config = loadStatusConfig(workspaceRoot);
  const ordered = statusIds.map((id) => {
    const status = config.statuses.find((other) => other.id === id);
    if (!status) throw new Error(`Invalid status ID: ${id}`);
    return status;
  });
  ordered.forEach((status, order) => {
    status.order = order;
  });
  saveStatusConfig(workspaceRoot, config);
}

/** Restores the statuses of a new workspace. Sessions with any other move to "todo". */
export function resetToDefaults(workspaceRoot: string): void {
  const config = getDefaultStatusConfig();
  saveStatusConfig(workspaceRoot, config);
  moveSessionsToTodo(workspaceRoot, (statusId) => !config.statuses.some((status) => status.id === statusId));
}

export function migrateSessionsFromDeletedStatus(workspaceRoot: string, deletedId: string): number {
  return moveSessionsToTodo(workspaceRoot, (statusId) => statusId === deletedId);
}

function findStatus(statuses: StatusConfig[], id: string): StatusConfig {
  const status = statuses.find((candidate) => candidate.id === id);
  if (!status) throw new Error(`Status '${id}' not found`);
  return status;
}

/** Looks at the statuses as stored: the session list already shows "todo" in place of one that is gone. */
function moveSessionsToTodo(workspaceRoot: string, isGone: (statusId: string) => boolean): number {
  let count = 0;
  for (const { id, todoState, sessionStatus = todoState } of listSessionHeaders(workspaceRoot)) {
    if (!sessionStatus || !isGone(sessionStatus)) continue;
    count++;
    void modifySession(workspaceRoot, id, (session) => {
      session.sessionStatus = 'todo';
    });
  }
  return count;
}
