import { Brain } from 'lucide-react';
import type { ReactNode } from 'react';
import type { PermissionMode } from '#contract';

export type SlashCommandId = PermissionMode | 'ultrathink';

export interface SlashCommand {
  id: SlashCommandId;
  label: string;
  description: string;
  icon: ReactNode;
  shortcut?: string;
  /** As in "#7c3aed". */
  color?: string;
}

export interface CommandGroup {
  id: string;
  commands: SlashCommand[];
}

const ICON_SIZE = '13.125px';

const ULTRATHINK: SlashCommand = {
  id: 'ultrathink',
  label: 'Ultrathink',
  description: 'Extended reasoning for complex problems',
  icon: <Brain aria-hidden width={ICON_SIZE} height={ICON_SIZE} />,
};

export const DEFAULT_SLASH_COMMANDS: SlashCommand[] = [ULTRATHINK];
export const DEFAULT_SLASH_COMMAND_GROUPS: CommandGroup[] = [
  { id: 'features', commands: DEFAULT_SLASH_COMMANDS },
];
