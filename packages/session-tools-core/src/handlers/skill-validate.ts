import { reasonOf } from '@zentrove/core/text/reason-of';
import type { SessionToolContext } from '../context.ts';
import { errorResponse, type SessionToolResult, successResponse } from '../result.ts';
import { validateSkillContent } from '../validation/skill.ts';
import { validateSlug } from '../validation/slug.ts';
import { formatValidationResult, type ValidationResult } from '../validation/validation-result.ts';
import { getSkillMdPath, skillMdExists } from '../workspace-paths.ts';

export async function handleSkillValidate(
  { workspacePath, fs }: SessionToolContext,
  { skillSlug }: { skillSlug: string },
): Promise<SessionToolResult> {
  const slugResult = validateSlug(skillSlug);
  if (!slugResult.valid) return toToolResult(slugResult);

  const path = getSkillMdPath(workspacePath, skillSlug);
  if (!skillMdExists(workspacePath, skillSlug)) {
    return errorResponse(`SKILL.md not found at ${path}. Create it with YAML frontmatter.`);
  }
  try {
    return toToolResult(validateSkillContent(fs.readFile(path), skillSlug));
  } catch (error) {
    return errorResponse(`Cannot read file: ${reasonOf(error)}`);
  }
}

function toToolResult(result: ValidationResult): SessionToolResult {
  return { ...successResponse(formatValidationResult(result)), isError: !result.valid };
}
