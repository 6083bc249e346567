/** The list of partner credentials and its writes. Nothing here waits for a connection: a call without one just fails. */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { type Read, unwrapRead } from '@/common/async/read';
import { type QueryKey, refreshUnwatched } from '@/common/query-keys';
import type { IdempotencyKey } from '@/common/rest/api-client';
import { ErrorDelServidor } from '@/common/server/server-error';
import { useServerAction } from '@/common/server/use-server-action';
import { toast } from '@/common/ui/feedback/toast';
import type { ResultEnvelope } from '@main/bridge/envelope';
import { type PartnerCredential, partnerCredentialsService as service } from './partner-credentials-service';
import { useStayOnPage } from './use-stay-on-page';

const partnerCredentialsKey = (gymId: string | null): QueryKey => ['partnerCredentials', gymId];

export function usePartnerCredentials(gymId: string | null): Read<PartnerCredential[]> {
  return unwrapRead(
    useQuery({
      queryKey: partnerCredentialsKey(gymId),
      queryFn: () => service.list(gymId!),
      enabled: Boolean(gymId),
      staleTime: ({ state }) => (state.data?.success ? 30_000 : 0),
    }),
  );
}

/** A write that may have been carried out is never told as undone. */
export function tellFailure(title: string, error: Error): void {
  const isUncertain = error instanceof ErrorDelServidor && error.incierto;
  toast.error(isUncertain ? 'No hubo respuesta del servidor' : title, { description: error.message });
}

interface CredentialWrite<Input, Data> {
  send: (input: Input, key: IdempotencyKey) => Promise<ResultEnvelope<Data>>;
  /** Told when no answer came: what may have happened, and how to go on. */
  uncertain: string;
  isSecret?: boolean;
}

interface Outcome<Input, Data> {
  onSuccess?: (data: Data, input: Input) => void;
  onError?: (error: Error) => void;
}

const writeOf = <Input extends { gymId: string }, Data>({ send, uncertain, isSecret }: CredentialWrite<Input, Data>) =>
  function useCredentialWrite({ onSuccess, onError }: Outcome<Input, Data> = {}) {
    const cache = useQueryClient();
    const readAgain = ({ gymId }: Input) => void refreshUnwatched(cache, partnerCredentialsKey(gymId));
    const action = useServerAction({
      send,
      isSecret,
      onSuccess,
      blockOffline: false,
      failure: 'Error desconocido',
      explain: ({ incierto }) => (incierto ? uncertain : undefined),
      // Not awaited: a secret is shown before the list has been read again.
      invalidate: (_, input) => readAgain(input),
      onError(error, input) {
        // Refused, perhaps, because another computer has changed the credential. An uncertain outcome reads by itself.
        if (!(error as ErrorDelServidor).incierto) readAgain(input);
        onError?.(error);
      },
    });
    useStayOnPage(Boolean(isSecret) && action.isPending);
    return action;
  };

export const useCreatePartnerCredential = writeOf({
  send: service.create,
  isSecret: true,
  uncertain:
    'Puede que la credencial sí se haya creado. Si aparece en la lista, rota su secret para obtener uno válido.',
});

export const useRotateClientSecret = writeOf({
  send: service.rotateSecret,
  isSecret: true,
  uncertain:
    'Puede que el secret sí se haya rotado y el anterior ya no sirva. Rótalo de nuevo para obtener uno válido.',
});

export const useRotateWebhookSecret = writeOf({
  send: service.rotateWebhookSecret,
  isSecret: true,
  uncertain:
    'Puede que el secret sí se haya rotado y el anterior ya no sirva. Rótalo de nuevo para obtener uno válido.',
});

export const useUpdatePartnerCredential = writeOf({
  send: service.update,
  uncertain: 'Puede que la URL sí se haya guardado. Revisa la lista antes de reintentar.',
});

export const useRevokePartnerCredential = writeOf({
  send: service.revoke,
  uncertain: 'Puede que la credencial sí se haya revocado. Revisa la lista antes de reintentar.',
});
