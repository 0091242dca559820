import { ownHome } from '@zentrove/test-kit/own-home';
import { expect, test } from 'vitest';
import { issueLines } from './testing/issue-lines.ts';
import { validateToolIcons } from './tool-icons.ts';

const git = { id: 'git', displayName: 'Git', icon: 'git.svg', commands: ['git'] };

test.each<[string, object, string[]]>([
  ['a good table', { version: 1, tools: [git] }, []],
  [
    'repeated ids and commands, and icons of no known kind',
    {
      version: 1,
      tools: [
        { ...git, commands: ['git', 'git'] },
        { ...git, icon: 'logo' },
      ],
    },
    [
      'error at "tools[id=git]": Duplicate tool ID \'git\'',
      "warning at \"tools[id=git].commands\": Command 'git' is also mapped by tool 'git'",
      "warning at \"tools[id=git].commands\": Command 'git' is also mapped by tool 'git'",
      "warning at \"tools[id=git].icon\": Icon 'logo' has unrecognized extension ''",
      'warning at "tools[id=git].icon": Icon file \'logo\' not found in tool-icons directory',
    ],
  ],
  [
    'missing icons are named beside faults of form',
    { version: 0, tools: [{ ...git, id: '', icon: 'none.png', commands: [] }, null, { icon: 5 }] },
    [
      'error at "version": Version must be a positive integer',
      'error at "tools.0.id": Tool ID is required',
      'error at "tools.0.id": ID must be lowercase alphanumeric with hyphens (e.g., "my-tool")',
      'error at "tools.0.commands": At least one command is required',
      'error at "tools.1": Invalid input: expected object, received null',
      expect.stringMatching(/^error at "tools\.2\.id"/),
      expect.stringMatching(/^error at "tools\.2\.displayName"/),
      expect.stringMatching(/^error at "tools\.2\.icon"/),
      expect.stringMatching(/^error at "tools\.2\.commands"/),
      'warning at "tools[id=].icon": Icon file \'none.png\' not found in tool-icons directory',
    ],
  ],
])('%s', (_case, table, expected) => {
  ownHome.write('.zentrove/tool-icons/git.svg', '<svg/>');
  ownHome.write('.zentrove/tool-icons/tool-icons.json', table);
  expect(issueLines(validateToolIcons())).toEqual(expected);
});
