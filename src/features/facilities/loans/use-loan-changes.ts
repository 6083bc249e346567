/** Changes of lent items and loans. The screens tell the outcome; a failure is thrown with its reason. */
import type { QueryClient } from '@tanstack/react-query';
import { type QueryKey, refreshQueries } from '@/common/query-keys';
import { nothingToSend } from '@/common/server/server-error';
import { useServerAction } from '@/common/server/use-server-action';
import {
  type CreateMemberLoanInput,
  type LoanItemInput,
  loanItemsService,
  memberLoansService,
  type ReturnLoanInput,
} from './loans-services';

const ITEMS = ['loanItems'];
const LOANS = ['memberLoans'];

export const LOAN_ITEM_QUERY_KEYS = {
  all: ITEMS as QueryKey,
  byBranch: (branchId: string | null): QueryKey => [...ITEMS, 'branch', branchId],
};

export const MEMBER_LOAN_QUERY_KEYS = {
  all: LOANS as QueryKey,
  active: (branchId: string | null): QueryKey => [...LOANS, 'active', branchId],
};

const invalidateLoanItemQueries = (cache: QueryClient): void => void refreshQueries(cache, LOAN_ITEM_QUERY_KEYS.all);

/** Lending and returning also change how many pieces are on the shelf. */
const invalidateMemberLoanQueries = (cache: QueryClient): void =>
  void refreshQueries(cache, MEMBER_LOAN_QUERY_KEYS.all, LOAN_ITEM_QUERY_KEYS.all);

export const useCreateLoanItem = () =>
  useServerAction({
    send: loanItemsService.create,
    key: 'kept',
    mayHaveHappened: 'el artículo sí se haya creado',
    invalidate: invalidateLoanItemQueries,
  });

export const useUpdateLoanItem = () =>
  useServerAction({
    send: async ({ id, data }: { id: string; data: Partial<LoanItemInput> }, key) =>
      Object.keys(data).length > 0 ? loanItemsService.update(id, data, key) : nothingToSend(null),
    targetOf: ({ id }) => id,
    mayHaveHappened: 'el artículo sí se haya actualizado',
    invalidate: invalidateLoanItemQueries,
  });

export const useDeleteLoanItem = () =>
  useServerAction({
    send: loanItemsService.delete,
    targetOf: (id) => id,
    mayHaveHappened: 'el artículo sí se haya eliminado',
    invalidate: invalidateLoanItemQueries,
  });

/** Call it in a dialog that starts anew for each opening: pressing again after a lost answer lends no second piece. */
export const useCreateMemberLoan = () =>
  useServerAction({
    send: (input: CreateMemberLoanInput, key) => memberLoansService.create(input, key),
    key: 'kept',
    mayHaveHappened: 'el préstamo sí se haya registrado',
    invalidate: invalidateMemberLoanQueries,
  });

export const useReturnMemberLoan = () =>
  useServerAction({
    send: ({ loanId, data }: { loanId: string; data: ReturnLoanInput }, key) =>
      memberLoansService.returnLoan(loanId, data, key),
    key: 'kept',
    targetOf: ({ loanId }) => loanId,
    mayHaveHappened: 'la devolución sí se haya registrado',
    invalidate: invalidateMemberLoanQueries,
  });
