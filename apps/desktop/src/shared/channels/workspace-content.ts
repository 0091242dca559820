import type { AutomationHistoryEntry } from '@zentrove/core/automations/automation-run';
import type { PromptAction } from '@zentrove/core/automations/automations-config';
import type { CreateLabelInput, LabelConfig } from '@zentrove/core/labels/label-config';
import type { PermissionMode } from '@zentrove/core/permissions/permission';
import type { PermissionsFile } from '@zentrove/core/permissions/permissions-file';
import type { LoadedSkill } from '@zentrove/core/skills/skill';
import type { PackagedSourceAuthMode, PackagedSourceSummary } from '@zentrove/core/sources/packaged-source';
import type { LoadedSource } from '@zentrove/core/sources/source';
import type { FolderSourceConfig } from '@zentrove/core/sources/source-config';
import type { StatusConfig } from '@zentrove/core/statuses/status-config';
import type { ViewConfig } from '@zentrove/core/views/view-config';
import type { WorkspaceDefaults } from '@zentrove/core/workspaces/workspace-config';
import type { Outcome } from '../outcome.ts';
import type { CredentialResponse } from '../prompts.ts';
import { request } from './row.ts';

/** What a window can say of a source that it creates. The host fills in the rest. */
type NewSource = Partial<
  Pick<FolderSourceConfig, 'name' | 'provider' | 'type' | 'enabled' | 'mcp' | 'api' | 'local'>
>;

export interface PackagedTemplateConnectResult {
  sourceSlug: string;
  templateSlug: string;
  authMode: PackagedSourceAuthMode;
  /** The workspace had the source already, and it still waits for its sign-in. */
  reusedExistingNeedsAuth: boolean;
  sourceName: string;
}

export interface McpToolWithPermission {
  name: string;
  description?: string;
  /** Explore mode allows it. */
  allowed: boolean;
}

export interface McpToolsResult extends Outcome {
  tools?: McpToolWithPermission[];
}

/** An entry of a skill's folder. Files have a size, folders have entries of their own. */
export interface SkillFile {
  name: string;
  type: 'file' | 'directory';
  size?: number;
  children?: SkillFile[];
}

export interface TestAutomationPayload {
  workspaceId: string;
  automationId?: string;
  actions: PromptAction[];
  permissionMode?: PermissionMode;
  labels?: string[];
}

export interface TestAutomationActionResult extends Outcome {
  sessionId?: string;
  /** Milliseconds until the turn was over. */
  duration?: number;
}

export interface TestAutomationResult {
  /** One for each action, in their order. */
  actions: TestAutomationActionResult[];
}

export interface WorkspaceSettings extends Omit<WorkspaceDefaults, 'colorTheme' | 'defaultLlmConnection'> {
  name?: string;
  /** Sources may start MCP servers on this computer. */
  localMcpEnabled?: boolean;
  defaultLlmConnection?: string | null;
}

/** One setting and its new value. Without a value it is removed. */
export type WorkspaceSettingChange = {
  [Key in keyof WorkspaceSettings]-?: [workspaceId: string, key: Key, value: WorkspaceSettings[Key]];
}[keyof WorkspaceSettings];

/** A command-line tool whose calls have an icon of their own. */
export interface ToolIconMapping {
  id: string;
  displayName: string;
  iconDataUrl: string;
  commands: string[];
}

/** What a workspace holds besides its sessions. The first argument is the workspace's id. */
export const WORKSPACE_CONTENT_CHANNELS = {
  SOURCES_GET: request<(workspaceId: string) => LoadedSource[]>()('sources:get', 'getSources'),
  SOURCES_GET_PACKAGED_TEMPLATES: request<() => PackagedSourceSummary[]>()(
    'sources:getPackagedTemplates',
    'getPackagedSourceTemplates',
  ),
  SOURCES_CREATE: request<(workspaceId: string, source: NewSource) => FolderSourceConfig>()(
    'sources:create',
    'createSource',
  ),
  SOURCES_DELETE: request<(workspaceId: string, sourceSlug: string) => void>()(
    'sources:delete',
    'deleteSource',
  ),
  SOURCES_CONNECT_PACKAGED_TEMPLATE: request<
    (workspaceId: string, templateSlug: string) => PackagedTemplateConnectResult
  >()('sources:connectPackagedTemplate', 'connectPackagedTemplate'),
  SOURCES_MARK_CONNECTED: request<(workspaceId: string, sourceSlug: string) => void>()(
    'sources:markConnected',
    'markSourceConnected',
  ),
  /** Answers when the sign-in in the browser has ended. */
  SOURCES_START_OAUTH: request<(workspaceId: string, sourceSlug: string) => Outcome>()(
    'sources:startOAuth',
    'startSourceOAuth',
  ),
  SOURCES_SAVE_CREDENTIALS: request<(workspaceId: string, sourceSlug: string, credential: string) => void>()(
    'sources:saveCredentials',
    'saveSourceCredentials',
  ),
  SOURCES_SAVE_CREDENTIAL_INPUT: request<
    (
      workspaceId: string,
      sourceSlug: string,
      response: CredentialResponse,
    ) => Outcome & { cancelled?: boolean }
  >()('sources:saveCredentialInput', 'saveSourceCredentialInput'),
  SOURCES_GET_MCP_TOOLS: request<(workspaceId: string, sourceSlug: string) => McpToolsResult>()(
    'sources:getMcpTools',
    'getMcpTools',
  ),

  // The rule files as they are stored. Null when there is none that can be read.
  SOURCES_GET_PERMISSIONS: request<(workspaceId: string, sourceSlug: string) => PermissionsFile | null>()(
    'sources:getPermissions',
    'getSourcePermissionsConfig',
  ),
  WORKSPACE_GET_PERMISSIONS: request<(workspaceId: string) => PermissionsFile | null>()(
    'workspace:getPermissions',
    'getWorkspacePermissionsConfig',
  ),
  DEFAULT_PERMISSIONS_GET: request<() => { config: PermissionsFile | null; path: string }>()(
    'permissions:getDefaults',
    'getDefaultPermissionsConfig',
  ),

  /** With those of the project in which a session works, when its folder is given. */
  SKILLS_GET: request<(workspaceId: string, workingDirectory?: string) => LoadedSkill[]>()(
    'skills:get',
    'getSkills',
  ),
  SKILLS_GET_FILES: request<(workspaceId: string, skillSlug: string) => SkillFile[]>()(
    'skills:getFiles',
    'getSkillFiles',
  ),
  SKILLS_DELETE: request<(workspaceId: string, skillSlug: string) => void>()('skills:delete', 'deleteSkill'),
  SKILLS_OPEN_EDITOR: request<(workspaceId: string, skillSlug: string) => void>()(
    'skills:openEditor',
    'openSkillInEditor',
  ),
  SKILLS_OPEN_FINDER: request<(workspaceId: string, skillSlug: string) => void>()(
    'skills:openFinder',
    'openSkillInFinder',
  ),

  TEST_AUTOMATION: request<(payload: TestAutomationPayload) => TestAutomationResult>()(
    'automations:test',
    'testAutomation',
  ),
  // An automation is found by its event and its place in that event's list. The file may have changed since the
  // window read it, so with `expectedId` the host refuses when another one stands there.
  AUTOMATIONS_SET_ENABLED: request<
    (workspaceId: string, event: string, index: number, enabled: boolean, expectedId?: string) => void
  >()('automations:setEnabled', 'setAutomationEnabled'),
  AUTOMATIONS_DUPLICATE: request<
    (workspaceId: string, event: string, index: number, expectedId?: string) => void
  >()('automations:duplicate', 'duplicateAutomation'),
  AUTOMATIONS_DELETE: request<
    (workspaceId: string, event: string, index: number, expectedId?: string) => void
  >()('automations:delete', 'deleteAutomation'),
  /** The latest runs first, 20 unless told otherwise. */
  AUTOMATIONS_GET_HISTORY: request<
    (workspaceId: string, automationId: string, limit?: number) => AutomationHistoryEntry[]
  >()('automations:getHistory', 'getAutomationHistory'),
  /** The time of the latest run, by the id of the automation. */
  AUTOMATIONS_GET_LAST_EXECUTED: request<(workspaceId: string) => Record<string, number>>()(
    'automations:getLastExecuted',
    'getAutomationLastExecuted',
  ),

  STATUSES_LIST: request<(workspaceId: string) => StatusConfig[]>()('statuses:list', 'listStatuses'),
  STATUSES_REORDER: request<(workspaceId: string, statusIds: string[]) => void>()(
    'statuses:reorder',
    'reorderStatuses',
  ),
  LABELS_LIST: request<(workspaceId: string) => LabelConfig[]>()('labels:list', 'listLabels'),
  LABELS_CREATE: request<(workspaceId: string, label: CreateLabelInput) => LabelConfig>()(
    'labels:create',
    'createLabel',
  ),
  /** Tells how many times the label was taken off a session. */
  LABELS_DELETE: request<(workspaceId: string, labelId: string) => { stripped: number }>()(
    'labels:delete',
    'deleteLabel',
  ),
  VIEWS_LIST: request<(workspaceId: string) => ViewConfig[]>()('views:list', 'listViews'),
  /** Replaces all views. */
  VIEWS_SAVE: request<(workspaceId: string, views: ViewConfig[]) => void>()('views:save', 'saveViews'),

  /** Gives an SVG file as its text, any other picture as a data URL. The name of the workspace's folder finds it too. */
  WORKSPACE_READ_IMAGE: request<(workspaceId: string, relativePath: string) => string | null>()(
    'workspace:readImage',
    'readWorkspaceImage',
  ),
  WORKSPACE_WRITE_IMAGE: request<
    (workspaceId: string, relativePath: string, base64: string, mimeType: string) => void
  >()('workspace:writeImage', 'writeWorkspaceImage'),
  WORKSPACE_SETTINGS_GET: request<(workspaceId: string) => WorkspaceSettings | null>()(
    'workspaceSettings:get',
    'getWorkspaceSettings',
  ),
  WORKSPACE_SETTINGS_UPDATE: request<(...change: WorkspaceSettingChange) => void>()(
    'workspaceSettings:update',
    'updateWorkspaceSetting',
  ),

  TOOL_ICONS_GET_MAPPINGS: request<() => ToolIconMapping[]>()('toolIcons:getMappings', 'getToolIconMappings'),
  LOGO_GET_URL: request<(serviceUrl: string, provider?: string) => string | null>()(
    'logo:getUrl',
    'getLogoUrl',
  ),
} as const;
