// What the list shows only when the user has it do something, or when there is nothing in it.
export { EmptyList } from './EmptyList.tsx';
export { NoResults } from './NoResults.tsx';
export { RowActions } from './RowActions.tsx';
