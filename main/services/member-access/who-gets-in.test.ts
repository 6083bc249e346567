/** The terminals against the gym's books, after two computers have worked off their queues. */
import { randomUUID } from 'node:crypto';
import { expect, test, vi } from 'vitest';
import { addDaysToDay, todayInZone, zonedDayStartUtc } from '@/common/days/calendar-days';
import { members, membershipAdjustments, membershipHistory } from '@main/powersync/tables/members.tables';
import { users } from '@main/powersync/tables/users.tables';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { projectMember } from '../../../service/books/memberships';
import { Clock } from '../../../service/core/clock';
import type { Value } from '../../../service/core/rows';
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

/** As if each write had been uploaded and had reached both computers at once. */
const replica: ReplicaAccess = {
  isInitialized: () => true,
  getAll: async <Row>(sql: string, params: readonly unknown[] = []) => store.all<Row>(sql, ...(params as Value[])),
  getOptional: async <Row>(sql: string, params: readonly unknown[] = []) =>
    store.get<Row>(sql, ...(params as Value[])) ?? null,
  async execute(sql, params = []) {
    store.run(sql, ...params);
    return { rowsAffected: 1 };
  },
};

async function openTwoDesks() {
  for (const level of ['log', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  const { context, registry, clients, clock, addTerminal } = await createTerminalContext({ now: morning, replica });
  const doors = [await addTerminal({ branchId }, { name: 'Entrada' }), await addTerminal({ branchId })];
  const open = () => {
    const app = { ...context.app, userDataPath: temporaryFolder() };
    return createMemberAccess({ ...context, app }, { registry, clients });
  };
  const [sold, other] = [open(), open()];
  return {
    doors,
    sold,
    other,
    /** The scans run at most every half hour. */
    async workOff() {
      for (let round = 0; round < 3; round++) {
        for (const desk of [sold, other]) await desk.reconciler.runOnce('interval');
        await clock.advance(31 * 60_000);
      }
    },
  };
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
  /** What happens once the member is on the terminals. */
  after?: (visitor: Visitor) => unknown;
}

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
  'got the money back': {
    isAdmitted: false,
    after: (who) => changePeriods(who, { status: 'CANCELLED', cancellation_reason: 'Error' }),
  },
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
  const { doors, sold, workOff } = await openTwoDesks();
  const visitors = new Map<string, Visitor>();
  for (const [name, { periods = [MONTH], before }] of Object.entries(CASES)) {
    const id = addMemberWith(store, periods, { branchId });
    const userId = store.find(members, id)!.user_id!;
    store.transaction(() => store.update(users, userId, { name, last_name: randomUUID().slice(0, 8) }));
    const visitor = { id, userId };
    visitors.set(name, visitor);
    before?.(visitor);
    await sold.syncMemberToAccessControl(id);
  }
  for (const [name, { after }] of Object.entries(CASES)) after?.(visitors.get(name)!);
  await workOff();

  const admitted = (door: (typeof doors)[number]) =>
    Object.keys(CASES).filter((name) => {
      const number = store.find(members, visitors.get(name)!.id)!.device_employee_no;
      return number && door.wouldAdmit(number);
    });
  const expected = Object.keys(CASES).filter((name) => CASES[name]!.isAdmitted);
  expect(doors.map(admitted)).toEqual([expected, expected]);
  expect(wrongAtTheDoors(store, doors, { branchId, day: today })).toEqual([]);
});
