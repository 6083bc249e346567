/**
 * Sales with their lines and payments. Money that was taken is never refused: what a sale names and the gym doesn't
 * have is left out and noted for repair.
 */
import { salePayments, saleDetails, sales } from '@main/powersync/tables/sales.tables';
import type { TableDefinition } from '@main/powersync/tables/define-table';
import { salesFolios } from '@main/powersync/tables/gym.tables';
import { roundMoney } from '@/common/money/cents';
import { composeFolio, FOLIO_PAD_WIDE } from '@/common/text/folios';
import { reportDegradation } from '../core/drops';
import { Refusal } from '../core/errors';
import { fieldsOf, readFields, readList, requireColumns } from '../core/fields';
import { gymDay } from '../core/gym-days';
import { changeRow, deleteRow, findOwn, recordOf, requireOwn } from '../core/resources';
import type { Call, Routes } from '../core/routes';
import type { Row, RowOf } from '../core/store';
import { tablesByName } from '../core/tables';
import { addCashMovement } from './cash';

/**
 * Shared by creation and change; only a new sale may also carry its id.
 */
const HEAD =
  'branchId userId employeeId cashierUserId sessionId subtotal discount vat total paymentMethod cashReceived change ' +
  'status notes discountSourceType discountId loyaltyConfigId couponCode corporateAgreementId corporateTierId ' +
  'corporateSnapshot';
const headFields = fieldsOf(sales, HEAD);
const newHeadFields = fieldsOf(sales, `id ${HEAD}`);
const lineFields = fieldsOf(
  saleDetails,
  'id itemType itemReferenceId description quantity unitPrice subtotal discount taxRate taxAmount total metadata',
);
// The desk's rows carry the default of this column; the server alone seals the true value.
const sentLineFields = new Map([...lineFields, ...fieldsOf(saleDetails, 'taxFactor')]);
const PAYMENT = 'paymentMethod amount reference notes sessionId receivedById paymentDateTime';
const paymentFields = fieldsOf(salePayments, `id ${PAYMENT}`);
/**
 * A payment sent on its own has to name its sale; one sent inside a sale takes the id of that
 * sale.
 */
const laterPaymentFields = fieldsOf(salePayments, `id saleId ${PAYMENT}`);
const changedPaymentFields = fieldsOf(salePayments, PAYMENT);

const UUID = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;

/**
 * How far ahead of the server's clock a claimed time may be; the next constant limits how far back
 * it may lie.
 */
const CLOCK_TOLERANCE_MS = 5 * 60_000;
const OLDEST_SALE_MS = 30 * 86_400_000;

/** Empties the links to rows that the gym doesn't have. */
function dropUnknownLinks(call: Call, table: TableDefinition, row: Row): Row {
  // Works on a copy, so the caller's row keeps the values that were sent.
  const linked = { ...row };
  const unknown: string[] = [];
  for (const [column, value] of Object.entries(row)) {
    const target = table.columns[column]?.references?.table;
    // A value stays as it is when its column refers to no table, when it is null, or when the gym
    // has the row.
    if (!target || value === null || findOwn(call, tablesByName.get(target)!, String(value))) continue;
    linked[column] = null;
    unknown.push(`${column} ${value}`);
  }
  // One report for the whole row: two unknown links are named together.
  if (unknown.length > 0)
    reportDegradation(call, 'SALE_DEGRADED', table.name, String(row.id), `Sin enlazar: ${unknown.join(', ')}`);
  return linked;
}

/** When the sale was charged, as far as the desk's clock can be trusted. */
function saleTime(call: Call, row: Row, claimed: string | null | undefined): string {
  const now = call.clock.now();
  if (!claimed) return call.clock.iso();
  const time = Date.parse(claimed);
  // A time 3 minutes ahead is kept, one 6 minutes ahead isn't. Text that is no date parses to NaN,
  // fails both comparisons and falls through to the server's time as well.
  if (time <= now + CLOCK_TOLERANCE_MS && time >= now - OLDEST_SALE_MS) return new Date(time).toISOString();
  // The key is the same for all sales of one session, or of one branch without a session, on one
  // day of the gym.
  const once = `${row.session_id ?? row.branch_id}:${gymDay(call)}`;
  const message = `La computadora puso ${claimed}`;
  reportDegradation(call, 'SALE_TIME_UNTRUSTED', sales.name, String(row.id), message, once);
  return call.clock.iso();
}

/** The next number of the branch's series. */
function nextFolio({ store, session }: Call, branchId: string): string {
  const readSeries = () =>
    store.get<RowOf<typeof salesFolios>>('SELECT * FROM sales_folios WHERE branch_id = ?', branchId);
  // A branch's first sale creates its series; reading again afterwards gives the stored row with
  // its id.
  if (!readSeries()) store.insert(salesFolios, { gym_id: session.gymId, branch_id: branchId });
  const { id, prefix, last_number } = readSeries()!;
  const next = (last_number ?? 0) + 1;
  store.update(salesFolios, id, { last_number: next });
  // After a last number of 41 this uses 42; a new series starts at 1. A blank prefix becomes 'V'.
  return composeFolio(prefix?.trim() || 'V', next, FOLIO_PAD_WIDE);
}

/** Paid, owed and the state that follows, from the payments on record. */
function recountPayments({ store }: Call, saleId: string): void {
  const { total, status } = store.find(sales, saleId)!;
  // SUM over no rows is NULL, which COALESCE turns into 0. Deleted payments and reversals don't
  // count.
  const { paid } = store.get<{ paid: number }>(
    `SELECT COALESCE(SUM(amount), 0) AS paid FROM sale_payments
     WHERE sale_id = ? AND deleted_at IS NULL AND is_reversal = 0`,
    saleId,
  )!;
  // With a total of 500, payments of 200 leave 300 and 'partial'; payments of 520 leave 0, not
  // -20, and 'paid'. A sale with a total of 0 is paid without any payment.
  const remaining = Math.max(0, roundMoney((total ?? 0) - paid));
  const isPaid = remaining === 0;
  // The sums are worked out afresh on each call, but `status` moves only from PENDING to
  // COMPLETED, never back.
  store.update(sales, saleId, {
    paid_amount: roundMoney(paid),
    remaining_amount: remaining,
    payment_status: isPaid ? 'paid' : paid > 0 ? 'partial' : 'pending',
    ...(isPaid && status === 'PENDING' && { status: 'COMPLETED' }),
  });
}

// The card commission (rate, amount and net) belongs here too.
function storePayment(call: Call, saleId: string, row: Row): void {
  const { store, session, clock } = call;
  // The order of the spread matters: the first two values are defaults that a key in the row
  // replaces, even with null, while the gym and the sale come last and can't be overridden.
  const payment: Row = {
    received_by_id: session.userId,
    payment_date_time: clock.iso(),
    ...dropUnknownLinks(call, salePayments, row),
    gym_id: session.gymId,
    sale_id: saleId,
  };
  store.insert(salePayments, payment);
  // Tests the row after its links were checked, so a payment whose session was emptied is still
  // stored but moves no cash.
  if (payment.session_id && payment.payment_method === 'CASH')
    addCashMovement(call, {
      session_id: payment.session_id as string,
      transaction_type: 'SALE_PAYMENT',
      amount: payment.amount as number,
      related_sale_id: saleId,
      date_time: payment.payment_date_time as string,
    });
}

/**
 * Reads and checks the head, the lines and the payments before the first write, so a malformed
 * line refuses the call without leaving half a sale behind.
 */
function createSale(call: Call) {
  const { body, store, session } = call;
  // These three aren't columns of the head, so they are taken out before its fields are read.
  const { items: _items, payments: _payments, saleDateTime, ...head } = body;
  const row = readFields(head, newHeadFields);
  requireColumns(row, newHeadFields);
  const lines = readList(body, 'items').map((item, at) => {
    const line = readFields(item, sentLineFields, `items.${at}.`);
    requireColumns(line, lineFields, `items.${at}.`);
    return line;
  });
  const payments = readList(body, 'payments').map((item, at) => {
    const payment = readFields(item, paymentFields, `payments.${at}.`);
    requireColumns(payment, paymentFields, `payments.${at}.`);
    return payment;
  });
  const id = String(row.id);
  const existing = store.find(sales, id);
  if (existing && existing.gym_id !== session.gymId) throw new Refusal(409, `El id ${id} ya está en uso`);
  // Sending a sale again returns the stored one: no second folio, payment or cash movement, and
  // nothing in the repeated body is applied.
  if (existing) return recordOf(sales, existing);

  const linked = dropUnknownLinks(call, sales, row);
  const branchId = String(linked.branch_id ?? session.branchId);
  // The first payment's time goes before the sale's own.
  const charged = (payments[0]?.payment_date_time ?? saleDateTime) as string | undefined;
  const created_at = saleTime(call, { ...linked, branch_id: branchId }, charged);
  const cashier = (linked.cashier_user_id as string | null) ?? session.userId;
  // The split of the VAT and the discount's record belong here too.
  store.insert(sales, {
    ...linked,
    gym_id: session.gymId,
    branch_id: branchId,
    cashier_user_id: cashier,
    folio: nextFolio(call, branchId),
    created_at,
  });
  // A line whose reference isn't a UUID is kept, with the reference emptied.
  for (const line of lines)
    store.insert(saleDetails, {
      ...line,
      tax_factor: undefined,
      item_reference_id: UUID.test(String(line.item_reference_id)) ? (line.item_reference_id as string) : null,
      gym_id: session.gymId,
      sale_id: id,
      cashier_user_id: cashier,
      created_at,
    });
  for (const payment of payments) storePayment(call, id, payment);
  // Has to follow the loop, because it sums the payments from the table.
  recountPayments(call, id);
  // What the lines bring about (stock, membership periods, lockers, places) belongs here too.
  return recordOf(sales, store.find(sales, id)!);
}

export const salesRoutes: Routes = {
  'POST /sales': createSale,
  'PATCH /sales/:id': (call) => changeRow(call, sales, call.params.id!, readFields(call.body, headFields)),
  'DELETE /sales/:id': (call) => {
    const id = call.params.id!;
    // The sale goes first, so if this throws, its lines and payments stay untouched.
    const answer = deleteRow(call, sales, id);
    // Rows deleted earlier keep their own deletion time.
    for (const table of ['sale_details', 'sale_payments'])
      call.store.run(
        `UPDATE ${table} SET deleted_at = ?, updated_at = ? WHERE sale_id = ? AND deleted_at IS NULL`,
        call.clock.iso(),
        call.clock.iso(),
        id,
      );
    return answer;
  },

  'POST /sale-payments': (call) => {
    const row = readFields(call.body, laterPaymentFields);
    requireColumns(row, laterPaymentFields);
    const { sale_id, ...payment } = row;
    // A payment that is already stored is answered as it stands, so a repeated send neither adds
    // cash nor recounts.
    const known = findOwn(call, salePayments, String(row.id));
    if (known) return recordOf(salePayments, known);
    const sale = requireOwn(call, sales, String(sale_id));
    storePayment(call, sale.id, payment);
    recountPayments(call, sale.id);
    return recordOf(salePayments, call.store.find(salePayments, String(row.id))!);
  },
  'PATCH /sale-payments/:id': (call) => {
    const id = call.params.id!;
    const record = changeRow(call, salePayments, id, readFields(call.body, changedPaymentFields));
    // A changed amount alters what the sale still owes.
    recountPayments(call, String(record.saleId));
    return record;
  },
  'DELETE /sale-payments/:id': (call) => {
    // Read before the deletion, because the recount needs to know the sale afterwards.
    const payment = findOwn(call, salePayments, call.params.id!);
    const answer = deleteRow(call, salePayments, call.params.id!);
    recountPayments(call, String(payment!.sale_id));
    return answer;
  },
};
