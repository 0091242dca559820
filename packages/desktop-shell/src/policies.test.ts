import { chmodSync, existsSync } from 'node:fs';
import { needs } from '@zentrove/test-kit/needs';
import { temporaryHome } from '@zentrove/test-kit/temporary-home';
import { expect, it } from 'vitest';
import { findBrowser } from './find-browser.mjs';
import { startHeadlessShell } from './testing/headless-shell.ts';

/** Where Debian's Chromium looks for policies. */
const POLICIES = '/etc/chromium';

it.for([{ DeveloperToolsAvailability: 2 }, { RemoteDebuggingAllowed: false }])(
  'does not wait for a browser that an organization has set to %o',
  needs('Linux', 'bwrap'),
  async (policy, { skip }) => {
    skip(!existsSync(POLICIES), `needs ${POLICIES}`);
    using home = temporaryHome();
    const file = home.write('policy.json', policy);
    // The policy exists only for this browser.
    const hidden = `--tmpfs ${POLICIES} --ro-bind ${file} ${POLICIES}/policies/managed/policy.json`;
    const browser = home.write(
      'browser',
      `#!/bin/sh\nexec bwrap --dev-bind / / --die-with-parent ${hidden} '${findBrowser()}' "$@"\n`,
    );
    chmodSync(browser, 0o755);
    await expect(startHeadlessShell('', { browser })).rejects.toThrow(/organization .* another browser/);
  },
);
