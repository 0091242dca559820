import type { EntityColor } from '../colors/entity-color.ts';

export const STATUS_CONFIG_FILE = 'statuses/config.json';
export const STATUS_ICONS_DIR = 'statuses/icons';

/** Every workspace has these three, with `isFixed` set. */
export const FIXED_STATUS_IDS = ['todo', 'done', 'cancelled'];

/** A step of a session's way through the workspace. Each session has exactly one. */
export interface StatusConfig {
  id: string;
  label: string;
  /** Absent: the colour that belongs to the id. */
  color?: EntityColor;
  /** An emoji, or the address of a picture that is fetched into the icons folder. Absent: the icon file of the id. */
  icon?: string;
  /** Sessions with an open status stay in the inbox, the others are completed. */
  category: 'open' | 'closed';
  /** Cannot be deleted, nor change its category. */
  isFixed: boolean;
  /** Came with the app: may be changed, but not deleted. */
  isDefault: boolean;
  order: number;
}

/** What the file of a workspace holds. */
export interface WorkspaceStatusConfig {
  version: number;
  statuses: StatusConfig[];
  defaultStatusId: string;
}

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
