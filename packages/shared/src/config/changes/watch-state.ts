import type { SessionHeader } from '../../sessions/stored-session.ts';
import type { LoadedSkill } from '../../skills/skill.ts';
import type { SourceGuide } from '../../sources/source-guide.ts';
import type { LoadedSource } from '../../sources/source.ts';
import type { LlmConnection } from '../llm-connection.ts';
import type { UserPreferences } from '../preferences.ts';
import type { StoredConfig } from '../stored-config.ts';
import type { PresetTheme, ThemeFile } from '../theme.ts';
import type { ValidationResult } from '../validation/validation-result.ts';

/** What a configuration watcher tells its owner. Null stands for what is gone or cannot be used. */
export interface ConfigWatcherCallbacks {
  onConfigChange?(config: StoredConfig): void;
  onLlmConnectionsChange?(connections: LlmConnection[]): void;
  onPreferencesChange?(preferences: UserPreferences): void;
  onAppThemeChange?(theme: ThemeFile | null): void;
  onPresetThemeChange?(themeId: string, theme: PresetTheme | null): void;
  onPresetThemesListChange?(themes: PresetTheme[]): void;
  onDefaultPermissionsChange?(): void;

  onSourceChange?(slug: string, source: LoadedSource | null): void;
  /** Called once for each new source, as soon as it can be loaded. */
  onSourceCreated?(slug: string, source: LoadedSource): void;
  onSourceDeleted?(slug: string): void;
  onSourceGuideChange?(slug: string, guide: SourceGuide): void;
  onSourcePermissionsChange?(slug: string): void;
  onSourcesListChange?(sources: LoadedSource[]): void;
  onSkillChange?(slug: string, skill: LoadedSkill | null): void;
  onSkillsListChange?(skills: LoadedSkill[]): void;

  onWorkspacePermissionsChange?(workspaceId: string): void;
  onStatusConfigChange?(workspaceId: string): void;
  onStatusIconChange?(workspaceId: string, fileName: string): void;
  onLabelConfigChange?(workspaceId: string): void;
  onAutomationsConfigChange?(workspaceId: string): void;
  onSessionMetadataChange?(sessionId: string, header: SessionHeader): void;

  /** A file was changed into something invalid. What it held before goes on to count. */
  onValidationError?(file: string, result: ValidationResult): void;
  onError?(file: string, error: unknown): void;
}

/** What the handlers of one watcher know and keep. */
export interface WatchState {
  readonly workspaceId: string;
  readonly workspaceDir: string;
  readonly sourcesDir: string;
  readonly skillsDir: string;
  readonly callbacks: ConfigWatcherCallbacks;
  readonly knownSources: Set<string>;
  readonly knownSkills: Set<string>;
  readonly knownThemes: Set<string>;
  /** The connections as text, to tell whether a change of `config.json` concerns them. */
  lastLlmConnectionsHash: string;
}
