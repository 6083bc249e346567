/*
 * Checks when a demo folder is kept and when it is set aside. Each case builds a folder whose
 * files carry chosen modification times, passes it to prepareDemoFolder with a fixed present, and
 * looks at what is left on disk. All times are local, as is the day that the code compares, so the
 * results don't depend on the computer's time zone.
 */
import { existsSync, mkdirSync, readdirSync, utimesSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { prepareDemoFolder } from './folder.mjs';

/** @param {{ gym: string, desk?: string, wizard?: string }} used local times of the last writes */
function demoFolder({ gym, desk = gym, wizard = 'completed' }) {
  const folder = path.join(temporaryFolder(), '2000');
  const write = (/** @type {string} */ name, /** @type {string} */ time, text = '') => {
    const file = path.join(folder, name);
    mkdirSync(path.dirname(file), { recursive: true });
    writeFileSync(file, text);
    // The last use is read from modification times, and writing the file has just set the real
    // present.
    utimesSync(file, new Date(time), new Date(time));
  };
  write('gym/gym.db', gym);
  write('desk/replica.db', desk);
  write('desk/workstation.json', gym);
  write('desk/onboarding.json', gym, JSON.stringify({ status: wizard }));
  return folder;
}

const NOW = new Date('2026-03-11T23:30');

test.each([
  ["used this morning, though the gym's day and UTC's have changed since", { gym: '2026-03-11T00:05' }, {}],
  ['used today only offline', { gym: '2026-03-10T18:00', desk: '2026-03-11T09:00' }, {}],
  ['of last week, with --keep', { gym: '2026-03-04T12:00' }, { keep: true }],
])('a demo is kept: %s', (_, used, options) => {
  const folder = demoFolder(used);
  expect(prepareDemoFolder(folder, options, NOW)).toBeNull();
  expect(['gym/gym.db', 'desk/replica.db'].filter((name) => !existsSync(path.join(folder, name)))).toEqual([]);
});

test.each([
  ['completed', ['desk', 'onboarding.json', 'workstation.json']],
  ['pending', []],
])("yesterday's demo is set aside with a notice (wizard %s)", (wizard, left) => {
  // Only 23 hours and 40 minutes before NOW, but on another day.
  const folder = demoFolder({ gym: '2026-03-10T23:50', wizard });
  expect(prepareDemoFolder(folder, {}, NOW)).toContain(`${folder}-previous`);
  expect(existsSync(path.join(`${folder}-previous`, 'gym/gym.db'))).toBe(true);
  // With a pending wizard nothing is copied, so the folder doesn't exist.
  const names = existsSync(folder) ? readdirSync(folder, { recursive: true, withFileTypes: true }) : [];
  expect(names.map(({ name }) => name).toSorted()).toEqual(left);
});
