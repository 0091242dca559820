import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { SessionList } from './SessionList.tsx';

test('a row says how its chat stands', async () => {
  const lastMessageAt = Date.now() - 7.5 * 60_000;
  const items = [
    { id: 'read', name: 'Old news', lastMessageAt },
    { id: 'unread', name: 'Mail', lastMessageAt, hasUnread: true },
    { id: 'working', name: 'Tests', lastMessageAt, hasUnread: true, isProcessing: true },
    { id: 'asking', name: 'Trip', lastMessageAt, isProcessing: true },
  ].map((item) => ({ isProcessing: false, ...item }));
  const screen = await render(
    <SessionList
      items={items}
      activeSessionId="read"
      waitingSessions={new Set(['asking'])}
      onNavigateToSession={() => {}}
    />,
  );
  for (const name of ['Old news 7m', 'Mail Unread 7m', 'Tests Working', 'Trip Waits for your answer']) {
    await expect.element(screen.getByRole('option', { name, exact: true })).toBeVisible();
  }
});
