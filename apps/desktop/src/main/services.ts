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
import { registerIpcHandlers } from './handlers/register-ipc-handlers.ts';
import { mainLog } from './logger.ts';
import { initBadge } from './notifications/badge.ts';
import { initNotificationService } from './notifications/notifications.ts';
import { cleanupPowerManager, initPowerManager } from './notifications/power-manager.ts';
import type { Problems } from './problems/problems.ts';
import { reportUnsavedSignIns } from './problems/unsaved-sign-ins.ts';
import { SessionManager } from './sessions/session-manager.ts';
import type { WindowManager } from './windows/window-manager.ts';
import { followWorkspaces } from './workspaces/follow-workspaces.ts';
import { WorkspaceWatchers } from './workspaces/workspace-watchers.ts';

export interface Services {
  sessionManager: SessionManager;
  /** Settles when nothing runs any more and all is written. */
  end: () => Promise<void>;
}

/** Starts all that serves the windows. */
export function startServices(
  shell: DesktopShell,
  windowManager: WindowManager,
  problems: Problems,
): Services {
  const { system, notifications, badge, displaySleep } = shell;
  const sessionManager = new SessionManager(problems);
  problems.onChange((list) => windowManager.broadcastToAll('PROBLEMS_CHANGED', list));
  sessionManager.setWindowManager(windowManager);
  const watchers = new WorkspaceWatchers(sessionManager, windowManager);
  const workspaces = followWorkspaces(sessionManager, windowManager, problems, watchers);
  registerIpcHandlers(shell, sessionManager, windowManager, problems, workspaces);
  setUrlOpener((url) => system.openUrl(url));
  reportUnsavedSignIns(problems);
  initNotificationService(notifications, windowManager);
  initBadge(badge);
  identifyUser(String(loadPreferences().name ?? ''));
  seedConfigDir();
  void endLeftoverAgents();
  preparePowerShell();
  try {
    // Reads a default that `seedConfigDir` brings.
    initPowerManager(() => displaySleep.block());
  } catch (error) {
    mainLog.error('Failed to prepare display sleep blocking:', error);
  }
  return {
    sessionManager,
    end: async () => {
      await watchers.stop();
      await sessionManager.cleanup();
      cleanupPowerManager();
      await watchers.waitForRuns();
    },
  };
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
