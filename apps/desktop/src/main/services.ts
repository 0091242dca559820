import type { DesktopShell } from '@zentrove/desktop-shell';
import { endLeftoverAgents } from '@zentrove/shared/agent/claude/leftover-agents';
import { setUrlOpener } from '@zentrove/shared/auth/open-url';
import { ensureDefaultPermissions } from '@zentrove/shared/permissions/default-permissions';
import {
  isPowerShellAvailable,
  setPowerShellValidatorRoot,
} from '@zentrove/shared/permissions/powershell/parser';
import { loadPreferences } from '@zentrove/shared/settings/preferences';
import { ensurePresetThemes } from '@zentrove/shared/settings/theme-store';
import { getBundledResourcesRoot } from '@zentrove/shared/shipped/bundled-assets';
import { initializeDocs } from '@zentrove/shared/shipped/bundled-docs';
import { syncConfigDefaults } from '@zentrove/shared/shipped/config-defaults';
import { initializeReleaseNotes } from '@zentrove/shared/shipped/release-notes';
import { ensureToolIcons } from '@zentrove/shared/shipped/tool-icons/tool-icon-store';
import { identifyUser } from './analytics/analytics.ts';
import { followWorkspaces } from './follow-workspaces.ts';
import { registerIpcHandlers } from './handlers/register-ipc-handlers.ts';
import { mainLog } from './logger.ts';
import type { Problems } from './problems/problems.ts';
import { reportUnsavedSignIns } from './problems/unsaved-sign-ins.ts';
import { SessionManager } from './sessions/session-manager.ts';
import { pushTo } from './windows/push.ts';
import type { WindowManager } from './windows/window-manager.ts';

/** Starts all that serves the windows. */
export function startServices(
  { messages, system }: Pick<DesktopShell, 'messages' | 'system'>,
  windowManager: WindowManager,
  problems: Problems,
): SessionManager {
  const sessionManager = new SessionManager(problems);
  problems.onChange((list) => {
    for (const { window } of windowManager.getAllWindows()) pushTo(window, 'PROBLEMS_CHANGED', list);
  });
  sessionManager.setWindowManager(windowManager);
  const onWorkspaceShown = followWorkspaces(sessionManager, windowManager, problems);
  registerIpcHandlers(messages, system, sessionManager, windowManager, problems, onWorkspaceShown);
  setUrlOpener((url) => system.openUrl(url));
  reportUnsavedSignIns(problems);
  identifyUser(String(loadPreferences().name ?? ''));
  seedConfigDir();
  void endLeftoverAgents();
  preparePowerShell();
  return sessionManager;
}

/** Brings the files that ship with the app to where the user and the agent find them. */
export function seedConfigDir(): void {
  const seeds = [
    syncConfigDefaults,
    initializeDocs,
    ensureDefaultPermissions,
    initializeReleaseNotes,
    ensureToolIcons,
    ensurePresetThemes,
  ];
  for (const seed of seeds) {
    try {
      seed();
    } catch (error) {
      mainLog.error('Failed to write shipped files:', error);
    }
  }
}

/** Looks for PowerShell now, so that no command has to wait for it. */
function preparePowerShell(): void {
  const resources = getBundledResourcesRoot();
  if (resources !== undefined) setPowerShellValidatorRoot(resources);
  void isPowerShellAvailable();
}
