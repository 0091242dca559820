import type { System } from '@zentrove/desktop-shell';
import { deleteAutomation, duplicateAutomation } from '@zentrove/shared/automations/automation-editing';
import { getAutomationHistory, getAutomationLastExecuted } from '@zentrove/shared/automations/run-history';
import { createLabel, deleteLabel } from '@zentrove/shared/editing/label-editing';
import { reorderStatuses } from '@zentrove/shared/editing/status-editing';
import { getWorkspaceByNameOrId } from '@zentrove/shared/settings/workspaces';
import { listToolIcons } from '@zentrove/shared/shipped/tool-icons/resolve-tool-icon';
import { getToolIconsDir } from '@zentrove/shared/shipped/tool-icons/tool-icon-store';
import { loadAllSkills } from '@zentrove/shared/skills/skill-store';
import { findShippedLogo } from '@zentrove/shared/sources/logos/shipped-logo';
import { listPackagedSourceSummaries } from '@zentrove/shared/sources/packaged-templates';
import { markSourceAuthenticated } from '@zentrove/shared/sources/source-store';
import type { WORKSPACE_CONTENT_CHANNELS } from '#contract/channels/workspace-content';
import { switchAutomation } from '../automations/switch-automation.ts';
import { testAutomation } from '../automations/test-automation.ts';
import { ipcLog } from '../logger.ts';
import type { SessionManager } from '../sessions/session-manager.ts';
import {
  listSkillFiles,
  openSkillInEditor,
  removeSkill,
  showSkillInFolder,
} from '../skills/workspace-skills.ts';
import { readDefaultRules, readSourceRules, readWorkspaceRules } from '../sources/rule-files.ts';
import { saveCredentialForm, saveSourceSecret, signInToSource } from '../sources/source-access.ts';
import { addSource, connectTemplate, listSources, removeSource } from '../sources/workspace-sources.ts';
import type { WindowManager } from '../windows/window-manager.ts';
import { findWorkspace, findWorkspaceOfContent } from '../workspaces/find-workspace.ts';
import {
  listShownLabels,
  listShownStatuses,
  listShownViews,
  saveShownViews,
} from '../workspaces/shown-content.ts';
import { readWorkspaceImage, writeWorkspaceImage } from '../workspaces/workspace-images.ts';
import { getWorkspaceSettings, updateWorkspaceSetting } from '../workspaces/workspace-settings.ts';
import type { HandlersOf } from './handlers-of.ts';

export function createWorkspaceContentHandlers(
  sessionManager: SessionManager,
  windowManager: WindowManager,
  system: Pick<System, 'openPath' | 'showInFolder'>,
): HandlersOf<typeof WORKSPACE_CONTENT_CHANNELS> {
  /** Windows show views beside the labels, and hear of both alike. */
  const changeLabels = <Result>(workspaceId: string, change: (workspaceRoot: string) => Result): Result => {
    const { id, rootPath } = findWorkspace(workspaceId);
    const result = change(rootPath);
    windowManager.broadcastToAll('LABELS_CHANGED', id);
    return result;
  };

  return {
    SOURCES_GET: (_sender, workspaceId) => {
      const workspace = getWorkspaceByNameOrId(workspaceId);
      if (workspace) return listSources(workspace.rootPath);
      ipcLog.error(`SOURCES_GET: Workspace not found: ${workspaceId}`);
      return [];
    },
    SOURCES_GET_PACKAGED_TEMPLATES: () => listPackagedSourceSummaries(),
    SOURCES_CREATE: (_sender, workspaceId, source) => addSource(rootOf(workspaceId), source),
    SOURCES_DELETE: (_sender, workspaceId, slug) => removeSource(rootOf(workspaceId), slug),
    SOURCES_CONNECT_PACKAGED_TEMPLATE: (_sender, workspaceId, templateSlug) =>
      connectTemplate(rootOf(workspaceId), templateSlug),
    SOURCES_MARK_CONNECTED: (_sender, workspaceId, slug) => {
      const isMarked = markSourceAuthenticated(rootOf(workspaceId), slug);
      if (!isMarked) throw new Error(`Source not found: ${slug}`);
    },
    SOURCES_START_OAUTH: (_sender, workspaceId, slug) => {
      const workspace = getWorkspaceByNameOrId(workspaceId);
      return workspace
        ? signInToSource(workspace.rootPath, slug, sessionManager.heldSessions)
        : { success: false, error: `Workspace not found: ${workspaceId}` };
    },
    SOURCES_SAVE_CREDENTIALS: (_sender, workspaceId, slug, credential) =>
      saveSourceSecret(rootOf(workspaceId), slug, credential),
    SOURCES_SAVE_CREDENTIAL_INPUT: (_sender, workspaceId, slug, response) =>
      saveCredentialForm(rootOf(workspaceId), slug, response),
    SOURCES_GET_MCP_TOOLS: async (_sender, workspaceId, slug) => {
      const workspace = getWorkspaceByNameOrId(workspaceId);
      if (!workspace) return { success: false, error: 'Workspace not found' };
      // It judges commands, for which it brings a lot of code along.
      const { listMcpTools } = await import('../sources/mcp-tools.ts');
      return listMcpTools(workspace.rootPath, slug);
    },
    SOURCES_GET_PERMISSIONS: (_sender, workspaceId, slug) => {
      const workspace = getWorkspaceByNameOrId(workspaceId);
      return workspace && readSourceRules(workspace.rootPath, slug);
    },
    WORKSPACE_GET_PERMISSIONS: (_sender, workspaceId) => {
      const workspace = getWorkspaceByNameOrId(workspaceId);
      return workspace && readWorkspaceRules(workspace.rootPath);
    },
    DEFAULT_PERMISSIONS_GET: () => readDefaultRules(),

    SKILLS_GET: (_sender, workspaceId, workingDirectory) => {
      const workspace = getWorkspaceByNameOrId(workspaceId);
      const skills = workspace ? loadAllSkills(workspace.rootPath, workingDirectory) : [];
      ipcLog.info(`SKILLS_GET: ${skills.length} skills for workspace ${workspaceId}`);
      return skills;
    },
    SKILLS_GET_FILES: (_sender, workspaceId, slug) => {
      const workspace = getWorkspaceByNameOrId(workspaceId);
      return workspace ? listSkillFiles(workspace.rootPath, slug) : [];
    },
    SKILLS_DELETE: (_sender, workspaceId, slug) => removeSkill(findWorkspace(workspaceId).rootPath, slug),
    SKILLS_OPEN_EDITOR: (_sender, workspaceId, slug) =>
      openSkillInEditor(system, findWorkspace(workspaceId).rootPath, slug),
    SKILLS_OPEN_FINDER: (_sender, workspaceId, slug) =>
      showSkillInFolder(system, findWorkspace(workspaceId).rootPath, slug),

    TEST_AUTOMATION: (_sender, payload) =>
      testAutomation(sessionManager, findWorkspace(payload.workspaceId), payload),
    AUTOMATIONS_SET_ENABLED: (_sender, workspaceId, event, index, enabled, expectedId) =>
      switchAutomation(findWorkspace(workspaceId).rootPath, { event, index, expectedId }, enabled),
    AUTOMATIONS_DUPLICATE: (_sender, workspaceId, event, index, expectedId) =>
      duplicateAutomation(findWorkspace(workspaceId).rootPath, { event, index, expectedId }),
    AUTOMATIONS_DELETE: (_sender, workspaceId, event, index, expectedId) =>
      deleteAutomation(findWorkspace(workspaceId).rootPath, { event, index, expectedId }),
    AUTOMATIONS_GET_HISTORY: (_sender, workspaceId, automationId, limit) =>
      getAutomationHistory(findWorkspace(workspaceId).rootPath, automationId, limit),
    AUTOMATIONS_GET_LAST_EXECUTED: (_sender, workspaceId) =>
      getAutomationLastExecuted(findWorkspace(workspaceId).rootPath),

    STATUSES_LIST: (_sender, workspaceId) => listShownStatuses(findWorkspace(workspaceId).rootPath),
    STATUSES_REORDER: (_sender, workspaceId, statusIds) =>
      reorderStatuses(findWorkspace(workspaceId).rootPath, statusIds),
    LABELS_LIST: (_sender, workspaceId) => listShownLabels(findWorkspace(workspaceId).rootPath),
    LABELS_CREATE: (_sender, workspaceId, label) =>
      changeLabels(workspaceId, (rootPath) => createLabel(rootPath, label)),
    LABELS_DELETE: (_sender, workspaceId, labelId) =>
      changeLabels(workspaceId, (rootPath) => deleteLabel(rootPath, labelId)),
    VIEWS_LIST: (_sender, workspaceId) => listShownViews(findWorkspace(workspaceId).rootPath),
    VIEWS_SAVE: (_sender, workspaceId, views) =>
      changeLabels(workspaceId, (rootPath) => saveShownViews(rootPath, views)),

    WORKSPACE_READ_IMAGE: ({ page }, key, relativePath) => {
      const workspace = findWorkspaceOfContent(key, windowManager.getWorkspaceForWindow(page.id));
      return workspace && readWorkspaceImage(workspace.rootPath, relativePath);
    },
    WORKSPACE_WRITE_IMAGE: (_sender, workspaceId, relativePath, base64, mimeType) =>
      writeWorkspaceImage(findWorkspace(workspaceId).rootPath, relativePath, base64, mimeType),
    WORKSPACE_SETTINGS_GET: (_sender, workspaceId) => getWorkspaceSettings(workspaceId),
    WORKSPACE_SETTINGS_UPDATE: (_sender, ...change) => updateWorkspaceSetting(...change),

    TOOL_ICONS_GET_MAPPINGS: () => listToolIcons(getToolIconsDir()),
    LOGO_GET_URL: (_sender, serviceUrl, provider) => findShippedLogo(serviceUrl, provider),
  };
}

/** Also says which workspace there is not. */
function rootOf(workspaceId: string): string {
  const workspace = getWorkspaceByNameOrId(workspaceId);
  if (!workspace) throw new Error(`Workspace not found: ${workspaceId}`);
  return workspace.rootPath;
}
