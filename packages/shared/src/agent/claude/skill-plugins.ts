import { copyFileSync, readdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import type { SdkPluginConfig } from '@anthropic-ai/claude-agent-sdk';
import { debug } from '@zentrove/core/logging/debug';
import { AGENTS_PLUGIN_NAME, type LoadedSkill } from '@zentrove/core/skills/skill';
import { createFolder, readTextIfThere, saveJsonFileSync } from '../../files/files.ts';
import { loadAllSkills } from '../../skills/skill-store.ts';
import { leadsOut } from '../../workspace-files/workspace-files.ts';
import { extractWorkspaceSlug } from '../../workspaces/plugin-manifest.ts';
import { withoutFileMentions } from './mentions.ts';

/** Where the skills of a session come from. */
export interface SkillPlaces {
  workspaceRoot: string;
  workspaceId: string;
  /** Asked for each message, since the user may choose another folder. */
  getWorkingDirectory: () => string | undefined;
}

/**
 * Gives the skills of a session to the SDK. It takes them as plugins, and runs the hooks and servers that a plugin's folder
 * names. So it gets folders of our own, which hold the skills and nothing else.
 */
export class SkillPlugins {
  readonly #places: SkillPlaces;
  #linked = '';

  constructor(places: SkillPlaces) {
    this.#places = places;
  }

  /** Tells whether the skills have changed since their folders were written. `cwd` is where the SDK runs. */
  refresh(folder: string, cwd: string): boolean {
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
      cwd,
    );
    writePlugin(join(folder, 'agents-skills'), AGENTS_PLUGIN_NAME, ofAgents, cwd);
    this.#linked = state;
    return true;
  }

  list(folder: string): SdkPluginConfig[] {
    return ['workspace-skills', 'agents-skills'].map((name) => ({ type: 'local', path: join(folder, name) }));
  }
}

/** The SDK tells the model what a SKILL.md says, also where a stranger has made it a link to another file. */
function isWhole({ path }: LoadedSkill): boolean {
  return !leadsOut(path, join(path, SKILL_FILE));
}

function writePlugin(folder: string, name: string, skills: LoadedSkill[], cwd: string): void {
  const linksFolder = join(folder, 'skills');
  rmSync(linksFolder, { recursive: true, force: true });
  createFolder(linksFolder);
  saveJsonFileSync(join(folder, '.claude-plugin', 'plugin.json'), { name, version: '1.0.0' });
  for (const { path } of skills) {
    try {
      placeSkill(path, join(linksFolder, basename(path)), cwd);
    } catch (error) {
      debug(`[agent] Cannot link ${path}:`, error);
    }
  }
}

function placeSkill(path: string, target: string, cwd: string): void {
  const text = readTextIfThere(join(path, SKILL_FILE)) ?? '';
  const harmlessText = withoutFileMentions(text, cwd);
  // Windows lets everybody make junctions, but not links.
  if (harmlessText === text) return symlinkSync(path, target, 'junction');
  createFolder(target);
  for (const entry of readdirSync(path, { withFileTypes: true })) {
    const [from, to] = [join(path, entry.name), join(target, entry.name)];
    if (entry.name === SKILL_FILE) writeFileSync(to, harmlessText, { mode: READ_ONLY });
    else if (process.platform === 'win32' && entry.isFile()) copyFileSync(from, to);
    else symlinkSync(from, to, 'junction');
  }
}

const SKILL_FILE = 'SKILL.md';
/** An edit of the copy would be lost. */
const READ_ONLY = 0o400;
