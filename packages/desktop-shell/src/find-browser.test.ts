import { chmodSync } from 'node:fs';
import { temporaryHome } from '@zentrove/test-kit/temporary-home';
import { expect, it } from 'vitest';
import { findBrowser } from './find-browser.mjs';

it.skipIf(process.platform === 'win32')('takes the setting, else one of the usual browsers', () => {
  using home = temporaryHome();
  const path = process.env.PATH;
  const browser = home.write('bin/my-browser', '');
  chmodSync(browser, 0o755);
  home.write('bin/not-a-program', '');
  try {
    process.env.PATH = `${home.path}/bin:${path}`;
    expect(findBrowser(browser)).toBe(browser);
    expect(findBrowser('my-browser')).toBe(browser);
    expect(findBrowser(`${home.path}/bin/not-a-program`)).toBeUndefined();
    expect(findBrowser('missing')).toBeUndefined();
    expect(findBrowser()).toMatch(/chrom|edge|brave/i);
  } finally {
    process.env.PATH = path;
  }
});
