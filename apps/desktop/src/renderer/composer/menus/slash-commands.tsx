import { Brain } from 'lucide-react';
import type { ReactNode } from 'react';
import { PERMISSION_MODE_CONFIG, PERMISSION_MODES, type PermissionMode } from '#contract';
import { OutlineGlyph } from '../../kit/icons/OutlineGlyph.tsx';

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

/** What the agent may do without asking. Of these, exactly one is active. */
export const PERMISSION_MODE_COMMANDS: SlashCommand[] = PERMISSION_MODES.map((id) => {
  const { displayName, description, svgPath } = PERMISSION_MODE_CONFIG[id];
  const icon = (
    <OutlineGlyph width={ICON_SIZE} height={ICON_SIZE}>
      <path d={svgPath} />
    </OutlineGlyph>
  );
  return { id, label: displayName, description, icon };
});
