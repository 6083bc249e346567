/** A member's link to the gym's member app. */
import { useQuery } from '@tanstack/react-query';
import { pathOf } from '@/common/rest/api-client';
import { wrapApiResult } from '@/common/rest/api-result';
import { restCall } from '@/common/server/rest-calls';
import { datosOError } from '@/common/server/server-error';
import { createApiClient } from '@/common/session/session';
import type { ResultEnvelope } from '@main/bridge/envelope';

export interface NuboLinkStatus {
  status: 'never_linked' | 'active' | 'revoked';
  /** The gym's name in the app. Without it the app isn't offered here. */
  partnerName?: string | null;
  linkedAt?: string | null;
  nuboDisplayName?: string | null;
  revokedAt?: string | null;
  lastInviteAt?: string | null;
  lastInviteExpiresAt?: string | null;
}

const members = createApiClient('/members');

/** A conflict can be explained to the user; a service that is away can be tried again later. */
function withConflictCode<T, F>(answer: ResultEnvelope<T, F>): ResultEnvelope<T, F> {
  if (answer.success) return answer;
  const code = { 409: 'VALIDATION_ERROR', 503: 'SERVICE_UNAVAILABLE' }[answer.error.status ?? 0];
  return code ? { ...answer, error: { ...answer.error, code } } : answer;
}

export const nuboLinkService = {
  getLinkStatus: (memberId: string): Promise<ResultEnvelope<NuboLinkStatus>> =>
    wrapApiResult(() => members.get(pathOf(memberId, '/nubo-link-status')), 'Failed to fetch Nubo link status'),
  refreshLinkInfo: (memberId: string): Promise<ResultEnvelope<NuboLinkStatus, null>> =>
    restCall(members, 'post', pathOf(memberId, '/nubo-link-refresh'), undefined, 'Failed to refresh Nubo link info'),
  inviteToNubo: async (memberId: string) =>
    withConflictCode(
      await restCall<{ sentToEmail: string }>(
        members,
        'post',
        pathOf(memberId, '/invite-to-nubo'),
        {},
        'Failed to invite member to Nubo',
      ),
    ),
  revokeLink: async (memberId: string) =>
    withConflictCode(
      await restCall<{ partnerName: string }>(
        members,
        'delete',
        pathOf(memberId, '/nubo-link'),
        undefined,
        'Failed to revoke Nubo link',
      ),
    ),
};

/** The retry is set here: the parts of a page share one request, and only the options of the first would count. */
export const useNuboLinkStatusQuery = ({ memberId }: { memberId: string | null | undefined }) =>
  useQuery({
    queryKey: ['nuboLinkStatus', memberId],
    queryFn: async () =>
      datosOError(await nuboLinkService.getLinkStatus(memberId!), 'No se pudo consultar el vínculo de Nubo.'),
    enabled: Boolean(memberId),
    staleTime: 30_000,
    retry: 1,
    retryDelay: 250,
  });
