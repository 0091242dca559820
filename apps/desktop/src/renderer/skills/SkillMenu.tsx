import { AppWindow, FolderOpen, Trash2 } from 'lucide-react';
import { routes } from '#contract/routes';
import { FILE_MANAGER } from '../environment/platform.ts';
import { useMenuComponents } from '../kit/menus/menu-context.tsx';
import { getLinkBridge, openInNewWindow } from '../links/link-calls.ts';

interface SkillMenuProps {
  slug: string;
  /** Where it lies. Absent while it is not known. */
  folder?: string;
  /** Absent for one that others use too, which is left to the user. */
  onDelete?: () => void;
}

/** What can be done with a skill, in its row and on its page. */
export function SkillMenu({ slug, folder, onDelete }: SkillMenuProps) {
  const { MenuItem, Separator } = useMenuComponents();
  return (
    <>
      <MenuItem onSelect={() => void openInNewWindow(routes.view.skills(slug), 'SkillMenu')}>
        <AppWindow aria-hidden />
        Open in New Window
      </MenuItem>
      {folder !== undefined && (
        <MenuItem onSelect={() => void getLinkBridge().showInFolder(folder)}>
          <FolderOpen aria-hidden />
          Show in {FILE_MANAGER}
        </MenuItem>
      )}
      {onDelete && (
        <>
          <Separator />
          <MenuItem variant="destructive" onSelect={onDelete}>
            <Trash2 aria-hidden />
            Delete Skill
          </MenuItem>
        </>
      )}
    </>
  );
}
