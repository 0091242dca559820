import { nextPaint } from '../environment/next-paint.ts';
import { createLateModule } from '../kit/display/late-module.ts';

export const useLateParts = createLateModule(async () => {
  // The field renders first.
  await nextPaint();
  return import('./late-parts.ts');
});
