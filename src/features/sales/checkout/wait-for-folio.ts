/** The server numbers a sale once it has been uploaded: often within a second, and never without a network. */
import { withTimeout } from '@/common/async/with-timeout';
import { getPowerSyncAdapter } from '@/common/replica/adapter';

const FOLIO_WAIT_MS = 2500;

/** Null when it doesn't come in time. Never rejects. */
export async function waitForFolio(saleId: string, limitMs = FOLIO_WAIT_MS): Promise<string | null> {
  const ended = new AbortController();
  const folio = getPowerSyncAdapter(limitMs).then(
    (adapter) =>
      new Promise<string | null>((resolve) => {
        if (ended.signal.aborted) return;
        const stop = adapter.watch('SELECT folio FROM sales WHERE id = ? AND deleted_at IS NULL LIMIT 1', [saleId], {
          onResult: ([row]) => typeof row?.folio === 'string' && row.folio && resolve(row.folio),
          onError: () => resolve(null),
        });
        ended.signal.addEventListener('abort', stop);
      }),
  );
  const nothing = () => null;
  try {
    return await withTimeout(folio, limitMs, nothing).catch(nothing);
  } finally {
    ended.abort();
  }
}
