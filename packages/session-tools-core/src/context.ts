import type { AuthRequest, AuthResult, CredentialAuthRequest } from '@zentrove/core/requests/auth-request';
import type { DraftMessageRequest } from '@zentrove/core/requests/draft-message';
import type { LoadedSource } from '@zentrove/core/sources/source';
import type { FolderSourceConfig } from '@zentrove/core/sources/source-config';
import type { ValidationResult } from './validation/validation-result.ts';

/**
 * All that the tools of a session may touch. The app fills every member but `callLlm`. A server that runs alone leaves out
 * what only the app has, and its tools then do with less.
 */
export interface SessionToolContext {
  sessionId: string;
  /** A `workspaceRoot`. */
  workspacePath: string;
  sourcesPath: string;
  skillsPath: string;
  plansFolderPath: string;
  callbacks: SessionToolCallbacks;
  fs: SessionToolFiles;
  /** Gives null when there is no such source or its `config.json` cannot be read. Nobody has checked what it holds. */
  loadSourceConfig(slug: string): FolderSourceConfig | null;
  /** Throws when the settings are wrong or cannot be saved. */
  saveSourceConfig?(config: FolderSourceConfig): void;
  validators?: SessionToolValidators;
  credentialManager?: SessionToolCredentials;
  /** Gives how a server starts that ships with the app, and null for any other source. */
  resolveBundledStdioMcpConfig?(config: FolderSourceConfig): LocalServer | null;
  /** Starts a server for a moment. Never rejects. */
  validateStdioMcpConnection?(server: LocalServer): Promise<ServerCheck>;
  /** Never rejects. */
  validateMcpConnection?(server: { url: string; authType?: string }): Promise<ServerCheck>;
  isIconUrl?(value: string): boolean;
  /** Gives the address of the service behind a source. */
  deriveServiceUrl?(config: FolderSourceConfig): string | null;
  inferGoogleService?: ServiceInference;
  inferSlackService?: ServiceInference;
  inferMicrosoftService?: ServiceInference;
  inferQboService?: ServiceInference;
  inferXeroService?: ServiceInference;
  isGoogleOAuthConfigured?(): boolean;
  /** Asks a model. Rejects with a text for the agent. */
  callLlm?(parameters: Record<string, unknown>): Promise<string>;
}

/** Only the form for a secret is waited for. A server that runs alone has no forms and no drafts. */
export interface SessionToolCallbacks {
  /** Shows the plan and ends the turn. */
  onPlanSubmitted(planPath: string): void;
  /** Shows the sign-in and ends the turn. A request for a secret comes this way only when there is no form to wait for. */
  onAuthRequest(request: AuthRequest): void;
  requestCredentialInput?(request: CredentialAuthRequest): Promise<AuthResult>;
  /** Shows the draft and ends the turn. */
  onDraftMessageRequest?(request: DraftMessageRequest): void;
}

export interface SessionToolFiles {
  exists(path: string): boolean;
  readFile(path: string): string;
  readFileBuffer(path: string): Uint8Array;
  writeFile(path: string, content: string): void;
  /** False for a path where nothing is. */
  isDirectory(path: string): boolean;
  readdir(path: string): string[];
  stat(path: string): { size: number; isDirectory(): boolean };
}

export interface SessionToolValidators {
  validateConfig(): ValidationResult;
  validatePreferences(): ValidationResult;
  validateToolIcons(): ValidationResult;
  validateSource(workspaceRoot: string, slug: string): ValidationResult;
  validateAllSources(workspaceRoot: string): ValidationResult;
  validateStatuses(workspaceRoot: string): ValidationResult;
  /** Without a slug, every permissions file of the workspace. */
  validatePermissions(workspaceRoot: string, sourceSlug?: string): ValidationResult;
  validateAutomations(workspaceRoot: string): ValidationResult;
  validateSkill(workspaceRoot: string, slug: string): ValidationResult;
  validateAll(workspaceRoot: string): ValidationResult;
}

/** A source as a session tool holds it. */
export type ToolSource = Pick<LoadedSource, 'config' | 'folderPath' | 'workspaceRootPath' | 'workspaceId'>;

export interface SessionToolCredentials {
  hasValidCredentials(source: ToolSource): Promise<boolean>;
  /** Gives null for one that has expired. The secret of a local server is the JSON of its variables. */
  getToken(source: ToolSource): Promise<string | null>;
  /** Gives null when the user has to sign in. */
  refresh(source: ToolSource): Promise<string | null>;
}

export interface LocalServer {
  command: string;
  args?: string[];
  env?: Record<string, string>;
}

/** What a short visit to an MCP server has shown. */
export interface ServerCheck {
  success: boolean;
  error?: string;
  /** The server wants a sign-in. */
  needsAuth?: boolean;
  /** Which one it offers. */
  authType?: 'oauth' | 'bearer';
  toolCount?: number;
  toolNames?: string[];
  serverName?: string;
  serverVersion?: string;
}

/** Tells which service of a provider an API belongs to. */
type ServiceInference = (baseUrl: string | undefined) => string | undefined;
