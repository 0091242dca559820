import { FolderOpen, SquareArrowOutUpRight } from 'lucide-react';
import { ContextMenu } from 'radix-ui';
import { cn } from '../cn.ts';
import { usePlatform } from '../context/platform.tsx';
import {
  DropdownMenu,
  DropdownMenuTrigger,
  MENU_ITEM,
  MENU_PANEL,
  MENU_ROW,
  StyledDropdownMenuContent,
  StyledDropdownMenuItem,
} from '../primitives/dropdown-menu.tsx';
import { moveInMenu } from '../primitives/menu-keys.ts';
import {
  PREVIEW_BADGE,
  PREVIEW_BADGE_VARIANTS,
  PreviewHeaderBadge,
  SHRINKABLE_BADGE,
} from './preview-header.tsx';

// The badge stands in overlays that cover the whole window.
const MENU = 'z-(--z-floating-menu) min-w-[160px]';

/** Names a file. A click or a right-click offers what the window can do with it. */
export function FilePathBadge({ filePath }: { filePath: string }) {
  const { onOpenFileExternal, onRevealInFinder } = usePlatform();
  const label = shortenPath(filePath);
  const items = [
    { label: 'Open', icon: SquareArrowOutUpRight, action: onOpenFileExternal },
    { label: 'Reveal in Finder', icon: FolderOpen, action: onRevealInFinder },
  ].filter(({ action }) => action);

  if (items.length === 0) return <PreviewHeaderBadge label={label} title={filePath} shrinkable />;

  return (
    <ContextMenu.Root>
      <DropdownMenu>
        <ContextMenu.Trigger asChild>
          <DropdownMenuTrigger
            title={filePath}
            className={cn('group', SHRINKABLE_BADGE, PREVIEW_BADGE, PREVIEW_BADGE_VARIANTS.default)}
          >
            <span className="truncate group-hover:underline">{label}</span>
          </DropdownMenuTrigger>
        </ContextMenu.Trigger>
        <StyledDropdownMenuContent align="center" sideOffset={6} className={MENU}>
          {items.map(({ label, icon: Icon, action }) => (
            <StyledDropdownMenuItem key={label} onSelect={() => action?.(filePath)}>
              <Icon />
              {label}
            </StyledDropdownMenuItem>
          ))}
        </StyledDropdownMenuContent>
      </DropdownMenu>
      <ContextMenu.Portal>
        <ContextMenu.Content
          data-slot="context-menu-content"
          className={cn(MENU_PANEL, MENU)}
          onKeyDownCapture={moveInMenu}
        >
          {items.map(({ label, icon: Icon, action }) => (
            <ContextMenu.Item
              key={label}
              className={cn(MENU_ROW, MENU_ITEM)}
              onSelect={() => action?.(filePath)}
            >
              <Icon />
              {label}
            </ContextMenu.Item>
          ))}
        </ContextMenu.Content>
      </ContextMenu.Portal>
    </ContextMenu.Root>
  );
}

/** The file with the folder that holds it. */
function shortenPath(path: string): string {
  return /([^/\\]*[/\\])?[^/\\]+$/.exec(path)?.[0] ?? path;
}
