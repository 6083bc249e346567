/**
 * Sales with their lines and payments. Money that was taken is never refused: what a sale names and the gym doesn't
 * have is left out and reported.
 */
import { DEFAULT_VAT_RATE } from '@/common/rules/sales/tax-regime';
import { isUuid } from '@/common/text/uuid';
import { products } from '@main/powersync/tables/products.tables';
import { salePayments, saleDetails, sales } from '@main/powersync/tables/sales.tables';
import { noteDeskTime } from '../../books/desk-times';
import { bookSale, cancelSale, settleBalance } from '../../books/sales';
import { reportDegradation } from '../../core/drops';
import { Refusal } from '../../core/errors';
import {
  changeFields,
  fieldsOf,
  newRowFields,
  readFields,
  readList,
  requireColumns,
  requireOnly,
} from '../../core/fields';
import { changeRow, deleteRow, findOwn, readableRecord, requireOwn } from '../../core/resources';
import { reportIfUnauthorized, requireRight } from '../../core/rights';
import { route, type Call } from '../../core/routes';
import type { Row, RowOf } from '../../core/rows';
import { requireValidSums } from './sale-sums';
import { chargedAt, dropUnknownLinks } from './sale-uploads';

/**
 * Takes in whole sales and later changes, cancels or deletes them. An upload has its fields and
 * sums checked first; then unknown links are cleared and its time is settled, and head, lines and
 * payments go to bookSale in one call. The cancel, change and delete routes can all end in
 * cancelSale.
 */
type Sale = RowOf<typeof sales>;

const headFields = changeFields(sales);
const newHeadFields = newRowFields(sales);
const lineFields = newRowFields(saleDetails);
// The desk's rows carry the default of this column; the server sets the real value.
const sentLineFields = new Map([...lineFields, ...fieldsOf(saleDetails, 'taxFactor')]);
const paymentFields = newRowFields(salePayments, 'saleId');

/** The id of what a line sold. An unknown product is reported, because its stock can't be reduced. */
function soldItemId(call: Call, saleId: string, { id, item_type, item_reference_id: itemId }: Row): string | null {
  // Such a line is still booked, with no item linked and no report.
  if (!isUuid(itemId)) return null;
  // Only products are looked up, and a line without a type counts as one. Other types keep their
  // id unchecked.
  if ((item_type ?? 'PRODUCT') !== 'PRODUCT' || findOwn(call, products, itemId)) return itemId;
  reportDegradation(call, 'SALE_DEGRADED', sales.name, saleId, `Sin enlazar: el producto ${itemId}`, String(id));
  return null;
}

function createSale(call: Call) {
  const { body, store, session } = call;
  const { items: _items, payments: _payments, saleDateTime, ...head } = body;
  const row = readFields(head, newHeadFields);
  requireColumns(row, newHeadFields);
  const lines = readList(body, 'items').map((item, at) => {
    // The wider field set only lets the tax factor be read; the required columns come from
    // lineFields, so a line without it passes.
    const line = readFields(item, sentLineFields, `items.${at}.`);
    requireColumns(line, lineFields, `items.${at}.`);
    return line;
  });
  const payments = readList(body, 'payments').map((item, at) => {
    const payment = readFields(item, paymentFields, `payments.${at}.`);
    requireColumns(payment, paymentFields, `payments.${at}.`);
    return payment;
  });
  // This runs on the values as sent and before the lookup of a stored sale, so a retry must add up
  // too. For a total of 116 with 200 received and 84 change, the cash payment must be 116; one of
  // 200 would contain the change.
  requireValidSums(row, lines, payments);
  if (saleDateTime !== undefined && payments.length > 0)
    throw new Refusal(400, ['saleDateTime is for sales without payments: these say when it was charged']);
  const id = String(row.id);
  const existing = store.find(sales, id);
  // Ids are shared by all gyms, so another gym's sale must neither be returned nor overwritten.
  if (existing && existing.gym_id !== session.gymId) throw new Refusal(409, `El id ${id} ya está en uso`);
  if (existing) return readableRecord(call, sales, id);

  const linked = dropUnknownLinks(call, sales, row);
  // Covers a branch that was not sent as well as one that dropUnknownLinks has just cleared.
  const branch_id = linked.branch_id ?? session.branchId;
  if (typeof branch_id !== 'string') throw new Refusal(400, ['branchId should not be empty']);
  // The first payment's time stands for the sale and for all payments uploaded with it.
  const charged = (payments[0]?.payment_date_time ?? saleDateTime) as string | undefined;
  const created_at = chargedAt(call, { ...linked, branch_id }, charged);
  // Notes the time as the desk claimed it, even where chargedAt replaced it: a claim ten minutes
  // ahead exceeds the five minutes of tolerance, so created_at becomes the server's time.
  if (charged) noteDeskTime(call, id, charged);
  bookSale(call, {
    head: { ...linked, id, branch_id, cashier_user_id: String(linked.cashier_user_id ?? session.userId), created_at },
    lines: lines.map((line) => ({
      ...line,
      tax_rate: Number(line.tax_rate ?? DEFAULT_VAT_RATE),
      total: Number(line.total),
      item_reference_id: soldItemId(call, id, line),
    })),
    payments: payments.map((payment) => ({
      ...dropUnknownLinks(call, salePayments, payment),
      amount: payment.amount as number,
      created_at,
    })),
  });
  // Comes after booking because a missing right is reported here and doesn't stop the sale.
  reportIfUnauthorized(call, 'sales.pos.checkout', sales, id);
  if (row.discount_source_type === 'MANUAL') reportIfUnauthorized(call, 'descuentoManual', sales, id);
  return readableRecord(call, sales, id);
}

function cancel(call: Call) {
  const { body } = call;
  requireOnly(body, 'reason', 'cancelReservations');
  const { reason = null, cancelReservations = false } = body;
  if (reason !== null && typeof reason !== 'string') throw new Refusal(400, ['reason must be a string']);
  if (typeof cancelReservations !== 'boolean') throw new Refusal(400, ['cancelReservations must be a boolean value']);
  const sale = requireOwn(call, sales, call.params.id!) as Sale;
  cancelSale(call, sale, reason, cancelReservations);
  return readableRecord(call, sales, sale.id);
}

export default [
  route('POST /sales', 'any-staff', createSale),
  route('POST /sales/:id/cancel', 'anularVenta', cancel),
  route('PATCH /sales/:id', 'pos:update', (call) => {
    const id = call.params.id!;
    // The status is kept out of the row change: CANCELLED goes through cancelSale, and any other
    // value is ignored.
    const { status, ...changes } = readFields(call.body, headFields);
    changeRow(call, sales, id, changes);
    if (status === 'CANCELLED') {
      // The route itself asks only for the right to update.
      requireRight(call, 'anularVenta');
      cancelSale(call, call.store.find(sales, id)!, null, false);
    } else settleBalance(call, id);
    return readableRecord(call, sales, id);
  }),
  route('DELETE /sales/:id', 'pos:delete', (call) => {
    const sale = requireOwn(call, sales, call.params.id!) as Sale;
    // A null paid amount compares as not above 0, so such a sale can be deleted.
    if (sale.paid_amount! > 0) throw new Refusal(409, 'Una venta cobrada se anula, no se borra');
    cancelSale(call, sale, null, false);
    return deleteRow(call, sales, sale.id);
  }),
];
