/** Cash sessions: opening a drawer, pausing it, and closing it with its cut. */
import { UNCLOSED_SESSION_CLAUSE, UNCLOSED_STATUSES } from '@/common/rules/sales/unclosed-sessions';
import { cashRegisterSessions } from '@main/powersync/tables/cash.tables';
import { cutOf, recountDrawer, type CashSession } from '../../books/drawer';
import { linkAwaitingRows } from '../../books/late-sessions';
import { Refusal } from '../../core/errors';
import {
  changeFields,
  fieldsOf,
  newRowFields,
  readFields,
  requireColumns,
  requireNoNegative,
  requireOnly,
} from '../../core/fields';
import { changeRow, createRow, deleteRow, findOwn, readableRecord, requireOwn } from '../../core/resources';
import { reportIfUnauthorized } from '../../core/rights';
import { route, type Call } from '../../core/routes';
import type { Row, RowInput } from '../../core/rows';

const openingFields = newRowFields(cashRegisterSessions);
const changedSessionFields = changeFields(cashRegisterSessions);
const closingFields = fieldsOf(cashRegisterSessions, 'actualClosingBalance closingNotes');
const reconcilingFields = fieldsOf(cashRegisterSessions, 'reconciliationNotes');

/**
 * These words complete the refusal in step: pausing a closed session says "ya está cerrado: no
 * puede quedar en pausa".
 */
const STATUS_WORDS: Readonly<Record<string, string>> = {
  OPEN: 'abierto',
  PAUSED: 'en pausa',
  CLOSED: 'cerrado',
  RECONCILED: 'conciliado',
};

/** A handler that moves a session to the status `to`. Repeating the step changes nothing. */
function step(
  from: readonly string[],
  to: string,
  changesOf: (call: Call, drawer: CashSession) => RowInput<typeof cashRegisterSessions>,
) {
  return (call: Call) => {
    const drawer = requireOwn(call, cashRegisterSessions, call.params.id!) as CashSession;
    // The changes are worked out before the status is compared, so a repeated request still has
    // its body checked. That is how closing a closed drawer with a different count is refused
    // instead of being answered as a success.
    const changes = changesOf(call, drawer);
    // When the session already has the target status nothing is written, and the answer is the
    // stored record. Otherwise the current status must be one of those in `from`.
    if (drawer.status !== to) {
      if (!from.includes(drawer.status!))
        throw new Refusal(
          409,
          `El corte ya está ${STATUS_WORDS[drawer.status!]}: no puede quedar ${STATUS_WORDS[to]}.`,
        );
      call.store.update(cashRegisterSessions, drawer.id, { ...changes, status: to });
    }
    return readableRecord(call, cashRegisterSessions, drawer.id);
  };
}

/**
 * For steps that carry no data: a body with fields in it is checked against an empty list of
 * allowed names, and the status is all that changes.
 */
const nothingSent = ({ body }: Call) => {
  requireOnly(body);
  return {};
};

/**
 * Gives the columns of the cut to step, which does the writing. It also runs for a drawer that was
 * closed before, so each check on closed_at separates the first close from a repeat.
 */
function close(call: Call, drawer: CashSession) {
  const row = readFields(call.body, closingFields);
  requireNoNegative(row, 'actual_closing_balance');
  const counted = row.actual_closing_balance as number | null | undefined;
  // The loose comparison catches both a missing field and an explicit null, while 0 passes as the
  // count of an empty drawer.
  if (counted == null) throw new Refusal(400, ['actualClosingBalance should not be empty']);
  // A cut signed with 1350.5 may be sent again with 1350.5, but sending 1 gets a 409.
  if (drawer.closed_at && drawer.actual_closing_balance !== counted)
    throw new Refusal(409, 'La caja ya se cerró con otro conteo');
  // A repeat doesn't report the missing right a second time.
  if (!drawer.closed_at)
    reportIfUnauthorized(call, 'sales.day_sales.close_session', cashRegisterSessions, drawer.id, 'PATCH');
  // The computed cut is spread last, so its columns win over any of the same name from the body.
  return { ...row, ...cutOf(call, drawer, counted) };
}

/** A person is responsible for one drawer at a time, across all desks. */
function requireNoOtherSession({ store }: Call, { id, user_id }: Row): void {
  // The session's own id is left out of the search, and neither branch nor desk is part of it.
  const other = store.get(
    `SELECT id FROM cash_register_sessions
     WHERE user_id = ? AND id <> ? AND ${UNCLOSED_SESSION_CLAUSE} AND deleted_at IS NULL`,
    user_id!,
    id!,
  );
  if (other) throw new Refusal(409, 'Esa persona ya tiene un corte de caja sin cerrar');
}

function open(call: Call) {
  const row = readFields(call.body, openingFields);
  requireColumns(row, openingFields);
  requireNoNegative(row, 'opening_balance');
  const id = String(row.id);
  // As with movements, a second request with the same id creates nothing and answers with the
  // session as it now stands, even if that has been closed since.
  if (!findOwn(call, cashRegisterSessions, id)) {
    requireNoOtherSession(call, row);
    // The status comes after the spread, so a new session starts as OPEN whatever the body held.
    createRow(call, cashRegisterSessions, { ...row, status: 'OPEN' });
    // Payments and wages may arrive before the session they name. They are linked once its row
    // exists, and the record is read after that, so the answer includes their sums.
    linkAwaitingRows(call, id);
    reportIfUnauthorized(call, 'sales.day_sales.open_session', cashRegisterSessions, id);
  }
  return readableRecord(call, cashRegisterSessions, id);
}

export default [
  route('POST /cash-register-sessions/open', 'any-staff', open),
  route('POST /cash-register-sessions/:id/close', 'any-staff', step(UNCLOSED_STATUSES, 'CLOSED', close)),
  route('POST /cash-register-sessions/:id/pause', 'any-staff', step(['OPEN'], 'PAUSED', nothingSent)),
  route('POST /cash-register-sessions/:id/resume', 'any-staff', step(['PAUSED'], 'OPEN', nothingSent)),
  route(
    'POST /cash-register-sessions/:id/reconcile',
    'cash_register:admin',
    step(['CLOSED'], 'RECONCILED', (call) => ({
      ...readFields(call.body, reconcilingFields),
      reconciled_at: call.clock.iso(),
    })),
  ),
  // Not "cash_register:update", which every cashier holds: a new opening balance changes a cut's difference.
  route('PATCH /cash-register-sessions/:id', 'cash_register:admin', (call) => {
    const id = call.params.id!;
    const row = readFields(call.body, changedSessionFields);
    requireNoNegative(row, 'opening_balance');
    changeRow(call, cashRegisterSessions, id, row);
    // What decides is whether the field was sent, not whether its value differs. The record is
    // read again afterwards because the recount may have changed its sums.
    if ('opening_balance' in row) recountDrawer(call, id);
    return readableRecord(call, cashRegisterSessions, id);
  }),
  route('DELETE /cash-register-sessions/:id', 'cash_register:delete', (call) =>
    deleteRow(call, cashRegisterSessions, call.params.id!),
  ),
];
