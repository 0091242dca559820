import { rmSync, symlinkSync } from 'node:fs';
import { basename, join } from 'node:path';
import type { SdkPluginConfig } from '@anthropic-ai/claude-agent-sdk';
import { debug } from '@zentrove/core/logging/debug';
import { AGENTS_PLUGIN_NAME, type LoadedSkill } from '@zentrove/core/skills/skill';
import { createFolder, saveJsonFileSync } from '../../files/files.ts';
import { loadAllSkills } from '../../skills/skill-store.ts';
import { leadsOut } from '../../workspace-files/workspace-files.ts';
import { extractWorkspaceSlug } from '../../workspaces/plugin-manifest.ts';

/** Where the skills of a session come from. */
export interface SkillPlaces {
  workspaceRoot: string;
  workspaceId: string;
  /** Asked for each message, since the user may choose another folder. */
  getWorkingDirectory: () => string | undefined;
}

/**
 * Gives the skills of a session to the SDK. It takes them as plugins, and runs the hooks and servers that a plugin's folder
 * names. So it gets folders of our own, which hold links to the skills and nothing else.
 */
export class SkillPlugins {
  readonly #places: SkillPlaces;
  #linked = '';

  constructor(places: SkillPlaces) {
    this.#places = places;
  }

  /** Tells whether the skills have changed since their folders were written. */
  refresh(folder: string): boolean {
    const { workspaceRoot, workspaceId, getWorkingDirectory } = this.#places;
    const skills = loadAllSkills(workspaceRoot, getWorkingDirectory()).filter(isWhole);
    const state = JSON.stringify([
      folder,
      skills.map(({ path, metadata, content }) => [path, metadata, content]),
    ]);
    if (state === this.#linked) return false;
    const ofWorkspace = skills.filter(({ source }) => source === 'workspace');
    const ofAgents = skills.filter(({ source }) => source !== 'workspace');
    writePlugin(
      join(folder, 'workspace-skills'),
      extractWorkspaceSlug(workspaceRoot, workspaceId),
      ofWorkspace,
    );
    writePlugin(join(folder, 'agents-skills'), AGENTS_PLUGIN_NAME, ofAgents);
    this.#linked = state;
    return true;
  }

  list(folder: string): SdkPluginConfig[] {
    return ['workspace-skills', 'agents-skills'].map((name) => ({ type: 'local', path: join(folder, name) }));
  }
}

/** The SDK tells the model what a SKILL.md says, also where a stranger has made it a link to another file. */
function isWhole({ path }: LoadedSkill): boolean {
  return !leadsOut(path, join(path, 'SKILL.md'));
}

function writePlugin(folder: string, name: string, skills: LoadedSkill[]): void {
  const linksFolder = join(folder, 'skills');
  rmSync(linksFolder, { recursive: true, force: true });
  createFolder(linksFolder);
  saveJsonFileSync(join(folder, '.claude-plugin', 'plugin.json'), { name, version: '1.0.0' });
  for (const { path } of skills) {
    try {
      // Windows lets everybody make junctions, but not links.
      symlinkSync(path, join(linksFolder, basename(path)), 'junction');
    } catch (error) {
      debug(`[agent] Cannot link ${path}:`, error);
    }
  }
}
