import { expect, test } from 'vitest';
import { createActivity } from './testing/activity.ts';
import { formatToolName, getToolDisplayName } from './tool-names.ts';

const meta = (displayName: string, category: 'native' | 'source' | 'skill' = 'native') => ({
  toolDisplayMeta: { displayName, category, iconDataUrl: '🔧' },
});

test.each([
  {
    name: 'Tracker: list_issues',
    fields: { toolName: 'mcp__tracker__list_issues', ...meta('Tracker', 'source') },
  },
  {
    name: 'List files',
    fields: { toolName: 'Bash', displayName: 'terminal List files', ...meta('Terminal') },
  },
  { name: 'Git: Show log', fields: { toolName: 'Bash', displayName: 'git Show log', ...meta('Git') } },
  { name: 'Git: Gitignore', fields: { toolName: 'Bash', displayName: 'Gitignore', ...meta('Git') } },
  { name: 'Read notes', fields: { toolName: 'Read', displayName: 'Read notes', ...meta('Read') } },
  { name: 'Writing', fields: { toolName: 'Skill', displayName: 'Use it', ...meta('Writing', 'skill') } },
  { name: 'review', fields: { toolName: 'Skill', toolInput: { skill: 'team:review' } } },
  { name: ':review', fields: { toolName: 'Skill', toolInput: { skill: ':review' } } },
  { name: 'Own name', fields: { toolName: 'Read', displayName: 'Own name' } },
  { name: 'Read', fields: { toolName: 'Read' } },
  { name: 'Processing', fields: {} },
])('$name', ({ name, fields }) => {
  const icon = 'toolDisplayMeta' in fields ? '🔧' : undefined;
  expect(getToolDisplayName(createActivity(fields))).toEqual({ name, icon });
});

test.each([
  ['TodoWrite', 'Todo List Updated'],
  ['mcp__plan__TodoWrite', 'Todo List Updated'],
  ['mcp__my-server__get__it', 'get__it'],
  ['Bash', 'Bash'],
])('%s is called %s', (toolName, name) => {
  expect(formatToolName(toolName)).toBe(name);
});
