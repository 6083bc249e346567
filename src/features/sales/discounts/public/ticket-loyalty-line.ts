/** The line of a member's ticket that says where their consecutive months stand. */
import type { DayString } from '@/common/days/calendar-days';
import { loyaltyLadder, loyaltyTicketLine } from '@/common/rules/loyalty/loyalty-ladder';
import { readReplicaLoyalty } from '../replica-loyalty';

/** `planIds`: those that the sale holds. Null when there is nothing to say; throws when a read fails. */
export async function ticketLoyaltyLine(
  memberId: string,
  { planIds, hoy }: { planIds: readonly string[]; hoy: DayString },
): Promise<string | null> {
  const loyalty = await readReplicaLoyalty(memberId, hoy);
  if (!loyalty?.programme.enabled) return null;
  const { programme, streak, branchId, planId } = loyalty;
  const standing = {
    meses: streak.months,
    renovarAMasTardar: streak.renewBy,
    planId: planIds[0] ?? planId,
    branchId,
    precioPlan: null,
    membresiaVigente: true,
  };
  return loyaltyTicketLine(loyaltyLadder(standing, programme.tiers, hoy));
}
