/** The effects of a fully paid sale (memberships, fees, reservations), and how a cancellation undoes them. */
import { fixRemainderOnLargest, fromCents, toCents } from '@/common/money/cents';
import type { PaymentMethod } from '@main/powersync/tables/enums';
import { memberships } from '@main/powersync/tables/members.tables';
import { saleDetails, sales } from '@main/powersync/tables/sales.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import { reportDegradation, withdrawDegradation } from '../core/drops';
import type { RowOf } from '../core/rows';
import { feeOfLine, payFee, releaseFees } from './member-fees';
import { addPeriod, cancelPeriods, projectMember } from './memberships';
import { detailsOf, reservations, type SoldLine } from './reservations';

type Sale = RowOf<typeof sales>;

/** How and when the sale was paid in full. */
interface Payment {
  method: PaymentMethod;
  at: string;
}

/** The lines that have an effect beyond stock and money. */
const effectiveLines = ({ store }: Bookkeeper, { id, user_id }: Sale): SoldLine[] =>
  store
    .all<RowOf<typeof saleDetails>>(
      `SELECT * FROM sale_details
       WHERE sale_id = ? AND item_type NOT IN ('PRODUCT', 'SERVICE', 'VISIT', 'TOPUP') AND deleted_at IS NULL`,
      id,
    )
    .map((line) => ({ ...line, buyer: user_id }));

const isMembership = ({ item_type }: SoldLine) => item_type === 'MEMBERSHIP';

function paymentOf({ store }: Bookkeeper, { id, created_at }: Sale): Payment {
  const payments = store.all<Payment>(
    `SELECT payment_method AS method, created_at AS at FROM sale_payments
     WHERE sale_id = ? AND deleted_at IS NULL ORDER BY amount DESC`,
    id,
  );
  // With several payment methods, that of the largest payment counts.
  return {
    method: payments[0]?.method ?? 'CASH',
    at: payments.reduce((latest, { at }) => (at > latest ? at : latest), created_at!),
  };
}

/** One period for each unit. The duration stored in the line wins over the plan's current one. */
function startMembership(keeper: Bookkeeper, line: SoldLine, branchId: string, { method, at }: Payment): string | null {
  const plan = keeper.store.find(memberships, line.item_reference_id ?? '');
  if (!line.buyer) return 'la venta no tiene socio';
  if (plan?.gym_id !== keeper.session.gymId) return 'el plan no existe';
  const { durationDays } = detailsOf<{ durationDays: number }>(line);
  const isValid = Number.isInteger(durationDays) && durationDays! >= 0;
  const units = Math.max(1, line.quantity!);
  const cents = toCents(line.total!);
  const prices = Array.from({ length: units }, () => Math.floor(cents / units));
  for (const price of fixRemainderOnLargest(prices, cents))
    addPeriod(keeper, {
      userId: line.buyer,
      membershipId: plan.id,
      durationDays: isValid ? durationDays! : plan.duration_days!,
      branchId,
      saleId: line.sale_id!,
      at,
      method,
      cashier: line.cashier_user_id,
      pricePaid: fromCents(price),
      listPrice: line.unit_price!,
    });
  return null;
}

function recordFee(
  keeper: Bookkeeper,
  line: SoldLine,
  fee: NonNullable<ReturnType<typeof feeOfLine>>,
  { at }: Payment,
): string | null {
  const member = keeper.store.get<{ id: string }>(
    'SELECT id FROM members WHERE user_id = ? AND gym_id = ? AND deleted_at IS NULL',
    line.buyer,
    keeper.session.gymId,
  );
  if (!member) return 'la venta no tiene socio';
  payFee(keeper, { id: line.id, memberId: member.id, fee, amount: line.total!, cashier: line.cashier_user_id, at });
  return null;
}

/** A sale whose payment was reversed and made again must not take effect twice. */
const isSettled = ({ store }: Bookkeeper, { id }: Sale) =>
  store.get(
    `SELECT 1 FROM "MEMBERSHIP_HISTORY" WHERE sale_id = ?
     UNION ALL SELECT 1 FROM sale_details d JOIN member_fee_amounts f ON f.id = d.id WHERE d.sale_id = ?
     UNION ALL SELECT 1 FROM sale_details d JOIN "LOCKER_RENTALS" r ON r.id = d.item_reference_id WHERE d.sale_id = ?`,
    id,
    id,
    id,
  ) !== undefined;

/** What a sale on credit has reserved stays with it. */
export function keepReservations(keeper: Bookkeeper, sale: Sale): void {
  for (const line of effectiveLines(keeper, sale)) reservations[line.item_type!]?.keep?.(keeper, line);
}

export function settleSale(keeper: Bookkeeper, sale: Sale): void {
  const lines = effectiveLines(keeper, sale);
  if (lines.length === 0 || isSettled(keeper, sale)) return;
  const payment = paymentOf(keeper, sale);
  for (const line of lines) {
    const fee = feeOfLine(line.item_type!);
    const problem = fee
      ? recordFee(keeper, line, fee, payment)
      : isMembership(line)
        ? startMembership(keeper, line, sale.branch_id!, payment)
        : reservations[line.item_type!]?.confirm(keeper, line);
    if (problem)
      reportDegradation(keeper, 'SETTLE_FAILED', saleDetails.name, line.id, `${line.description}: ${problem}`);
  }
  if (sale.user_id && lines.some(isMembership)) projectMember(keeper, sale.user_id);
}

/**
 * A plan can arrive after the sales of it: its upload was refused, because the computer's next user may not add plans, and
 * was retried later. Its buyers have paid.
 */
export function startLateMemberships(keeper: Bookkeeper, planId: string): void {
  const { store, session } = keeper;
  const waiting = store.all<RowOf<typeof saleDetails>>(
    `SELECT d.* FROM sale_details d JOIN sales s ON s.id = d.sale_id
     WHERE d.item_reference_id = ? AND d.item_type = 'MEMBERSHIP' AND s.gym_id = ? AND s.payment_status = 'paid'
       AND s.status <> 'CANCELLED' AND s.deleted_at IS NULL AND d.deleted_at IS NULL ORDER BY s.created_at`,
    planId,
    session.gymId,
  );
  for (const line of waiting) {
    const sale = store.find(sales, line.sale_id!)!;
    if (startMembership(keeper, { ...line, buyer: sale.user_id }, sale.branch_id!, paymentOf(keeper, sale))) continue;
    withdrawDegradation(keeper, 'SETTLE_FAILED', line.id);
    projectMember(keeper, sale.user_id!);
  }
}

/** The sale must be marked as cancelled already. */
export function unsettleSale(keeper: Bookkeeper, sale: Sale, reason: string | null, givesUp: boolean): void {
  const lines = effectiveLines(keeper, sale);
  for (const line of lines) reservations[line.item_type!]?.release(keeper, line, { reason, givesUp });
  releaseFees(keeper, sale.id);
  if (!sale.user_id || !lines.some(isMembership)) return;
  cancelPeriods(keeper, sale.id, sale.user_id, reason);
  projectMember(keeper, sale.user_id);
}
