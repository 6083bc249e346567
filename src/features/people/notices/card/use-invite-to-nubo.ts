import { refreshUnwatched } from '@/common/query-keys';
import { useServerAction } from '@/common/server/use-server-action';
import { toast } from '@/common/ui/feedback/toast';
import { nuboLinkService } from '@/features/people/nubo-link/public/nubo-link';

/** Its input is the member's id. */
export const useInviteToNubo = (onSent: () => void) =>
  useServerAction({
    send: (memberId: string) => nuboLinkService.inviteToNubo(memberId),
    failure: 'Error desconocido',
    mayHaveHappened: 'la invitación sí se haya enviado',
    // The server has answered that its mail is down, so nothing was sent.
    explain: ({ status, message }) => (status === 503 && message) || undefined,
    invalidate: (cache, memberId) => void refreshUnwatched(cache, ['nuboLinkStatus', memberId]),
    onSuccess({ sentToEmail }) {
      toast.success(`Invitación enviada a ${sentToEmail}`, { description: 'Expira en 7 días.' });
      onSent();
    },
    onError: ({ message }) => toast.error('No se pudo enviar la invitación', { description: message }),
  });
