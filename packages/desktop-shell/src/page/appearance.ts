import type { Surface } from './surface.ts';

declare const surface: Surface<undefined, { report(isDark: boolean): void }>;

const dark = matchMedia('(prefers-color-scheme: dark)');
const report = () => surface.call('report', dark.matches);
dark.addEventListener('change', report);
void report();
