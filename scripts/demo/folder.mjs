// The folder of a demo: `gym` holds the service's records, `desk` the desk's own files.
import { copyFileSync, existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, statSync } from 'node:fs';
import path from 'node:path';

/** @param {string} folder @returns {Date | null} null for a folder without a demo */
function lastUse(folder) {
  const times = ['gym', 'desk']
    .map((part) => path.join(folder, part))
    .flatMap((part) => (existsSync(part) ? readdirSync(part).map((name) => statSync(path.join(part, name))) : []))
    .filter((stats) => stats.isFile())
    .map(({ mtimeMs }) => mtimeMs);
  return times.length > 0 ? new Date(Math.max(...times)) : null;
}

/** A finished wizard doesn't have to be repeated every day. @param {string} from @param {string} to */
function copySetup(from, to) {
  const wizard = path.join(from, 'onboarding.json');
  if (!existsSync(wizard) || JSON.parse(readFileSync(wizard, 'utf8')).status !== 'completed') return;
  mkdirSync(to, { recursive: true, mode: 0o700 });
  for (const name of ['onboarding.json', 'workstation.json'])
    if (existsSync(path.join(from, name))) copyFileSync(path.join(from, name), path.join(to, name));
}

/**
 * A demo that was used today is kept, and the service brings it up to date. One from an earlier day is set aside,
 * because classes, orders and tasks are dated from the day on which it was generated.
 * @param {string} folder @param {{ fresh?: boolean, keep?: boolean }} options @param {Date} now
 * @returns {string | null} what to tell the user
 */
export function prepareDemoFolder(folder, { fresh, keep }, now = new Date()) {
  if (fresh) rmSync(folder, { recursive: true, force: true });
  const used = lastUse(folder);
  // The user's day, not the gym's: what they entered this morning is still there in the afternoon, in any time zone.
  if (!used || keep || used.toDateString() === now.toDateString()) return null;
  const previous = `${folder}-previous`;
  rmSync(previous, { recursive: true, force: true });
  renameSync(folder, previous);
  copySetup(path.join(previous, 'desk'), path.join(folder, 'desk'));
  return `The demo was last used on ${used.toDateString()}, so today starts with a new one ("--keep" prevents that).
The earlier one is now in ${previous}.`;
}
