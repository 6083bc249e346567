/** How many people hold a plan now, have it frozen or have paid it ahead. */
import { ReadError } from '@/common/async/read';
import type { DayString } from '@/common/days/calendar-days';
import { diaComparado } from '@/common/days/day-clauses';
import { readRow } from '@/common/replica/read-rows';

export async function countPlanHolders(planId: string, today: DayString): Promise<number> {
  const isCurrent = diaComparado('membership_expiration_date', '>=', today);
  const row = await readRow(
    `SELECT COUNT(user_id) AS holders FROM (
      SELECT user_id FROM "MEMBERSHIP_HISTORY" WHERE membership_id = ? AND +deleted_at IS NULL
        AND (status = 'FROZEN' OR (status IN ('ACTIVE', 'PENDING', 'SUSPENDED') AND expiration_date >= ?))
      UNION
      SELECT user_id FROM members WHERE current_membership_id = ? AND +deleted_at IS NULL AND ${isCurrent.clause})`,
    [planId, today, planId, ...isCurrent.params],
  ).catch((cause: unknown) => {
    throw new ReadError('No se pudo revisar quién usa el plan', { cause });
  });
  return Number(row!.holders);
}
