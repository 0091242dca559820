import type { ActivityItem } from '@zentrove/ui';
import { nativeToolIcons, sourceIcons } from '../sample-icons.ts';

type Step = Omit<ActivityItem, 'id' | 'timestamp'>;

const done = { type: 'tool', status: 'completed', depth: 0 } as const;

/** Dates and numbers the steps of a workflow, each with how many seconds it came before the page was loaded. */
export function workflow(prefix: string, steps: [secondsAgo: number, step: Step][]): ActivityItem[] {
  const now = Date.now();
  return steps.map(([secondsAgo, step], index) => ({
    ...step,
    id: `${prefix}-${index + 1}`,
    timestamp: now - secondsAgo * 1000,
  }));
}

/** A call of one of the agent's own tools. */
export function builtIn(toolName: string, toolInput: Record<string, unknown>, intent?: string): Step {
  return { ...done, toolName, toolInput, intent };
}

/** A command in the shell. */
export function native(
  icon: keyof typeof nativeToolIcons,
  displayName: string,
  intent: string,
  command: string,
): Step {
  return {
    ...done,
    toolName: 'Bash',
    toolInput: { command, description: intent },
    intent,
    toolDisplayMeta: { displayName, category: 'native', iconDataUrl: nativeToolIcons[icon] },
  };
}

const SOURCE_NAMES = {
  slack: 'Slack',
  gmail: 'Gmail',
  stripe: 'Stripe',
  clickup: 'ClickUp',
  sentry: 'Sentry',
  playwright: 'Playwright',
} satisfies Partial<Record<keyof typeof sourceIcons, string>>;

/** A call of a connected app. */
export function source(
  slug: keyof typeof SOURCE_NAMES,
  tool: string,
  displayName: string,
  intent: string,
  values: Record<string, unknown>,
): Step {
  return {
    ...done,
    toolName: `mcp__${slug}__${tool}`,
    toolInput: { ...values, _intent: intent, _displayName: displayName },
    intent,
    displayName,
    toolDisplayMeta: {
      displayName: SOURCE_NAMES[slug],
      category: 'source',
      iconDataUrl: sourceIcons[slug],
    },
  };
}
