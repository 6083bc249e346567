/** Brings queued local transactions to the server: in order, one change after another, each of them once. */
import { decodeJwtPayload, type JwtClaims } from '@/common/access/jwt-payload';
import type { SqlRow } from '@main/bridge/types/db.types';
import { dispatchersByTable } from './dispatchers/registry';
import { dropOf, reportDrop, sendDropTelemetry } from './drop-telemetry';
import { INLINE_CHILD_PARENT, travelsWithParent } from './inline-children';
import { foldedMemberInsertOf } from './member-folding';
import type { UploadOp, UploadPass, UploadSession, UploadTransaction } from './upload-contract';
import type { DispatcherDeps } from './upload-dispatcher';
import { networkErrorCode, terminalStatusOf } from './upload-request';

export interface UploadSettings {
  /** Begins the placeholder password of people created here; a secret of the installation. */
  newUserPasswordPrefix: string;
}

/** One for each run of the program. */
export function createUploadPass(settings: UploadSettings): UploadPass {
  /** The reason of the last pause that was logged. */
  let loggedPause: string | null = null;
  let attempt: { first: string; claims: JwtClaims | null; rowsRead: Map<number, SqlRow> } | null = null;

  /**
   * A retry names the branch of its first attempt, whoever has signed in since, and the values that it read then, whatever
   * was changed since: its key allows no other body.
   */
  function firstAttemptAt(session: UploadSession, { crud }: UploadTransaction) {
    const first = `${session.replicaId}:${crud[0]?.clientId}`;
    if (attempt?.first !== first) attempt = { first, claims: null, rowsRead: new Map() };
    attempt.claims ??= decodeJwtPayload(session.getToken() ?? '');
    const { claims, rowsRead } = attempt;
    return { claims, rowsRead };
  }

  async function isPaused(session: UploadSession): Promise<boolean> {
    const { puedeEscribir, aviso } = await session.versionVerdict();
    const reason = puedeEscribir ? null : (aviso ?? 'versión por debajo de la mínima');
    if (reason && reason !== loggedPause) console.warn(`[PowerSync] uploadData en pausa — ${reason}`);
    loggedPause = reason;
    return reason !== null;
  }

  return async (session) => {
    if (await isPaused(session)) return;
    const transaction = await session.nextTransaction();
    if (!transaction) return;
    const deps: DispatcherDeps = {
      session,
      ...firstAttemptAt(session, transaction),
      transaccion: transaction.crud,
      reportarDescarte: (reason, event) => void sendDropTelemetry(session, reason, event),
      ...settings,
    };
    try {
      await upload(transaction, deps);
    } catch (error) {
      if (session.signal.aborted) return;
      const code = networkErrorCode(error);
      if (!code) {
        console.error('[PowerSync] uploadData failed — will retry', error);
        throw error;
      }
      const waiting = `${transaction.crud.length} op(s) queued`;
      console.info(`[PowerSync] uploadData: backend unreachable (${code}), will retry — ${waiting}`);
    }
  };
}

async function upload(transaction: UploadTransaction, deps: DispatcherDeps): Promise<void> {
  const { crud, transactionId } = transaction;
  console.info(`[PowerSync] uploadData: processing tx=${transactionId} (${crud.length} op(s))`);
  for (const op of crud) {
    try {
      await replay(op, deps);
    } catch (error) {
      const status = terminalStatusOf(error);
      if (status === null) throw error;
      await drop(transaction, op, status, error as Error, deps);
      return;
    }
  }
  await transaction.complete();
}

async function replay(op: UploadOp, deps: DispatcherDeps): Promise<void> {
  const { table, id } = op;
  if (foldedMemberInsertOf(op, deps.transaccion)) return;
  const dispatcher = dispatchersByTable.get(table);
  if (dispatcher) {
    console.info(`[PowerSync] dispatching ${op.op} ${table}/${id}`);
    await dispatcher.handle(op, deps);
    console.info(`[PowerSync] replayed ${op.op} ${table}/${id}`);
    return;
  }
  const link = INLINE_CHILD_PARENT[table];
  if (!link) {
    console.warn(`[PowerSync] No dispatcher for table "${table}" (op=${op.op}, id=${id}) — skipping`);
    reportDrop(op, deps, 'NO_DISPATCHER', 'sin-dispatcher', 'la tabla no tiene dispatcher registrado');
  } else if (!travelsWithParent(op, deps.transaccion, link)) {
    console.error(
      `[PowerSync] ORPHAN ${table} op ${op.op}/${id} sin su ${link.parent} en la misma transacción — se descartará sin subir. Revisa el flujo que la generó.`,
    );
    reportDrop(op, deps, 'ORPHAN_CHILD', 'sin-su-padre', 'hijo sin su padre en la misma transacción');
  }
}

/** Takes a transaction that was refused for good out of the way of those behind it; it stays as a dead letter. */
async function drop(
  transaction: UploadTransaction,
  op: UploadOp,
  status: number,
  error: Error,
  deps: DispatcherDeps,
): Promise<void> {
  console.error(
    `[PowerSync] uploadData: TERMINAL ${status} on ${op.op} ${op.table}/${op.id} — dropping tx to unblock queue`,
    error,
  );
  await transaction.drop({ op, status, message: error.message });
  deps.reportarDescarte('TERMINAL_4XX', {
    ...dropOf(op, error.message),
    ...(status > 0 && { statusCode: status }),
    opCount: transaction.crud.length,
  });
}
