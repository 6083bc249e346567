/** Changes of lent items and loans. The screens tell the outcome; a failure is thrown with its reason. */
import { nothingToSend } from '@/common/server/server-error';
import { useServerAction } from '@/common/server/use-server-action';
import {
  type CreateMemberLoanInput,
  type LoanItemInput,
  loanItemsService,
  memberLoansService,
  type ReturnLoanInput,
} from './loans-services';

export const useCreateLoanItem = () =>
  useServerAction({
    send: loanItemsService.create,
    key: 'kept',
    mayHaveHappened: 'el artículo sí se haya creado',
  });

export const useUpdateLoanItem = () =>
  useServerAction({
    send: async ({ id, data }: { id: string; data: Partial<LoanItemInput> }, key) =>
      Object.keys(data).length > 0 ? loanItemsService.update(id, data, key) : nothingToSend(null),
    targetOf: ({ id }) => id,
    mayHaveHappened: 'el artículo sí se haya actualizado',
  });

export const useDeleteLoanItem = () =>
  useServerAction({
    send: loanItemsService.delete,
    targetOf: (id) => id,
    mayHaveHappened: 'el artículo sí se haya eliminado',
  });

/** Call it in a dialog that starts anew for each opening: pressing again after a lost answer lends no second piece. */
export const useCreateMemberLoan = () =>
  useServerAction({
    send: (input: CreateMemberLoanInput, key) => memberLoansService.create(input, key),
    key: 'kept',
    mayHaveHappened: 'el préstamo sí se haya registrado',
  });

export const useReturnMemberLoan = () =>
  useServerAction({
    send: ({ loanId, data }: { loanId: string; data: ReturnLoanInput }, key) =>
      memberLoansService.returnLoan(loanId, data, key),
    key: 'kept',
    targetOf: ({ loanId }) => loanId,
    mayHaveHappened: 'la devolución sí se haya registrado',
  });
