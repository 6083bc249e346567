/** Undoes a sale. It moves money back, so that the server confirms it before anything changes here. */
import { useMutation, useQueryClient } from '@tanstack/react-query';
import { earlierChangesArrived } from '../earlier-changes';
import { invalidateSalesAfterChange } from './sales-queries';
import { salesRemoteService } from './sales-remote-service';

export class SaleWorkflowError extends Error {
  override readonly name = 'SaleWorkflowError';
  /** The HTTP status as text, or why no answer came; UPLOADS_WAITING where nothing was asked yet. */
  readonly code: string;

  constructor(code: string, message: string) {
    super(message);
    this.code = code;
  }
}

export interface SaleCancellation {
  id: string;
  reason?: string;
  /** Also the appointment or class place that the sale paid for. */
  cancelReservations?: boolean;
}

export async function cancelSale({ id, reason, cancelReservations }: SaleCancellation): Promise<void> {
  if (!(await earlierChangesArrived(id)))
    throw new SaleWorkflowError('UPLOADS_WAITING', 'Earlier changes of this computer still wait for their upload');
  const answer = await salesRemoteService.cancel(id, reason, cancelReservations);
  if (!answer.success) throw new SaleWorkflowError(answer.error.code, answer.error.message);
}

export function useCancelSale() {
  const cache = useQueryClient();
  return useMutation({
    mutationKey: ['sales', 'cancel'],
    mutationFn: cancelSale,
    onSuccess: () => invalidateSalesAfterChange(cache),
  });
}
