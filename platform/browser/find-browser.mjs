// Finds the installed Chromium-based browser that shows the window.
import { spawnSync } from 'node:child_process';
import { accessSync, constants, readdirSync } from 'node:fs';
import path from 'node:path';

/** The interface uses JavaScript that came with this version. */
export const OLDEST_VERSION = 110;

const ON_PATH = [
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'microsoft-edge',
  'brave-browser',
];

/** Edge comes with Windows; Chrome stands in where someone removed it. */
const ON_WINDOWS = [
  { program: 'msedge.exe', folder: 'Microsoft\\Edge\\Application' },
  { program: 'chrome.exe', folder: 'Google\\Chrome\\Application' },
];

/** @typedef {Record<string, string | undefined>} Environment */

/** @param {Environment} env @returns {string[]} where the browser may lie, best first */
function pathCandidates(env) {
  const folders = (env.PATH ?? '').split(path.posix.delimiter);
  return ON_PATH.flatMap((name) => folders.map((folder) => path.posix.join(folder, name)));
}

/** @param {Environment} env @returns {string[]} where the browser may lie, best first */
export function windowsCandidates(env) {
  const bases = [env['ProgramFiles(x86)'], env.ProgramFiles, env.LOCALAPPDATA];
  return ON_WINDOWS.flatMap(({ program, folder }) =>
    bases.flatMap((base) => (base ? [path.win32.join(base, folder, program)] : [])),
  );
}

/** @param {string} answer what `reg query … /ve` wrote @returns {string | null} the program's file */
export function fileInRegistryAnswer(answer) {
  return /REG_(?:EXPAND_)?SZ\s+"?([^"\r\n]+?)"?\s*$/m.exec(answer)?.[1] ?? null;
}

function registeredBrowsers() {
  const keys = ON_WINDOWS.flatMap(({ program }) =>
    ['HKLM', 'HKCU'].map((hive) => `${hive}\\SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\App Paths\\${program}`),
  );
  return keys.flatMap((key) => {
    const { stdout } = spawnSync('reg', ['query', key, '/ve'], { encoding: 'utf8', windowsHide: true });
    return fileInRegistryAnswer(stdout ?? '') ?? [];
  });
}

/** @param {string} file */
function isProgram(file) {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/**
 * Edge and Chrome lie beside a folder for each of their versions ("109.0.1518.140"), two while an update waits.
 * @param {string} file
 */
function isOutdated(file) {
  try {
    const versions = readdirSync(path.dirname(file)).flatMap((name) => /^(\d+)(?:\.\d+){3}$/.exec(name)?.[1] ?? []);
    return versions.length > 0 && versions.every((version) => Number(version) < OLDEST_VERSION);
  } catch {
    // Not every folder of programs can be listed.
    return false;
  }
}

/**
 * An outdated browser counts only where there is no other.
 * @param {Environment} env @returns {string | null} the browser's file, or null where there is none
 */
export function findBrowser(env = process.env) {
  if (env.KORVANE_BROWSER) return env.KORVANE_BROWSER;
  const isWindows = process.platform === 'win32';
  const found = (isWindows ? windowsCandidates(env) : pathCandidates(env)).filter(isProgram);
  const isUsable = (/** @type {string} */ file) => !isOutdated(file);
  if (isWindows && !found.some(isUsable)) found.push(...registeredBrowsers().filter(isProgram));
  return found.find(isUsable) ?? found[0] ?? null;
}
