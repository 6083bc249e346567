/** A trainer's link to the member app. Only the server knows it. */
import { type QueryClient, useQuery, useQueryClient } from '@tanstack/react-query';
import { refreshUnwatched } from '@/common/query-keys';
import { datosOError } from '@/common/server/server-error';
import { useServerAction } from '@/common/server/use-server-action';
import { toast } from '@/common/ui/feedback/toast';
import { trainerLinkService } from '@/features/staff/records/public/employee-services';

/**
 * The reading hook, the refresh and the re-reads after an invitation or a revocation all go
 * through this key. Spelled differently in one place, it would leave an old status on the screen.
 */
export const trainerLinkStatusKey = (employeeId: string) => ['trainerNuboLinkStatus', employeeId];

/**
 * For 30 seconds a fetched status is reused without asking again. A failed query gets one more
 * attempt after 250 ms, so the error appears quickly.
 */
export const useTrainerLinkStatus = (employeeId: string) =>
  useQuery({
    queryKey: trainerLinkStatusKey(employeeId),
    queryFn: async () =>
      datosOError(await trainerLinkService.getLinkStatus(employeeId), 'No se pudo consultar el vínculo de Nubo.'),
    staleTime: 30_000,
    retry: 1,
    retryDelay: 250,
  });

/**
 * The key holds no employee, so all callers share one entry, reused for two minutes.
 */
export const useTrainerLinkStats = () =>
  useQuery({ queryKey: ['trainerNuboStats'], queryFn: trainerLinkService.getTrainerStats, staleTime: 120_000 });

/** A failure leaves the status as it is, without a message. */
export function useRefreshTrainerLink() {
  const cache = useQueryClient();
  return useServerAction({
    send: trainerLinkService.refreshLinkInfo,
    failure: 'No se pudo actualizar el vínculo Nubo',
    // The answer goes straight into the entry of the employee whose id was sent, which spares a
    // second request for the same status.
    onSuccess: (current, id) => cache.setQueryData(trainerLinkStatusKey(id), current),
  });
}

/**
 * `void` drops the promise: nothing waits for this second reading.
 */
const readStatusAgain = (cache: QueryClient, employeeId: string) =>
  void refreshUnwatched(cache, trainerLinkStatusKey(employeeId));

/**
 * `explain` hands on the server's own message just for a 503 that carries one. Any other status,
 * or a 503 with an empty message, ends as undefined.
 */
export const useInviteTrainer = (onSent: (answer: { sentToEmail: string }) => void) =>
  useServerAction({
    send: trainerLinkService.inviteToNubo,
    failure: 'Error desconocido',
    mayHaveHappened: 'la invitación sí se haya enviado',
    // The server has answered that its mail is down, so nothing was sent.
    explain: ({ status, message }) => (status === 503 && message) || undefined,
    invalidate: readStatusAgain,
    onSuccess: onSent,
    onError: ({ message }) => toast.error('No se pudo enviar la invitación', { description: message }),
  });

export const useRevokeTrainerLink = (onRevoked: (answer: { partnerName: string }) => void) =>
  useServerAction({
    send: trainerLinkService.revokeLink,
    failure: 'Error desconocido',
    mayHaveHappened: 'el entrenador sí se haya desvinculado',
    invalidate: readStatusAgain,
    onSuccess: onRevoked,
    onError: ({ message }) => toast.error('No se pudo desvincular', { description: message }),
  });
