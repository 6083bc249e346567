/** Writes into the replica what moves no money: an expense that waits for approval or payment, an edit, a deletion. */
import { readTodayFor } from '@/common/clock/read-gym-days';
import { buildDelete, buildInsert, buildUpdate } from '@/common/powersync/write-builders';
import { readRow } from '@/common/replica/read-rows';
import { writeLocally } from '@/common/replica/write-locally';
import { isExpensePaid } from '@/common/rules/expenses/expense-state';
import { useAuthStore } from '@/common/session/session';
import { okResult, refusedResult, type ResultEnvelope } from '@main/bridge/envelope';
import { expenses } from '@main/powersync/tables/cash.tables';
import type { ChangesOf } from '@main/powersync/tables/define-table';
import type { Expense } from '@main/powersync/tables/row-types';
import { writeOptionsOf } from '@main/powersync/tables/rows';

/**
 * Shared by the input and the patch, so a field added here can be both created and edited.
 */
type Details = 'date' | 'dueDate' | 'receivedBy' | 'paymentMethod' | 'paymentReference' | 'invoiceNumber' | 'comments';

export interface ExpenseInput
  extends Pick<Expense, 'concept' | 'amount' | 'category'>, Partial<Pick<Expense, 'id' | 'branchId' | Details>> {}

/** A field that is left out stays as it is; null clears it. */
export type ExpensePatch = Pick<
  ChangesOf<typeof expenses>,
  'concept' | 'amount' | 'category' | 'pettyCashCategory' | Details
>;

type Written = Promise<ResultEnvelope<{ id: string }, null>>;

const WRITE_OPTIONS = writeOptionsOf(expenses);

/**
 * The aliases give the row the camelCase names that `isExpensePaid` receives in `delete`.
 */
const PAYMENT_SQL = 'SELECT paid_at AS paidAt, transaction_id AS transactionId FROM "EXPENSES" WHERE id = ?';

export const expensesLocalService = {
  async create(input: ExpenseInput): Written {
    // Read through `getState` when the write runs, since a hook can't be called outside a render.
    const { user, currentGymContext } = useAuthStore.getState();
    const now = new Date().toISOString();
    // The input is spread first, so the fields below win over it. A given date is kept; without
    // one, the expense takes today's date as read for its branch. Cash carries no reference:
    // 'A-12' is stored as null with 'CASH', and stays 'A-12' with another method.
    const expense = {
      ...input,
      id: input.id ?? crypto.randomUUID(),
      gymId: currentGymContext?.gymId ?? null,
      date: input.date ?? (await readTodayFor({ branchId: input.branchId })),
      paymentReference: input.paymentMethod === 'CASH' ? null : input.paymentReference,
      expenseType: 'GENERAL',
      // These two stand in until the server's row arrives. The upload sends neither.
      status: 'PENDING',
      createdBy: user?.id ?? null,
      createdAt: now,
      updatedAt: now,
      isSynced: false,
    };
    const statement = buildInsert(expenses.name, expense, WRITE_OPTIONS);
    return writeLocally([statement], { id: expense.id }, 'Failed to create expense locally');
  },

  async update(id: string, patch: ExpensePatch): Written {
    // An empty patch, or one like `{ comments: undefined }`, succeeds without writing anything. `{
    // comments: null }` is a real change and goes on to the update.
    if (Object.values(patch).every((value) => value === undefined)) return okResult({ id });
    const statement = buildUpdate(expenses, id, patch);
    return writeLocally([statement], { id }, 'Failed to update expense locally');
  },

  /** The expense may have been paid while its confirmation was open. */
  async delete(id: string): Written {
    // The row is read at the moment of deletion, so the decision doesn't rest on what the screen
    // last showed.
    const stored = await readRow<Pick<Expense, 'paidAt' | 'transactionId'>>(PAYMENT_SQL, [id]);
    // Payment is judged by `paidAt` and `transactionId`, not by the status. When the replica has
    // no such row there is nothing to refuse, and the deletion goes on.
    if (stored && isExpensePaid(stored)) return refusedResult('No se pueden eliminar gastos que ya han sido pagados');
    return writeLocally([buildDelete(expenses.name, id)], { id }, 'Failed to delete expense locally');
  },
};
