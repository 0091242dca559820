import type { ViewConfig } from '@zentrove/core/views/view-config';
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { useViews } from './useViews.ts';

afterEach(() => void vi.unstubAllGlobals());

test('a session belongs to the views that it fulfils, and one that cannot be read leaves the others alone', async () => {
  const views: ViewConfig[] = [
    { id: 'new', name: 'New', expression: 'hasUnread == true' },
    { id: 'bad', name: 'Bad', expression: 'hasUnread &&' },
    { id: 'odd', name: { en: 'Odd' } as unknown as string, expression: 'hasUnread == true' },
    { id: 'bugs', name: 'Bugs', expression: 'contains(labels, "bug")' },
  ];
  vi.stubGlobal('windowBridge', { listViews: async () => views, onLabelsChanged: () => () => {} });
  let current!: ReturnType<typeof useViews>;
  function List({ round }: { round: number }) {
    current = useViews('w1');
    return round;
  }
  const screen = await render(<List round={1} />);
  const list = () => current.evaluateSession({ hasUnread: true, labels: ['bug::1'] }).map(({ id }) => id);
  await expect.poll(list).toEqual(['new', 'bugs']);
  const { evaluateSession } = current;
  await screen.rerender(<List round={2} />);
  expect(current.evaluateSession).toBe(evaluateSession);
});
