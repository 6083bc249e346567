/** Cash that goes into or out of a drawer without a sale. */
import { cashRegisterTransactions } from '@main/powersync/tables/cash.tables';
import { addCashMovement, recountDrawer } from '../../books/drawer';
import { Refusal } from '../../core/errors';
import { changeFields, newRowFields, readFields, requireColumns } from '../../core/fields';
import { changeRow, checkReferences, deleteRow, findOwn, readableRecord, requireOwn } from '../../core/resources';
import { reportIfUnauthorized } from '../../core/rights';
import { route, type Call } from '../../core/routes';
import type { Row } from '../../core/rows';

/** A wage's own request names it. */
const WAGE = 'relatedPayrollPayoutId';
const movementFields = newRowFields(cashRegisterTransactions, WAGE);
const changedMovementFields = changeFields(cashRegisterTransactions, WAGE);

const isWage = (row: Row) => row.related_payroll_payout_id !== null;

/**
 * Both editing and deleting pass through here first. It returns the row as it was before the
 * change, which the callers need to know which drawer the cash belonged to.
 */
function requirePlainMovement(call: Call): Row {
  const movement = requireOwn(call, cashRegisterTransactions, call.params.id!);
  if (isWage(movement)) throw new Refusal(409, 'La salida de un sueldo pagado desde caja no se edita ni se borra');
  // The expense would stay paid with its money back in the drawer.
  if (call.store.get('SELECT 1 FROM "EXPENSES" WHERE transaction_id = ?', movement.id))
    throw new Refusal(409, 'La salida de un gasto no se edita ni se borra: cancela el gasto.');
  // The wage would stay paid.
  if (call.store.get('SELECT 1 FROM employee_payment_disbursements WHERE cash_transaction_id = ?', movement.id))
    throw new Refusal(409, 'La salida que cubrió un sueldo no se edita ni se borra');
  return movement;
}

export default [
  route('POST /cash-register-transactions', 'any-staff', (call) => {
    const row = readFields(call.body, movementFields);
    requireColumns(row, movementFields);
    const id = String(row.id);
    // The client chooses the id, so a repeated request finds its row and skips the whole block:
    // the cash is booked once and the answer is the stored record.
    if (!findOwn(call, cashRegisterTransactions, id)) {
      checkReferences(call, cashRegisterTransactions, row);
      addCashMovement(call, row as Parameters<typeof addCashMovement>[1]);
      // The route is open to any staff, and the specific right is looked at after the movement is
      // booked. A person without it therefore still gets the movement recorded.
      reportIfUnauthorized(call, 'cash_register:create', cashRegisterTransactions, id);
    }
    return readableRecord(call, cashRegisterTransactions, id);
  }),
  route('PATCH /cash-register-transactions/:id', 'cash_register:admin', (call) => {
    const { session_id } = requirePlainMovement(call);
    // The change is written before any recount, so that the drawer's sums are taken from the new
    // row.
    const record = changeRow(
      call,
      cashRegisterTransactions,
      call.params.id!,
      readFields(call.body, changedMovementFields),
    );
    // An edit may move the cash to another session. Going from A to B recounts both, or A would
    // keep the old amount; when the session stays the same, the Set leaves a single recount.
    for (const id of new Set([session_id, record.sessionId])) recountDrawer(call, String(id));
    return record;
  }),
  route('DELETE /cash-register-transactions/:id', 'cash_register:delete', (call) => {
    // The session is remembered before the row goes, because the recount after the deletion still
    // needs it.
    const { session_id } = requirePlainMovement(call);
    const answer = deleteRow(call, cashRegisterTransactions, call.params.id!);
    recountDrawer(call, String(session_id));
    return answer;
  }),
];
