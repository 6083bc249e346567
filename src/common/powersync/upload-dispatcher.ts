/** What brings one table's queued changes to the server, and what it works with. */
import type { JwtClaims } from '@/common/access/jwt-payload';
import type { SqlRow } from '@main/bridge/types/db.types';
import type { UploadOp, UploadSession } from './upload-contract';

/** One upload pass, as its dispatchers see it. */
export type DropReason = 'FIELD_STRIPPED' | 'ORPHAN_CHILD' | 'NO_DISPATCHER' | 'TERMINAL_4XX';

export interface DropEvent {
  /** What the server counts once, however often it is told; a new one when absent. */
  clientEventId?: string;
  tableName: string;
  opType: UploadOp['op'];
  rowId: string;
  errorMessage: string;
  transactionId?: string;
  /** Of the server's refusal. */
  statusCode?: number;
  /** How many changes went with it. */
  opCount?: number;
}

export interface DispatcherDeps {
  session: UploadSession;
  /** Of the person who was signed in at the transaction's first attempt: a retry says the same. */
  claims: JwtClaims | null;
  /** What the first attempt read of the replica for a change, by the change's `clientId`: a retry says the same. */
  rowsRead: Map<number, SqlRow>;
  /** Every change of the transaction, in order: some travel inside others. */
  transaccion: readonly UploadOp[];
  /** Reports what won't reach the server; returns at once. */
  reportarDescarte: (reason: DropReason, event: DropEvent) => void;
  /** Begins the password of people who were created here. */
  newUserPasswordPrefix: string;
}

type Handler = (op: UploadOp, deps: DispatcherDeps) => Promise<void>;

/** PUT: a row was inserted. */
export type OpHandlers = Readonly<Record<UploadOp['op'], Handler>>;

export interface UploadDispatcher {
  table: string;
  /** Resolves once the change is with the server, or needs no request. */
  handle: Handler;
}

export function dispatcherFor({ name }: { name: string }, handlers: OpHandlers): UploadDispatcher {
  return { table: name, handle: async (op, deps) => handlers[op.op](op, deps) };
}

/** The desk itself refuses a change, for good: its transaction becomes a dead letter. */
export class DispatcherTerminalError extends Error {
  override readonly name = 'DispatcherTerminalError';
}

/** A handler that takes no change at all. */
export function refuse(messageOf: (op: UploadOp) => string): Handler {
  return async (op) => {
    throw new DispatcherTerminalError(messageOf(op));
  };
}

export function requireOpData({ op, table, id, opData }: UploadOp): NonNullable<UploadOp['opData']> {
  if (!opData) throw new DispatcherTerminalError(`[PowerSync dispatcher] ${op} on ${table}/${id} missing opData`);
  return opData;
}

/** A claim of the session that fills in what a row leaves open. */
export function textClaim({ claims }: DispatcherDeps, name: 'branch_id' | 'user_id'): string | undefined {
  const claim = claims?.[name];
  return typeof claim === 'string' && claim !== '' ? claim : undefined;
}
