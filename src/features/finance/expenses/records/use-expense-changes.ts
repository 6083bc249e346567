/**
 * Changes of expenses from screens. A failure is thrown with its reason. The server actions are tried also offline, and
 * those that move money take their key from the expense, so that no second attempt moves it again.
 */
import { useLocalWrite } from '@/common/replica/use-local-write';
import { useServerAction } from '@/common/server/use-server-action';
import { type ExpensePatch, expensesLocalService } from './expenses-local-service';
import { expensesRemoteService } from './expenses-remote-service';

/**
 * The service method is passed on its own, without its object, here and in the other hooks that
 * name one directly. Those methods must therefore not use `this`.
 */
export const useCreateExpense = () =>
  useLocalWrite({ write: expensesLocalService.create, failure: 'Error al crear el gasto' });

export const useUpdateExpense = () =>
  useLocalWrite({
    // The id and the patch travel as one object, which is split here into the two arguments of
    // `update`.
    write: ({ id, data }: { id: string; data: ExpensePatch }) => expensesLocalService.update(id, data),
    failure: 'Error al actualizar el gasto',
  });

export const useDeleteExpense = () =>
  useLocalWrite({ write: expensesLocalService.delete, failure: 'Error al eliminar el gasto' });

export const useCreateSettledExpense = () =>
  useServerAction({
    send: expensesRemoteService.createSettled,
    // The id is made once for each opening of the form, so a retry from the same opening repeats
    // the key. A new opening brings a new id and so a new key.
    key: ({ id }) => `expense-create:${id}`,
    blockOffline: false,
    failure: 'Error al registrar el gasto',
    mayHaveHappened: 'el gasto sí se haya registrado',
  });

export const useCreatePettyCashExpense = () =>
  useServerAction({
    send: expensesRemoteService.createPettyCash,
    // The same prefix as for a settled expense, since both post a new expense to the same path.
    // One id stands for one expense, whichever form sends it.
    key: ({ id }) => `expense-create:${id}`,
    blockOffline: false,
    failure: 'Error al crear gasto de caja chica',
    mayHaveHappened: 'el egreso sí se haya registrado',
  });

export const useSettleExpense = () =>
  useServerAction({
    send: expensesRemoteService.settle,
    // It has its own prefix, so paying an expense never repeats the key under which the same id
    // was created.
    key: ({ id }) => `expense-settle:${id}`,
    blockOffline: false,
    failure: 'Error al registrar la salida del gasto',
    mayHaveHappened: 'la salida sí se haya registrado',
  });

/**
 * No `key` is given, here or for a rejection: both only decide the status and move no money.
 */
export const useApproveExpense = () =>
  useServerAction({
    send: expensesRemoteService.approve,
    blockOffline: false,
    failure: 'Error al aprobar el gasto',
    mayHaveHappened: 'el gasto sí se haya aprobado',
  });

export const useRejectExpense = () =>
  useServerAction({
    send: expensesRemoteService.reject,
    blockOffline: false,
    failure: 'Error al rechazar el gasto',
    mayHaveHappened: 'el gasto sí se haya rechazado',
  });

/**
 * Besides the expense's own waiting upload, a waiting opening or close of a cut also refuses this
 * step before anything is sent.
 */
export const useCancelExpense = () =>
  useServerAction({
    send: expensesRemoteService.cancel,
    // Cancelling can return money to the drawer, so unlike the other two decisions it has a key.
    // The id is called `expenseId` here because the request is an `ExpenseDecision`.
    key: ({ expenseId }) => `expense-cancel:${expenseId}`,
    blockOffline: false,
    failure: 'No se pudo cancelar el gasto',
    mayHaveHappened: 'el gasto sí se haya anulado',
  });
