import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { debug } from '@zentrove/core/logging/debug';
import {
  downloadSkillIcon,
  loadAllSkills,
  loadSkill,
  skillNeedsIconDownload,
} from '../../skills/skill-store.ts';
import { leadsOut } from '../../workspace-files/workspace-files.ts';
import { mayFetchIcon } from './icon-check.ts';
import { compareFolders } from './known-folders.ts';
import type { WatchState } from './watch-state.ts';

export function handleSkillsDirChange({ workspaceDir, skillsDir, knownSkills, tell }: WatchState): void {
  debug('[ConfigWatcher] Skills directory changed');
  if (!existsSync(skillsDir)) {
    const removed = [...knownSkills];
    knownSkills.clear();
    for (const slug of removed) tell('onSkillChange', slug, null);
    tell('onSkillsListChange', []);
    return;
  }
  try {
    const { added, removed } = compareFolders(skillsDir, knownSkills);
    for (const slug of added) {
      debug('[ConfigWatcher] New skill folder:', slug);
      knownSkills.add(slug);
      const skill = loadSkill(workspaceDir, slug);
      if (skill) tell('onSkillChange', slug, skill);
    }
    for (const slug of removed) {
      debug('[ConfigWatcher] Removed skill folder:', slug);
      knownSkills.delete(slug);
      tell('onSkillChange', slug, null);
    }
    tell('onSkillsListChange', loadAllSkills(workspaceDir));
  } catch (error) {
    debug('[ConfigWatcher] Error handling skills dir change:', error);
    tell('onError', 'skills/', error);
  }
}

export function handleSkillChange(watcher: WatchState, slug: string): void {
  debug('[ConfigWatcher] Skill changed:', slug);
  const skill = loadSkill(watcher.workspaceDir, slug);
  watcher.tell('onSkillChange', slug, skill);
  if (skill?.metadata.icon && skillNeedsIconDownload(skill)) {
    void fetchIcon(watcher, slug, skill.metadata.icon);
  }
}

async function fetchIcon(
  { workspaceDir, skillsDir, tell }: WatchState,
  slug: string,
  url: string,
): Promise<void> {
  const folder = join(skillsDir, slug);
  if (leadsOut(workspaceDir, folder)) return;
  debug('[ConfigWatcher] Skill needs icon download:', slug, url);
  try {
    if (!(await mayFetchIcon(url)) || !(await downloadSkillIcon(folder, url))) return;
    const skill = loadSkill(workspaceDir, slug);
    debug('[ConfigWatcher] Icon downloaded, emitting updated skill:', slug);
    tell('onSkillChange', slug, skill);
  } catch (error) {
    debug('[ConfigWatcher] Icon download failed for skill:', slug, error);
  }
}
