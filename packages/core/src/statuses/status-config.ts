import type { WorkspaceStatusConfig } from './status-config-schema.ts';

export type { StatusConfig, WorkspaceStatusConfig } from './status-config-schema.ts';

export const STATUS_CONFIG_FILE = 'statuses/config.json';
export const STATUS_ICONS_DIR = 'statuses/icons';

/** Every workspace has these three, with `isFixed` set. */
export const FIXED_STATUS_IDS = ['todo', 'done', 'cancelled'];

export function getDefaultStatusConfig(): WorkspaceStatusConfig {
  const shipped = { isFixed: false, isDefault: true };
  const fixed = { isFixed: true, isDefault: false };
  return {
    version: 1,
    statuses: [
      { id: 'backlog', label: 'Backlog', category: 'open', ...shipped, order: 0 },
      { id: 'todo', label: 'Todo', category: 'open', ...fixed, order: 1 },
      { id: 'needs-review', label: 'Needs Review', category: 'open', ...shipped, order: 2 },
      { id: 'done', label: 'Done', category: 'closed', ...fixed, order: 3 },
      { id: 'cancelled', label: 'Cancelled', category: 'closed', ...fixed, order: 4 },
    ],
    defaultStatusId: 'todo',
  };
}
