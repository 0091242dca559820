import type { SkillMetadata } from './skill-schema.ts';

export type { SkillMetadata } from './skill-schema.ts';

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
