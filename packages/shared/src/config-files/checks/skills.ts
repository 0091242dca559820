import { existsSync } from 'node:fs';
import { basename, extname, join } from 'node:path';
import { slugFromName } from '@zentrove/core/ids/entity-id';
import { SLUG_REGEX } from '@zentrove/core/ids/slug';
import { parseSkillFile, readFrontMatter } from '@zentrove/core/skills/skill-file';
import { SkillMetadataSchema } from '@zentrove/core/skills/skill-schema';
import { reasonOf } from '@zentrove/core/text/reason-of';
import {
  resultOf,
  schemaErrorToIssues,
  type ValidationIssue,
  type ValidationResult,
} from '@zentrove/core/validation/validation-result';
import { findIconFile } from '../../icons/icon-files.ts';
import { getWorkspaceSkillsPath } from '../../workspaces/workspace-folder.ts';
import { findingsIn, validateEachFolder, validateFile } from './file-checks.ts';

export function validateSkillContent(text: string, slug: string): ValidationResult {
  let skill: ReturnType<typeof readFrontMatter>;
  try {
    skill = readFrontMatter(text);
  } catch (failure) {
    const { error } = findingsIn(`skills/${slug}/SKILL.md`);
    return resultOf([
      error(
        'frontmatter',
        `Invalid YAML frontmatter: ${reasonOf(failure)}`,
        'See ~/.zentrove/docs/skills.md for SKILL.md format reference',
      ),
    ]);
  }
  return resultOf(findIssues(skill, slug));
}

export function validateSkill(workspaceRoot: string, slug: string): ValidationResult {
  const folder = join(getWorkspaceSkillsPath(workspaceRoot), slug);
  if (!existsSync(folder)) {
    return resultOf([findingsIn(`skills/${slug}`).error('', `Skill folder '${slug}' does not exist`)]);
  }
  const missing = findingsIn(`skills/${slug}/SKILL.md`).error(
    '',
    'SKILL.md not found',
    'Create a SKILL.md file with YAML frontmatter',
  );
  return validateFile(join(folder, 'SKILL.md'), missing, (text) =>
    resultOf([...validateSkillContent(text, slug).errors, ...findIconIssues(folder, slug, text)]),
  );
}

export function validateAllSkills(workspaceRoot: string): ValidationResult {
  return validateEachFolder('Skills', getWorkspaceSkillsPath(workspaceRoot), (slug) =>
    validateSkill(workspaceRoot, slug),
  );
}

function* findIssues(
  { data, body }: ReturnType<typeof readFrontMatter>,
  slug: string,
): Generator<ValidationIssue> {
  if (!SLUG_REGEX.test(slug)) {
    yield findingsIn(`skills/${slug}`).error(
      'slug',
      'Slug must be lowercase alphanumeric with hyphens',
      `Rename folder to '${slugFromName(slug) || 'valid-slug-name'}'`,
    );
  }
  const file = `skills/${slug}/SKILL.md`;
  const metadata = SkillMetadataSchema.safeParse(data);
  if (metadata.error) yield* schemaErrorToIssues(metadata.error, file);
  if (body.trim() === '') {
    yield findingsIn(file).error(
      'content',
      'Skill content is empty (nothing after frontmatter)',
      'Add instructions after the frontmatter describing what the skill should do',
    );
  }
}

function* findIconIssues(folder: string, slug: string, text: string): Generator<ValidationIssue> {
  const icon = findIconFile(folder);
  if (!icon) {
    if (parseSkillFile(text)?.metadata.icon) return;
    const term = slug.replaceAll('-', ' ');
    yield findingsIn(`skills/${slug}/`).warning(
      'icon',
      'No icon found',
      `Search for '${term} icon' on simpleicons.org, lucide.dev or iconify.design. Save as icon.svg in the skill folder.`,
    );
    return;
  }
  const extension = extname(icon);
  if (['.svg', '.png', '.jpg', '.jpeg'].includes(extension)) return;
  yield findingsIn(`skills/${slug}/${basename(icon)}`).warning(
    '',
    `Unexpected icon format: ${extension}`,
    'Use .svg, .png, or .jpg for icons',
  );
}
