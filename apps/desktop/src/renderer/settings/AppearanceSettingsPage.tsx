import { Monitor, Moon, Sun } from 'lucide-react';
import type { ReactNode } from 'react';
import type { Workspace } from '#contract';
import { KEYS, set } from '../environment/local-storage.ts';
import {
  SettingsCard,
  SettingsRow,
  SettingsSection,
  SettingsSegmentedControl,
  SettingsToggle,
} from '../kit/settings/index.ts';
import { useConnectionIcons } from '../settings-values/useConnectionIcons.ts';
import { useAppShellContext } from '../shell-context/AppShellContext.tsx';
import { useWorkspaceColorTheme } from '../theme/theme-host.ts';
import { BUILT_IN_THEME, type FontFamily, type ThemeMode } from '../theme/theme-preferences.ts';
import { useTheme } from '../theme/ThemeContext.tsx';
import { useWorkspaceIcons } from '../workspace/useWorkspaceIcon.ts';
import { WorkspaceAvatar } from '../workspace/WorkspaceAvatar.tsx';
import { useRichDescriptions } from './app-values.ts';
import { ColorThemeSelect } from './ColorThemeSelect.tsx';
import { DesignTokens } from './DesignTokens.tsx';
import { SettingsPage } from './SettingsPage.tsx';
import { ToolIcons } from './ToolIcons.tsx';
import { useThemeName } from './usePresetThemes.ts';

const MODES: { value: ThemeMode; label: string; icon: ReactNode }[] = [
  { value: 'system', label: 'System', icon: <Monitor /> },
  { value: 'light', label: 'Light', icon: <Sun /> },
  { value: 'dark', label: 'Dark', icon: <Moon /> },
];
const FONTS: { value: FontFamily; label: string }[] = [
  { value: 'inter', label: 'Inter' },
  { value: 'system', label: 'System' },
];

/** How the app looks. */
export function AppearanceSettingsPage() {
  const { mode, setMode, colorTheme, setColorTheme, font, setFont } = useTheme();
  const { workspaces } = useAppShellContext();
  const icons = useWorkspaceIcons(workspaces);
  const [isRich, setIsRich] = useRichDescriptions();
  const hasIcons = useConnectionIcons();
  return (
    <SettingsPage page="appearance">
      <SettingsSection title="Default Theme">
        <SettingsCard>
          <SettingsRow label="Mode">
            <SettingsSegmentedControl value={mode} onValueChange={setMode} options={MODES} />
          </SettingsRow>
          <SettingsRow label="Color theme">
            <ColorThemeSelect value={colorTheme} onChange={setColorTheme} />
          </SettingsRow>
          <SettingsRow label="Font">
            <SettingsSegmentedControl value={font} onValueChange={setFont} options={FONTS} />
          </SettingsRow>
        </SettingsCard>
      </SettingsSection>
      {workspaces.length > 0 && (
        <SettingsSection title="Workspace Themes" description="Override theme settings per workspace">
          <SettingsCard>
            {workspaces.map((workspace) => (
              <WorkspaceThemeRow key={workspace.id} workspace={workspace} icon={icons.get(workspace.id)} />
            ))}
          </SettingsCard>
        </SettingsSection>
      )}
      <SettingsSection title="Interface">
        <SettingsCard>
          <SettingsToggle
            label="Connection icons"
            description="Show provider icons in the model selector"
            checked={hasIcons}
            onCheckedChange={(isOn) => set(KEYS.showConnectionIcons, isOn)}
          />
          <SettingsToggle
            label="Rich tool descriptions"
            description="Add action names and intent descriptions to all tool calls. Provides richer activity context in sessions."
            checked={isRich}
            onCheckedChange={setIsRich}
          />
        </SettingsCard>
      </SettingsSection>
      <SettingsSection
        title="Design System Tokens"
        description="Live CSS variable values for the active theme. Includes full color, typography, and core system tokens."
      >
        <DesignTokens />
      </SettingsSection>
      <ToolIcons />
    </SettingsPage>
  );
}

function WorkspaceThemeRow({ workspace, icon }: { workspace: Workspace; icon: string | undefined }) {
  const [theme, setTheme] = useWorkspaceColorTheme(workspace.id);
  const { colorTheme } = useTheme();
  const appTheme = useThemeName(colorTheme);
  return (
    <SettingsRow icon={<WorkspaceAvatar name={workspace.name} icon={icon} />} label={workspace.name}>
      <ColorThemeSelect
        value={theme ?? BUILT_IN_THEME}
        defaultTheme={colorTheme}
        defaultLabel={appTheme ? `Use Default (${appTheme})` : 'Use Default'}
        onChange={(themeId) => void setTheme(themeId === BUILT_IN_THEME ? null : themeId)}
      />
    </SettingsRow>
  );
}
