/** Creates the products of a file on the server, which the sync then brings to every computer. */
import type { IdempotencyKey } from '@/common/rest/api-client';
import type { FilaParaElServidor, LoteContestado } from '@/common/rules/stock/product-import';
import { restCall } from '@/common/server/rest-calls';
import { createApiClient } from '@/common/session/session';

const client = createApiClient('/products');

export const productImportRemoteService = {
  /** A row that was created in an earlier batch of the same import is answered again, and not created twice. */
  importBatch: (importacionId: string, rows: readonly FilaParaElServidor[], key: IdempotencyKey) =>
    restCall<LoteContestado>(
      client,
      'post',
      '/import-batch',
      { importacionId, rows },
      'No se pudo importar el lote',
      key,
    ),
};
