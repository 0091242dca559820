import type { LoadedSkill } from '@zentrove/core/skills/skill';
import type { LoadedSource } from '@zentrove/core/sources/source';
import type { ThemeFile } from '@zentrove/core/themes/theme';
import type { DeepLinkNavigation } from '../deep-link.ts';
import type { Problem } from '../problem.ts';
import type { SessionEvent } from '../session-event.ts';
import { push } from './row.ts';
import type { DraftChange, DraftFilesChange } from './sessions.ts';
import type { BroadcastThemePreferences } from './settings.ts';
import type { UpdateInfo } from './system.ts';

export const PUSH_CHANNELS = {
  // To the windows that show the workspace concerned.
  SESSION_EVENT: push<SessionEvent>()('session:event', 'onSessionEvent'),
  /** The whole list. */
  SOURCES_CHANGED: push<LoadedSource[]>()('sources:changed', 'onSourcesChanged'),
  /** The whole list. */
  SKILLS_CHANGED: push<LoadedSkill[]>()('skills:changed', 'onSkillsChanged'),

  /** To the other windows when somebody types in one, and to the sender of a message that nobody has taken. */
  DRAFT_CHANGED: push<DraftChange>()('drafts:changed', 'onDraftChanged'),
  DRAFT_FILES_CHANGED: push<DraftFilesChange>()('drafts:filesChanged', 'onDraftFilesChanged'),

  // To one window: the one concerned, or that with the focus for what was chosen in the menu of macOS.
  /** Carries the id of the session that the window watches. */
  SESSION_FILES_CHANGED: push<string>()('sessions:filesChanged', 'onSessionFilesChanged'),
  /** The window closes what is open in it, or answers with `confirmCloseWindow`. */
  WINDOW_CLOSE_REQUESTED: push()('window:closeRequested', 'onCloseRequested'),
  /** The app ends. The window hands over what only it knows, and answers with `confirmSaved`. */
  WINDOW_SAVE_REQUESTED: push()('window:saveRequested', 'onSaveRequested'),
  WINDOW_FOCUS_STATE: push<boolean>()('window:focusState', 'onWindowFocusChange'),
  DEEP_LINK_NAVIGATE: push<DeepLinkNavigation>()('deeplink:navigate', 'onDeepLinkNavigate'),
  NOTIFICATION_NAVIGATE: push<{ workspaceId: string; sessionId: string }>()(
    'notification:navigate',
    'onNotificationNavigate',
  ),
  /** The window draws the count on the icon and answers with `setDockIconWithBadge`. */
  BADGE_DRAW: push<{ count: number; iconDataUrl: string }>()('badge:draw', 'onBadgeDraw'),
  MENU_NEW_CHAT: push()('menu:newChat', 'onMenuNewChat'),
  MENU_CLOSE_FOCUSED_PANE: push()('menu:closeFocusedPane', 'onMenuCloseFocusedPane'),
  MENU_OPEN_SETTINGS: push()('menu:openSettings', 'onMenuOpenSettings'),
  MENU_KEYBOARD_SHORTCUTS: push()('menu:keyboardShortcuts', 'onMenuKeyboardShortcuts'),
  MENU_SHOW_SIGNUP_FLOW: push()('menu:showSignupFlow', 'onMenuShowSignUpFlow'),
  MENU_TOGGLE_FOCUS_MODE: push()('menu:toggleFocusMode', 'onMenuToggleFocusMode'),
  MENU_TOGGLE_SIDEBAR: push()('menu:toggleSidebar', 'onMenuToggleSidebar'),

  // To every window.
  /** The whole list. */
  PROBLEMS_CHANGED: push<Problem[]>()('problems:changed', 'onProblemsChanged'),
  /** True when the system uses dark colours. */
  SYSTEM_THEME_CHANGED: push<boolean>()('theme:systemChanged', 'onSystemThemeChange'),
  UPDATE_AVAILABLE: push<UpdateInfo>()('update:available', 'onUpdateAvailable'),
  /** Whole percent. */
  UPDATE_DOWNLOAD_PROGRESS: push<number>()('update:downloadProgress', 'onUpdateDownloadProgress'),
  /** The settings of the user or of a workspace, by whoever has changed them. Windows ask for what they show of them. */
  SETTINGS_CHANGED: push()('settings:changed', 'onSettingsChanged'),
  LLM_CONNECTIONS_CHANGED: push()('LLM_Connection:changed', 'onLlmConnectionsChanged'),
  DEFAULT_PERMISSIONS_CHANGED: push()('permissions:defaultsChanged', 'onDefaultPermissionsChanged'),
  THEME_APP_CHANGED: push<ThemeFile | null>()('theme:appChanged', 'onAppThemeChange'),
  /** The user has allowed something that a workspace brings along, in a window or in a chat. */
  CONSENTS_CHANGED: push()('consents:changed', 'onConsentsChanged'),
  // These carry the id of the workspace.
  /** The rule file of the workspace or of one of its apps. */
  RULES_CHANGED: push<string>()('permissions:rulesChanged', 'onRulesChanged'),
  AUTOMATIONS_CHANGED: push<string>()('automations:changed', 'onAutomationsChanged'),
  STATUSES_CHANGED: push<string>()('statuses:changed', 'onStatusesChanged'),
  LABELS_CHANGED: push<string>()('labels:changed', 'onLabelsChanged'),

  // To every window but the one that has changed its theme.
  THEME_PREFERENCES_CHANGED: push<BroadcastThemePreferences>()(
    'theme:preferencesChanged',
    'onThemePreferencesChange',
  ),
  THEME_WORKSPACE_THEME_CHANGED: push<{ workspaceId: string; themeId: string | null }>()(
    'theme:workspaceThemeChanged',
    'onWorkspaceThemeChange',
  ),
} as const;
