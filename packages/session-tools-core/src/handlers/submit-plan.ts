import { reasonOf } from '@zentrove/core/text/reason-of';
import type { SessionToolContext } from '../context.ts';
import { errorResponse, type SessionToolResult, successResponse } from '../result.ts';

/** Hands a plan, which the agent has written as a Markdown file, to the user. */
export async function handleSubmitPlan(
  { fs, callbacks }: SessionToolContext,
  { planPath }: { planPath: string },
): Promise<SessionToolResult> {
  if (!fs.exists(planPath)) {
    return errorResponse(
      `Plan file not found at ${planPath}. Please write the plan file first using the Write tool.`,
    );
  }
  try {
    fs.readFile(planPath);
  } catch (error) {
    return errorResponse(`Failed to read plan file: ${reasonOf(error)}`);
  }
  callbacks.onPlanSubmitted(planPath);
  return successResponse('Plan submitted for review. Waiting for user feedback.');
}
