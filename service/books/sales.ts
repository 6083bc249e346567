/** Storing sales: folios, taxes, payments and the payment status. */
import { type Pesos, sumMoney } from '@/common/money/cents';
import { topupCost } from '@/common/rules/sales/phone-topups';
import { paymentStateOf } from '@/common/rules/sales/sale-payments';
import type { TaxRegime } from '@/common/rules/sales/tax-regime';
import { cashRegisterTransactions } from '@main/powersync/tables/cash.tables';
import { branches } from '@main/powersync/tables/gym.tables';
import { saleDetails, salePayments, sales } from '@main/powersync/tables/sales.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import { Refusal } from '../core/errors';
import { gymDay } from '../core/gym-days';
import type { RowInput, RowOf } from '../core/rows';
import { recordDiscount, releaseDiscount } from './applied-discounts';
import { addCashMovement, openDrawer, openDrawerOf, recountDrawer } from './drawer';
import { takeSaleFolio } from './folios';
import { keepReservations, settleSale, unsettleSale } from './settlement';
import { putBackSoldGoods, takeSoldGoods } from './stock';
import { branchTaxRegime, cardCommission, taxFactorOf, taxTotals, type TaxedLine } from './taxes';

type Sale = RowOf<typeof sales>;
type Payment = RowOf<typeof salePayments>;

/** A sale as the desk charged it, before the server adds its own columns. */
export interface ChargedSale {
  /**
   * The four fields spelled out are mandatory because bookSale builds the folio, the tax regime
   * and the rows of lines and payments from them. A gym_id or folio given here is overwritten.
   */
  head: RowInput<typeof sales> & { id: string; branch_id: string; cashier_user_id: string; created_at: string };
  lines: readonly (RowInput<typeof saleDetails> & TaxedLine)[];
  payments: readonly NewPayment[];
}

type NewPayment = RowInput<typeof salePayments> & {
  amount: Pesos;
  session_id?: string | null;
  payment_date_time?: string | null;
  created_at: string;
};

/** The part of a phone top-up that goes to its provider. */
function costOf(
  { store }: Bookkeeper,
  branchId: string,
  { item_type, unit_price, quantity }: ChargedSale['lines'][number],
) {
  if (item_type !== 'TOPUP') return null;
  // A branch that isn't found or has no rate of its own passes null, and topupCost decides what
  // that means.
  return topupCost(Number(unit_price), Number(quantity), store.find(branches, branchId)?.topup_commission_rate ?? null)
    .costo;
}

/**
 * The order matters. The sale and its lines are stored before the steps that look the sale up by
 * its id, and the payments before settleBalance, which sums them from the store.
 */
export function bookSale(keeper: Bookkeeper, { head, lines, payments }: ChargedSale): void {
  const { store, session } = keeper;
  const { id, branch_id, cashier_user_id, created_at } = head;
  // The regime is that of the gym's day on which the sale was made, so a sale stored later is
  // still taxed by its own date. Its lines and payments share it.
  const regime = branchTaxRegime(keeper, branch_id, gymDay(keeper, Date.parse(created_at)));
  const common = { gym_id: session.gymId, cashier_user_id, created_at };
  // Later spreads win: the session's gym, the totals computed from the lines and the new folio
  // replace whatever the head carried under those names.
  store.insert(sales, { ...head, ...common, ...taxTotals(lines), folio: takeSaleFolio(keeper, branch_id) });
  for (const line of lines)
    store.insert(saleDetails, {
      ...line,
      ...common,
      sale_id: id,
      tax_factor: taxFactorOf(keeper, line, regime),
      cost_amount: costOf(keeper, branch_id, line),
    });
  if (head.discount) recordDiscount(keeper, id);
  takeSoldGoods(keeper, { saleId: id, soldAt: created_at, branchId: branch_id, userId: cashier_user_id });
  for (const payment of payments) writePayment(keeper, head, payment, regime);
  // Runs once, after the last payment. If the sale is now paid, settleSale takes the method of the
  // largest payment and the time of the latest, so it has to see all of them.
  settleBalance(keeper, id);
  // Read again, because settleBalance has just changed the payment status.
  const sale = store.find(sales, id)!;
  if (sale.payment_status !== 'paid') keepReservations(keeper, sale);
}

/**
 * Just the two fields that writePayment needs, so that both a new sale's head and a stored sale
 * can supply them.
 */
type Place = Pick<ChargedSale['head'], 'id' | 'branch_id'>;

/**
 * A null or missing amount counts as 0 here, so such a payment moves no cash, and neither does a
 * negative one.
 */
const isCash = ({ payment_method, amount }: Pick<RowInput<typeof salePayments>, 'payment_method' | 'amount'>) =>
  payment_method === 'CASH' && Number(amount) > 0;

/** Writes the drawer movement of a cash payment, under the payment's id. */
export function putInDrawer(keeper: Bookkeeper, payment: Payment): void {
  const { id, sale_id, session_id, amount, payment_date_time, created_at } = payment;
  // Cash without a session belongs to no drawer and leaves no movement.
  if (session_id && isCash(payment))
    addCashMovement(keeper, {
      id,
      session_id,
      transaction_type: 'SALE_PAYMENT',
      amount: amount!,
      related_sale_id: sale_id,
      date_time: payment_date_time ?? created_at,
    });
}

function writePayment(keeper: Bookkeeper, { id, branch_id }: Place, payment: NewPayment, regime: TaxRegime): void {
  const { store, session } = keeper;
  // The order of the spreads decides. The payment may replace the first three defaults, the card
  // commission replaces what the payment says, and gym and sale can't be overridden. For other
  // methods the spread of false adds nothing.
  const paymentId = store.insert(salePayments, {
    received_by_id: session.userId,
    payment_date_time: payment.created_at,
    net_amount: payment.amount,
    ...payment,
    ...(payment.payment_method === 'CARD' && cardCommission(keeper, branch_id, regime, payment.amount)),
    gym_id: session.gymId,
    sale_id: id,
  });
  // Read back so that the movement gets the id and the values as stored.
  putInDrawer(keeper, store.find(salePayments, paymentId)!);
}

/** A payment made after its sale. */
export function bookPayment(keeper: Bookkeeper, sale: Sale, payment: NewPayment): void {
  const place = { id: sale.id, branch_id: sale.branch_id! };
  // The tax regime follows the day of the payment, which can differ from that of the sale.
  const day = gymDay(keeper, Date.parse(payment.created_at));
  writePayment(keeper, place, payment, branchTaxRegime(keeper, place.branch_id, day));
  settleBalance(keeper, sale.id);
}

/** Replaces a payment, and its drawer movement, with the corrected one. */
export function correctPayment(keeper: Bookkeeper, payment: Payment, changes: Partial<NewPayment>): void {
  const { store } = keeper;
  // These three are left out so that writePayment works them out again. If a cash payment of 500
  // is corrected to 450, a kept net_amount of 500 would replace the new default of 450.
  const { commission_rate, commission_amount, net_amount, ...kept } = payment;
  // Looked up before the deletion, because its session is needed afterwards to recount the right
  // drawer. The correction may name another session.
  const movement = store.find(cashRegisterTransactions, payment.id);
  // The rows are really deleted, not just marked, because the corrected payment and its movement
  // are inserted under the same id.
  store.run('DELETE FROM sale_payments WHERE id = ?', payment.id);
  store.run('DELETE FROM cash_register_transactions WHERE id = ?', payment.id);
  if (movement) recountDrawer(keeper, movement.session_id!);
  // The balance is settled only once the new payment is in. A sale that was paid and still is
  // therefore doesn't pass through an unpaid state and isn't settled again.
  bookPayment(keeper, store.find(sales, payment.sale_id!)!, { ...(kept as NewPayment), ...changes });
}

/** Recomputes paid, owed and status from the stored payments. The sale takes effect once it is fully paid. */
export function settleBalance(keeper: Bookkeeper, saleId: string): void {
  const { store } = keeper;
  // Taken before the update: its old payment status shows below whether the sale has only now
  // become paid.
  const before = store.find(sales, saleId)!;
  const amounts = store.all<{ amount: Pesos }>(
    'SELECT amount FROM sale_payments WHERE sale_id = ? AND deleted_at IS NULL',
    saleId,
  );
  const paid = sumMoney(amounts.map(({ amount }) => amount));
  if (before.status === 'CANCELLED') {
    // Nobody owes a cancelled sale.
    store.update(sales, saleId, { paid_amount: paid, remaining_amount: 0, payment_status: 'pending' });
    return;
  }
  const { paymentStatus, paidAmount, remainingAmount } = paymentStateOf(before.total!, paid);
  const isPaid = paymentStatus === 'paid';
  store.update(sales, saleId, {
    paid_amount: paidAmount,
    remaining_amount: remainingAmount,
    payment_status: paymentStatus,
    ...(isPaid && { status: 'COMPLETED' }),
  });
  // Only the change to paid gets here, so another call on a paid sale has no further effect. After
  // a reversal the change can happen again, and settleSale itself checks for that.
  if (isPaid && before.payment_status !== 'paid') settleSale(keeper, before);
}

/** Whoever reverses the payment hands the cash over, out of their own drawer, or else of the one that took it in. */
function returnCash(keeper: Bookkeeper, { sale_id, session_id, amount }: Payment, reason: string): void {
  const drawer = openDrawerOf(keeper) ?? openDrawer(keeper, session_id);
  // Callers must return the cash before they write anything else, since the message promises that
  // nothing was changed.
  if (!drawer)
    throw new Refusal(
      422,
      'Hay efectivo que devolver y no tienes un turno de caja abierto. Ábrelo, o reanuda el que tienes en pausa, e inténtalo otra vez. No se cambió nada.',
    );
  // Passes no id, unlike putInDrawer: the payment's id may already belong to the movement that
  // took the cash in.
  addCashMovement(keeper, {
    session_id: drawer.id,
    transaction_type: 'RETURN',
    amount: amount!,
    related_sale_id: sale_id,
    reason,
    date_time: keeper.clock.iso(),
  });
}

const markReversed = ({ store, clock }: Bookkeeper, { id }: Payment, deleted_at = clock.iso()) =>
  store.update(salePayments, id, { deleted_at, is_reversal: true });

export function reversePayment(keeper: Bookkeeper, payment: Payment): void {
  // A second reversal would hand the cash out again.
  if (payment.deleted_at) return;
  if (isCash(payment)) returnCash(keeper, payment, 'Pago reversado');
  // Must precede settleBalance, which skips deleted payments. With payments of 300 and 200,
  // reversing the 200 leaves 300 paid.
  markReversed(keeper, payment);
  settleBalance(keeper, payment.sale_id!);
}

/** Undoes all effects of the sale. `givesUp`: the buyer also gives up the class place or appointment. */
export function cancelSale(keeper: Bookkeeper, sale: Sale, reason: string | null, givesUp: boolean): void {
  if (sale.status === 'CANCELLED') return;
  const { store, session, clock } = keeper;
  // Payments reversed earlier are left out, as their cash was already dealt with. The id as last
  // sort key keeps the choice of the first cash payment stable.
  const payments = store.all<Payment>(
    `SELECT * FROM sale_payments WHERE sale_id = ? AND deleted_at IS NULL
     ORDER BY created_at, payment_date_time, id`,
    sale.id,
  );
  // Of several cash payments only the first comes back out of the drawer. The reports tell by the moment which ones went
  // together.
  const cash = payments.find(isCash);
  if (cash) returnCash(keeper, cash, 'Venta anulada');
  const at = clock.iso();
  for (const payment of payments) markReversed(keeper, payment, at);
  // The status has to be stored before the calls below: settleBalance then sets the remaining
  // amount to 0, and unsettleSale requires it. The reason goes on a new line after existing notes,
  // and with neither the notes become null.
  store.update(sales, sale.id, {
    status: 'CANCELLED',
    notes: [sale.notes, reason].filter(Boolean).join('\n') || null,
  });
  settleBalance(keeper, sale.id);
  releaseDiscount(keeper, sale.id);
  // The goods come back under the user who cancels, while they were taken under the cashier of the
  // sale.
  putBackSoldGoods(keeper, { saleId: sale.id, branchId: sale.branch_id!, userId: session.userId });
  // Also runs for a sale that was never fully paid, because it may hold reservations from
  // keepReservations.
  unsettleSale(keeper, sale, reason, givesUp);
}
