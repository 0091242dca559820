import { ChevronsUpDown } from 'lucide-react';
import type { KeyboardEvent } from 'react';
import { useActiveWorkspace, useAppShellContext } from '../shell-context/AppShellContext.tsx';

/** Names the workspace that the window shows. Where there are others, it leads to them. */
export function WorkspaceTitle() {
  const { workspaces, activeWorkspaceId, onSelectWorkspace } = useAppShellContext();
  const workspace = useActiveWorkspace();
  if (workspaces.length < 2) {
    return (
      <h1 className="truncate px-4 pt-4 pb-3 font-semibold" title={workspace?.rootPath}>
        {workspace?.name}
      </h1>
    );
  }
  return (
    <h1 className="relative flex items-center px-2 pt-2.5 pb-1.5" title={workspace?.rootPath}>
      <select
        aria-label="Workspace"
        value={activeWorkspaceId}
        onChange={({ target }) => onSelectWorkspace(target.value)}
        onKeyDown={openByKey}
        className="h-8 w-full min-w-0 cursor-pointer appearance-none truncate rounded-lg bg-transparent pr-7 pl-2 font-semibold hover:bg-foreground/5"
      >
        {workspaces.map(({ id, name }) => (
          <option key={id} value={id} className="bg-background font-normal text-foreground">
            {name}
          </option>
        ))}
      </select>
      <ChevronsUpDown aria-hidden className="pointer-events-none absolute right-4 size-3.5 opacity-50" />
    </h1>
  );
}

/** Without the open list, these keys choose at once: the window would go to each workspace on the way to the one meant. */
function openByKey(event: KeyboardEvent<HTMLSelectElement>): void {
  const { key, ctrlKey, metaKey, altKey, currentTarget } = event;
  const chooses = /^(?:Arrow|Page|Home$|End$|[^ ]$)/u.test(key);
  if (!chooses || ctrlKey || metaKey || altKey) return;
  event.preventDefault();
  currentTarget.showPicker();
}
