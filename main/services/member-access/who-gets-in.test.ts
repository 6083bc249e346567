/**
 * The terminals against the gym's books, after two computers have worked off their queues. Nobody has signed in at a third
 * one, which still has the data of before.
 */
import { randomUUID } from 'node:crypto';
import path from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { addDaysToDay, daysBetween, todayInZone, zonedDayStartUtc } from '@/common/days/calendar-days';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '@/common/days/time-zones';
import { members, membershipAdjustments, membershipHistory } from '@main/powersync/tables/members.tables';
import { users } from '@main/powersync/tables/users.tables';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { projectMember } from '../../../service/books/memberships';
import { Clock } from '../../../service/core/clock';
import type { Value } from '../../../service/core/rows';
import { Store } from '../../../service/core/store';
import type { Person } from '../../../service/devices/terminal/terminal-state';
import { addMemberWith, type TestPeriod } from '../../../service/testing/member-with-periods';
import { startTestGym } from '../../../service/testing/test-gym';
import { addEmployee } from '../../../service/testing/test-staff';
import { wrongAtTheDoors } from '../../../service/testing/who-may-enter';
import type { ReplicaAccess } from '../access/access-context';
import { createTerminalContext } from '../terminals/testing/terminal-context';
import { createMemberAccess } from './create-member-access';
import { VENTANA_CENTINELA } from './validity-window';

/**
 * One gym and one store serve both tests, so the members that the first test adds are still in the
 * books when the second one runs. Each test builds its own terminals and clock through openDesks.
 */
const { store, as } = await startTestGym();
const manager = as('manager');
const { branchId } = manager;
const ZONE = 'America/Mexico_City';
/**
 * Read once when the module loads; day() and the case tables count from this value. It stays put
 * when the second test moves the terminals' clock on by a day.
 */
const today = todayInZone(ZONE);
/** The scans take an hour and a half, which must not run into the next day. */
const morning = zonedDayStartUtc(today, ZONE) + 8 * HOUR_MS;
const day = (days: number) => addDaysToDay(today, days);
/**
 * Offsets from today for the first and the last day: it began ten days ago and runs for twenty
 * more. Cases that leave out `periods` get this one, while an explicit empty list means no period
 * at all.
 */
const MONTH: TestPeriod = [-10, 20];

/**
 * Puts the asynchronous replica interface over a synchronous store. `isCurrent` is fixed per
 * replica, which is how a test makes a computer whose data is behind. `execute` reports one
 * affected row whatever the statement did, so no test can rest on that count.
 */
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
  // The default folder is evaluated on each call, so two plain calls give two computers with
  // separate local data. Passing the same folder twice reopens one computer's data, as the first
  // test does to carry over unfinished work.
  const open = (userDataPath = temporaryFolder(), own = replica) =>
    createMemberAccess({ ...context, app: { ...context.app, userDataPath }, replica: own }, { registry, clients });
  const [sold, other] = [open(), open()];
  return {
    clock,
    doors,
    open,
    sold,
    other,
    /** The scans run at most every half hour. */
    async workOff(andThen = async () => {}) {
      // Three rounds of 31 minutes take 93 minutes, from 08:00 to 09:33. Each step is longer than
      // the half hour between scans, so a scan is due again in every round.
      for (let round = 0; round < 3; round++) {
        for (const desk of [sold, other]) await desk.reconciler.runOnce('interval');
        await andThen();
        await clock.advance(31 * MINUTE_MS);
      }
    },
  };
}

/** What a computer has that was last synced now. */
async function copyOfBooks(): Promise<Store> {
  const file = path.join(temporaryFolder(), 'books.db');
  // A snapshot: later writes to the shared store don't reach the copy, nor the other way round.
  // The moment of the call therefore decides what the computer using it knows.
  await store.sql.backup(file);
  const copy = new Store(file, () => new Date().toISOString());
  onTestFinished(() => void copy.sql.close());
  return copy;
}

interface Visitor {
  id: string;
  userId: string;
}

const project = (userId: string, books = store) =>
  projectMember(
    { store: books, clock: new Clock(), session: { gymId: books.find(users, userId)!.gym_id!, userId } },
    userId,
  );

/** Changes the member's periods that end today or later, as the server would. */
function changePeriods(
  { userId }: Visitor,
  columns: Parameters<typeof store.update<typeof membershipHistory>>[2],
  books = store,
) {
  // The status isn't part of the condition, so a period suspended in one step is found again by
  // the next, which can make it active. A period that lapse has moved to yesterday is no longer
  // found.
  const running = 'SELECT id FROM "MEMBERSHIP_HISTORY" WHERE user_id = ? AND expiration_date >= ?';
  books.transaction(() => {
    for (const { id } of books.all<{ id: string }>(running, userId, today))
      books.update(membershipHistory, id, columns);
    // Runs in the same transaction as the changed periods, so the books don't show the new periods
    // beside a member row that has yet to be projected.
    project(userId, books);
  });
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

/**
 * The `books` parameter decides who learns of the sale: the shared store by default, or the
 * offline computer's copy in the second test. The period starts today, so it overlaps one that
 * ends today by a day.
 */
const pay = ({ userId }: Visitor, books = store) =>
  books.transaction(() => {
    const { gym_id } = books.find(users, userId)!;
    const dates = { start_date: today, expiration_date: day(30) };
    books.insert(membershipHistory, { gym_id, user_id: userId, ...dates, payment_method: 'CASH', status: 'ACTIVE' });
    project(userId, books);
  });
const lapse = (who: Visitor) => changePeriods(who, { expiration_date: day(-1) });
const refund = (who: Visitor) => changePeriods(who, { status: 'CANCELLED', cancellation_reason: 'Error' });

const employ = ({ userId }: Visitor, books = store) => addEmployee(books, manager, { userId });
/**
 * Clears the flag and leaves the end date alone, whereas leaveToday sets an end date and leaves
 * the flag. Both ways of ending an employment are covered because of that.
 */
const dismiss = ({ userId }: Visitor) =>
  store.transaction(() => store.run('UPDATE "EMPLOYEES" SET is_active = 0 WHERE user_id = ?', userId));

/**
 * The key is also the user's first name and the content of the test finger. A case goes through
 * `before`, registration, `earlier`, a full round of syncs, `after`, and last the sale if `isSold`
 * is set.
 */
const CASES: Record<string, Case> = {
  'has paid': { isAdmitted: true },
  'has paid until today': { isAdmitted: true, periods: [[-30, 0]] },
  'had paid until yesterday': { isAdmitted: false, periods: [[-31, -1]] },
  'lost the days that were left': {
    isAdmitted: false,
    // The month ends on day 20, and 21 days less make it yesterday. The adjustment row is the
    // trace that withdrawnMembers can follow: day -1 plus the 21 days taken gives day 20, which is
    // not before today, so the doors may still hold that window.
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
    // Only the period from day 21 to 51 is cancelled, since the running one started before today.
    // A cancelled period that ends in the future is what withdrawnMembers looks for, yet a status
    // that this program doesn't know must not get the member closed.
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
  // Looked up anew each time, because a member may get a number only at a later sync. Somebody
  // without one has no entry on the doors, and so gets no finger in register.
  const numberOf = (name: string) => store.find(members, visitors.get(name)!.id)!.device_employee_no;
  /** On the terminals, with a finger. */
  async function register(name: string) {
    await sold.syncMemberToAccessControl(visitors.get(name)!.id);
    const number = numberOf(name);
    // A finger that is already there is kept; `??=` adds one only where the number has none.
    if (number) for (const { state } of doors) state.fingerprints[number] ??= { 1: name };
  }
  for (const [name, { periods = [MONTH], before }] of Object.entries(CASES)) {
    const id = addMemberWith(store, periods, { branchId });
    const userId = store.find(members, id)!.user_id!;
    // Both tables have keys such as 'has renewed' and share one store, so the random last name
    // keeps the full names apart.
    store.transaction(() => store.update(users, userId, { name, last_name: randomUUID().slice(0, 8) }));
    visitors.set(name, { id, userId });
    before?.({ id, userId });
    await register(name);
  }
  for (const [name, { earlier }] of Object.entries(CASES)) earlier?.(visitors.get(name)!);
  await workOff();

  // Its last work is left half done.
  const folder = temporaryFolder();
  // This computer queues everybody while the second door is off, so its work there can't be
  // finished. It is stopped before its folder is opened again, and the next computer inherits what
  // is left.
  const evening = open(folder);
  await evening.outbox.enqueueMany([...visitors.values()].map(({ id }) => id));
  doors[1].set({ on: false });
  await evening.reconciler.runOnce('interval');
  evening.reconciler.stop();
  doors[1].set({ on: true });
  // The copy is taken after `earlier` and before `after`, so this computer misses the last changes
  // and also reports that its data isn't current.
  const signInPage = open(folder, replicaOf(await copyOfBooks(), false));

  // The sale comes after the case's own change, and registering comes after the sale: somebody who
  // had no number until now gets the number and the finger here.
  for (const [name, { after, isSold }] of Object.entries(CASES)) {
    after?.(visitors.get(name)!);
    if (isSold) pay(visitors.get(name)!);
    if (isSold) await register(name);
  }
  // The computer with old data acts after both others in each round, the third included. Nobody
  // corrects it after that, so a door that it wrongly opened again would show in the checks below.
  await workOff(async () => {
    await signInPage.reconciler.runOnce('interval');
    for (const { id } of visitors.values()) await signInPage.repararCredencialAhora(id, 'lo rechazó el terminal');
  });

  // Being admitted takes a number, an open window and a finger. Somebody who was closed may still
  // have the finger, and somebody with an open window but no finger couldn't get in either.
  const admitted = (door: (typeof doors)[number]) =>
    Object.keys(CASES).filter((name) => {
      const number = numberOf(name);
      return number && door.wouldAdmit(number) && door.state.fingerprints[number];
    });
  const expected = Object.keys(CASES).filter((name) => CASES[name]!.isAdmitted);
  expect(doors.map(admitted)).toEqual([expected, expected]);
  expect(wrongAtTheDoors(store, doors, { branchId, day: today })).toEqual([]);
});

interface OfflineCase {
  periods?: TestPeriod[];
  before?: (visitor: Visitor) => unknown;
  /** What the offline computer still received, but no terminal. */
  here?: (visitor: Visitor, books: Store) => unknown;
  /** What another computer has written to the terminals since. */
  elsewhere?: (visitor: Visitor) => unknown;
  /** The last day on the terminals, counted from the day before the repair; null when they don't hold the person. */
  held: number | 'closed' | null;
  isRepaired?: true;
}

const UNTIL_TODAY: TestPeriod[] = [[-30, 0]];
/**
 * The second period starts the day after the first ends, so the chain runs from day -30 to day 31
 * without a gap.
 */
const RENEWED_EARLY: TestPeriod[] = [...UNTIL_TODAY, [1, 31]];
const run = (books: Store, sql: string, ...params: Value[]) => books.transaction(() => books.run(sql, ...params));
const suspend = ({ id }: Visitor) => run(store, "UPDATE members SET status = 'SUSPENDED' WHERE id = ?", id);
const leaveToday = ({ userId }: Visitor) =>
  run(store, 'UPDATE "EMPLOYEES" SET end_date = ? WHERE user_id = ?', today, userId);

/**
 * Cancels the period with the latest last day. Of the early renewal that is the one up to day 31,
 * which leaves today as the last day; of a month that follows a period ended on day -20, it leaves
 * a membership long over.
 */
function cancelLastSale({ userId }: Visitor) {
  const saleId = randomUUID();
  run(store, "INSERT INTO sales (id, status) VALUES (?, 'CANCELLED')", saleId);
  const last = 'SELECT id FROM "MEMBERSHIP_HISTORY" WHERE user_id = ? ORDER BY expiration_date DESC LIMIT 1';
  run(store, `UPDATE "MEMBERSHIP_HISTORY" SET status = 'CANCELLED', sale_id = ? WHERE id = (${last})`, saleId, userId);
  store.transaction(() => project(userId));
}

const OFFLINE_CASES: Record<string, OfflineCase> = {
  'has renewed': { periods: UNTIL_TODAY, here: pay, held: 0, isRepaired: true },
  'has renewed, and has a corrected name': {
    periods: UNTIL_TODAY,
    // The new name exists only in the offline copy. The last comparison lets nothing but the
    // window differ, so a repair that also wrote the name would fail.
    here(who, books) {
      pay(who, books);
      run(books, `UPDATE "USERS" SET name = name || ' Lucía' WHERE id = ?`, who.userId);
    },
    held: 0,
    isRepaired: true,
  },
  'works here, and had a membership': { periods: UNTIL_TODAY, before: employ, held: 0, isRepaired: true },
  'had a membership, and has been hired': { periods: UNTIL_TODAY, here: employ, held: 0, isRepaired: true },
  'worked here, and has paid': {
    periods: [],
    before(who) {
      employ(who);
      leaveToday(who);
    },
    here: pay,
    held: 0,
    isRepaired: true,
  },
  // Nothing on the terminals tells these two from those above.
  'renewed early, and got the money back elsewhere': {
    periods: RENEWED_EARLY,
    elsewhere: cancelLastSale,
    held: 0,
    isRepaired: true,
  },
  'had a membership, and was dismissed elsewhere': {
    periods: UNTIL_TODAY,
    before: employ,
    elsewhere: dismiss,
    held: 0,
    isRepaired: true,
  },

  'is suspended elsewhere': { elsewhere: suspend, held: 'closed' },
  'renewed early, and is suspended elsewhere': { periods: RENEWED_EARLY, elsewhere: suspend, held: 'closed' },
  'is suspended elsewhere, and had a membership in 2010': {
    periods: [[daysBetween(today, '2009-12-01'), daysBetween(today, '2010-01-01')], MONTH],
    elsewhere: suspend,
    held: 'closed',
  },
  'is frozen elsewhere': { elsewhere: (who) => changePeriods(who, { status: 'FROZEN' }), held: 'closed' },
  'got the money back elsewhere': { elsewhere: refund, held: null },
  'had a membership, and got the next one back elsewhere': {
    periods: [[-60, -20], MONTH],
    elsewhere: cancelLastSale,
    held: 'closed',
  },
  'was dismissed elsewhere': { periods: [], before: employ, elsewhere: dismiss, held: null },
  'leaves today, as only the others know': { periods: [], before: employ, elsewhere: leaveToday, held: 0 },
  'lost days elsewhere': { elsewhere: (who) => changePeriods(who, { expiration_date: today }), held: 0 },
  'begins later, as only the others know': {
    // Only the first day moves, to day 5. The last one stays at day 20, and the repair must leave
    // this window as the others wrote it.
    elsewhere: (who) => changePeriods(who, { start_date: day(5) }),
    held: 20,
  },
  'has paid elsewhere': { periods: UNTIL_TODAY, elsewhere: pay, held: 30 },
  'has paid for the first time': { periods: [], here: pay, held: null },
  'had a membership until yesterday': { periods: UNTIL_TODAY, held: 0 },
  // Taking days away at another computer would leave the same window, so these wait.
  'was given days': {
    periods: UNTIL_TODAY,
    here: (who, books) => changePeriods(who, { expiration_date: day(7) }, books),
    held: 0,
  },
};

test('a computer that is offline renews a window that has only expired, and leaves what others have changed', async () => {
  const { clock, doors, open, sold, workOff } = await openDesks();
  const visitors = new Map<string, Visitor>();
  for (const [name, { periods = [MONTH], before }] of Object.entries(OFFLINE_CASES)) {
    const id = addMemberWith(store, periods, { branchId });
    const userId = store.find(members, id)!.user_id!;
    store.transaction(() => store.update(users, userId, { name, last_name: randomUUID().slice(0, 8) }));
    visitors.set(name, { id, userId });
    before?.({ id, userId });
    await sold.syncMemberToAccessControl(id);
  }
  // Taken once everybody is registered, so both sides know the same numbers. From here `here`
  // changes only the copy and `elsewhere` only the shared store.
  const books = await copyOfBooks();
  for (const [name, { here, elsewhere }] of Object.entries(OFFLINE_CASES)) {
    here?.(visitors.get(name)!, books);
    elsewhere?.(visitors.get(name)!);
  }
  await workOff();
  // The same hour of the next day. A window that ended on `today` has now expired by one day,
  // which is why `held: 0` stands for a window that has just run out.
  clock.set(morning + DAY_MS);

  // Cloned, because the repairs change the terminals' state in place and the comparison needs what
  // was there before.
  const heldBefore = doors.map(({ state }) => structuredClone(state.persons));
  const offline = open(temporaryFolder(), replicaOf(books, false));
  for (const { id } of visitors.values()) await offline.repararCredencialAhora(id, 'lo rechazó el terminal');
  // The queue must end up empty also for those whom the repair leaves alone, or a later run would
  // still act on them with old data.
  expect(await offline.outbox.miembrosPendientes()).toEqual(new Set());

  const numberOf = (name: string) => books.find(members, visitors.get(name)!.id)!.device_employee_no ?? '';
  const lastDayOf = (person: Person | undefined) => {
    if (!person) return null;
    const { endTime } = person.Valid;
    // The closed window is told by its exact end. For the others the day is cut from the wall
    // time: an end of `today` at 23:59:59 gives 0, and one twenty days later gives 20.
    return endTime === VENTANA_CENTINELA.endTime ? 'closed' : daysBetween(today, endTime.slice(0, 10));
  };
  const cases = Object.entries(OFFLINE_CASES);
  const repaired = cases.flatMap(([name, { isRepaired }]) => (isRepaired ? numberOf(name) : []));
  for (const [at, door] of doors.entries()) {
    const [before, { persons }] = [heldBefore[at]!, door.state];
    // Checks the starting point before judging the repair: a case whose window wasn't as described
    // would prove nothing.
    expect(cases.map(([name]) => [name, lastDayOf(before[numberOf(name)])])).toEqual(
      cases.map(([name, { held }]) => [name, held]),
    );
    // Takes the window from the state after the repair, so the comparison below shows that nothing
    // else about the person changed. Whether the new window is open is left to the last check.
    const withNewWindow = (person: Person) => ({ ...person, Valid: persons[person.employeeNo]!.Valid });
    // Compares the whole list, so a person whom the repair added or removed fails it as well, such
    // as the member who has paid for the first time and isn't on the doors.
    const expected = Object.values(before).map((one) => (repaired.includes(one.employeeNo) ? withNewWindow(one) : one));
    expect(Object.values(persons)).toEqual(expected);
    expect(repaired.filter((number) => !door.wouldAdmit(number))).toEqual([]);
  }
});
