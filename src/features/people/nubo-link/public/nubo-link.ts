/** A member's link to the gym's member app, and a trainer's, who is reached there by those they advise. */
import { useQuery } from '@tanstack/react-query';
import { type ApiClient, pathOf } from '@/common/rest/api-client';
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

/** A conflict can be explained to the user; a service that is away can be tried again later. */
function withConflictCode<T, F>(answer: ResultEnvelope<T, F>): ResultEnvelope<T, F> {
  if (answer.success) return answer;
  const code = { 409: 'VALIDATION_ERROR', 503: 'SERVICE_UNAVAILABLE' }[answer.error.status ?? 0];
  return code ? { ...answer, error: { ...answer.error, code } } : answer;
}

/** Below `people`, the client of those who can be linked. */
export const createAppLinkService = (people: ApiClient) => ({
  getLinkStatus: (id: string): Promise<ResultEnvelope<NuboLinkStatus>> =>
    wrapApiResult(() => people.get(pathOf(id, '/nubo-link-status')), 'Failed to fetch Nubo link status'),
  refreshLinkInfo: (id: string): Promise<ResultEnvelope<NuboLinkStatus, null>> =>
    restCall(people, 'post', pathOf(id, '/nubo-link-refresh'), undefined, 'Failed to refresh Nubo link info'),
  inviteToNubo: async (id: string) =>
    withConflictCode(
      await restCall<{ sentToEmail: string }>(
        people,
        'post',
        pathOf(id, '/invite-to-nubo'),
        {},
        'Failed to invite to Nubo',
      ),
    ),
  revokeLink: async (id: string) =>
    withConflictCode(
      await restCall<{ partnerName: string }>(
        people,
        'delete',
        pathOf(id, '/nubo-link'),
        undefined,
        'Failed to revoke Nubo link',
      ),
    ),
});

export const nuboLinkService = createAppLinkService(createApiClient('/members'));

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
