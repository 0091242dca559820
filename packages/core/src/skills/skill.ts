export interface SkillMetadata {
  name: string;
  description: string;
  /** The files that the skill is meant for. */
  globs?: string[];
  /** Tools that the skill is meant to use without asking. */
  alwaysAllow?: string[];
  /** An emoji or a URL. */
  icon?: string;
  /** The slugs of the sources that are switched on before the agent follows the skill. */
  requiredSources?: string[];
}

/** Whose skill it is: the user's own, the workspace's, or that of the project in which a session works. */
export type SkillSource = 'global' | 'workspace' | 'project';

export interface LoadedSkill {
  /** The name of the skill's folder. */
  slug: string;
  metadata: SkillMetadata;
  /** The instructions. */
  content: string;
  path: string;
  iconPath?: string;
  source: SkillSource;
}

/** The name under which the agent knows the skills that belong to no workspace. */
export const AGENTS_PLUGIN_NAME = '.agents';
