import { useServerAction } from '@/common/server/use-server-action';
import { nuboLinkService } from '@/features/members/nubo-link/public/nubo-link';

/** Takes the member's id. */
export const useInviteToNubo = () =>
  useServerAction({
    send: (memberId: string) => nuboLinkService.inviteToNubo(memberId),
    failure: 'Error desconocido',
    mayHaveHappened: 'la invitación sí se haya enviado',
    // The server has answered that its mail is down, so nothing was sent.
    explain: ({ status, message }) => (status === 503 && message) || undefined,
    invalidate: (cache, memberId) => void cache.invalidateQueries({ queryKey: ['nuboLinkStatus', memberId] }),
  });
