/** Tells the server what got lost on its way there. Only a report: it is never waited for, repeated or kept. */
import type { UploadOp, UploadSession } from './upload-contract';
import type { DispatcherDeps, DropEvent, DropReason } from './upload-dispatcher';

const TELEMETRY_MAX_MESSAGE = 600;
const TIME_LIMIT_MS = 30_000;

/** What every event says of its change. */
export const dropOf = ({ table, op, id, transactionId }: UploadOp, errorMessage: string): DropEvent => ({
  tableName: table,
  opType: op,
  rowId: id,
  errorMessage,
  transactionId: transactionId?.toString(),
});

/** Reports a loss that one change brings; a retry reports the same event. `tag` tells losses of one reason apart. */
export function reportDrop(
  op: UploadOp,
  { session, reportarDescarte }: DispatcherDeps,
  reason: DropReason,
  tag: string,
  errorMessage: string,
): void {
  const clientEventId = [reason, tag, session.replicaId, op.clientId].join(':');
  reportarDescarte(reason, { ...dropOf(op, errorMessage), clientEventId });
}

/** Never rejects; `false` says that the event is lost. */
export async function sendDropTelemetry(
  session: UploadSession,
  reason: DropReason,
  event: DropEvent,
): Promise<boolean> {
  const { apiUrl, clientVersion, replicaId } = session;
  const token = session.getToken();
  if (!token) return false;
  const sent = {
    clientEventId: crypto.randomUUID(),
    ...event,
    reason,
    occurredAt: new Date().toISOString(),
    errorMessage: event.errorMessage.slice(0, TELEMETRY_MAX_MESSAGE),
  };
  try {
    const { ok, status } = await fetch(`${apiUrl}/sync-telemetry/drops`, {
      method: 'POST',
      headers: {
        'Content-Type': 'application/json',
        Authorization: `Bearer ${token}`,
        // Of this send: the same event reported again has another time.
        'Idempotency-Key': `sync-drops-${crypto.randomUUID()}`,
        'X-Client-Version': clientVersion,
      },
      body: JSON.stringify({ replicaId, clientType: 'desktop', appVersion: clientVersion, events: [sent] }),
      signal: AbortSignal.timeout(TIME_LIMIT_MS),
    });
    if (!ok)
      console.warn(`[PowerSync] telemetría de descartes rechazada (${status}) — el evento se pierde, la fila local no`);
    return ok;
  } catch (error) {
    console.warn(
      '[PowerSync] telemetría de descartes no enviada (sin red) — el evento se pierde, la fila local no',
      error,
    );
    return false;
  }
}
