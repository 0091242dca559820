import { getDefaultStatusConfig, type StatusConfig } from '@zentrove/core/statuses/status-config';
import { expect, test } from 'vitest';
import { validateStatusesContent } from './statuses.ts';
import { issueLines } from './testing/issue-lines.ts';

const { statuses } = getDefaultStatusConfig();
const [backlog] = statuses as [StatusConfig];

test.each<[string, object, string[]]>([
  ['the default statuses', {}, []],
  [
    'a colour and an id that cannot be',
    { statuses: [...statuses, { ...backlog, id: 'On Hold', color: { light: 'red' } }] },
    [
      'error at "statuses.5.id": Status ID must be lowercase alphanumeric with hyphens',
      expect.stringMatching(/^error at "statuses\.5\.color": Invalid "light" color "red"\./),
    ],
  ],
  [
    'missing, repeated and unknown statuses',
    { statuses: [backlog, ...statuses.slice(0, -1)], defaultStatusId: 'gone' },
    [
      'error at "statuses": Required fixed status \'cancelled\' is missing',
      'error at "statuses[id=backlog]": Duplicate status ID \'backlog\'',
      'error at "defaultStatusId": Default status \'gone\' does not exist in statuses array',
    ],
  ],
  [
    'nothing open, and fixed statuses that are not marked so',
    {
      statuses: statuses.map((status) => ({ ...status, category: 'closed', isFixed: status.id !== 'todo' })),
    },
    [
      'error at "statuses": No status with category "open" - sessions will not appear in inbox',
      'warning at "statuses[id=todo].isFixed": Status \'todo\' should have isFixed: true',
    ],
  ],
  [
    'nothing closed',
    { statuses: statuses.map((status) => ({ ...status, category: 'open' })) },
    ['warning at "statuses": No status with category "closed" - sessions cannot be archived'],
  ],
])('%s', (_case, change, expected) => {
  const text = JSON.stringify({ ...getDefaultStatusConfig(), ...change });
  expect(issueLines(validateStatusesContent(text))).toEqual(expected);
});
