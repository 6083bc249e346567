// Builds the desk and its service when a source is newer than the last build.
import { spawnSync } from 'node:child_process';
import { readdirSync, statSync } from 'node:fs';
import path from 'node:path';

const root = path.resolve(import.meta.dirname, '..');
/**
 * Relative to the project's root. A change outside these entries doesn't cause a build.
 */
const SOURCES = ['main', 'platform', 'service', 'src', 'public', 'index.html', 'vite.config.ts', 'package-lock.json'];
const RESULTS = ['dist/index.html', 'dist-main/main.js', 'dist-main/bridge.js', 'dist-service/service.js'];

/** @param {string} entry @returns {number} */
function newestChange(entry) {
  // A missing entry counts as 0, older than any real file.
  const stats = statSync(entry, { throwIfNoEntry: false });
  if (!stats?.isDirectory()) return stats?.mtimeMs ?? 0;
  // The leading 0 keeps an empty folder from giving -Infinity.
  return Math.max(0, ...readdirSync(entry).map((name) => newestChange(path.join(entry, name))));
}

/** @param {string[]} entries */
const changesOf = (entries) => entries.map((entry) => newestChange(path.join(root, entry)));

export function build() {
  console.log('Building…');
  const vite = path.join(root, 'node_modules/vite/bin/vite.js');
  const { status } = spawnSync(process.execPath, [vite, 'build', '--app', '--logLevel', 'warn'], {
    cwd: root,
    stdio: 'inherit',
  });
  // The status is null when a signal ended Vite. A failed build ends the calling process too, so
  // callers continue only after a good one.
  if (status !== 0) process.exit(status ?? 1);
}

export function buildIfNeeded() {
  // The oldest result is compared with the newest source, so one missing result (0) is enough to
  // build. Equal times also build.
  if (Math.min(...changesOf(RESULTS)) <= Math.max(...changesOf(SOURCES))) build();
}
