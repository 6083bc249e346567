/** Lent items and loans change only on the server. An answer without a body counts as a failure. */
import { type IdempotencyKey, pathOf } from '@/common/rest/api-client';
import { restCall, restConCodigo, restDelete } from '@/common/server/rest-calls';
import { createApiClient } from '@/common/session/session';
import { okResult } from '@main/bridge/envelope';
import type { LoanCondition } from '@main/powersync/tables/enums';
import { loanItems } from '@main/powersync/tables/reception.tables';
import type { LoanItem, MemberLoan } from '@main/powersync/tables/row-types';

export interface LoanItemInput {
  branchId: string;
  name: string;
  /** These two may be empty. */
  description: string | null;
  barcode: string | null;
  itemType: LoanItem['itemType'];
  totalQuantity: number;
  availableQuantity: number;
  currentCondition: LoanItem['currentCondition'];
}

/** The server sets when the item is due: at the end of the day. */
export interface CreateMemberLoanInput {
  branchId: string;
  loanItemId: string;
  userId: string;
  conditionWhenLoaned: LoanCondition;
  loanNotes: string;
  loanedByUserId: string;
}

export interface ReturnLoanInput {
  conditionWhenReturned: LoanCondition;
  returnNotes: string;
  returnedByUserId: string;
}

const items = createApiClient('/loan-items');
const loans = createApiClient('/member-loans');

export const loanItemsService = {
  create: (input: LoanItemInput, key?: IdempotencyKey) =>
    restCall<LoanItem>(items, 'post', '', input, 'Failed to create loan item', key),
  /** What is left out stays as it is. */
  update: (id: string, input: Partial<LoanItemInput>, key?: IdempotencyKey) =>
    restCall<LoanItem>(items, 'patch', pathOf(id), input, 'Failed to update loan item', key),
  async delete(id: string, key?: IdempotencyKey) {
    const answer = await restDelete(items, loanItems, id, 'Failed to delete loan item', key);
    return answer.success ? okResult({ id }) : answer;
  },
};

export const memberLoansService = {
  create: (input: CreateMemberLoanInput, key?: IdempotencyKey) =>
    restCall<MemberLoan>(loans, 'post', '', input, 'Failed to create member loan', key),
  returnLoan: (id: string, input: ReturnLoanInput, key?: IdempotencyKey) =>
    restConCodigo<MemberLoan>(
      'post',
      `/member-loans${pathOf(id, '/return')}`,
      input,
      'Failed to return member loan',
      key,
    ),
};
