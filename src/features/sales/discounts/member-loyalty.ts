/** The loyalty levels that a member reaches: the server's word, or the replica's while the server can't be reached. */
import { useQuery } from '@tanstack/react-query';
import { withTimeout } from '@/common/async/with-timeout';
import { useTodayDateString } from '@/common/clock/use-today';
import type { DayString } from '@/common/days/calendar-days';
import { pathOf } from '@/common/rest/api-client';
import { HttpError } from '@/common/rest/http-error';
import {
  buildMemberLoyaltyDiscount,
  type LoyaltyQuestion,
  type MemberLoyaltyDiscount,
} from '@/common/rules/discounts/loyalty-offers';
import { createApiClient } from '@/common/session/session';
import { readReplicaLoyalty } from './replica-loyalty';

const LOYALTY_REPLICA_REFRESH_MS = 30_000;

/** The sale can't be charged before the first answer, and a customer is waiting. */
const SERVER_LIMIT_MS = 2000;

const client = createApiClient('/loyalty-discount-config');

async function aplicableASocio(memberId: string, { membershipIds, branchId }: LoyaltyQuestion) {
  const params = { membershipIds: membershipIds.join(',') || undefined, branchId };
  return (await client.get<MemberLoyaltyDiscount>(`/member${pathOf(memberId)}`, { params })).data;
}

const tooLate = (): never => {
  throw new HttpError('TIMEOUT');
};

/** A 401 refuses the session, as after an offline sign-in: it says nothing about the member. */
const serverUnreachable = (error: unknown) =>
  error instanceof HttpError && (error.status === 401 || (error.status ?? 500) >= 500);

async function memberLoyaltyFromReplica(memberId: string, question: LoyaltyQuestion, today: DayString) {
  const loyalty = await readReplicaLoyalty(memberId, today);
  return loyalty && { ...buildMemberLoyaltyDiscount(loyalty.programme, loyalty.streak, question), deLaReplica: true };
}

async function lookUp(memberId: string, question: LoyaltyQuestion, today: DayString): Promise<MemberLoyaltyDiscount> {
  try {
    return await withTimeout(aplicableASocio(memberId, question), SERVER_LIMIT_MS, tooLate);
  } catch (error) {
    const known = serverUnreachable(error) && (await memberLoyaltyFromReplica(memberId, question, today));
    if (!known) throw error;
    return known;
  }
}

export function useMemberLoyaltyDiscount(
  memberId: string | undefined,
  planIds: readonly string[],
  branchId: string | null,
) {
  const today = useTodayDateString();
  const membershipIds = [...new Set(planIds)].toSorted();
  return useQuery({
    queryKey: ['member-loyalty-discount', memberId, membershipIds.join(','), branchId],
    queryFn: () => lookUp(memberId!, { membershipIds, branchId }, today),
    enabled: memberId !== undefined,
    // An answer holds for one sale: that sale, a cancellation or a changed level make the next one differ.
    gcTime: 0,
    retry: false,
    refetchInterval: ({ state }) => (state.data?.deLaReplica ? LOYALTY_REPLICA_REFRESH_MS : false),
  });
}
