/** Whose data the replica holds. One gym's rows and unsent writes never mix with another's. */
import type { PowerSyncDatabase } from '@powersync/node';
import { decodeJwtPayload, textClaim } from '@/common/access/jwt-payload';
import { READ_QUEUE, recordDeadLetter, transactionsOf, type QueueRow } from './dead-letters';
import { forgetCredentials, keepCredentials } from './kept-credentials';
import { forgetDrawers, keepDrawers, putBackDrawers } from './kept-drawers';

export interface ReplicaOwner {
  userId: string;
  gymId: string;
}

/** The rows that a colleague left: the present owner's are here as soon as the client has synced after `syncedAt`. */
interface FoundRows {
  userId: string;
  syncedAt: string;
}

export interface RecordedOwner extends ReplicaOwner {
  found: FoundRows | null;
}

/** The person and gym of a token; null where it names none. */
export function ownerOfToken(token: string): ReplicaOwner | null {
  const claims = decodeJwtPayload(token);
  const [userId, gymId] = [textClaim(claims?.user_id), textClaim(claims?.gym_id)];
  return userId && gymId ? { userId, gymId } : null;
}

export async function readReplicaOwner(db: PowerSyncDatabase): Promise<RecordedOwner | null> {
  const row = await db.getOptional<Record<'user_id' | 'gym_id' | 'found_user_id' | 'found_synced_at', string | null>>(
    `SELECT user_id, gym_id, found_user_id, found_synced_at FROM replica_owner WHERE id = 'singleton'`,
  );
  if (!row?.user_id || !row.gym_id) return null;
  const { found_user_id: userId, found_synced_at: syncedAt } = row;
  return { userId: row.user_id, gymId: row.gym_id, found: userId && syncedAt ? { userId, syncedAt } : null };
}

type Writer = Pick<PowerSyncDatabase, 'execute'>;

async function writeReplicaOwner(db: Writer, { userId, gymId, found }: RecordedOwner): Promise<void> {
  await db.execute(
    `INSERT OR REPLACE INTO replica_owner (id, user_id, gym_id, updated_at, found_user_id, found_synced_at)
     VALUES ('singleton', ?, ?, ?, ?, ?)`,
    [userId, gymId, new Date().toISOString(), found?.userId ?? null, found?.syncedAt ?? null],
  );
}

/** What the client notes while it hasn't asked yet which number its last uploads got. */
const NOT_ASKED = '9223372036854775807';

/**
 * Lets another person of the gym take over, once the sync client is disconnected. The service numbers each person's
 * uploads apart, and the client shows no new rows before those of the last number: waiting for one of the person before,
 * it would show none at all.
 */
export async function handOverToColleague(db: PowerSyncDatabase, to: RecordedOwner): Promise<void> {
  await db.writeTransaction(async (tx) => {
    const { awaited } = await tx.get<{ awaited: unknown }>(
      `SELECT powersync_control('target_checkpoint_request_id', NULL) AS awaited`,
    );
    if (awaited !== null) await tx.execute(`SELECT powersync_control('target_checkpoint_request_id', ?)`, [NOT_ASKED]);
    await keepCredentials(tx);
    await keepDrawers(tx);
    await writeReplicaOwner(tx, to);
    await putBackDrawers(tx, to.userId);
  });
}

/**
 * Empties the replica for another gym, once the sync client is disconnected. What the old gym hadn't sent stays as
 * orphaned dead letters. One transaction: after a failure or a crash the replica is still wholly the old gym's.
 */
export async function handOverReplica(db: PowerSyncDatabase, from: ReplicaOwner, to: ReplicaOwner): Promise<void> {
  const clientId = await db.getClientId();
  const moved = await db.writeTransaction(async (tx) => {
    await tx.execute(`UPDATE upload_dead_letters SET status = 'orphaned' WHERE status = 'pending'`);
    const queue = await tx.getAll<QueueRow>(READ_QUEUE);
    for (const ops of transactionsOf(queue))
      await recordDeadLetter(tx, {
        id: `${clientId}:${ops[0]!.clientId}`,
        ops,
        statusCode: 0,
        message: 'Escrituras sin subir de la sesión anterior (otro gym); exporta si las necesitas.',
        status: 'orphaned',
      });
    // What the client's own clearing does, which can't share a transaction with the rest. 0 keeps the local-only tables.
    await tx.execute('SELECT powersync_clear(0)');
    await forgetCredentials(tx);
    await forgetDrawers(tx);
    await writeReplicaOwner(tx, { ...to, found: null });
    return queue.length;
  });
  if (moved > 0)
    console.warn(
      `[PowerSync] replica owner switch: ${moved} op(s) pendientes del gym anterior movidas al dead-letter como 'orphaned'`,
    );
  console.warn(`[PowerSync] replica cleared: cambio de gym ${from.gymId} → ${to.gymId} (usuario ${to.userId})`);
  // Nothing is left to clear: this makes the client's status say so.
  await db.disconnectAndClear({ clearLocal: false });
}
