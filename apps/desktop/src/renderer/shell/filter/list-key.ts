import type { SessionFilter } from '#contract/navigation-state';

/** What is kept for a list, is kept under this name of its filter. */
export function getListKey(filter: SessionFilter): string {
  switch (filter.kind) {
    case 'state':
      return `state:${filter.stateId}`;
    case 'label':
      return `label:${filter.labelId}`;
    case 'view':
      return `view:${filter.viewId}`;
    default:
      return filter.kind;
  }
}
