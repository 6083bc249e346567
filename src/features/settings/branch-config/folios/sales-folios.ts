/** The prefix of a branch's sale folios, and the folio that comes next with it. Only the server knows both. */
import { keepPreviousData, useQuery, useQueryClient } from '@tanstack/react-query';
import { refreshUnwatched } from '@/common/query-keys';
import { pathOf } from '@/common/rest/api-client';
import { restCall } from '@/common/server/rest-calls';
import { useServerAction } from '@/common/server/use-server-action';
import { createApiClient } from '@/common/session/session';
import { toast } from '@/common/ui/feedback/toast';

interface SalesFolioConfig {
  prefix: string | null;
}

const salesFoliosClient = createApiClient('/sales-folios');

const configKey = (branchId: string) => ['sales', 'folio-config', branchId];
/**
 * Only the stem of the key: the query adds the typed prefix, while the mutation names the stem to
 * reach the previews of the branch.
 */
const previewKey = (branchId: string) => ['sales', 'next-folio-preview', branchId];

/** Every sale moves the next folio on, so no answer outlasts the page. Offline, the page doesn't wait for retries. */
const ASK_ONCE_EACH_VISIT = { gcTime: 0, retry: false };

export const useSalesFolioConfigQuery = (branchId: string) =>
  useQuery({
    ...ASK_ONCE_EACH_VISIT,
    queryKey: configKey(branchId),
    queryFn: async () => (await salesFoliosClient.get<SalesFolioConfig>(pathOf(branchId))).data,
  });

/**
 * Each typed prefix is a query of its own. Keeping the previous data as a placeholder avoids an
 * empty card at every keystroke, at the price that the folio shown may lag behind the prefix until
 * the fetch ends.
 */
export const useNextSalesFolioPreviewQuery = (branchId: string, prefix: string, enabled: boolean) =>
  useQuery({
    ...ASK_ONCE_EACH_VISIT,
    queryKey: [...previewKey(branchId), prefix],
    queryFn: async () => {
      // A blank prefix becomes undefined and is left out of the query, so the server picks the
      // series: in the tests, an erased prefix previews as V-000042.
      const params = { prefix: prefix.trim() || undefined };
      return (await salesFoliosClient.get<{ nextFolio: string }>(pathOf(branchId, '/next-folio'), { params })).data;
    },
    placeholderData: keepPreviousData,
    enabled,
  });

export function useUpdateSalesFolioPrefixMutation(branchId: string) {
  const cache = useQueryClient();
  return useServerAction({
    // Sends the text as it is given, so an erased prefix travels as an empty string.
    send: (prefix: string) =>
      restCall<SalesFolioConfig>(salesFoliosClient, 'patch', pathOf(branchId), { prefix }, 'Failed to update prefix'),
    failure: 'Error al guardar el prefijo de ventas',
    mayHaveHappened: 'el prefijo sí se haya guardado',
    // Names both keys because a saved prefix changes the configuration and the folio that follows
    // from it. Nothing waits for the refresh.
    invalidate() {
      void refreshUnwatched(cache, configKey(branchId), previewKey(branchId));
    },
    onSuccess(config) {
      // The answer to the write becomes the stored configuration at once, with no second read
      // needed to learn the saved prefix.
      cache.setQueryData(configKey(branchId), config);
      toast.success('Prefijo de ventas guardado correctamente');
    },
    onError: ({ message }) => toast.error(message),
  });
}
