/** Days given to and taken from members, and their undoing. */
import { daysBetween } from '@/common/days/calendar-days';
import type {
  AdjustmentRequest,
  AdjustmentSkipReason,
  PenaltyRequest,
  RevertOutcome,
} from '@/common/rules/membership/adjustments';
import { governingPeriod } from '@/common/rules/membership/membership-coverage';
import { runFrom } from '@/common/rules/membership/period-moves';
import { membershipAdjustments } from '@main/powersync/tables/members.tables';
import type { MembershipPeriod } from '@main/powersync/tables/row-types';
import type { Bookkeeper } from '../core/bookkeeper';
import { Refusal } from '../core/errors';
import { gymDay } from '../core/gym-days';
import type { RowInput, RowOf } from '../core/rows';
import { periodsOf, projectMember } from './memberships';
import { canMoveEnd, movePeriodEnd } from './period-moves';

export type AdjustmentRow = RowOf<typeof membershipAdjustments>;

/** The period whose end is to move, among all of its member's. */
interface Target {
  member: { id: string; user_id: string; preferred_branch_id: string | null };
  periods: MembershipPeriod[];
  period: MembershipPeriod;
}

const memberOf = ({ store, session }: Bookkeeper, id: string) =>
  store.get<Target['member']>(
    'SELECT id, user_id, preferred_branch_id FROM members WHERE id = ? AND gym_id = ? AND deleted_at IS NULL',
    id,
    session.gymId,
  );

const occasionOf = ({ occasionTag }: AdjustmentRequest) => occasionTag?.trim().toLowerCase() || null;

/** Whatever the operation: a closure that broke off is launched again as a new one. */
function hasReceived(keeper: Bookkeeper, memberId: string, request: AdjustmentRequest): boolean {
  const { closureStartDate, closureEndDate } = request;
  const occasion = occasionOf(request);
  const yearOf = (instant?: number) => gymDay(keeper, instant).slice(0, 4);
  const isSameGift = (row: AdjustmentRow) =>
    closureStartDate || occasion
      ? (row.closure_start_date === closureStartDate && row.closure_end_date === closureEndDate) ||
        (occasion !== null && row.dedupe_key === occasion)
      : yearOf(Date.parse(row.created_at!)) === yearOf();
  return keeper.store
    .all<AdjustmentRow>(
      `SELECT * FROM membership_adjustments
       WHERE member_id = ? AND days = ? AND reason_code = ? AND reverted_at IS NULL AND deleted_at IS NULL`,
      memberId,
      request.days,
      request.reasonCode,
    )
    .some(isSameGift);
}

/** Where the member's days would go, or why they get none. */
export function judgeGrant(
  keeper: Bookkeeper,
  memberId: string,
  request: AdjustmentRequest,
): Target | AdjustmentSkipReason {
  const member = memberOf(keeper, memberId);
  if (!member) return 'NOT_IN_GYM';
  const today = gymDay(keeper);
  const periods = periodsOf(keeper, member.user_id);
  const governing = governingPeriod(periods, today)?.period;
  if (!governing) return 'NO_HISTORY';
  if (hasReceived(keeper, memberId, request)) return 'ALREADY_ADJUSTED';
  const { status, expirationDate } = governing;
  if (status === 'FROZEN') return 'FROZEN';
  if (status !== 'ACTIVE' && status !== 'EXPIRED') return 'NO_ELIGIBLE_ROW';

  if (expirationDate >= today) {
    // The running period rather than a renewal after it: cancelling that renewal must not take the gift along.
    const running = periods.findLast(
      (period) => period.status === 'ACTIVE' && period.startDate <= today && period.expirationDate >= today,
    );
    return { member, periods, period: running ?? governing };
  }
  const { includeLapsed, closureStartDate: from = '', closureEndDate: to = '' } = request;
  const endedInClosure = expirationDate >= from && expirationDate <= to;
  return includeLapsed && endedInClosure ? { member, periods, period: governing } : 'NO_ELIGIBLE_ROW';
}

function adjust(
  keeper: Bookkeeper,
  { member, periods, period }: Target,
  operationId: string,
  days: number,
  reason: RowInput<typeof membershipAdjustments>,
): AdjustmentRow {
  const { store, session } = keeper;
  const { before, after } = movePeriodEnd(keeper, periods, period, days);
  const today = gymDay(keeper);
  const id = store.insert(membershipAdjustments, {
    ...reason,
    gym_id: session.gymId,
    branch_id: member.preferred_branch_id,
    user_id: member.user_id,
    member_id: member.id,
    subscription_id: period.id,
    // So all pages of an operation form one batch.
    batch_id: operationId,
    operation_id: operationId,
    days,
    previous_expiration_date: before,
    new_expiration_date: after,
    previous_status: period.status,
    status_restored: before < today && after >= today,
    performed_by: session.userId,
  });
  projectMember(keeper, member.user_id);
  return store.find(membershipAdjustments, id)!;
}

export const grantDays = (keeper: Bookkeeper, target: Target, request: AdjustmentRequest): AdjustmentRow =>
  adjust(keeper, target, request.operationId, request.days, {
    reason_code: request.reasonCode,
    reason_note: request.reasonNote || null,
    closure_start_date: request.closureStartDate,
    closure_end_date: request.closureEndDate,
    dedupe_key: occasionOf(request),
  });

/** From the member's last period. */
export function deductDays(keeper: Bookkeeper, request: PenaltyRequest): AdjustmentRow {
  const member = memberOf(keeper, request.memberId);
  if (!member) throw new Refusal(404, 'El socio no existe en este gimnasio.');
  const today = gymDay(keeper);
  const periods = periodsOf(keeper, member.user_id);
  const period = governingPeriod(periods, today)?.period;
  if (period?.status === 'FROZEN') throw new Refusal(409, 'Su membresía está congelada: no se le pueden quitar días.');
  if (period?.status !== 'ACTIVE' || period.expirationDate < today)
    throw new Refusal(409, 'El socio no tiene una membresía vigente a la que quitarle días.');
  if (!canMoveEnd(period, -request.days))
    throw new Refusal(422, 'El vencimiento no puede quedar antes del inicio de su periodo.');
  return adjust(keeper, { member, periods, period }, request.operationId, -request.days, {
    reason_code: 'PENALTY',
    reason_note: request.reasonNote,
  });
}

const TOO_SHORT = 'Su periodo actual es más corto que los días que habría que restarle.';

/** Which period's end moves, and how far, so that the member's current date moves by `days`. */
function placeUndo(keeper: Bookkeeper, periods: MembershipPeriod[], adjusted: MembershipPeriod, days: number) {
  const today = gymDay(keeper);
  const governing = governingPeriod(periods, today)!.period;
  const { run, lastDay, next } = runFrom(periods, adjusted);
  if (lastDay >= today || run.includes(governing)) return { period: adjusted, by: days };
  if (next && runFrom(periods, next).run.includes(governing)) {
    // A break that the sanction made is closed. On the renewal, the days would be lost if that sale is cancelled.
    const freeDays = daysBetween(lastDay, next.startDate) - 1;
    if (freeDays <= days) return { period: adjusted, by: freeDays + days };
  }
  // After a break, moving the old period would change nothing for the member.
  return { period: governing, by: days };
}

/** Of a row that is not undone yet. The member's current date moves back by its days, whatever they bought since. */
export function revertAdjustment(keeper: Bookkeeper, row: AdjustmentRow): RevertOutcome | { error: string } {
  const { store, session, clock } = keeper;
  const markReverted = () =>
    store.update(membershipAdjustments, row.id, { reverted_at: clock.iso(), reverted_by: session.userId });
  const periods = periodsOf(keeper, row.user_id!);
  const adjusted = periods.find(({ id }) => id === row.subscription_id);
  if (!adjusted) {
    markReverted();
    return 'SUBSCRIPTION_CANCELLED';
  }

  const { period, by } = placeUndo(keeper, periods, adjusted, -row.days!);
  if (!canMoveEnd(period, by)) return { error: TOO_SHORT };
  movePeriodEnd(keeper, periods, period, by);
  markReverted();
  projectMember(keeper, row.user_id!);
  const today = gymDay(keeper);
  const isOver = periodsOf(keeper, row.user_id!).every(({ expirationDate }) => expirationDate < today);
  return by > 0 && isOver ? 'RESTORED_STILL_EXPIRED' : 'REVERTED';
}
