import { useRef } from 'react';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { page } from 'vitest/browser';
import { useStickToEnd } from './useStickToEnd.ts';

function Transcript({ height, hasEnd }: { height: number; hasEnd?: boolean }) {
  const viewportRef = useRef<HTMLDivElement>(null);
  useStickToEnd(viewportRef, hasEnd);
  return (
    <div ref={viewportRef} role="log" className="h-[300px] overflow-y-auto">
      <div>
        <div style={{ height }} />
        <button aria-expanded={false}>Steps</button>
        <button aria-expanded={false} aria-haspopup="menu">
          Menu
        </button>
      </div>
    </div>
  );
}

test.each([
  ['Steps', 'stays where these have been opened', 500],
  ['Menu', 'goes on following the end', 0],
])('after a click on %s, the view %s', async (name, _what, distance) => {
  const screen = await render(<Transcript height={1000} />);
  const log = screen.getByRole('log').element();
  const distanceToEnd = () => Math.round(log.scrollHeight - log.scrollTop - log.clientHeight);
  await expect.poll(distanceToEnd).toBe(0);
  await page.getByRole('button', { name }).click();
  await screen.rerender(<Transcript height={1500} />);
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(distanceToEnd()).toBe(distance);
});

test('where older turns end, the view stays when later ones join them', async () => {
  const screen = await render(<Transcript height={1000} />);
  const log = screen.getByRole('log').element();
  await screen.rerender(<Transcript height={1000} hasEnd={false} />);
  log.scrollTop = 500;
  await new Promise(requestAnimationFrame);
  log.scrollTop = log.scrollHeight;
  await new Promise((resolve) => setTimeout(resolve, 100));
  const place = log.scrollTop;
  await screen.rerender(<Transcript height={1500} hasEnd={false} />);
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(log.scrollTop).toBe(place);
});

test('turns that take another height than was guessed are followed, and a reader who scrolls up is left in peace', async () => {
  const screen = await render(<Transcript height={1000} />);
  const log = screen.getByRole('log').element();
  const distanceToEnd = () => Math.round(log.scrollHeight - log.scrollTop - log.clientHeight);
  await expect.poll(distanceToEnd).toBe(0);
  const room = log.querySelector<HTMLElement>('[style]')!;
  room.style.height = '400px';
  // The browser moves the view with this frame, and tells of it in the next one.
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  room.style.height = '900px';
  await expect.poll(distanceToEnd).toBe(0);
  log.scrollTop -= 100;
  await new Promise((resolve) => setTimeout(resolve, 100));
  room.style.height = '1000px';
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(distanceToEnd()).toBe(200);
});
