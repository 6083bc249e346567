/** Payments made after their sale. */
import { salePayments, sales } from '@main/powersync/tables/sales.tables';
import { bookPayment, correctPayment, reversePayment } from '../../books/sales';
import { notFound } from '../../core/errors';
import { changeFields, newRowFields, readFields, requireColumns, requireNoNegative } from '../../core/fields';
import { changeRow, checkReferences, findOwn, readableRecord, recordOf, requireOwn } from '../../core/resources';
import { reportIfUnauthorized } from '../../core/rights';
import { route, type Call } from '../../core/routes';
import type { RowOf } from '../../core/rows';
import { chargedAt, dropUnknownLinks } from './sale-uploads';

/**
 * Stores, corrects and reverses single payments that reach the server after their sale. The
 * handlers load the rows they need through the caller's own-row lookups and leave the money side
 * to the books functions. A change that touches no money column skips the books and is written as
 * a plain row change.
 */
type Sale = RowOf<typeof sales>;
type Payment = RowOf<typeof salePayments>;

const laterPaymentFields = newRowFields(salePayments);
const changedPaymentFields = changeFields(salePayments, 'saleId');
/** The drawer and the cut are computed from these. */
const MONEY_COLUMNS = ['payment_method', 'amount', 'session_id', 'payment_date_time'] as const;

function createPayment(call: Call) {
  const row = readFields(call.body, laterPaymentFields);
  requireColumns(row, laterPaymentFields);
  requireNoNegative(row, 'amount');
  const { sale_id, ...payment } = row;
  const id = String(row.id);
  // A repeated upload of a stored id gets that payment back, so a retry books nothing twice.
  if (findOwn(call, salePayments, id)) return readableRecord(call, salePayments, id);
  // The sale is the one link that must exist: it was split from the payment above, so
  // dropUnknownLinks never clears it.
  const sale = requireOwn(call, sales, String(sale_id)) as Sale;
  bookPayment(call, sale, {
    ...dropUnknownLinks(call, salePayments, payment),
    amount: payment.amount as number,
    created_at: chargedAt(call, sale, payment.payment_date_time as string | null),
  });
  reportIfUnauthorized(call, 'registrarAbono', salePayments, id);
  return readableRecord(call, salePayments, id);
}

function changePayment(call: Call) {
  const payment = requireOwn(call, salePayments, call.params.id!) as Payment;
  const changes = readFields(call.body, changedPaymentFields);
  // A money column counts only when it is sent with another value. For a stored amount of 500,
  // sending 500 again stays a plain change, while 450 goes through correctPayment.
  const isCorrected = MONEY_COLUMNS.some((column) => column in changes && changes[column] !== payment[column]);
  if (!isCorrected) return changeRow(call, salePayments, payment.id, changes);
  checkReferences(call, salePayments, changes);
  correctPayment(call, payment, changes);
  // The row loaded at the start predates the correction, so it is read again.
  return recordOf(salePayments, call.store.find(salePayments, payment.id)!);
}

export default [
  route('POST /sale-payments', 'any-staff', createPayment),
  route('PATCH /sale-payments/:id', 'pos:update', changePayment),
  route('DELETE /sale-payments/:id', 'pos:delete', (call) => {
    const payment = findOwn(call, salePayments, call.params.id!) as Payment | undefined;
    if (!payment) throw notFound(salePayments.name, call.params.id!);
    reversePayment(call, payment);
    return { id: payment.id };
  }),
];
