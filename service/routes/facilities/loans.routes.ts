/** What the gym lends to its members, and each loan. */
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { dayBoundsInZone } from '@/common/days/calendar-days';
import { LOAN_CONDITIONS } from '@main/powersync/tables/enums';
import { loanItems, memberLoans } from '@main/powersync/tables/reception.tables';
import { Refusal } from '../../core/errors';
import { fieldsOf, readBody, readFields, requireColumns } from '../../core/fields';
import { gymDay, gymZone } from '../../core/gym-days';
import { changeRow, checkReferences, createRow, deleteRow, recordOf, requireOwn } from '../../core/resources';
import { route, type Call } from '../../core/routes';
import type { Row, RowOf } from '../../core/rows';

type Item = RowOf<typeof loanItems>;
type Loan = RowOf<typeof memberLoans>;

/**
 * Takes a whole row, not just the changed columns. A missing quantity counts as 0, so one
 * available piece without a total is refused (1 > 0).
 */
function requireQuantities(row: Row): void {
  const [total, available] = [Number(row.total_quantity ?? 0), Number(row.available_quantity ?? 0)];
  if (total < 0 || available < 0 || available > total)
    throw new Refusal(400, 'La cantidad disponible debe estar entre 0 y la cantidad total.');
}

/**
 * A lost piece can't be handed out, so LOST is no condition for lending, though `loanReturn`
 * accepts it.
 */
const newLoan = z.strictObject({
  branchId: z.uuid(),
  loanItemId: z.uuid(),
  userId: z.uuid(),
  conditionWhenLoaned: z.enum(LOAN_CONDITIONS).exclude(['LOST']),
  loanNotes: z.string().nullish(),
  loanedByUserId: z.uuid(),
});

/**
 * Only damage needs a note, and blanks don't count as one. A lost piece can be reported without
 * it.
 */
const loanReturn = z
  .strictObject({
    conditionWhenReturned: z.enum(LOAN_CONDITIONS),
    returnNotes: z.string().nullish(),
    returnedByUserId: z.uuid(),
  })
  .refine(({ conditionWhenReturned, returnNotes }) => conditionWhenReturned !== 'DAMAGED' || returnNotes?.trim(), {
    message: 'should tell the damage',
    path: ['returnNotes'],
  });

function lend(call: Call) {
  const { store, clock } = call;
  const body = readBody(call.body, newLoan);
  const item = requireOwn(call, loanItems, body.loanItemId) as Item;
  if (item.branch_id !== body.branchId) throw new Refusal(409, `«${item.name}» es de otra sucursal.`);
  // Both conditions are needed: an item can be marked as lost while its quantity, which is edited
  // separately, still says that some are left. A damaged piece can be lent.
  if (item.available_quantity! < 1 || item.current_condition === 'LOST')
    throw new Refusal(409, `No queda «${item.name}» para prestar.`);
  // No status is set here, although `takeBack` takes only ACTIVE loans: a new row has to get that
  // status on insertion.
  const loan = {
    gym_id: call.session.gymId,
    branch_id: body.branchId,
    loan_item_id: item.id,
    user_id: body.userId,
    loaned_at: clock.iso(),
    expected_return_date: dayBoundsInZone(gymDay(call), gymZone(call)).endOfDay,
    condition_when_loaned: body.conditionWhenLoaned,
    loan_notes: body.loanNotes || null,
    loaned_by_user_id: body.loanedByUserId,
  };
  // Comes before the first write, so a loan with an unknown member or branch doesn't lower the
  // quantity.
  checkReferences(call, memberLoans, loan);
  // The item and the loan are written together: each loan takes one piece off the shelf, and
  // `takeBack` relies on that when it adds one.
  store.update(loanItems, item.id, {
    available_quantity: item.available_quantity! - 1,
    total_loans: item.total_loans! + 1,
  });
  // Read back after the insertion, so the answer includes the columns that weren't set above.
  return recordOf(memberLoans, store.find(memberLoans, store.insert(memberLoans, loan))!);
}

function takeBack(call: Call) {
  const { store, clock } = call;
  const { conditionWhenReturned, returnNotes, returnedByUserId } = readBody(call.body, loanReturn);
  const loan = requireOwn(call, memberLoans, call.params.id!) as Loan;
  // Keeps a return from being counted twice. Without it, a repeated request would put a second
  // piece on the shelf.
  if (loan.status !== 'ACTIVE') throw new Refusal(409, 'Este préstamo ya estaba devuelto.', { code: 'LOAN_RETURNED' });
  checkReferences(call, memberLoans, { returned_by_user_id: returnedByUserId });
  const isLost = conditionWhenReturned === 'LOST';
  // A lost or damaged piece gives the loan that status; the other conditions close it as RETURNED.
  // In each case it is no longer ACTIVE, which also lifts the block in `deleteItem`.
  store.update(memberLoans, loan.id, {
    status: isLost || conditionWhenReturned === 'DAMAGED' ? conditionWhenReturned : 'RETURNED',
    returned_at: clock.iso(),
    condition_when_returned: conditionWhenReturned,
    return_notes: returnNotes || null,
    returned_by_user_id: returnedByUserId,
  });
  const item = store.find(loanItems, loan.loan_item_id!)!;
  // A lost piece adds 0 to the available ones and 1 to the lost ones, while the total stays as it
  // is. The minimum keeps the rule of `requireQuantities`: if the total was lowered to 3 with 3
  // available, a returned piece would make 4, so it stays at 3.
  store.update(loanItems, item.id, {
    // The quantities may have been corrected while the piece was out.
    available_quantity: Math.min(item.total_quantity!, item.available_quantity! + Number(!isLost)),
    total_lost: item.total_lost! + Number(isLost),
    // Of several pieces, one that comes back damaged says nothing about the others.
    ...(item.total_quantity === 1 && { current_condition: conditionWhenReturned }),
  });
  return recordOf(memberLoans, store.find(memberLoans, loan.id)!);
}

/**
 * `total_loans` and `total_lost` aren't among these fields, because `lend` and `takeBack` do the
 * counting.
 */
const itemFields = fieldsOf(
  loanItems,
  'branchId name description itemType barcode totalQuantity availableQuantity currentCondition',
);

function createItem(call: Call) {
  const row = readFields(call.body, itemFields);
  requireColumns(row, itemFields);
  requireQuantities(row);
  return createRow(call, loanItems, { ...row, id: randomUUID() }).record;
}

function changeItem(call: Call) {
  const changes = readFields(call.body, itemFields);
  const current = requireOwn(call, loanItems, call.params.id!);
  // Checked on the stored row with the changes laid over it, since a request may carry only one of
  // the quantities. Lowering the total to 3 while 4 are available is refused; a new name alone
  // passes.
  requireQuantities({ ...current, ...changes });
  return changeRow(call, loanItems, current.id, changes);
}

function deleteItem(call: Call) {
  const id = call.params.id!;
  // Only open loans count. Returned, damaged and lost ones are closed and don't keep an item from
  // being deleted.
  const lent = call.store.get<{ count: number }>(
    `SELECT count(*) AS count FROM member_loans WHERE loan_item_id = ? AND status = 'ACTIVE' AND deleted_at IS NULL`,
    id,
  )!.count;
  if (lent > 0) throw new Refusal(409, `No se puede eliminar: tiene ${lent} préstamo(s) sin devolver.`);
  return deleteRow(call, loanItems, id);
}

export default [
  route('POST /loan-items', 'loans:create', createItem),
  route('PATCH /loan-items/:id', 'loans:update', changeItem),
  route('DELETE /loan-items/:id', 'loans:delete', deleteItem),
  route('POST /member-loans', 'loans:create', lend),
  route('POST /member-loans/:id/return', 'loans:update', takeBack),
];
