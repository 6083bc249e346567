/** What only the server does with an expense: move its money or its status. The changed rows come back by sync. */
import { readTodayFor } from '@/common/clock/read-gym-days';
import type { DayString } from '@/common/days/calendar-days';
import type { Pesos } from '@/common/money/cents';
import { isNow } from '@/common/replica/synced-outcome';
import type { IdempotencyKey } from '@/common/rest/api-client';
import { restCall } from '@/common/server/rest-calls';
import { createApiClient } from '@/common/session/session';
import { expenses } from '@main/powersync/tables/cash.tables';
import type { ExpenseCategory, ExpensePaymentMethod, PettyCashCategory } from '@main/powersync/tables/enums';
import type { Expense } from '@main/powersync/tables/row-types';
import { refusalWhileUnsent } from '../public/unsent-changes';

interface NewExpenseRequest {
  /** Made once for each opening of the form, so that a second attempt is the same expense. */
  id: string;
  branchId: string;
  concept: string;
  amount: Pesos;
  comments?: string;
}

export interface SettledExpenseRequest extends NewExpenseRequest {
  category: ExpenseCategory;
  date: DayString;
  paymentMethod?: NonNullable<Expense['paymentMethod']>;
  paymentReference?: string;
  receivedBy?: string;
  invoiceNumber?: string;
  /** The open session whose drawer paid it. */
  sessionId?: string;
}

export interface PettyCashExpenseRequest extends NewExpenseRequest {
  sessionId: string;
  pettyCashCategory: PettyCashCategory;
}

export interface SettleExpenseRequest {
  id: string;
  paymentMethod: ExpensePaymentMethod;
  /** Only for cash. */
  sessionId?: string;
  /** Left out, the stored one stays. */
  paymentReference?: string | null;
  comments?: string;
  date: DayString;
}

export interface ExpenseDecision {
  expenseId: string;
  comments?: string;
}

const client = createApiClient('/expenses');

const RESULTS = { approve: 'APPROVED', reject: 'REJECTED', cancel: 'CANCELLED' } as const;

const decide =
  (action: keyof typeof RESULTS) =>
  async ({ expenseId, comments }: ExpenseDecision, key: IdempotencyKey) =>
    // A cancellation must not return money to a cut that was already closed here.
    (await refusalWhileUnsent(expenseId, { drawers: action === 'cancel' })) ??
    restCall(
      client,
      'post',
      `/${expenseId}/${action}`,
      { comments },
      `Failed to ${action} expense`,
      key,
      isNow(expenses, expenseId, { status: RESULTS[action] }),
    );

export const expensesRemoteService = {
  createSettled(request: SettledExpenseRequest, key: IdempotencyKey) {
    const ofDrawer = request.sessionId ? { expenseType: 'PETTY_CASH', pettyCashCategory: 'OTHER_PETTY' } : {};
    return restCall(
      client,
      'post',
      '',
      { ...request, ...ofDrawer, paidNow: true },
      'Failed to create expense',
      key,
      isNow(expenses, request.id),
    );
  },

  async createPettyCash(request: PettyCashExpenseRequest, key: IdempotencyKey) {
    const date = await readTodayFor({ branchId: request.branchId });
    const body = { ...request, expenseType: 'PETTY_CASH', category: 'OTHERS', date };
    return restCall(client, 'post', '', body, 'Failed to create petty cash expense', key, isNow(expenses, request.id));
  },

  settle: async ({ id, ...body }: SettleExpenseRequest, key: IdempotencyKey) =>
    (await refusalWhileUnsent(id)) ??
    restCall(
      client,
      'post',
      `/${id}/mark-paid`,
      body,
      'Failed to settle expense',
      key,
      isNow(expenses, id, { status: 'PAID' }),
    ),

  approve: decide('approve'),
  reject: decide('reject'),
  cancel: decide('cancel'),
};
