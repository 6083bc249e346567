/** Refuses the replica's writes while the window shows the desk as another role. */
import { errorResult, type FailureEnvelope } from '@main/bridge/envelope';
import { blockWriteInPreview } from '../preview/preview-writes';
import type { PowerSyncAdapter } from './adapter';

const wrapped = new WeakSet<PowerSyncAdapter>();

/** Enough of a statement for the log, which never gets its values. */
const sqlSummary = (sql: string): string => sql.replace(/\s+/g, ' ').trim().slice(0, 60);

function previewRefusal(detail: string): FailureEnvelope<never> | null {
  const refusal = blockWriteInPreview('replica', detail);
  return refusal && errorResult(refusal.code, refusal.message);
}

/** An adapter that already refuses comes back as it is. */
export function withPreviewWriteBlock(adapter: PowerSyncAdapter): PowerSyncAdapter {
  if (wrapped.has(adapter)) return adapter;
  const guarded: PowerSyncAdapter = {
    ...adapter,
    execute: async (sql, params) => previewRefusal(sqlSummary(sql)) ?? adapter.execute(sql, params),
    executeBatch: async (statements) =>
      previewRefusal(`${statements.length} sentencias (${sqlSummary(statements[0]?.sql ?? '')}…)`) ??
      adapter.executeBatch(statements),
  };
  wrapped.add(guarded);
  return guarded;
}
