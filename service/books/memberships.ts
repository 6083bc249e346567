/** Membership periods: when a new one starts, and the summary of them in the member's row. */
import { daysBetween, type DayString, storedDay } from '@/common/days/calendar-days';
import type { Pesos } from '@/common/money/cents';
import { governingPeriod, placeNewPeriod } from '@/common/rules/membership/membership-coverage';
import type { RecordOf } from '@main/powersync/tables/define-table';
import type { PaymentMethod } from '@main/powersync/tables/enums';
import { members, membershipHistory, membershipHistoryAmounts } from '@main/powersync/tables/members.tables';
import type { MembershipPeriod } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';
import type { Bookkeeper } from '../core/bookkeeper';
import { gymDay, gymZone } from '../core/gym-days';
import type { RowOf } from '../core/rows';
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

/** Stores the periods of `after` that aren't in `before` as they are. */
function storeMoves({ store }: Bookkeeper, before: readonly MembershipPeriod[], after: readonly MembershipPeriod[]) {
  for (const period of after)
    if (!before.includes(period))
      store.update(membershipHistory, period.id, {
        start_date: period.startDate,
        expiration_date: period.expirationDate,
        status: period.status,
      });
}

export function addPeriod(keeper: Bookkeeper, bought: BoughtPeriod): void {
  const day = gymDay(keeper, Date.parse(bought.at));
  const known = standingPeriods(keeper, bought.userId, day).map(asRecord).map(wasRunning);
  const { startDate, expirationDate, periods } = placeNewPeriod(known, bought.durationDays, day);
  storeMoves(keeper, known, periods);
  storePeriod(keeper, bought, { startDate, expirationDate });
}

const memberOf = ({ store, session }: Bookkeeper, userId: string) =>
  store.get<RowOf<typeof members>>(
    'SELECT * FROM members WHERE user_id = ? AND gym_id = ? AND deleted_at IS NULL',
    userId,
    session.gymId,
  );

/** Moves the periods that haven't begun to where they would be if they were bought now, in the order in which they start. */
function placeWaitingAgain(keeper: Bookkeeper, userId: string): void {
  const today = gymDay(keeper);
  const joined = storedDay(memberOf(keeper, userId)?.join_date ?? today, gymZone(keeper));
  const standing = periodsOf(keeper, userId);
  const waiting = standing.filter(({ startDate }) => startDate > today);
  let placed = standing.filter((period) => !waiting.includes(period));
  for (const period of waiting.toSorted((a, b) => a.startDate.localeCompare(b.startDate))) {
    // An imported membership, which has no sale, would lose the days before its member begins to train.
    const earliest = period.saleId || joined < today ? today : joined;
    const duration = daysBetween(period.startDate, period.expirationDate);
    const { startDate, expirationDate, periods } = placeNewPeriod(placed, duration, earliest);
    placed = [...periods, { ...period, startDate, expirationDate }];
  }
  storeMoves(keeper, standing, placed);
}

/** The sale must be marked as cancelled already. */
export function cancelPeriods(keeper: Bookkeeper, saleId: string, userId: string, reason: string | null): void {
  const { store } = keeper;
  const gone = store.all<{ id: string }>(
    'SELECT id FROM "MEMBERSHIP_HISTORY" WHERE sale_id = ? AND deleted_at IS NULL',
    saleId,
  );
  for (const { id } of gone) store.update(membershipHistory, id, { status: 'CANCELLED', cancellation_reason: reason });
  if (gone.length > 0) placeWaitingAgain(keeper, userId);
}

/** Writes today's membership status into the member's row, if the person has one. */
export function projectMember(keeper: Bookkeeper, userId: string): void {
  const { store } = keeper;
  const member = memberOf(keeper, userId);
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
