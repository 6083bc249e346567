/** A branch with simulated terminals and the services that write members on them. At the gym it is 15 June 2026. */
import { readFileSync } from 'node:fs';
import path from 'node:path';
import { vi } from 'vitest';
import { registerMemberAccessHandlers } from '@main/api/access-control/register-member-access-handlers';
import type { SqlRow } from '@main/bridge/types/db.types';
import type { SyncMemberOptions } from '@main/bridge/types/member-access.types';
import type { AccessControlDevice } from '@main/bridge/types/terminals.types';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { createWindowRequests } from '@main/shell/testing/window-requests';
import type { SimulatedTerminal } from '../../../../service/devices/terminal/simulated-terminal';
import type { TerminalState } from '../../../../service/devices/terminal/terminal-state';
import { createTerminalContext } from '../../terminals/testing/terminal-context';
import { createMemberAccess } from '../create-member-access';
import type { OutboxEntry } from '../sync-outbox';

/** 20:00 at the gym, and already the next day in UTC. */
const NOW = '2026-06-16T02:00:00Z';

/**
 * The first and the last day, both included, joined by two dots. The helpers here split it at the
 * dots, and `windowOn` gives the same form back, so the two can be compared as text.
 */
export const JUNE = '2026-06-01..2026-06-30';
export const SENTINEL = '2010-01-01..2010-01-01';

/**
 * Without days all three dates are null, as for somebody who never had a membership or whose end
 * isn't known. The coverage begins on the same day as the membership; a test that needs another
 * one must override it.
 */
export const membership = (status: string, days: string | null) => {
  const [first = null, last = null] = days?.split('..') ?? [];
  return {
    membership_status: status,
    membership_start_date: first,
    membership_coverage_start_date: first,
    membership_expiration_date: last,
  };
};

/**
 * Hands the days of a sale to the sync directly, so a test can sync them while the member's row
 * has others.
 */
export function soldDays(saleId: string, days: string): SyncMemberOptions {
  const [first, last] = days.split('..') as [string, string];
  return { saleId, membershipOverride: { startDate: first, coverageStartDate: first, expirationDate: last } };
}

/** The days of the person's window, in the form of `JUNE`; undefined when the terminal doesn't hold them. */
export function windowOn({ state }: SimulatedTerminal, employeeNo: string): string | undefined {
  // For a person who isn't there `beginTime` is undefined, and that is what the caller gets. Only
  // the times of a whole day are cut off: another hour stays in the text and makes a comparison
  // with `JUNE` fail.
  const { beginTime, endTime } = state.persons[employeeNo]?.Valid ?? {};
  return beginTime && `${beginTime.replace('T00:00:00', '')}..${endTime!.replace('T23:59:59', '')}`;
}

/**
 * Looks for a part of the call's text among all requests the terminal has recorded, so a short
 * `match` may count several kinds of calls.
 */
export const callsTo = ({ requests }: SimulatedTerminal, match: string): number =>
  requests.filter(({ call }) => call.includes(match)).length;

export async function openBranch() {
  // Keeps the output of the tests quiet. The spies stay until the test setup restores them.
  for (const level of ['log', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  const test = await createTerminalContext({ now: NOW });
  const { context, memory, registry, clients } = test;
  memory.put('GYMS', { id: 'gym', timezone: 'America/Mexico_City' });
  // Both doors are in the first branch. The second has none until a test adds one.
  memory.put('BRANCHES', ...['centro', 'norte'].map((id) => ({ id, gym_id: 'gym', is_active: 1 })));

  const addDoor = (branchId: string, state: Partial<TerminalState> = {}) => test.addTerminal({ branchId }, state);
  const doors = [await addDoor('centro', { name: 'Entrada' }), await addDoor('centro', { name: 'Lateral' })] as const;
  // Reads the database each time, so it shows what the services have written since.
  const row = (id: string) => memory.db.prepare('SELECT * FROM members WHERE id = ?').get(id) as SqlRow;
  const outboxFile = path.join(context.app.userDataPath, 'access-sync-outbox.json');

  /** The program as it starts, with nothing in memory. */
  function start(userDataPath = context.app.userDataPath, own = registry) {
    // The folder is what tells one computer from another: the files are kept there, while the
    // database, the clock and the clients stay shared.
    const app = { ...context.app, userDataPath };
    const access = createMemberAccess({ ...context, app }, { registry: own, clients });
    const { requests, ask } = createWindowRequests();
    // The tests ask by the name of a request, so the handlers are exercised together with the
    // services.
    registerMemberAccessHandlers(requests, access);
    return {
      access,
      ask,
      sync: (id: string, options?: SyncMemberOptions) => ask('db:access-control:sync-member', id, options),
      sweep: () => access.reconciler.runOnce('interval'),
      queued: async () => [...(await access.outbox.miembrosPendientes())],
    };
  }

  return {
    ...test,
    ...start(),
    // The same folder with new services: saved files remain, and what was only in memory is gone.
    restart: () => start(),
    /** Another computer of the gym, which has never seen these terminals. With `only`, it has just that one. */
    openDesk: (only?: { device: AccessControlDevice }) =>
      start(temporaryFolder(), {
        ...registry,
        // Narrows only the listing; the other methods of the registry still know all the
        // terminals.
        list: async (options) => (await registry.list(options)).filter(({ id }) => !only || id === only.device.id),
      }),
    doors,
    addDoor,
    row,
    outboxFile,
    // Reads the file itself, so it shows what a restart would find and not what the program has in
    // memory.
    savedEntries: () => (JSON.parse(readFileSync(outboxFile, 'utf8')) as { entries: OutboxEntry[] }).entries,
    windows: (employeeNo: string) => doors.map((door) => windowOn(door, employeeNo)),
    /** As the sync would. */
    change: (id: string, columns: SqlRow) => memory.put('members', { ...row(id), ...columns }),

    /** Active in June and named "<id> Núñez". With `number` the member is on both doors, with the days of `held`. */
    addMember(
      id: string,
      { number, held = JUNE, ...columns }: { number?: string; held?: string | null } & SqlRow = {},
    ) {
      // The id doubles as the first name, so a person on a terminal can be matched to the member
      // by eye.
      memory.put('USERS', { id: `user-${id}`, name: id, last_name: 'Núñez' });
      // `columns` comes last, so a test can override anything, the membership included.
      memory.put('members', {
        id,
        gym_id: 'gym',
        user_id: `user-${id}`,
        preferred_branch_id: 'centro',
        access_control_status: number ? 'REGISTERED' : 'NOT_SYNCED',
        device_employee_no: number ?? null,
        device_person_id: number ?? null,
        ...membership('ACTIVE', JUNE),
        ...columns,
      });
      // With `held` null the member has a number in the row but no entry on the doors.
      if (number && held) for (const door of doors) door.putPerson(number, `${id} Nunez`, ...held.split('..'));
    },

    // One employment per member: the id is fixed, so a second call changes the first one instead
    // of adding another.
    employ: (id: string, columns: SqlRow = {}) =>
      memory.put('EMPLOYEES', {
        id: `employee-${id}`,
        gym_id: 'gym',
        user_id: `user-${id}`,
        is_active: 1,
        start_date: '2026-01-10',
        ...columns,
      }),

    putSale: (id: string, status = 'COMPLETED') => memory.put('sales', { id, status }),

    // The id comes from the sale, so a second call for the same sale concerns the same period. The
    // user needn't be among the members.
    putPeriod: (id: string, saleId: string, status: string, lastDay: string) =>
      memory.put('MEMBERSHIP_HISTORY', {
        id: `period-${saleId}`,
        user_id: `user-${id}`,
        sale_id: saleId,
        status,
        expiration_date: lastDay,
      }),
  };
}

export type Branch = Awaited<ReturnType<typeof openBranch>>;
