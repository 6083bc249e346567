/** Undoes a sale. It moves money back, so that the server confirms it before anything changes here. */
import { notSentResult, ErrorDelServidor } from '@/common/server/server-error';
import { isOnline } from '@/common/server/use-online-only-action';
import { useServerAction } from '@/common/server/use-server-action';
import { errorResult, type ResultEnvelope } from '@main/bridge/envelope';
import { cancellationArrives, resyncAfterCancellation } from '../access-after-change';
import { cancelSaleErrorMessage } from '../cancel-sale-error';
import { earlierChangesArrived } from '../earlier-changes';
import { watchMoney } from '../money-watch';
import { salesRemoteService } from './sales-remote-service';
import { useVisitCredits } from './visit-credits';

/** Its code is the HTTP status as text, or why no answer came. */
class SaleWorkflowError extends ErrorDelServidor {
  override readonly name = 'SaleWorkflowError';
}

export interface SaleCancellation {
  id: string;
  reason?: string;
  /** Also the appointment or class place that the sale paid for. */
  cancelReservations?: boolean;
  /** The ids of the payments that the user saw. */
  knownPayments?: readonly string[];
}

const UPLOADS_WAITING =
  'Lo último de esta caja todavía no llega al servidor: la venta NO se anuló. Espera a que la sincronización acabe e inténtalo otra vez; si no acaba, revisa Errores de sincronización.';

export async function cancelSale({
  id,
  reason,
  cancelReservations,
}: SaleCancellation): Promise<ResultEnvelope<unknown>> {
  if (!(await earlierChangesArrived(id))) return notSentResult(UPLOADS_WAITING);
  const wasOnline = isOnline();
  const answer = await salesRemoteService.cancel(id, reason, cancelReservations);
  if (answer.success || answer.error.code !== 'NETWORK_ERROR') return answer;
  // Only a window that was offline all along knows that the request never arrived.
  return wasOnline || isOnline() ? errorResult('CONNECTION_LOST', answer.error.message) : answer;
}

function watchUnseenPayments({ id, knownPayments }: SaleCancellation): void {
  if (knownPayments) watchMoney({ kind: 'cancellation', id, saleId: id, knownPayments });
}

/** After an attempt whose outcome is uncertain: true once the sale turns out to be cancelled. */
export async function confirmCancellation(cancellation: SaleCancellation): Promise<boolean> {
  if (!(await cancellationArrives(cancellation.id))) return false;
  watchUnseenPayments(cancellation);
  return true;
}

export const useCancelSale = () =>
  useServerAction({
    send: cancelSale,
    blockOffline: false,
    explain: cancelSaleErrorMessage,
    toError: (error) => new SaleWorkflowError(error.message, error),
    // Also asked for when the outcome is uncertain: the sale may be cancelled all the same.
    invalidate: (_, { id }) => void resyncAfterCancellation(id),
    onSuccess(_, cancellation) {
      watchUnseenPayments(cancellation);
      useVisitCredits.getState().takeBackCredits(cancellation.id);
    },
  });
