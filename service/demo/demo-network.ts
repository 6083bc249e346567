/** The demo's devices: two terminals in the first branch, holding its members, and the fingerprint reader. */
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { addDaysToDay } from '@/common/days/calendar-days';
import { stripAccents } from '@/common/text/search';
import type { Store } from '../core/store';
import type { Adapter } from '../devices/adapters';
import { startSimulatedNetwork, type SimulatedNetwork } from '../devices/simulated-network';
import { templateOf } from '../devices/simulated-reader';
import type { TerminalState } from '../devices/terminal/terminal-state';
import { demoDay } from './builder';

/**
 * These names do two jobs: they create the terminals on a first start, and their count decides how
 * many terminals from the front of the network appear in `registered`. A terminal added later
 * through the network is saved with the rest but not listed there.
 */
const TERMINAL_NAMES = ['Torniquete de entrada', 'Puerta lateral'];
export const DEVICES_FILE = 'devices.json';
const TOUCH_MS = 900;
/**
 * Used as both the first and the last day of a window, so the window covers a single past day and
 * no current date falls in it.
 */
const REFUSING_DAY = '2010-01-01';

interface Holder {
  number: string;
  name: string;
  status: string | null;
  firstDay: string | null;
  lastDay: string | null;
  /** Null for whoever doesn't work here. */
  employedSince: string | null;
}

/**
 * Takes the branch with the lowest rowid. At least one branch must exist, because the result is
 * dereferenced without a check.
 */
export const firstBranchId = (store: Store): string =>
  store.get<{ id: string }>('SELECT id FROM "BRANCHES" ORDER BY rowid LIMIT 1')!.id;

/**
 * A correlated condition, not a whole query: the statement that embeds it must use the alias `m`
 * for a table with a `user_id`.
 */
export const IS_STAFF = 'EXISTS (SELECT 1 FROM "EMPLOYEES" e WHERE e.user_id = m.user_id AND e.is_active)';

/** The windows that a desk would have written by now; the gym also sells while the demo is closed. */
function readHolders(store: Store, now: number): Holder[] {
  const today = demoDay(now);
  return store
    .all<Holder>(
      `SELECT m.device_employee_no AS number, u.name || ' ' || u.last_name AS name,
         CASE m.status WHEN 'SUSPENDED' THEN m.status ELSE m.membership_status END AS status,
         coalesce(m.membership_coverage_start_date, m.membership_start_date) AS firstDay,
         m.membership_expiration_date AS lastDay,
         (SELECT e.start_date FROM "EMPLOYEES" e WHERE e.user_id = m.user_id AND e.is_active) AS employedSince
       FROM members m JOIN "USERS" u ON u.id = m.user_id
       WHERE m.device_employee_no IS NOT NULL AND m.deleted_at IS NULL AND m.preferred_branch_id = ?`,
      firstBranchId(store),
    )
    .map((holder) => {
      // Tested before the cut below, so an employee without a membership, whose `lastDay` would be
      // null, still gets a window. It runs from the start of employment to 365 days after today.
      if (holder.employedSince && holder.status !== 'ACTIVE')
        return { ...holder, firstDay: holder.employedSince, lastDay: addDaysToDay(today, 365) };
      // An expired membership is not cut here: it keeps its own `lastDay`, which has already
      // passed.
      const isCut = !holder.lastDay || holder.status === 'FROZEN' || holder.status === 'SUSPENDED';
      return isCut ? { ...holder, firstDay: REFUSING_DAY, lastDay: REFUSING_DAY } : holder;
    });
}

/** Continues with the devices as `save` left them in the folder. */
export async function openDemoNetwork(store: Store, folder: string, now: number) {
  const file = path.join(folder, DEVICES_FILE);
  // Null means a first start. That decides below whether everybody is enrolled or just the known
  // persons are brought up to date.
  const kept = existsSync(file)
    ? (JSON.parse(readFileSync(file, 'utf8')) as { adapters: Adapter[]; terminals: TerminalState[] })
    : null;
  const network: SimulatedNetwork = await startSimulatedNetwork({ adapters: kept?.adapters });
  network.reader.set({ touchesAfterMs: TOUCH_MS });
  const holders = readHolders(store, now);
  for (const state of kept?.terminals ?? TERMINAL_NAMES.map((name) => ({ name, sendsPictures: true }))) {
    const terminal = await network.addTerminal(state);
    for (const { number, name, status, firstDay, lastDay } of holders) {
      // With a saved network, the terminals keep what they held: a person missing from one is not
      // put back, and somebody no longer ACTIVE keeps the window saved there. Current members that
      // the terminal knows get their new dates.
      if (kept && !(status === 'ACTIVE' && terminal.state.persons[number])) continue;
      terminal.putPerson(number, stripAccents(name), firstDay!.slice(0, 10), lastDay!.slice(0, 10));
      // Finger 1 is enrolled on the first start alone; later starts rely on the fingerprints in
      // the saved state.
      if (!kept) terminal.state.fingerprints[number] = { 1: templateOf(number) };
    }
  }
  return {
    network,
    /** What a desk of this gym has in its registry. */
    registered: network.terminals.slice(0, TERMINAL_NAMES.length).map(({ address, state }) => ({
      branchId: firstBranchId(store),
      name: state.name,
      ipAddress: address ?? state.ipAddress,
      macAddress: state.mac.replaceAll(':', '-'),
      username: state.username,
      password: state.password,
      currentPersons: Object.keys(state.persons).length,
    })),
    // Reads the adapters and states when called, so changes made since opening are included, and
    // replaces the whole file.
    save: () =>
      writeFileSync(
        file,
        JSON.stringify({ adapters: network.adapters, terminals: network.terminals.map(({ state }) => state) }),
      ),
  };
}

export type RegisteredTerminal = Awaited<ReturnType<typeof openDemoNetwork>>['registered'][number];
