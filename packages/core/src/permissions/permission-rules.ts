import type { PatternRule, PermissionsFile } from './permissions-file.ts';

// What the rule files of a workspace and its sources come to, together with what is built in.

/** Names the rule files that count. */
export interface PermissionsContext {
  workspaceRootPath: string;
  /** The sources that are active in the session. */
  activeSourceSlugs?: string[];
}

/** What a rule file allows and forbids, in one form however it was written. */
export interface PermissionsConfig {
  allowedBashPatterns: PatternRule[];
  allowedMcpPatterns: string[];
  allowedApiEndpoints: NonNullable<PermissionsFile['allowedApiEndpoints']>;
  allowedWritePaths: string[];
  blockedTools: string[];
}

/** A shell command that matches is taken to read only. */
export interface BashPattern {
  regex: RegExp;
  /** The pattern as it was written. */
  source: string;
  comment?: string;
}

export interface MergedPermissionsConfig {
  /** Tools that Explore mode refuses, whatever the files say. */
  blockedTools: ReadonlySet<string>;
  readOnlyBashPatterns: BashPattern[];
  readOnlyMcpPatterns: RegExp[];
  allowedApiEndpoints: { method: string; pathPattern: RegExp }[];
  /** Globs of files that may be written in Explore mode. */
  allowedWritePaths: string[];
  /** Tools of apps that the files forbid, in every mode. `findForbiddenTools` tries them. */
  forbiddenTools: RegExp[];
  /** Where the rules lie, for texts that name them. Only a set that was built for a workspace has them. */
  permissionPaths?: { workspacePath: string; appDefaultPath: string; docsPath: string };
}
