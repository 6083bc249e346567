/**
 * Sales with their lines and payments. Money that was taken is never refused: what a sale names and the gym doesn't
 * have is left out and noted for repair.
 */
import { DEFAULT_VAT_RATE } from '@/common/rules/sales/tax-regime';
import type { TableDefinition } from '@main/powersync/tables/define-table';
import { products } from '@main/powersync/tables/products.tables';
import { salePayments, saleDetails, sales } from '@main/powersync/tables/sales.tables';
import { bookPayment, bookSale, cancelSale, correctPayment, reversePayment, settleBalance } from '../../books/sales';
import { reportDegradation } from '../../core/drops';
import { notFound, Refusal } from '../../core/errors';
import {
  fieldsOf,
  isUuid,
  readFields,
  readList,
  requireColumns,
  requireNoNegative,
  requireOnly,
} from '../../core/fields';
import { gymDay } from '../../core/gym-days';
import { changeRow, checkReferences, deleteRow, findOwn, recordOf, requireOwn } from '../../core/resources';
import { route, type Call } from '../../core/routes';
import type { Row, RowOf } from '../../core/rows';
import { tablesByName } from '../../core/tables';
import { requireSoundSums } from './sale-sums';

type Sale = RowOf<typeof sales>;
type Payment = RowOf<typeof salePayments>;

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
const laterPaymentFields = fieldsOf(salePayments, `id saleId ${PAYMENT}`);
const changedPaymentFields = fieldsOf(salePayments, PAYMENT);
/** On these the drawer and the cut are reckoned. */
const MONEY_COLUMNS = ['payment_method', 'amount', 'session_id', 'payment_date_time'] as const;

const CLOCK_TOLERANCE_MS = 5 * 60_000;
const OLDEST_SALE_MS = 30 * 86_400_000;

/** Empties the links to rows that the gym doesn't have. */
function dropUnknownLinks(call: Call, table: TableDefinition, row: Row): Row {
  const linked = { ...row };
  const unknown: string[] = [];
  for (const [column, value] of Object.entries(row)) {
    const target = table.columns[column]?.references?.table;
    if (!target || value === null || findOwn(call, tablesByName.get(target)!, String(value))) continue;
    linked[column] = null;
    unknown.push(`${column} ${value}`);
  }
  if (unknown.length > 0)
    reportDegradation(call, 'SALE_DEGRADED', table.name, String(row.id), `Sin enlazar: ${unknown.join(', ')}`);
  return linked;
}

/** What a line sold. The stock of a product that the gym doesn't have can't go down: somebody has to know of it. */
function soldThing(call: Call, saleId: string, { id, item_type, item_reference_id: thing }: Row): string | null {
  if (!isUuid(thing)) return null;
  if ((item_type ?? 'PRODUCT') !== 'PRODUCT' || findOwn(call, products, thing)) return thing;
  reportDegradation(call, 'SALE_DEGRADED', sales.name, saleId, `Sin enlazar: el producto ${thing}`, String(id));
  return null;
}

/** When money was taken, as far as the desk's clock can be trusted. */
function chargedAt(call: Call, row: Row, claimed: string | null | undefined): string {
  const now = call.clock.now();
  if (!claimed) return call.clock.iso();
  const time = Date.parse(claimed);
  if (time <= now + CLOCK_TOLERANCE_MS && time >= now - OLDEST_SALE_MS) return new Date(time).toISOString();
  const once = `${row.session_id ?? row.branch_id}:${gymDay(call)}`;
  const message = `La computadora puso ${claimed}`;
  reportDegradation(call, 'SALE_TIME_UNTRUSTED', sales.name, String(row.id), message, once);
  return call.clock.iso();
}

function createSale(call: Call) {
  const { body, store, session } = call;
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
  requireSoundSums(row, lines, payments);
  if (saleDateTime !== undefined && payments.length > 0)
    throw new Refusal(400, ['saleDateTime is for sales without payments: these say when it was charged']);
  const id = String(row.id);
  const existing = store.find(sales, id);
  if (existing && existing.gym_id !== session.gymId) throw new Refusal(409, `El id ${id} ya está en uso`);
  if (existing) return recordOf(sales, existing);

  const linked = dropUnknownLinks(call, sales, row);
  const branch_id = linked.branch_id ?? session.branchId;
  if (typeof branch_id !== 'string') throw new Refusal(400, ['branchId should not be empty']);
  const charged = (payments[0]?.payment_date_time ?? saleDateTime) as string | undefined;
  const created_at = chargedAt(call, { ...linked, branch_id }, charged);
  bookSale(call, {
    head: { ...linked, id, branch_id, cashier_user_id: String(linked.cashier_user_id ?? session.userId), created_at },
    lines: lines.map((line) => ({
      ...line,
      tax_rate: Number(line.tax_rate ?? DEFAULT_VAT_RATE),
      total: Number(line.total),
      item_reference_id: soldThing(call, id, line),
    })),
    payments: payments.map((payment) => ({
      ...dropUnknownLinks(call, salePayments, payment),
      amount: payment.amount as number,
      created_at,
    })),
  });
  return recordOf(sales, store.find(sales, id)!);
}

function createPayment(call: Call) {
  const row = readFields(call.body, laterPaymentFields);
  requireColumns(row, laterPaymentFields);
  requireNoNegative(row, 'amount');
  const { sale_id, ...payment } = row;
  const known = findOwn(call, salePayments, String(row.id));
  if (known) return recordOf(salePayments, known);
  const sale = requireOwn(call, sales, String(sale_id)) as Sale;
  bookPayment(call, sale, {
    ...dropUnknownLinks(call, salePayments, payment),
    amount: payment.amount as number,
    created_at: chargedAt(call, sale, payment.payment_date_time as string | null),
  });
  return recordOf(salePayments, call.store.find(salePayments, String(row.id))!);
}

function changePayment(call: Call) {
  const payment = requireOwn(call, salePayments, call.params.id!) as Payment;
  const changes = readFields(call.body, changedPaymentFields);
  const isCorrected = MONEY_COLUMNS.some((column) => column in changes && changes[column] !== payment[column]);
  if (!isCorrected) return changeRow(call, salePayments, payment.id, changes);
  checkReferences(call, salePayments, changes);
  correctPayment(call, payment, changes);
  return recordOf(salePayments, call.store.find(salePayments, payment.id)!);
}

function requireCancelRight({ session }: Call): void {
  if (!session.isSuperAdmin && !session.pairs.has('pos:update'))
    throw new Refusal(403, 'No tienes permiso para anular ventas');
}

function cancel(call: Call) {
  const { store, body } = call;
  requireOnly(body, 'reason', 'cancelReservations');
  const { reason = null, cancelReservations = false } = body;
  if (reason !== null && typeof reason !== 'string') throw new Refusal(400, ['reason must be a string']);
  if (typeof cancelReservations !== 'boolean') throw new Refusal(400, ['cancelReservations must be a boolean value']);
  requireCancelRight(call);
  const sale = requireOwn(call, sales, call.params.id!) as Sale;
  cancelSale(call, sale, reason, cancelReservations);
  return recordOf(sales, store.find(sales, sale.id)!);
}

export default [
  route('POST /sales', createSale),
  route('POST /sales/:id/cancel', cancel),
  route('PATCH /sales/:id', (call) => {
    const id = call.params.id!;
    const { status, ...changes } = readFields(call.body, headFields);
    changeRow(call, sales, id, changes);
    if (status === 'CANCELLED') {
      requireCancelRight(call);
      cancelSale(call, call.store.find(sales, id)!, null, false);
    } else settleBalance(call, id);
    return recordOf(sales, call.store.find(sales, id)!);
  }),
  route('DELETE /sales/:id', (call) => {
    const sale = requireOwn(call, sales, call.params.id!) as Sale;
    if (sale.paid_amount! > 0) throw new Refusal(409, 'Una venta cobrada se anula, no se borra');
    cancelSale(call, sale, null, false);
    return deleteRow(call, sales, sale.id);
  }),

  route('POST /sale-payments', createPayment),
  route('PATCH /sale-payments/:id', changePayment),
  route('DELETE /sale-payments/:id', (call) => {
    const payment = findOwn(call, salePayments, call.params.id!) as Payment | undefined;
    if (!payment) throw notFound(salePayments.name, call.params.id!);
    reversePayment(call, payment);
    return { id: payment.id };
  }),
];
