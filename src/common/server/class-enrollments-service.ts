/** Places in class sessions: the server counts them. */
import { isNow } from '@/common/replica/synced-outcome';
import { pathOf, type IdempotencyKey } from '@/common/rest/api-client';
import { wrapApiResult } from '@/common/rest/api-result';
import { createApiClient } from '@/common/session/session';
import { classEnrollments as enrollments } from '@main/powersync/tables/schedule.tables';
import { restCall } from './rest-calls';

const classEnrollments = createApiClient('/class-enrollments');

export interface ClassEnrollmentInput {
  id: string;
  sessionId: string;
  userId: string;
  memberId: string | null;
  notes: string | null;
}

/** Whether a member's plan covers one session. */
export interface MemberClassAccess {
  hasAccess: boolean;
  /** Why not, in the server's words. */
  reason?: string | null;
  /** Classes of that type in each period; null without a limit, as the next. */
  monthlyLimit?: number | null;
  remainingClasses?: number | null;
  membershipName?: string | null;
}

export const classEnrollmentsService = {
  /** Holds the place until a sale pays it. */
  create: (input: ClassEnrollmentInput, key: IdempotencyKey) =>
    restCall<{ id: string }>(classEnrollments, 'post', '', input, 'Failed to create enrollment', key),
  /** Takes one class from the member's plan. */
  createWithMembership: (input: ClassEnrollmentInput, key: IdempotencyKey) =>
    restCall<{ id: string }>(
      classEnrollments,
      'post',
      '/with-membership',
      input,
      'Failed to create enrollment with membership',
      key,
    ),
  /** Frees the place and gives the plan its class back. */
  cancel: (id: string, reason: string | null, key?: IdempotencyKey) =>
    restCall(
      classEnrollments,
      'post',
      pathOf(id, '/cancel'),
      { reason },
      'Failed to cancel enrollment',
      key,
      isNow(enrollments, id, { status: 'cancelled' }),
    ),
  checkMemberClassAccess: (memberId: string, sessionId: string) =>
    wrapApiResult(
      () =>
        classEnrollments.get<MemberClassAccess | null>(`/member${pathOf(memberId, '/class-access')}`, {
          params: { sessionId },
        }),
      'Failed to check member class access',
    ),
};
