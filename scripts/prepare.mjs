// @ts-check
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { findBrowser } from '../packages/desktop-shell/src/find-browser.mjs';

// What every command needs before it can do its work. These steps have no dependency, since they run before
// anything is installed, and each of them costs a few milliseconds when there is nothing to do.

export const root = dirname(dirname(fileURLToPath(import.meta.url)));

/** Tests prepare once, and then start the app many times at the same moment. */
const isPrepared = process.env.ZENTROVE_PREPARED === '1';
const builtStamp = join(root, 'apps', 'desktop', 'dist', '.built');
const sources = ['apps/desktop', 'packages', 'build', 'package-lock.json'];
const notBuilt = new Set(['node_modules', 'dist', 'release', 'e2e', 'test-kit', 'lint-rules']);

/** Installs what the lock file names, unless that has been done. */
export function installPackages() {
  const [major = 0, minor = 0] = process.versions.node.split('.').map(Number);
  if (major < 20 || (major === 20 && minor < 19)) {
    fail(`Zentrove needs Node 20.19 or newer; this is Node ${process.versions.node}.`);
  }
  if (isPrepared || isInstalled()) return;
  say('Installing packages…');
  run('npm', ['ci', '--no-fund', '--no-audit', '--loglevel=error'], 'ignore');
}

/** Compares the lock file with the record that npm keeps of what it has installed. */
function isInstalled() {
  const record = join(root, 'node_modules', '.package-lock.json');
  if (!existsSync(record)) return false;
  const [wanted, installed] = [join(root, 'package-lock.json'), record].map(
    (path) => JSON.parse(readFileSync(path, 'utf8')).packages,
  );
  return Object.entries(wanted).every(
    ([path, { version, optional }]) => path === '' || optional || installed[path]?.version === version,
  );
}

/** Builds the app, unless nothing has changed since the last build. */
export function buildApp() {
  if (isPrepared) return;
  const state = hash(sources.flatMap((path) => describeFiles(join(root, path))).join('\n'));
  if (readStamp(builtStamp) === state) return;
  say('Building the app…');
  run(process.execPath, [join(root, 'apps', 'desktop', 'scripts', 'build.mjs')], 'ignore');
  mkdirSync(dirname(builtStamp), { recursive: true });
  writeFileSync(builtStamp, state);
}

/**
 * Gives the browser that draws the windows. A Debian system gets one installed when we may do that; elsewhere
 * the user is told how to get one.
 * @returns {string}
 */
export function requireBrowser() {
  const { ZENTROVE_BROWSER: chosen } = process.env;
  const browser = findBrowser(chosen) ?? (chosen ? undefined : installDebianBrowser());
  if (browser) return browser;
  if (chosen) return fail(`ZENTROVE_BROWSER is "${chosen}", and there is no such program.`);
  return fail(
    'Zentrove needs a browser of the Chromium family: install Chromium, Chrome, Edge or Brave, or set ZENTROVE_BROWSER to its path.',
  );
}

function installDebianBrowser() {
  if (process.platform !== 'linux' || process.getuid?.() !== 0 || !existsSync('/usr/bin/apt-get'))
    return undefined;
  say('Installing Chromium…');
  /** @type {import('node:child_process').SpawnSyncOptions} */
  const options = {
    stdio: ['ignore', 'ignore', 'inherit'],
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  };
  spawnSync('apt-get', ['update'], options);
  spawnSync('apt-get', ['install', '-y', '--no-install-recommends', 'chromium'], options);
  return findBrowser();
}

/**
 * Runs a command, and ends this process when it fails. What it says about errors is always shown.
 * @param {string} command
 * @param {string[]} values
 * @param {'inherit' | 'ignore'} output
 */
export function run(command, values, output = 'inherit') {
  // npm is a script on Windows, which only a shell can start; the arguments are our own constants.
  const shell = process.platform === 'win32' && command === 'npm';
  const { status, error } = spawnSync(command, values, {
    cwd: root,
    stdio: ['ignore', output, 'inherit'],
    shell,
  });
  if (error) fail(`${command} could not be started: ${error.message}`);
  if (status !== 0) process.exit(status ?? 1);
}

/**
 * @param {string} text
 * @returns {never}
 */
export function fail(text) {
  process.stderr.write(`${text}\n`);
  process.exit(1);
}

/** @param {string} text */
function say(text) {
  process.stderr.write(`${text}\n`);
}

/** @param {string} path */
function readStamp(path) {
  return existsSync(path) ? readFileSync(path, 'utf8') : undefined;
}

/** @param {string | Buffer} content */
function hash(content) {
  return createHash('sha256').update(content).digest('hex');
}

/**
 * One line for each file below a path: name, size and time of its last change.
 * @param {string} path
 * @returns {string[]}
 */
function describeFiles(path) {
  const facts = statSync(path);
  if (!facts.isDirectory()) return [`${path} ${facts.size} ${facts.mtimeMs}`];
  return readdirSync(path)
    .filter((name) => !notBuilt.has(name) && !name.includes('.test.'))
    .flatMap((name) => describeFiles(join(path, name)));
}
