/**
 * The offers of the cart as it is now. Only their sources are read, and none of those depends on amounts or quantities;
 * the list itself is computed while rendering, so that an older cart's list can never take its place.
 */
import { useMemo } from 'react';
import { useClockTick } from '@/common/clock/use-clock-tick';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { useTodayDateString } from '@/common/clock/use-today';
import { timeOfDayInZone } from '@/common/days/clock-times';
import { useRecord, useRows } from '@/common/replica/use-rows';
import type { CartDiscount } from '@/common/rules/discounts/cart-discount';
import { isLimitedPerCustomer } from '@/common/rules/discounts/catalogue-discounts';
import { CURRENT_PLANS_SQL } from '@/common/rules/discounts/current-plans';
import type { CustomerContext } from '@/common/rules/discounts/customer-rules';
import { gatherDiscountOffers } from '@/common/rules/discounts/discount-offers';
import { cartPlanIds } from '@/common/rules/sales/discount-rules';
import { useActiveDiscounts } from './discount-catalogue';
import type { DiscountedSale } from './discounted-sale';
import { useMemberLoyaltyDiscount } from './member-loyalty';

function useCurrentPlansOfMember(memberId: string | undefined) {
  const today = useTodayDateString();
  return useRows(['planes-vigentes-del-socio', memberId, today], CURRENT_PLANS_SQL, [memberId ?? '', today, today], {
    transform: (row) => String(row.membership_id),
    enabled: memberId !== undefined,
  });
}

/** Read here, because a client whom another screen handed over comes with a name only. */
const useCustomerContext = (userId: string | undefined) =>
  useRecord<CustomerContext>(
    ['pos-customer', userId],
    'SELECT birth_date, gender FROM "USERS" WHERE id = ?',
    [userId ?? ''],
    { enabled: userId !== undefined },
  );

export function useDiscountOffers({ lines, client, branchId }: DiscountedSale, corporate: CartDiscount | null) {
  const { userId, memberId } = client ?? {};
  const zone = useGymTimeZone();
  const today = useTodayDateString();
  const time = timeOfDayInZone(useClockTick(60_000), zone);
  const catalogue = useActiveDiscounts();
  const customer = useCustomerContext(userId);
  const plans = useCurrentPlansOfMember(memberId);
  const { data: loyalty = null, isLoading } = useMemberLoyaltyDiscount(memberId, cartPlanIds(lines), branchId);

  const offers = useMemo(() => {
    if (!branchId) return [];
    const member = memberId
      ? { planes: [...(plans.data ?? []), ...cartPlanIds(lines)], meses: loyalty?.consecutiveMonths ?? null }
      : null;
    const sale = { zone, today, time, branchId, customer: customer.data ?? {}, member };
    // Only a member's uses are counted. Before a client is chosen, the offer says that it needs one.
    const isUncounted = userId !== undefined && !memberId;
    const rules = (catalogue.data ?? []).filter((rule) => !(isUncounted && isLimitedPerCustomer(rule)));
    try {
      return gatherDiscountOffers(lines, { catalogue: rules, loyalty, corporate }, sale);
    } catch (error) {
      // A rule that can't be read must not take the sales screen down.
      console.error('Error fetching discounts:', error);
      return [];
    }
  }, [
    lines,
    catalogue.data,
    loyalty,
    corporate,
    customer.data,
    plans.data,
    userId,
    memberId,
    branchId,
    zone,
    today,
    time,
  ]);

  const reads = [catalogue, customer, plans];
  return {
    offers,
    isLoading: isLoading || reads.some((read) => read.isLoading),
    /** A read without which offers may be missing. */
    failedRead: reads.find(({ error }) => error),
  };
}
