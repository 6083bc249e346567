/** Wages paid from a cash drawer, and the owner's review of them. */
import { z } from 'zod';
import { cashPayrollPayouts } from '@main/powersync/tables/staff.tables';
import { bookDrawerWage, reviewPayout } from '../../books/drawer-wages';
import type { PayoutRow } from '../../books/payroll';
import { Refusal } from '../../core/errors';
import { fieldsOf, readBody, readFields, requireColumns } from '../../core/fields';
import { readableRecord, requireOwn } from '../../core/resources';
import { hasRight, reportIfUnauthorized } from '../../core/rights';
import { route, type Call } from '../../core/routes';

/**
 * These are the payout columns a client may send, by field name; payWage reads the body with this
 * list and then requires its columns from the same one.
 */
const payoutFields = fieldsOf(
  cashPayrollPayouts,
  'id sessionId employeeId periodStart periodEnd totalAmount cashAmount suggestedAmount hourlyRate payRules dayBasis ' +
    'adjustments differenceReason cashTransactionId paidAt',
);

function payWage(call: Call) {
  const sent = readFields(call.body, payoutFields);
  requireColumns(sent, payoutFields);
  // Null and an empty string both count as missing here, and the refusal comes before anything is
  // looked up or booked.
  if (!sent.cash_transaction_id) throw new Refusal(400, ['cashTransactionId should not be empty']);
  const id = String(sent.id);
  const known = call.store.find(cashPayrollPayouts, id);
  if (known && known.gym_id !== call.session.gymId) throw new Refusal(409, `El id ${id} ya está en uso`);
  // Sending a stored payout again books nothing twice, because the block is skipped and the stored
  // record is the answer. A missing right is not refused at this point: it goes to bookDrawerWage
  // as a flag and is reported after the booking.
  if (!known) {
    bookDrawerWage(call, sent as PayoutRow, hasRight(call.access, 'pagarSueldoDesdeCaja'));
    reportIfUnauthorized(call, 'pagarSueldoDesdeCaja', cashPayrollPayouts, id);
  }
  return readableRecord(call, cashPayrollPayouts, id);
}

/**
 * A note of blanks alone fails the pattern, while "  ok " passes and the handler trims it to "ok".
 */
const review = z.strictObject({ flags: z.array(z.string()), note: z.string().regex(/\S/).max(5000).optional() });

export default [
  route('POST /cash-register/payroll-payouts', 'any-staff', payWage),
  route('PATCH /cash-register/payroll-payouts/:id/review', 'aprobarPagoDeNomina', (call) => {
    const { flags, note } = readBody(call.body, review);
    const { id } = requireOwn(call, cashPayrollPayouts, call.params.id!);
    reviewPayout(call, id, flags, note?.trim() ?? null);
    return { id };
  }),
];
