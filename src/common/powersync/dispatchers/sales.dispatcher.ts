/** Sales, each with its lines and first payments in one request, and the payments that come later. */
import { saleDetails, salePayments, sales } from '@main/powersync/tables/sales.tables';
import { createRestDispatcher, restHandlers } from '../base.dispatcher';
import { reportDrop } from '../drop-telemetry';
import { insertedRows, travelsWithParent } from '../inline-children';
import { newRowRules, type RequestBody, sentInstant, toRequestBody } from '../request-body';
import type { UploadOp } from '../upload-contract';
import { dispatcherFor, requireOpData, textClaim, type DispatcherDeps } from '../upload-dispatcher';
import { DispatcherHttpError, sendUploadRequest } from '../upload-request';

const headRules = newRowRules(sales);
const lineRules = newRowRules(saleDetails);
const paymentRules = newRowRules(salePayments);

/**
 * Builds the whole request of a new sale from the transaction, not from the sale's row alone.
 */
function saleBody(op: UploadOp, deps: DispatcherDeps): RequestBody {
  const columns = requireOpData(op);
  const head = toRequestBody(columns, headRules);
  // Lines are sought in the same transaction by their sale_id, since they have no request of their
  // own.
  const items = insertedRows(deps.transaccion, 'sale_details', 'sale_id', op.id).map((row) => {
    const line = toRequestBody(row, lineRules);
    // Text that holds no JSON.
    if (typeof line.metadata === 'string') line.metadata = null;
    return line;
  });
  // The column sale_id is taken off because the payment is nested in its sale.
  const payments = insertedRows(deps.transaccion, 'sale_payments', 'sale_id', op.id).map(({ sale_id: _, ...row }) =>
    toRequestBody(row, paymentRules),
  );
  // The order of the spreads decides: a branch in the row replaces that of the claims, and the id
  // of the operation replaces one in the columns.
  return {
    branchId: textClaim(deps, 'branch_id'),
    ...head,
    id: op.id,
    items,
    payments,
    // Payments say when the sale was charged; without one the server would take the time of the upload.
    ...(payments.length === 0 && columns.created_at && { saleDateTime: sentInstant(columns.created_at) }),
  };
}

function messagesOf(bodyText: string): string[] {
  try {
    const { message } = JSON.parse(bodyText) as { message?: unknown };
    // The server may give one message or a list; both become a list. A body without a message
    // yields 'undefined', which matches nothing.
    return [message].flat().map((text) => String(text).trim());
  } catch {
    return [];
  }
}

/** Why the sale has to be sent again without its time; null for any other failure. */
function reasonToOmitTime(error: unknown, id: string): string | null {
  // A failure without an HTTP answer says nothing about the time, so it is passed on.
  if (!(error instanceof DispatcherHttpError)) return null;
  const messages = messagesOf(error.bodyText);
  if (error.status === 400 && messages.includes('property saleDateTime should not exist'))
    return `[sales] El API no conoce saleDateTime (anterior a E2-143): la venta ${id} se reintenta sin él y queda con la hora de subida.`;
  const keyReused = 'Idempotency-Key reused with a different payload. Use a new key for a new request.';
  // Happens if an earlier run got through without the time but its answer was never recorded: the
  // new run begins with the time again, under the same key.
  if (error.status === 409 && messages.includes(keyReused))
    return `[sales] La venta ${id} ya subió sin saleDateTime con esta clave: se reenvía sin él para recibir la respuesta guardada.`;
  return null;
}

async function createSale(op: UploadOp, deps: DispatcherDeps): Promise<void> {
  const { saleDateTime, ...timeless } = saleBody(op, deps);
  const send = (body: RequestBody) => sendUploadRequest(op, deps, 'POST', '/sales', body);
  // With payments there is no time to leave out, so no second attempt either.
  if (!saleDateTime) return send(timeless);
  try {
    await send({ ...timeless, saleDateTime });
  } catch (error) {
    const reason = reasonToOmitTime(error, op.id);
    if (!reason) throw error;
    console.warn(reason);
    // Reported only after this succeeds; if it throws, the operation fails and nothing is recorded
    // as stripped.
    await send(timeless);
    const message = 'POST sin saleDateTime: la venta quedó con la hora de subida (E2-143)';
    reportDrop(op, deps, 'FIELD_STRIPPED', 'hora-sin-pagos-quitada', message);
  }
}

/**
 * PUT comes after the spread, or the plain handler would win.
 */
const salesDispatcher = dispatcherFor(sales, {
  ...restHandlers(sales, '/sales'),
  PUT: createSale,
});

const laterPayment = createRestDispatcher(salePayments, '/sale-payments');

const salePaymentsDispatcher = {
  ...laterPayment,
  // A payment that is part of its sale's request must not be sent again; one for an older sale
  // goes by itself.
  handle: async (op: UploadOp, deps: DispatcherDeps) => {
    if (!travelsWithParent(op, deps.transaccion, { parent: 'sales', column: 'sale_id' }))
      await laterPayment.handle(op, deps);
  },
};

export default [salesDispatcher, salePaymentsDispatcher];
