import { LeftSidebar } from './LeftSidebar.tsx';
import { useNavigationTree } from './useNavigationTree.tsx';
import { useTreeKeys } from './useTreeKeys.ts';

/** Leads to everything in the workspace of this window. */
export function NavigationTree() {
  const links = useNavigationTree();
  const { getItemProps, treeProps } = useTreeKeys(links);
  return (
    <div {...treeProps}>
      <LeftSidebar links={links} getItemProps={getItemProps} />
    </div>
  );
}
