// Finds the installed Chromium-based browser that shows the window.
import { spawnSync } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import path from 'node:path';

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

/** @param {Environment} env @returns {string | null} the browser's file, or null where there is none */
export function findBrowser(env = process.env) {
  if (env.KORVANE_BROWSER) return env.KORVANE_BROWSER;
  const candidates = process.platform === 'win32' ? windowsCandidates(env) : pathCandidates(env);
  const found = candidates.find(isProgram);
  if (found || process.platform !== 'win32') return found ?? null;
  return registeredBrowsers().find(isProgram) ?? null;
}
