/** What only the server does with a payroll payment. The changed rows come back by sync. */
import type { DayString } from '@/common/days/calendar-days';
import type { Pesos } from '@/common/money/cents';
import type { IdempotencyKey } from '@/common/rest/api-client';
import type { DisbursementBody } from '@/common/rules/payroll/cash-cuts';
import type { EmployeePaymentBody } from '@/common/rules/payroll/payment-texts';
import { restCall, restDelete } from '@/common/server/rest-calls';
import { createApiClient } from '@/common/session/session';
import type { EmployeePaymentMethod, EmployeePaymentStatus } from '@main/powersync/tables/enums';
import type { EmployeePayment } from '@main/powersync/tables/row-types';
import { employeePayments } from '@main/powersync/tables/staff.tables';

/**
 * Both fields may be left out. An empty object is a valid value, and markPaid then sends the
 * request without a body.
 */
export interface MarkPaidBody {
  paymentMethod?: EmployeePaymentMethod;
  paidAt?: string;
}

export interface PayoutReviewBody {
  /** What the reviewer saw: the server refuses when it has changed. */
  flags: readonly string[];
  note?: string;
}

/**
 * The period is required, as days and not instants. Statuses are optional, and without them the
 * request names none.
 */
export interface PayrollExportRequest {
  periodStart: DayString;
  periodEnd: DayString;
  statuses?: readonly EmployeePaymentStatus[];
}

/**
 * Each field can be null, so whoever writes these rows out has to handle blanks. A null amount is
 * not the same as zero.
 */
export interface PayrollExportRow {
  employeeName: string | null;
  employeeLastName: string | null;
  position: string | null;
  branchName: string | null;
  periodStart: string | null;
  periodEnd: string | null;
  baseAmount: Pesos | null;
  bonuses: Pesos | null;
  deductions: Pesos | null;
  netAmount: Pesos | null;
  status: string | null;
  paidAmount: Pesos | null;
  paymentMethod: string | null;
  paidAt: string | null;
}

/**
 * Read `truncated` together with the rows: when it is true, sums or counts made from them don't
 * cover the whole period asked for.
 */
export interface PayrollExportAnswer {
  rows: PayrollExportRow[];
  /** The server left rows out. */
  truncated: boolean;
}

/**
 * Serves every call here except the review of a payout, which belongs to the drawer and has a path
 * of its own.
 */
const payments = createApiClient('/employee-payments');
const payouts = createApiClient('/cash-register/payroll-payouts');

/**
 * Each method is one request with a text for its failure. The idempotency key comes from the
 * caller, who has to repeat the same key when retrying the same step, so that the server can tell
 * a retry from a second payment.
 */
export const employeePaymentsService = {
  create: (body: EmployeePaymentBody, key: IdempotencyKey) =>
    restCall<EmployeePayment>(payments, 'post', '', body, 'Failed to create employee payment', key),

  /** Without anything to change, the request has no body. */
  markPaid: (id: string, body: MarkPaidBody, key: IdempotencyKey) =>
    restCall<EmployeePayment>(
      payments,
      'post',
      `/${id}/mark-paid`,
      Object.keys(body).length > 0 ? body : undefined,
      'Failed to mark employee payment as paid',
      key,
    ),

  // The key is optional here, unlike in the other methods. The answer also differs: the payment
  // comes wrapped in an object, not as the answer itself.
  cubrir: (id: string, body: DisbursementBody, key?: IdempotencyKey) =>
    restCall<{ payment: EmployeePayment }>(
      payments,
      'post',
      `/${id}/disbursements`,
      body,
      'No se pudo registrar el pago del resto del sueldo',
      key,
    ),

  // Takes the id of the payout, not that of the payroll payment, and goes to the client of the
  // drawer's payouts.
  marcarPayoutRevisado: (payoutId: string, body: PayoutReviewBody, key: IdempotencyKey) =>
    restCall(payouts, 'patch', `/${payoutId}/review`, body, 'No se pudo marcar como revisado', key),

  cancel: (id: string, key: IdempotencyKey) =>
    restCall<EmployeePayment>(payments, 'post', `/${id}/cancel`, undefined, 'Failed to cancel employee payment', key),

  // Passes the table along with the client, which the other calls don't need, because restDelete
  // works with both.
  delete: (id: string, key: IdempotencyKey) =>
    restDelete(payments, employeePayments, id, 'Failed to delete employee payment', key),

  // A POST although it only asks for rows: the period and the statuses travel in the body, and it
  // takes a key like the writes.
  exportRows: (body: PayrollExportRequest, key: IdempotencyKey) =>
    restCall<PayrollExportAnswer>(payments, 'post', '/export', body, 'No se pudo obtener la nómina para exportar', key),
};
