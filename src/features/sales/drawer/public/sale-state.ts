/** How a sale stands now, which its stored status doesn't tell by itself. */

/**
 * A pending sale is completed by the payment that covers it, and a completed one is pending again once some of its payments
 * were undone.
 */
export function currentStatusOf({ status, paymentStatus }: { status: string | null; paymentStatus: string | null }) {
  if (status === 'PENDING' && paymentStatus === 'paid') return 'COMPLETED';
  return status === 'COMPLETED' && (paymentStatus === 'pending' || paymentStatus === 'partial') ? 'PENDING' : status;
}
