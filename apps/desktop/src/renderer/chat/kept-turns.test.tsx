import { useRef } from 'react';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { page } from 'vitest/browser';
import { useOlderTurns } from './useOlderTurns.ts';

function Turns({ total }: { total: number }) {
  const viewport = useRef<HTMLDivElement>(null);
  const start = Math.max(total - useOlderTurns(viewport, total), 0);
  return (
    <div ref={viewport} role="log" className="h-[300px] overflow-y-auto">
      {Array.from({ length: total - start }, (_, index) => (
        <p key={start + index} className="h-[400px]">
          Turn {start + index + 1}
        </p>
      ))}
    </div>
  );
}

test('the oldest turn stays while somebody reads it and more is said below', async () => {
  const screen = await render(<Turns total={30} />);
  const log = page.getByRole('log').element();
  log.scrollTop = log.scrollHeight;
  await new Promise(requestAnimationFrame);
  await screen.rerender(<Turns total={31} />);
  await expect.element(page.getByText('Turn 11', { exact: true })).not.toBeInTheDocument();

  log.scrollTop = 200;
  await new Promise((resolve) => setTimeout(resolve, 100));
  await screen.rerender(<Turns total={33} />);
  await expect.element(page.getByText('Turn 33', { exact: true })).toBeInTheDocument();
  await expect.element(page.getByText('Turn 12', { exact: true })).toBeInViewport();
});
