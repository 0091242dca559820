import type { ActivityItem, FileChange } from '@zentrove/ui';

/** What the chat shows over the whole window. */
export type OverlayState =
  | { type: 'activity'; activity: ActivityItem }
  /** The changes by file, or one by one with that of a step in view. */
  | { type: 'multi-diff'; changes: FileChange[]; consolidated: boolean; focusedChangeId?: string }
  | { type: 'markdown'; content: string; title: string; forceCodeView?: boolean };
