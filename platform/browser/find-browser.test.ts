/*
 * Checks the search for a browser in its parts: the candidate paths, the reading of a registry
 * answer, and the choice among files that exist. The choice is tested on temporary folders with an
 * environment of its own, so the browsers installed on the computer don't matter.
 */
import { chmodSync, mkdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { fileInRegistryAnswer, findBrowser, windowsCandidates } from './find-browser.mjs';

test('looks for Edge in all its places on Windows before it takes Chrome', () => {
  const env = {
    'ProgramFiles(x86)': 'C:\\Program Files (x86)',
    ProgramFiles: 'C:\\Program Files',
    LOCALAPPDATA: 'C:\\Users\\caja\\AppData\\Local',
  };
  expect(windowsCandidates(env)).toEqual([
    'C:\\Program Files (x86)\\Microsoft\\Edge\\Application\\msedge.exe',
    'C:\\Program Files\\Microsoft\\Edge\\Application\\msedge.exe',
    'C:\\Users\\caja\\AppData\\Local\\Microsoft\\Edge\\Application\\msedge.exe',
    'C:\\Program Files (x86)\\Google\\Chrome\\Application\\chrome.exe',
    'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
    'C:\\Users\\caja\\AppData\\Local\\Google\\Chrome\\Application\\chrome.exe',
  ]);
});

// The header line put before each answer holds no `REG_SZ`, so a match has to come from the
// value's line. There spaces and brackets belong to the path, while quotes and line ends don't.
test.each([
  ['    (Default)    REG_SZ    D:\\Apps\\Edge (beta)\\msedge.exe\r\n', 'D:\\Apps\\Edge (beta)\\msedge.exe'],
  ['    (Predeterminado)    REG_SZ    "C:\\Chrome\\chrome.exe"\r\n\r\n', 'C:\\Chrome\\chrome.exe'],
  ['ERROR: The system was unable to find the specified registry key or value.\r\n', null],
])('reads the registry answer %j', (answer, file) => {
  expect(fileInRegistryAnswer(`\r\nHKEY_LOCAL_MACHINE\\SOFTWARE\\…\\msedge.exe\r\n${answer}`)).toBe(file);
});

test.skipIf(process.platform === 'win32')('takes the first that can be run, unless the setting names one', () => {
  const folder = temporaryFolder();
  // `chromium` ranks first but gets no right to run, so the search passes over it.
  for (const name of ['chromium', 'google-chrome']) writeFileSync(path.join(folder, name), '');
  chmodSync(path.join(folder, 'google-chrome'), 0o755);
  const PATH = `/nowhere${path.delimiter}${folder}`;
  expect(findBrowser({ PATH })).toBe(path.join(folder, 'google-chrome'));
  // The setting is returned without a look at the disk, so this file needn't exist.
  expect(findBrowser({ PATH, KORVANE_BROWSER: '/opt/browser' })).toBe('/opt/browser');
  expect(findBrowser({ PATH: '/nowhere' })).toBeNull();
});

test.skipIf(process.platform === 'win32')('takes an outdated one only where there is no other', () => {
  const install = (name: string, ...versions: string[]) => {
    const folder = temporaryFolder();
    writeFileSync(path.join(folder, name), '', { mode: 0o755 });
    for (const version of versions) mkdirSync(path.join(folder, version));
    return folder;
  };
  const old = install('chromium', '109.0.1518.140', 'Locales');
  const updating = install('google-chrome', '109.0.5414.120', '131.0.6778.86');
  const older = install('google-chrome', '99.0.4844.84');
  const find = (...folders: string[]) => findBrowser({ PATH: folders.join(path.delimiter) });
  // 109 beside 131 is an update that waits, so that folder isn't outdated. `Locales` is no version
  // and doesn't count.
  expect(find(older, old, updating)).toBe(path.join(updating, 'google-chrome'));
  // With both outdated the first candidate wins. Names go before folders, so `chromium` comes
  // first although its folder is second in `PATH`.
  expect(find(older, old)).toBe(path.join(old, 'chromium'));
});
