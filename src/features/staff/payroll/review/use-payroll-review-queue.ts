/** What waits for the owner: marked wages from a drawer, and wages that were paid in part. */
import { useMemo } from 'react';
import { mapRead } from '@/common/async/read';
import { useRows } from '@/common/replica/use-rows';
import { useGymContext } from '@/common/session/use-gym-context';
import {
  mapPartiallyPaidRow,
  mapPayoutReviewRow,
  PARTIALLY_PAID_QUERY_SQL,
  PAYOUT_REVIEW_QUERY_SQL,
} from '../records/payout-reviews';

export function usePayrollReviewQueue() {
  const { gymId } = useGymContext();
  // Both reads stay off until there is a gym, so neither query runs with a null parameter.
  const enabled = gymId !== null;
  const marked = useRows(['employeePayments', 'porRevisar', 'payouts', gymId], PAYOUT_REVIEW_QUERY_SQL, [gymId], {
    transform: mapPayoutReviewRow,
    enabled,
  });
  const pagos = useRows(['employeePayments', 'porRevisar', 'porCubrir', gymId], PARTIALLY_PAID_QUERY_SQL, [gymId], {
    transform: mapPartiallyPaidRow,
    enabled,
  });
  // A row whose mapped flags come out empty has nothing to check and is dropped here, after the
  // SQL. The partly paid rows pass through unfiltered, and the memo keeps the filtered list stable
  // while the read is unchanged.
  const payouts = useMemo(() => mapRead(marked, (items) => items.filter(({ flags }) => flags.length > 0)), [marked]);
  return { payouts, pagos };
}
