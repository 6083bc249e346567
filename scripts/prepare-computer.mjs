// Installs whatever a fresh clone lacks: packages, among them the Node that runs everything else, a Chromium-based browser
// and a virtual display. Imports no package.
import { spawnSync } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync } from 'node:fs';
import path from 'node:path';
import { findBrowser } from '../platform/browser/find-browser.mjs';

const root = path.resolve(import.meta.dirname, '..');

class PreparationError extends Error {}

/** @param {string} command @param {string[]} args */
function run(command, args) {
  const { status, error } = spawnSync(command, args, {
    cwd: root,
    // `npm run bench -- --json` prints only its figures to the standard output.
    stdio: ['inherit', process.stderr, process.stderr],
    shell: process.platform === 'win32',
  });
  if (status !== 0)
    throw new PreparationError(`"${command} ${args.join(' ')}" failed${error ? `: ${error.message}` : ''}`);
}

/** @param {string} command */
const isOnPath = (command) =>
  (process.env.PATH ?? '').split(path.delimiter).some((folder) => existsSync(path.join(folder, command)));

/** @param {string} file @returns {Record<string, { version?: string, optional?: boolean }>} */
const lockedPackages = (file) => JSON.parse(readFileSync(path.join(root, file), 'utf8')).packages;

/** Compares what is installed with the lock file; other platforms' optional packages may be missing. */
function packagesAreCurrent() {
  if (!existsSync(path.join(root, 'node_modules/.package-lock.json'))) return false;
  const installed = lockedPackages('node_modules/.package-lock.json');
  return Object.entries(lockedPackages('package-lock.json')).every(
    ([name, { version, optional }]) =>
      name === '' || installed[name]?.version === version || (optional && !installed[name]),
  );
}

/** The package `node` only downloads its program when it is built, which an interrupted installation leaves out. */
const hasOwnNode = () =>
  existsSync(path.join(root, 'node_modules/node/bin', process.platform === 'win32' ? 'node.exe' : 'node'));

const replacedNode = path.join(root, '.cache/replaced-node');

/**
 * "npm ci" deletes the program's own Node, in which this script may be running. Windows refuses that for a running program,
 * but lets it be renamed. It has two names, as one package links to the other's file, and the starters in ".bin".
 */
function moveOwnNodeAway() {
  mkdirSync(replacedNode, { recursive: true });
  for (const folder of ['.bin', 'node'].map((name) => path.join(root, 'node_modules', name)).filter(existsSync))
    for (const entry of readdirSync(folder, { recursive: true, withFileTypes: true }))
      if (!entry.isDirectory() && path.parse(entry.name).name === 'node')
        renameSync(path.join(entry.parentPath, entry.name), path.join(replacedNode, randomUUID()));
}

function removeReplacedNode() {
  try {
    rmSync(replacedNode, { recursive: true, force: true });
  } catch {
    // A desk that was started before still runs in it.
  }
}

function preparePackages() {
  removeReplacedNode();
  const isCurrent = packagesAreCurrent();
  if (isCurrent && hasOwnNode()) return;
  console.error('Installing packages…');
  // npm 10 knows no "allowScripts" and would compile better-sqlite3.
  if (!isCurrent) {
    moveOwnNodeAway();
    run('npm', ['ci', '--ignore-scripts']);
  }
  run('npm', ['rebuild', 'node']);
}

/** @param {string[]} packages */
function installFromDebian(packages) {
  const root = process.getuid?.() === 0;
  if (!isOnPath('apt-get') || (!root && !isOnPath('sudo'))) return false;
  console.error(`Installing ${packages.join(' and ')}…`);
  // Without a terminal to ask for the password, sudo fails by itself.
  const [command, ...prefix] = root ? ['apt-get'] : ['sudo', 'apt-get'];
  run(command, [...prefix, 'update', '-q']);
  run(command, [...prefix, 'install', '-y', '-q', '--no-install-recommends', ...packages]);
  return true;
}

function prepareBrowserAndDisplay() {
  const needsDisplay = process.platform === 'linux' && !process.env.DISPLAY && !isOnPath('Xvfb');
  const missing = [
    ...(findBrowser() ? [] : ['chromium', 'chromium-sandbox', 'chromium-l10n', 'fonts-noto-color-emoji']),
    ...(needsDisplay ? ['xvfb'] : []),
  ];
  if (missing.length === 0) return;
  if (!installFromDebian(missing))
    throw new PreparationError(
      findBrowser()
        ? 'There is no display here. Install Xvfb, or start from a graphical session.'
        : 'Nubo Desk needs a Chromium-based browser. Install Chromium, Chrome or Edge, or name it in KORVANE_BROWSER.',
    );
}

/** The Debian package of each command that `npm run package` calls. */
const PACKAGING = { makensis: 'nsis', 'x86_64-w64-mingw32-gcc': 'gcc-mingw-w64-x86-64-win32' };

function preparePackaging() {
  const missing = Object.entries(PACKAGING).flatMap(([command, name]) => (isOnPath(command) ? [] : [name]));
  if (missing.length > 0 && !installFromDebian(missing))
    throw new PreparationError(
      `The installer is made on Linux or macOS with ${Object.keys(PACKAGING).join(' and ')}. Install NSIS 3 and MinGW-w64.`,
    );
}

try {
  preparePackages();
  if (process.env.npm_lifecycle_event === 'prepackage') preparePackaging();
  else prepareBrowserAndDisplay();
} catch (error) {
  if (!(error instanceof PreparationError)) throw error;
  console.error(error.message);
  process.exitCode = 1;
}
