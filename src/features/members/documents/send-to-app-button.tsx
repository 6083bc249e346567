/** Asks a member who has linked the app to sign there. */
import { useQueryClient } from '@tanstack/react-query';
import { Smartphone } from 'lucide-react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useAction } from '@/common/async/use-action';
import { refreshUnwatched } from '@/common/query-keys';
import { Button } from '@/common/ui/controls/button';
import { toast } from '@/common/ui/feedback/toast';
import { useNuboLinkStatusQuery } from '@/features/people/nubo-link/public/nubo-link';
import { memberDocumentsClient, notifyAppResultText } from './member-documents-client';

/**
 * Draws nothing until the status is known to be `active`, so callers can place it without checking
 * for a linked app themselves.
 */
export function EnviarASuAppButton({ memberId }: { memberId: string }) {
  const cache = useQueryClient();
  const link = useNuboLinkStatusQuery({ memberId }).data;
  // Not `useServerAction`: every outcome, also the lack of a connection, has its own text.
  const notify = useAction(memberDocumentsClient.notifyAppToSign, {
    // `notifyAppToSign` catches its errors and returns them in the envelope, so refusals and a
    // lost connection also come through here.
    onSuccess(answer) {
      toast[answer.success ? 'success' : 'error'](notifyAppResultText(answer));
      // This refusal shows that the status in the cache is out of date. Once it is read again and
      // is no longer `active`, the button goes away.
      if (!answer.success && answer.error.code === 'NOT_LINKED')
        void refreshUnwatched(cache, ['nuboLinkStatus', memberId]);
    },
  });
  // Has to follow the hooks above, which must run at each render.
  if (link?.status !== 'active') return null;
  return (
    <PermissionGuard access="members.detail.documents.request">
      <Button
        variant="neutral"
        icon={<Smartphone aria-hidden />}
        isLoading={notify.isPending}
        onClick={() => notify.mutate(memberId)}
      >
        Enviar a su app
      </Button>
    </PermissionGuard>
  );
}
