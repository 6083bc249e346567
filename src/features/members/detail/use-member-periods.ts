/** Where the member's current period begins, from all the periods that they have bought. */
import { useMemo } from 'react';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { useTodayDateString } from '@/common/clock/use-today';
import type { DayString } from '@/common/days/calendar-days';
import { useRows } from '@/common/replica/use-rows';
import {
  latestCoveringStart,
  purchaseAnchoredStart,
  type PurchasedPeriod,
} from '@/common/rules/membership/membership-coverage';

/** A replica holds a sale in `sales` or, without its amounts, in `sales_public`; an old one in neither. */
const MEMBER_PERIODS_SQL = `SELECT h.start_date, h.expiration_date, h.status,
    coalesce(
      (SELECT created_at FROM sales WHERE id = h.sale_id),
      (SELECT created_at FROM sales_public WHERE id = h.sale_id),
      h.created_at
    ) AS comprado_el
  FROM members m JOIN "MEMBERSHIP_HISTORY" h ON h.user_id = m.user_id AND +h.gym_id = m.gym_id
  WHERE m.id = ? AND +m.deleted_at IS NULL AND +h.deleted_at IS NULL`;

export interface MemberPeriodsState {
  /** Of the period that covers today. */
  inicio: DayString | null;
  /** Of the period that was running at the last purchase. */
  desde: DayString | null;
  cargando: boolean;
}

/** After a failed read both starts are null, and the member's own dates are shown. */
export function useMemberPeriods(memberId: string): MemberPeriodsState {
  const today = useTodayDateString();
  const zone = useGymTimeZone();
  const { data, isLoading } = useRows<PurchasedPeriod>(['periodos-del-socio', memberId], MEMBER_PERIODS_SQL, [
    memberId,
  ]);
  return useMemo(
    () => ({
      inicio: latestCoveringStart(data ?? [], today),
      desde: purchaseAnchoredStart(data ?? [], today, zone),
      cargando: isLoading,
    }),
    [data, isLoading, today, zone],
  );
}
