import { useRef } from 'react';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { useOlderTurns } from './useOlderTurns.ts';

function Turns({ total }: { total: number }) {
  const viewport = useRef<HTMLDivElement>(null);
  const count = useOlderTurns(viewport, total);
  return (
    <div ref={viewport} role="log" className="h-[600px] overflow-y-auto">
      {Array.from({ length: Math.min(count, total) }, (_, index) => (
        <p key={index} className="h-[10px]" />
      ))}
    </div>
  );
}

test('turns that leave room in the window are joined by older ones, until it can be scrolled', async () => {
  const screen = await render(<Turns total={200} />);
  const turns = screen.getByRole('log').element().children;
  await expect.poll(() => turns.length).toBe(80);
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(turns).toHaveLength(80);
});
