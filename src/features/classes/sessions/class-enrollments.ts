/** Who has a place in a class session, live from the replica, and what a member's plan says about it. */
import { useQuery } from '@tanstack/react-query';
import { QUERY_KEYS } from '@/common/query-keys';
import { useRows } from '@/common/replica/use-rows';
import { classEnrollmentsService } from '@/common/server/class-enrollments-service';
import { datosOError } from '@/common/server/server-error';
import { sqlSpanishOrder } from '@/common/text/collation';
import type { SqlRow } from '@main/bridge/types/db.types';
import type { RecordOf } from '@main/powersync/tables/define-table';
import { recordOf } from '@main/powersync/tables/rows';
import { classEnrollments } from '@main/powersync/tables/schedule.tables';

export interface ClassEnrollment extends RecordOf<typeof classEnrollments> {
  user: {
    id: string;
    name: string;
    lastName: string | null;
    email: string;
    profilePictureUrl: string | null;
  };
  /** Null for somebody who is no member. */
  member: { id: string; memberNumber: string; membershipStatus: string } | null;
}

const SESSION_SQL = `SELECT e.*, u.name, u.last_name, u.email, u.profile_picture_url, m.member_number,
    m.membership_status
  FROM "CLASS_ENROLLMENTS" e
    LEFT JOIN "USERS" u ON u.id = e.user_id
    LEFT JOIN members m ON m.id = e.member_id
  WHERE e.session_id = ? AND +e.deleted_at IS NULL
  ORDER BY e.enroll_date DESC, ${sqlSpanishOrder('u.name')}`;

function toEnrollment(row: SqlRow): ClassEnrollment {
  const enrollment = recordOf(classEnrollments, row);
  const person = row as Record<string, string | null>;
  const { memberId, userId } = enrollment;
  return {
    ...enrollment,
    user: {
      id: userId,
      name: person.name ?? '',
      lastName: person.last_name ?? null,
      email: person.email ?? '',
      profilePictureUrl: person.profile_picture_url ?? null,
    },
    member:
      memberId && person.member_number
        ? { id: memberId, memberNumber: person.member_number, membershipStatus: person.membership_status ?? '' }
        : null,
  };
}

/** Every status, the newest first. */
export const useClassEnrollments = (sessionId: string | null | undefined, { enabled = true } = {}) =>
  useRows(['class-enrollments', sessionId || 'none'], SESSION_SQL, [sessionId ?? ''], {
    transform: toEnrollment,
    enabled: enabled && Boolean(sessionId),
  });

/**
 * Only the server knows. Each choice of a person asks anew: an answer that is being asked again counts as none, so that
 * nobody is enrolled by what was true before.
 */
export function useMemberClassAccess(memberId: string | null | undefined, sessionId: string | null | undefined) {
  const { data, isFetching } = useQuery({
    queryKey: QUERY_KEYS.CLASS_ENROLLMENTS.MEMBER_ACCESS(memberId, sessionId),
    queryFn: async () =>
      datosOError(
        await classEnrollmentsService.checkMemberClassAccess(memberId!, sessionId!),
        'Failed to check member class access',
      ) ?? null,
    enabled: Boolean(memberId && sessionId),
    staleTime: 0,
    gcTime: 0,
    retry: 1,
  });
  return { access: isFetching ? null : (data ?? null), isChecking: isFetching };
}
