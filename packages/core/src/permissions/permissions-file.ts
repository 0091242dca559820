import { z } from 'zod';

// The files that say what Explore mode allows: one for the app, one for a workspace, one for a source.

const PatternRuleSchema = z.object({ pattern: z.string(), comment: z.string().optional() });
const PatternSchema = z.union(
  [z.string(), PatternRuleSchema],
  'Invalid input: expected a text, or an object with a text "pattern"',
);
export type PatternRule = z.infer<typeof PatternRuleSchema>;

const ApiEndpointRuleSchema = z.object({
  method: z.enum(['GET', 'POST', 'PUT', 'PATCH', 'DELETE', 'HEAD', 'OPTIONS']),
  path: z.string(),
  comment: z.string().optional(),
});

export const PermissionsConfigSchema = z.object({
  version: z.string().optional(),
  allowedBashPatterns: z.array(PatternSchema).optional(),
  allowedMcpPatterns: z.array(PatternSchema).optional(),
  allowedApiEndpoints: z.array(ApiEndpointRuleSchema).optional(),
  allowedWritePaths: z.array(PatternSchema).optional(),
  blockedTools: z.array(PatternSchema).optional(),
});

export type PermissionsFile = z.infer<typeof PermissionsConfigSchema>;

/** Names each rule whose pattern does not compile. */
export function validatePermissionsConfig(file: PermissionsFile): string[] {
  const { allowedBashPatterns = [], allowedMcpPatterns = [], allowedApiEndpoints = [] } = file;
  const check = (place: string, pattern: string) =>
    validateRegex(pattern) ? [] : [`${place}: Invalid regex pattern: ${pattern}`];
  return [
    ...allowedBashPatterns.flatMap((item, index) =>
      check(`allowedBashPatterns[${index}]`, toRule(item).pattern),
    ),
    ...allowedMcpPatterns.flatMap((item, index) =>
      check(`allowedMcpPatterns[${index}]`, toRule(item).pattern),
    ),
    ...allowedApiEndpoints.flatMap(({ path }, index) => check(`allowedApiEndpoints[${index}].path`, path)),
  ];
}

/** Compiles the pattern of a rule. Gives nothing when it is broken. */
export function validateRegex(pattern: string): RegExp | undefined {
  try {
    return new RegExp(pattern);
  } catch {
    return undefined;
  }
}

/** A rule may be written as its pattern alone. */
export function toRule(item: string | PatternRule): PatternRule {
  return typeof item === 'string' ? { pattern: item } : item;
}
