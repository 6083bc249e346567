/** What is left to say when another desk has settled a finished order first. */
import { isOpenOrder, waitsForReview } from '@/common/rules/orders/maintenance-orders';
import { toast } from '@/common/ui/feedback/toast';
import { ErrorDelPortal } from '../../maintenance-portal';

/** Why the order can't be confirmed or reopened any more; null while it waits for its review. */
export function reviewedReason(order: Parameters<typeof waitsForReview>[0]): string | null {
  if (waitsForReview(order)) return null;
  return isOpenOrder(order) ? 'Esta orden ya se reabrió.' : 'Esta orden ya se revisó.';
}

/** Tells the server's refusal of an order that was reviewed already; any other failure is thrown. */
export function tellIfReviewed(error: unknown): void {
  if (!(error instanceof ErrorDelPortal) || error.code !== 'YA_REVISADA') throw error;
  toast.warning(error.message, { duration: 15_000 });
}
