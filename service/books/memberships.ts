/** Membership periods: when a new one starts, and the summary of them in the member's row. */
import { addDaysToDay, daysBetween, type DayString } from '@/common/days/calendar-days';
import { compareInstants } from '@/common/days/timestamps';
import type { Pesos } from '@/common/money/cents';
import { governingPeriod, placeNewPeriod } from '@/common/rules/membership/membership-coverage';
import type { RecordOf } from '@main/powersync/tables/define-table';
import type { PaymentMethod } from '@main/powersync/tables/enums';
import { members, membershipHistory, membershipHistoryAmounts } from '@main/powersync/tables/members.tables';
import type { MembershipPeriod } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';
import type { Bookkeeper } from '../core/bookkeeper';
import { gymDay } from '../core/gym-days';
import type { RowOf } from '../core/rows';
import type { Store } from '../core/store';
import { endLapsedStreaks, loyaltyColumns, loyaltyStreak } from './loyalty';
import { stateLastPayment } from './member-fees';

type PeriodRow = RowOf<typeof membershipHistory>;

/** The periods that end on that day or later, except those of cancelled sales. */
const standingPeriods = ({ store }: Bookkeeper, userId: string, since: DayString = ''): PeriodRow[] =>
  store.all<PeriodRow>(
    `SELECT h.* FROM "MEMBERSHIP_HISTORY" h LEFT JOIN sales s ON s.id = h.sale_id
     WHERE h.user_id = ? AND h.expiration_date >= ? AND h.deleted_at IS NULL AND COALESCE(s.status, '') <> 'CANCELLED'
     ORDER BY h.created_at`,
    userId,
    since,
  );

const asRecord = (row: PeriodRow) => recordOf(membershipHistory, row);

/** All of the person's periods that stand, in the order in which they were bought. */
export const periodsOf = (keeper: Bookkeeper, userId: string): RecordOf<typeof membershipHistory>[] =>
  standingPeriods(keeper, userId).map(asRecord);

/** A period that has expired since may still have been running on the day of the sale. */
const wasRunning = (period: MembershipPeriod): MembershipPeriod =>
  period.status === 'EXPIRED' ? { ...period, status: 'ACTIVE' } : period;

interface PaidPeriod {
  userId: string;
  membershipId: string;
  branchId: string;
  saleId?: string;
  /** When it was paid: a sale made offline counts from then, however late it arrives. */
  at: string;
  method: PaymentMethod;
  cashier: string | null;
  pricePaid: Pesos;
  listPrice: Pesos;
}

export interface BoughtPeriod extends PaidPeriod {
  durationDays: number;
}

/** For a period whose days are settled. Returns its id. */
export function storePeriod(
  { store, session }: Bookkeeper,
  paid: PaidPeriod,
  { startDate, expirationDate }: { startDate: DayString; expirationDate: DayString },
): string {
  const common = { gym_id: session.gymId, created_at: paid.at };
  const id = store.insert(membershipHistory, {
    ...common,
    user_id: paid.userId,
    membership_id: paid.membershipId,
    branch_id: paid.branchId,
    sale_id: paid.saleId,
    start_date: startDate,
    expiration_date: expirationDate,
    payment_method: paid.method,
    status: 'ACTIVE',
  });
  store.insert(membershipHistoryAmounts, {
    ...common,
    membership_history_id: id,
    owner_user_id: paid.cashier,
    price_paid: paid.pricePaid,
    plan_list_price: paid.listPrice,
  });
  return id;
}

/** By how many days a sale moved the periods that had been bought before it. */
export function createMovedPeriodsTable(store: Store): void {
  store.sql.exec(`CREATE TABLE IF NOT EXISTS _moved_periods (
    sale_id TEXT, period_id TEXT, days INTEGER, PRIMARY KEY (sale_id, period_id)) WITHOUT ROWID`);
}

export function addPeriod(keeper: Bookkeeper, bought: BoughtPeriod): void {
  const { store } = keeper;
  const day = gymDay(keeper, Date.parse(bought.at));
  const known = standingPeriods(keeper, bought.userId, day).map(asRecord).map(wasRunning);
  const { startDate, expirationDate, periods } = placeNewPeriod(known, bought.durationDays, day);
  periods.forEach((period, at) => {
    const before = known[at]!;
    if (period === before) return;
    store.update(membershipHistory, period.id, {
      start_date: period.startDate,
      expiration_date: period.expirationDate,
      status: period.status,
    });
    store.run(
      `INSERT INTO _moved_periods VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET days = days + excluded.days`,
      bought.saleId ?? '',
      period.id,
      daysBetween(before.startDate, period.startDate),
    );
  });
  storePeriod(keeper, bought, { startDate, expirationDate });
}

/** Periods that followed the cancelled ones move to where they would have started without them. */
function closeGap(keeper: Bookkeeper, standing: readonly MembershipPeriod[], lastGone: PeriodRow) {
  const { store } = keeper;
  const run: MembershipPeriod[] = [];
  let next = addDaysToDay(lastGone.expiration_date!, 1);
  for (const period of standing.toSorted((a, b) => (a.startDate < b.startDate ? -1 : 1))) {
    if (period.status !== 'ACTIVE' || period.startDate !== next) continue;
    run.push(period);
    next = addDaysToDay(period.expirationDate, 1);
  }
  if (!run[0]) return;
  const others = standing.filter((period) => !run.includes(period));
  let days = daysBetween(run[0].startDate, placeNewPeriod(others, 0, gymDay(keeper)).startDate);
  for (const { id, startDate, expirationDate, createdAt } of run) {
    // One that was bought earlier, for a later start, only gets back the days by which the cancelled sale had moved it.
    if (compareInstants(createdAt, lastGone.created_at) < 0) days = Math.max(days, -daysMoved(keeper, id, lastGone));
    if (days >= 0) return;
    store.update(membershipHistory, id, {
      start_date: addDaysToDay(startDate, days),
      expiration_date: addDaysToDay(expirationDate, days),
    });
  }
}

const daysMoved = ({ store }: Bookkeeper, periodId: string, { sale_id }: PeriodRow): number =>
  store.get<{ days: number }>(
    'SELECT days FROM _moved_periods WHERE sale_id = ? AND period_id = ?',
    String(sale_id),
    periodId,
  )?.days ?? 0;

/** The sale must be marked as cancelled already. */
export function cancelPeriods(keeper: Bookkeeper, saleId: string, userId: string, reason: string | null): void {
  const { store } = keeper;
  const gone = store.all<PeriodRow>(
    `SELECT * FROM "MEMBERSHIP_HISTORY" WHERE sale_id = ? AND deleted_at IS NULL ORDER BY expiration_date`,
    saleId,
  );
  if (gone.length === 0) return;
  for (const { id } of gone) store.update(membershipHistory, id, { status: 'CANCELLED', cancellation_reason: reason });
  closeGap(keeper, periodsOf(keeper, userId), gone.at(-1)!);
}

/** Writes today's membership status into the member's row, if the person has one. */
export function projectMember(keeper: Bookkeeper, userId: string): void {
  const { store, session } = keeper;
  const member = store.get<RowOf<typeof members>>(
    'SELECT * FROM members WHERE user_id = ? AND gym_id = ? AND deleted_at IS NULL',
    userId,
    session.gymId,
  );
  if (!member) return;
  const today = gymDay(keeper);
  const rows = standingPeriods(keeper, userId);
  for (const row of rows)
    if (row.status === 'ACTIVE' && row.expiration_date! < today) {
      row.status = 'EXPIRED';
      store.update(membershipHistory, row.id, { status: row.status });
    }
  const periods = rows.map(asRecord);
  const governing = governingPeriod(periods, today);
  const current = rows.find(({ id }) => id === governing?.period.id);
  const last = rows.at(-1);
  store.update(members, member.id, {
    current_membership_id: current?.membership_id ?? null,
    membership_start_date: current?.start_date ?? null,
    membership_coverage_start_date: governing?.coverageStartDate ?? null,
    membership_expiration_date: current?.expiration_date ?? null,
    membership_status: (current?.status as typeof member.membership_status) ?? 'EXPIRED',
    last_payment_date: last?.created_at ?? null,
    last_payment_method: last?.payment_method ?? null,
    next_payment_due: current?.expiration_date ?? null,
    ...loyaltyColumns(keeper, loyaltyStreak(keeper, userId)),
  });
  // Two months bought at once are one payment.
  const payment = last
    ? store.get<{ amount: number; cashier: string | null }>(
        `SELECT ROUND(SUM(price_paid), 2) AS amount, MAX(owner_user_id) AS cashier FROM membership_history_amounts
         WHERE membership_history_id IN (SELECT id FROM "MEMBERSHIP_HISTORY" WHERE user_id = ? AND created_at = ?)`,
        userId,
        last.created_at,
      )!
    : null;
  stateLastPayment(keeper, member.id, payment);
}

/** Marks the memberships whose last day has passed as expired, and ends lapsed loyalty; no request does that. */
export function expireMemberships(keeper: Bookkeeper): void {
  const outdated = keeper.store.all<{ user_id: string }>(
    `SELECT user_id FROM members WHERE gym_id = ? AND deleted_at IS NULL
     AND membership_status = 'ACTIVE' AND membership_expiration_date < ?`,
    keeper.session.gymId,
    gymDay(keeper),
  );
  for (const { user_id } of outdated) projectMember(keeper, user_id);
  endLapsedStreaks(keeper);
}
