// What the list shows only when the user has it do something, or when there is nothing in it.
export { ArchiveButton } from './ArchiveButton.tsx';
export { EmptyList } from './EmptyList.tsx';
export { NoResults } from './NoResults.tsx';
export { RowActions } from './RowActions.tsx';
export { addHeaders, divideResults, findSessions } from './search-results.ts';
export { SessionListSectionHeader } from './SessionListSectionHeader.tsx';
