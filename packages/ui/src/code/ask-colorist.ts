import { workBesidePage } from './beside-page.ts';
import type { ColoristRequest } from './colorist.ts';

export const askColorist = workBesidePage<ColoristRequest, string>(
  () => new Worker(new URL('./colorist-worker.ts', import.meta.url), { type: 'module' }),
  async () => {
    const { Colorist } = await import('./colorist.ts');
    return new Colorist().answer;
  },
);
