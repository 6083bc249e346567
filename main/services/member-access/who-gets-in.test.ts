/**
 * The terminals against the gym's books, after two computers have worked off their queues. Nobody has signed in at a third
 * one, which still has the data of before.
 */
import { randomUUID } from 'node:crypto';
import path from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { addDaysToDay, todayInZone, zonedDayStartUtc } from '@/common/days/calendar-days';
import { members, membershipAdjustments, membershipHistory } from '@main/powersync/tables/members.tables';
import { users } from '@main/powersync/tables/users.tables';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { projectMember } from '../../../service/books/memberships';
import { Clock } from '../../../service/core/clock';
import type { Value } from '../../../service/core/rows';
import { Store } from '../../../service/core/store';
import { addMemberWith, type TestPeriod } from '../../../service/testing/member-with-periods';
import { startTestGym } from '../../../service/testing/test-gym';
import { addEmployee } from '../../../service/testing/test-staff';
import { wrongAtTheDoors } from '../../../service/testing/who-may-enter';
import type { ReplicaAccess } from '../access/access-context';
import { createTerminalContext } from '../terminals/testing/terminal-context';
import { createMemberAccess } from './create-member-access';

const { store, as } = await startTestGym();
const manager = as('manager');
const { branchId } = manager;
const ZONE = 'America/Mexico_City';
const today = todayInZone(ZONE);
/** The scans take an hour and a half, which must not run into the next day. */
const morning = zonedDayStartUtc(today, ZONE) + 8 * 3_600_000;
const day = (days: number) => addDaysToDay(today, days);
const MONTH: TestPeriod = [-10, 20];

const replicaOf = (books: Store, isCurrent: boolean): ReplicaAccess => ({
  isInitialized: () => true,
  isCurrent: () => isCurrent,
  getAll: async <Row>(sql: string, params: readonly unknown[] = []) => books.all<Row>(sql, ...(params as Value[])),
  getOptional: async <Row>(sql: string, params: readonly unknown[] = []) =>
    books.get<Row>(sql, ...(params as Value[])) ?? null,
  async execute(sql, params = []) {
    books.run(sql, ...params);
    return { rowsAffected: 1 };
  },
});

/** As if each write had been uploaded and had reached every computer at once. */
const replica = replicaOf(store, true);

async function openDesks() {
  for (const level of ['log', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  const { context, registry, clients, clock, addTerminal } = await createTerminalContext({ now: morning, replica });
  const doors = [await addTerminal({ branchId }, { name: 'Entrada' }), await addTerminal({ branchId })] as const;
  const open = (userDataPath = temporaryFolder(), own = replica) =>
    createMemberAccess({ ...context, app: { ...context.app, userDataPath }, replica: own }, { registry, clients });
  const [sold, other] = [open(), open()];
  return {
    doors,
    open,
    sold,
    other,
    /** The scans run at most every half hour. */
    async workOff(andThen = async () => {}) {
      for (let round = 0; round < 3; round++) {
        for (const desk of [sold, other]) await desk.reconciler.runOnce('interval');
        await andThen();
        await clock.advance(31 * 60_000);
      }
    },
  };
}

/** What a computer has that was last synced now. */
async function copyOfBooks(): Promise<ReplicaAccess> {
  const file = path.join(temporaryFolder(), 'books.db');
  await store.sql.backup(file);
  const copy = new Store(file, () => new Date().toISOString());
  onTestFinished(() => void copy.sql.close());
  return replicaOf(copy, false);
}

interface Visitor {
  id: string;
  userId: string;
}

const project = (userId: string) =>
  projectMember({ store, clock: new Clock(), session: { gymId: store.find(users, userId)!.gym_id!, userId } }, userId);

/** Changes the member's periods, as the server would. */
function changePeriods({ userId }: Visitor, columns: Parameters<typeof store.update<typeof membershipHistory>>[2]) {
  for (const { id } of store.all<{ id: string }>('SELECT id FROM "MEMBERSHIP_HISTORY" WHERE user_id = ?', userId))
    store.transaction(() => store.update(membershipHistory, id, columns));
  store.transaction(() => project(userId));
}

interface Case {
  isAdmitted: boolean;
  periods?: TestPeriod[];
  before?: (visitor: Visitor) => unknown;
  /** What happens once the member is on the terminals, and every computer knows. */
  earlier?: (visitor: Visitor) => unknown;
  /** What the third computer doesn't know. */
  after?: (visitor: Visitor) => unknown;
  /** For a month from today, after all that. */
  isSold?: true;
}

const pay = ({ userId }: Visitor) =>
  store.transaction(() => {
    const { gym_id } = store.find(users, userId)!;
    const dates = { start_date: today, expiration_date: day(30) };
    store.insert(membershipHistory, { gym_id, user_id: userId, ...dates, payment_method: 'CASH', status: 'ACTIVE' });
    project(userId);
  });
const lapse = (who: Visitor) => changePeriods(who, { expiration_date: day(-1) });
const refund = (who: Visitor) => changePeriods(who, { status: 'CANCELLED', cancellation_reason: 'Error' });

const employ = ({ userId }: Visitor) => addEmployee(store, manager, { userId });
const dismiss = ({ userId }: Visitor) =>
  store.transaction(() => store.run('UPDATE "EMPLOYEES" SET is_active = 0 WHERE user_id = ?', userId));

const CASES: Record<string, Case> = {
  'has paid': { isAdmitted: true },
  'has paid until today': { isAdmitted: true, periods: [[-30, 0]] },
  'had paid until yesterday': { isAdmitted: false, periods: [[-31, -1]] },
  'lost the days that were left': {
    isAdmitted: false,
    after: (who) => {
      store.transaction(() => store.insert(membershipAdjustments, { member_id: who.id, days: -21 }));
      changePeriods(who, { expiration_date: day(-1) });
    },
  },
  'has renewed': { isAdmitted: true, earlier: lapse, isSold: true },
  'has renewed after a suspension': {
    isAdmitted: true,
    earlier: (who) => changePeriods(who, { status: 'SUSPENDED' }),
    after: (who) => changePeriods(who, { status: 'ACTIVE' }),
    isSold: true,
  },
  'has paid from tomorrow on': { isAdmitted: false, periods: [[1, 31]] },
  'is frozen': { isAdmitted: false, after: (who) => changePeriods(who, { status: 'FROZEN' }) },
  'is suspended': { isAdmitted: false, after: (who) => changePeriods(who, { status: 'SUSPENDED' }) },
  'has a suspended account': {
    isAdmitted: false,
    after: ({ id }) => store.transaction(() => store.update(members, id, { status: 'SUSPENDED' })),
  },
  'has an account in a state of a newer server': {
    isAdmitted: true,
    after: ({ id }) => store.transaction(() => store.run("UPDATE members SET status = 'VIP' WHERE id = ?", id)),
  },
  'has a membership in a state of a newer server, and got the money back for the next': {
    isAdmitted: true,
    periods: [MONTH, [21, 51]],
    after: ({ id, userId }) =>
      store.transaction(() => {
        const next = 'WHERE user_id = ? AND start_date > ?';
        store.run(`UPDATE "MEMBERSHIP_HISTORY" SET status = 'CANCELLED' ${next}`, userId, today);
        store.run("UPDATE members SET membership_status = 'GRACE' WHERE id = ?", id);
      }),
  },
  'got the money back': { isAdmitted: false, after: refund },
  'got the money back, and has paid again': { isAdmitted: true, earlier: refund, isSold: true },
  'has never paid': { isAdmitted: false, periods: [] },
  'works here': { isAdmitted: true, periods: [], before: employ },
  'works here, with a frozen membership': {
    isAdmitted: true,
    before: employ,
    after: (who) => changePeriods(who, { status: 'FROZEN' }),
  },
  'works here until yesterday': {
    isAdmitted: false,
    periods: [],
    before: employ,
    after: ({ userId }) =>
      store.transaction(() => store.run('UPDATE "EMPLOYEES" SET end_date = ? WHERE user_id = ?', day(-1), userId)),
  },
  'worked here, and has frozen the membership': {
    isAdmitted: false,
    before: employ,
    after(who) {
      changePeriods(who, { status: 'FROZEN' });
      dismiss(who);
    },
  },
  'worked here': { isAdmitted: false, periods: [], before: employ, after: dismiss },
  'worked here, and has paid since': { isAdmitted: true, periods: [], before: employ, earlier: dismiss, isSold: true },
  'has been hired': { isAdmitted: true, earlier: lapse, after: employ },
  'worked here, and has paid': { isAdmitted: true, before: employ, after: dismiss },
  'worked here, and has paid from tomorrow on': {
    isAdmitted: false,
    periods: [[1, 31]],
    before: employ,
    after: dismiss,
  },
  'got the money back, and works here': {
    isAdmitted: true,
    before: employ,
    after: (who) => changePeriods(who, { status: 'CANCELLED' }),
  },
};

test('both doors admit those who may enter, and nobody else', async () => {
  const { doors, open, sold, workOff } = await openDesks();
  const visitors = new Map<string, Visitor>();
  const numberOf = (name: string) => store.find(members, visitors.get(name)!.id)!.device_employee_no;
  /** On the terminals, with a finger. */
  async function register(name: string) {
    await sold.syncMemberToAccessControl(visitors.get(name)!.id);
    const number = numberOf(name);
    if (number) for (const { state } of doors) state.fingerprints[number] ??= { 1: name };
  }
  for (const [name, { periods = [MONTH], before }] of Object.entries(CASES)) {
    const id = addMemberWith(store, periods, { branchId });
    const userId = store.find(members, id)!.user_id!;
    store.transaction(() => store.update(users, userId, { name, last_name: randomUUID().slice(0, 8) }));
    visitors.set(name, { id, userId });
    before?.({ id, userId });
    await register(name);
  }
  for (const [name, { earlier }] of Object.entries(CASES)) earlier?.(visitors.get(name)!);
  await workOff();

  // Its last work is left half done.
  const folder = temporaryFolder();
  const evening = open(folder);
  await evening.outbox.enqueueMany([...visitors.values()].map(({ id }) => id));
  doors[1].set({ on: false });
  await evening.reconciler.runOnce('interval');
  evening.reconciler.stop();
  doors[1].set({ on: true });
  const signInPage = open(folder, await copyOfBooks());

  for (const [name, { after, isSold }] of Object.entries(CASES)) {
    after?.(visitors.get(name)!);
    if (isSold) pay(visitors.get(name)!);
    if (isSold) await register(name);
  }
  await workOff(async () => {
    await signInPage.reconciler.runOnce('interval');
    for (const { id } of visitors.values()) await signInPage.repararCredencialAhora(id, 'lo rechazó el terminal');
  });

  const admitted = (door: (typeof doors)[number]) =>
    Object.keys(CASES).filter((name) => {
      const number = numberOf(name);
      return number && door.wouldAdmit(number) && door.state.fingerprints[number];
    });
  const expected = Object.keys(CASES).filter((name) => CASES[name]!.isAdmitted);
  expect(doors.map(admitted)).toEqual([expected, expected]);
  expect(wrongAtTheDoors(store, doors, { branchId, day: today })).toEqual([]);
});
