import { cn, Spinner } from '@zentrove/ui';

interface WorkspaceAvatarProps {
  name: string;
  icon: string | undefined;
  isLoading?: boolean;
  className?: string;
}

/** The icon of a workspace, else the first letter of its name. */
export function WorkspaceAvatar({ name, icon, isLoading = false, className }: WorkspaceAvatarProps) {
  return (
    <span
      className={cn(
        'flex size-6 shrink-0 items-center justify-center overflow-hidden rounded-full bg-foreground/5 text-xs font-medium',
        className,
      )}
    >
      {isLoading ? (
        <Spinner className="text-xs" />
      ) : icon ? (
        <img src={icon} alt="" className="size-full object-cover" />
      ) : (
        (name.trim()[0]?.toUpperCase() ?? 'W')
      )}
    </span>
  );
}
