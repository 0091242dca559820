// @ts-check
import { check } from './check.mjs';
import { installPackages, installSandbox, requireBrowser } from './prepare.mjs';
import { listReasons, runTests, tryAgain } from './test-run.mjs';

// `npm test`: everything that must hold before a change lands, from a fresh clone on.

/** More failures than this are no accident. */
const MOST_ACCIDENTS = 10;

process.env.ZENTROVE_BROWSER = requireBrowser();
await installPackages();
installSandbox();

// The first thing that the tests do is to build the app, which leaves most of the machine to the checks.
const [checks, first] = await Promise.all([check(), runTests()]);
const hasSecondTry = checks.failures.length === 0 && first.failed.length <= MOST_ACCIDENTS;
const { passed, failed, skipped } = hasSecondTry ? await tryAgain(first) : first;

// Our own machines have all that tests need, but for other systems.
const gaps = process.env.ZENTROVE_TEST_ALL ? skipped.filter(({ isForOtherSystem }) => !isForOtherSystem) : [];
const failures = [...checks.failures, ...failed, ...listReasons(gaps)];
const isSettled = (/** @type {string} */ name) => !failures.some((one) => `${one}: `.startsWith(`${name}: `));
const lines = [
  // Once more at the end, where a reader of the log begins.
  ...failures.map((name) => `✗ ${name}`),
  ...first.failed.filter(isSettled).map((name) => `passed only on the second try: ${name}`),
  ...listReasons(skipped.filter((test) => !gaps.includes(test))),
  `${checks.passed + passed.length} passed, ${failures.length} failed`,
];
process.stdout.write(`\n${lines.join('\n')}\n`);
process.exitCode = failures.length ? 1 : 0;
