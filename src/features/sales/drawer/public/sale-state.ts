/** How a sale stands now, which its stored status tells only once the server has seen all that was paid. */

/** A pending sale is completed by the payment that covers it. */
export const currentStatusOf = ({ status, paymentStatus }: { status: string | null; paymentStatus: string | null }) =>
  status === 'PENDING' && paymentStatus === 'paid' ? 'COMPLETED' : status;
