import { cn } from '@zentrove/ui';
import { Monitor, Moon, Sun } from 'lucide-react';
import { useTheme } from '../theme/ThemeContext.tsx';

const MODES = [
  { mode: 'light', label: 'Light', Icon: Sun },
  { mode: 'dark', label: 'Dark', Icon: Moon },
  { mode: 'system', label: 'System', Icon: Monitor },
] as const;

export function ThemeToggle() {
  const theme = useTheme();
  return (
    <div role="group" aria-label="Theme" className="flex rounded-lg bg-foreground/5 p-0.5">
      {MODES.map(({ mode, label, Icon }) => (
        <button
          key={mode}
          type="button"
          title={label}
          aria-label={label}
          aria-pressed={theme.mode === mode}
          onClick={() => theme.setMode(mode)}
          className={cn(
            'flex items-center gap-1.5 rounded-md px-2.5 py-1 text-xs text-muted-foreground',
            theme.mode === mode && 'bg-background text-foreground shadow-minimal',
          )}
        >
          <Icon aria-hidden className="size-3.5" />
          <span className="hidden sm:inline">{label}</span>
        </button>
      ))}
    </div>
  );
}
