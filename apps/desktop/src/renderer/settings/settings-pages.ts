import type { ComponentType } from 'react';
import type { SettingsSubpage } from '#contract/settings-registry';
import { AiSettingsPage } from './ai/AiSettingsPage.tsx';
import { AppearanceSettingsPage } from './AppearanceSettingsPage.tsx';
import { AppSettingsPage } from './AppSettingsPage.tsx';
import { InputSettingsPage } from './InputSettingsPage.tsx';
import { LabelsSettingsPage } from './LabelsSettingsPage.tsx';
import { PermissionsSettingsPage } from './PermissionsSettingsPage.tsx';
import { PreferencesPage } from './PreferencesPage.tsx';
import { ShortcutsPage } from './ShortcutsPage.tsx';
import { WorkspaceSettingsPage } from './WorkspaceSettingsPage.tsx';

export const SETTINGS_PAGE_COMPONENTS: Record<SettingsSubpage, ComponentType> = {
  app: AppSettingsPage,
  ai: AiSettingsPage,
  appearance: AppearanceSettingsPage,
  input: InputSettingsPage,
  workspace: WorkspaceSettingsPage,
  permissions: PermissionsSettingsPage,
  labels: LabelsSettingsPage,
  shortcuts: ShortcutsPage,
  preferences: PreferencesPage,
};
