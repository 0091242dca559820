import { findMentionMatches, type MentionMatch } from '@zentrove/core/mentions/mentions';
import { AGENTS_PLUGIN_NAME } from '@zentrove/core/skills/skill';
import type { LoadedSkill, LoadedSource } from '#contract';

/** What a text can name. */
export interface Mentionable {
  skills: LoadedSkill[];
  sources: LoadedSource[];
  /** The name of the workspace's folder. */
  workspaceId?: string;
  /** Those of the paths in the text that lead to a file or a folder. */
  files?: readonly string[];
}

/**
 * Gives the tokens that are shown as badges. A badge shows no more than a name, while the agent reads the whole token as the user's
 * words. So one that may say something else stays text: it may come from a link, or from a text that was copied elsewhere.
 */
export function findBadges(text: string, mentionable: Mentionable): MentionMatch[] {
  const skillSlugs = mentionable.skills.map(({ slug }) => slug);
  const sourceSlugs = mentionable.sources.map(({ config }) => config.slug);
  let end = 0;
  return findMentionMatches(text, skillSlugs, sourceSlugs).filter((match) => {
    // A path may hold what looks like another token.
    const isBadge = match.startIndex >= end && isKnown(match, mentionable);
    if (isBadge) end = match.startIndex + match.fullMatch.length;
    return isBadge;
  });
}

function isKnown({ type, id, fullMatch }: MentionMatch, { workspaceId, files = [] }: Mentionable): boolean {
  if (type === 'source') return true;
  if (type !== 'skill') return files.includes(id);
  return ['', `${AGENTS_PLUGIN_NAME}:`, `${workspaceId}:`].some(
    (plugin) => fullMatch === `[skill:${plugin}${id}]`,
  );
}
