/** The cash drawer: sessions and their steps, what moves in and out, and wages paid from it. */
import { cashRegisterSessions, cashRegisterTransactions } from '@main/powersync/tables/cash.tables';
import { cashPayrollPayouts } from '@main/powersync/tables/staff.tables';
import { readJsonObject } from '../../text/json-values';
import { restHandlers } from '../base.dispatcher';
import { reportDrop } from '../drop-telemetry';
import { isSyncBookkeepingOnly, newRowRules, type RequestBody, sentInstant, toRequestBody } from '../request-body';
import type { UploadOp } from '../upload-contract';
import {
  dispatcherFor,
  DispatcherTerminalError,
  refuse,
  requireOpData,
  textClaim,
  type DispatcherDeps,
} from '../upload-dispatcher';
import { rowPath, sendUploadRequest } from '../upload-request';

const SESSIONS = '/cash-register-sessions';

/** Steps of a session, each with its own route, which sets the columns of that step. */
const CASH_SESSION_WORKFLOWS: readonly unknown[] = ['close', 'pause', 'resume', 'reconcile'];

const openingRules = newRowRules(cashRegisterSessions);
const plainSession = restHandlers(cashRegisterSessions, SESSIONS);

/**
 * Takes the plain handlers and replaces two of them; a deletion stays the ordinary one.
 */
const cashRegisterSessionsDispatcher = dispatcherFor(cashRegisterSessions, {
  ...plainSession,
  PUT: (op, deps) => {
    // Branch and user from the token fill in what the row doesn't say; the row's own values come
    // later and win.
    const body = {
      branchId: textClaim(deps, 'branch_id'),
      userId: textClaim(deps, 'user_id'),
      ...toRequestBody(requireOpData(op), openingRules),
      id: op.id,
    };
    return sendUploadRequest(op, deps, 'POST', `${SESSIONS}/open`, body);
  },
  PATCH: async (op, deps) => {
    const { pending_workflow_action: action, pending_workflow_payload: payload } = requireOpData(op);
    // Without a pending step this is an ordinary edit of columns.
    if (typeof action !== 'string' || action === '') return plainSession.PATCH(op, deps);
    // The action becomes part of the path, so only the listed names, spelled exactly so, get
    // through. Anything else is final and sets the transaction aside.
    if (!CASH_SESSION_WORKFLOWS.includes(action))
      throw new DispatcherTerminalError(
        `[PowerSync dispatcher] PATCH on cash_register_sessions/${op.id}: «${action}» no es un flujo de la caja`,
      );
    // The stored payload is the whole body, and the update's other columns are not sent. A `pause`
    // without a readable payload posts `{}` to the session's `/pause`.
    await sendUploadRequest(op, deps, 'POST', `${rowPath(SESSIONS, op)}/${action}`, readJsonObject(payload) ?? {});
  },
});

const plainMovement = restHandlers(cashRegisterTransactions, '/cash-register-transactions');

/**
 * Compares ids as text regardless of case. A missing one becomes the text `undefined`, which
 * matches no real id.
 */
const sameId = (one: unknown, other: unknown) => String(one).toLowerCase() === String(other).toLowerCase();

/** A wage's request records its cash-out too, under the id that the desk gave it. */
const payoutRidesAlong = (op: UploadOp, payoutId: unknown, ops: readonly UploadOp[]) =>
  ops.some(
    ({ table, op: kind, id, opData }) =>
      table === 'cash_payroll_payouts' &&
      kind === 'PUT' &&
      sameId(id, payoutId) &&
      sameId(opData?.cash_transaction_id, op.id),
  );

async function isPayrollCashOut({ id, opData }: UploadOp, { session }: DispatcherDeps): Promise<boolean> {
  // Often not enough: an update holds only the columns that changed, and a deletion may hold none,
  // so the local database is asked next.
  if (opData?.related_payroll_payout_id) return true;
  // Looks from both sides, since either row may name the other. The payout's side still finds the
  // link when the movement's own row is already gone. `<> ''` rules out null as well as empty
  // text, because a comparison with null is never true in SQL.
  const known = await session.getOptional(
    `SELECT id FROM cash_register_transactions WHERE id = ? AND related_payroll_payout_id <> ''
     UNION ALL SELECT id FROM cash_payroll_payouts WHERE cash_transaction_id = ? LIMIT 1`,
    [id, id],
  );
  return known !== null;
}

/**
 * Reports instead of throwing, so only this change is left out and the rest of the transaction
 * still goes up.
 */
function reportPayrollCashOutChange(op: UploadOp, deps: DispatcherDeps): void {
  console.error(
    `[PowerSync] ${op.op} de cash_register_transactions/${op.id}: es la salida de un sueldo pagado desde caja — no se sube (el servidor respondería 409).`,
  );
  const message = 'la salida de un sueldo pagado desde caja no se edita ni se borra';
  reportDrop(op, deps, 'TERMINAL_4XX', 'salida-de-sueldo', message);
}

const cashRegisterTransactionsDispatcher = dispatcherFor(cashRegisterTransactions, {
  PUT: async (op, deps) => {
    const payoutId = requireOpData(op).related_payroll_payout_id;
    if (!payoutId) return plainMovement.PUT(op, deps);
    // Both links must agree: movement `T` naming payout `P` is skipped only if the same
    // transaction inserts payout `P` with `T` as its `cash_transaction_id`. Sending it here as
    // well would record the cash-out twice.
    if (payoutRidesAlong(op, payoutId, deps.transaccion)) return;
    console.error(
      `[PowerSync] CASH_OUT ${op.id} de un sueldo sin su cash_payroll_payouts en la misma transacción — no se sube.`,
    );
    const message = 'CASH_OUT de sueldo sin su payout en la misma transacción';
    // No error is thrown, so the other changes of the transaction are still uploaded.
    reportDrop(op, deps, 'ORPHAN_CHILD', 'sueldo-sin-payout', message);
  },
  PATCH: async (op, deps) => {
    // Comes before the lookup, so a mere timestamp on a wage's cash-out is not reported as a lost
    // change.
    if (isSyncBookkeepingOnly(requireOpData(op))) return;
    if (await isPayrollCashOut(op, deps)) reportPayrollCashOutChange(op, deps);
    else await plainMovement.PATCH(op, deps);
  },
  DELETE: async (op, deps) => {
    if (await isPayrollCashOut(op, deps)) reportPayrollCashOutChange(op, deps);
    else await plainMovement.DELETE(op, deps);
  },
});

/** Every amount is checked here: a wage with a missing one must not reach the payroll. */
export function payrollPayoutBody(op: UploadOp): RequestBody {
  const columns = requireOpData(op);
  // Only builds the error; the callers throw it, which lets TypeScript see that the code after it
  // has a value. Being terminal, it sets the whole transaction aside.
  const fail = (problem: string) =>
    new DispatcherTerminalError(`[PowerSync dispatcher] PUT on cash_payroll_payouts/${op.id}: ${problem}`);
  // Text of blanks alone counts as missing, but a value that passes is returned untrimmed.
  const text = (column: string) => {
    const value = columns[column];
    if (typeof value !== 'string' || value.trim() === '') throw fail(`falta ${column}`);
    return value;
  };
  const optionalNumber = (column: string) => {
    // Turns null into undefined, so a null column and an absent one are treated alike.
    const value = columns[column] ?? undefined;
    if (value === undefined) return undefined;
    // Numeric text is accepted, so `'12.5'` becomes 12.5, while `'abc'` and infinite values are
    // refused.
    if (!Number.isFinite(Number(value))) throw fail(`${column} no es un número`);
    return Number(value);
  };
  const number = (column: string) => {
    const value = optionalNumber(column);
    // Compares with undefined rather than testing for a falsy value, so an amount of 0 is valid.
    if (value === undefined) throw fail(`${column} no es un número`);
    return value;
  };
  // Structured columns such as `pay_rules` go out as the stored text, without being parsed; null
  // becomes undefined.
  const optionalText = (column: string) => columns[column]?.toString();
  return {
    id: op.id,
    sessionId: text('session_id'),
    employeeId: text('employee_id'),
    periodStart: text('period_start'),
    periodEnd: text('period_end'),
    totalAmount: number('total_amount'),
    cashAmount: number('cash_amount'),
    suggestedAmount: optionalNumber('suggested_amount'),
    hourlyRate: optionalNumber('hourly_rate'),
    payRules: optionalText('pay_rules'),
    dayBasis: optionalText('day_basis'),
    adjustments: optionalText('adjustments'),
    differenceReason: optionalText('difference_reason'),
    cashTransactionId: text('cash_transaction_id'),
    paidAt: sentInstant(text('paid_at')),
  };
}

/**
 * One handler serves both kinds of change, because the message takes the kind from the operation.
 */
const refusePayoutChange = refuse(
  ({ op, id }) =>
    `[PowerSync dispatcher] ${op} on cash_payroll_payouts/${id}: un sueldo pagado desde caja no se edita ni se borra desde el desk`,
);

const cashPayrollPayoutsDispatcher = dispatcherFor(cashPayrollPayouts, {
  // The body is built before anything is sent, so a wage with a bad amount causes no request.
  // `async` turns the error thrown there into a rejected promise.
  PUT: async (op, deps) => sendUploadRequest(op, deps, 'POST', '/cash-register/payroll-payouts', payrollPayoutBody(op)),
  PATCH: refusePayoutChange,
  DELETE: refusePayoutChange,
});

export default [cashRegisterSessionsDispatcher, cashRegisterTransactionsDispatcher, cashPayrollPayoutsDispatcher];
