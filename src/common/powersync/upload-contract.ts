/**
 * What the local replica and the uploader of local writes expect of each other. The replica calls the uploader while it
 * is connected and something waits in its queue; the uploader brings the oldest transaction to the server.
 */
import type { SqlRow, SqlValue, VeredictoDeVersion } from '@main/bridge/types/db.types';

/** One queued row change. */
export interface UploadOp {
  /** Exact name: letter case counts. */
  table: string;
  /** Inserted or replaced, updated, deleted. */
  op: 'PUT' | 'PATCH' | 'DELETE';
  /** Of the row; `opData` doesn't hold it. */
  id: string;
  /**
   * The written columns. An insert leaves its nulls out, an update holds only the columns whose value changed (none for
   * an update that changed nothing), a deletion has no data.
   */
  opData?: Record<string, SqlValue>;
  transactionId?: number;
  /** Number in the queue, never given twice in one replica. */
  clientId: number;
}

/** Why a transaction can't be uploaded, ever. */
export interface UploadRefusal {
  /** The change that was refused. */
  op: UploadOp;
  /** HTTP status of the answer; 0 when the desk itself refuses. */
  status: number;
  message: string;
}

/** The changes of one local transaction, in the order of their statements; two changes of one row stay two. */
export interface UploadTransaction {
  crud: readonly UploadOp[];
  transactionId?: number;
  /** The server has everything: takes the transaction out of the queue. */
  complete(): Promise<void>;
  /**
   * The server will never take it: moves the whole transaction from the queue to `upload_dead_letters`. When this fails
   * (disk full), it is still queued: let the failure leave the pass. Repeated after a crash, it leaves one dead letter.
   */
  drop(refusal: UploadRefusal): Promise<void>;
}

/** What one pass works with. */
export interface UploadSession {
  /** Base address of the REST API, without a slash at its end. */
  readonly apiUrl: string;
  /** For "X-Client-Version". */
  readonly clientVersion: string;
  /** Names this replica's queue: part of every "Idempotency-Key". */
  readonly replicaId: string;
  /**
   * Fires when the replica disconnects or closes, which wait for the pass to end. Every request takes it, together with
   * a time limit of its own: while a pass hangs, no change of the server reaches the replica.
   */
  readonly signal: AbortSignal;
  /** Read it for each request: the window renews the token at any moment. Null when nobody is signed in. */
  getToken(): string | null;
  /** Whether the server lets this version upload; refreshes a stale policy first, for 8 seconds at most. */
  versionVerdict(): Promise<VeredictoDeVersion>;
  /** The oldest one, the same until it is completed or dropped; null when nothing waits. */
  nextTransaction(): Promise<UploadTransaction | null>;
  /** Reads on the replica as it is now, which may be newer than the transaction. */
  getAll<T = SqlRow>(sql: string, params?: readonly SqlValue[]): Promise<T[]>;
  getOptional<T = SqlRow>(sql: string, params?: readonly SqlValue[]): Promise<T | null>;
}

/**
 * One pass: brings at most one transaction to the server. Passes never overlap. Done or not, it is called again while
 * something waits: at once after a transaction left the queue, else (also after a failure) after a delay.
 */
export type UploadPass = (session: UploadSession) => Promise<void>;
