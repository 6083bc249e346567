/** One pass over the outbox: each entry once, in queue order. */
import { DAY_MS } from '@/common/days/time-zones';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import type { MemberSyncResult } from '@main/bridge/types/member-access.types';
import type { AccessContext } from '../access/access-context';
import type { FormerStaffScan } from './former-staff';
import type { MemberRemoval } from './member-removal';
import type { MemberRows } from './member-rows';
import type { MemberSync } from './member-sync';
import { willNeedCredential } from './staff-access';
import { type OutboxEntry, RECONCILER_TAG as TAG, type SyncOutbox } from './sync-outbox';
import { hasFailedTerminal, isPartialSuccess } from './sync-results';
import type { SyncQueuedMember } from './withdrawn-window';

/**
 * Progress is saved before entries 25, 50 and so on, and once more at the end, so a pass that is
 * broken off repeats only a small part.
 */
const OUTBOX_SAVE_EVERY = 25;
const OUTBOX_MAX_AGE_DAYS = 30;
/** They may last for weeks, so they get no warning at every pass. */
const RECONCILER_QUIET_CODES = [
  'MEMBER_NOT_FOUND',
  'MEMBERSHIP_NOT_ACTIVE',
  'MISSING_MEMBERSHIP_DATES',
  'SALE_NOT_SYNCED',
];
/**
 * With these answers a revoke has nothing left to take away, so the entry is dropped and not
 * retried.
 */
const REVOKE_DONE_CODES = ['NOT_REGISTERED', 'NO_BRANCH', 'NO_DEVICES', 'MEMBER_NOT_FOUND'];

/** "doors-down": kept, and no terminal took the provisional validity. */
type Outcome = 'done' | 'kept' | 'doors-down';

interface Collaborators {
  members: MemberRows;
  outbox: Pick<SyncOutbox, 'beginPass' | 'noteTaken' | 'save' | 'tieneVentaPendiente'>;
  sync: Pick<MemberSync, 'syncMemberToAccessControl'>;
  syncQueuedMember: SyncQueuedMember;
  removal: Pick<MemberRemoval, 'removeMemberFromAccessControl'>;
  formerStaff: Pick<FormerStaffScan, 'noteRewritten'>;
}

/** Still to be written on some terminal, whatever other desks have changed since: nobody else may know of it. */
const isUrgent = ({ vigenciaProvisional, provisionalPendiente, taken = [] }: OutboxEntry) =>
  vigenciaProvisional ? provisionalPendiente : taken.length === 0;

export function createOutboxPass({ clock, replica }: AccessContext, collaborators: Collaborators) {
  const { members, outbox, sync, syncQueuedMember, removal, formerStaff } = collaborators;

  // Records the attempt on the entry itself, which reaches the disk with a later save. It returns
  // 'kept' so that callers can end with it.
  function keep(entry: OutboxEntry, lastCode: string | undefined): 'kept' {
    Object.assign(entry, {
      attempts: entry.attempts + 1,
      lastAttemptAt: new Date(clock.now()).toISOString(),
      lastCode,
    });
    return 'kept';
  }

  // Tries the provisional period of a sale again. The saleId is the one the entry had at the
  // start, and comparing it with the entry's own after a wait shows whether a newer sale has moved
  // in, whose data must not be overwritten.
  async function reintentarProvisional(entry: OutboxEntry, saleId: string): Promise<Outcome> {
    const { memberId } = entry;
    const isAlive = await members.saleAlive(saleId);
    // After each wait: a newer sale may have taken the entry over.
    if (entry.saleId !== saleId) return 'kept';
    // The sale no longer stands, so its period must not open a door. The entry stays and goes on
    // waiting without it.
    if (!isAlive) {
      Object.assign(entry, { provisionalPendiente: false, vigenciaProvisional: undefined });
      return 'kept';
    }
    const result = await sync.syncMemberToAccessControl(memberId, {
      membershipOverride: entry.vigenciaProvisional,
      saleId,
      taken: replica.isCurrent() ? [] : entry.taken,
    });
    // Noted before the entry is checked again, since the doors have been written whichever sale
    // owns the entry now.
    outbox.noteTaken(entry, result);
    if (entry.saleId !== saleId) return 'kept';
    // Success alone means one door or more. The retry ends when no door has failed.
    const isApplied = result.success && !hasFailedTerminal(result);
    if (isApplied) console.log(`${TAG} Vigencia provisional de ${memberId} aplicada al reintentar (venta ${saleId})`);
    // With no door or branch to write to, further tries are pointless, so the flag is cleared. The
    // entry still waits for the sale to arrive.
    if (isApplied || result.errorCode === 'NO_ACTIVE_DEVICES' || result.errorCode === 'NO_BRANCH') {
      entry.provisionalPendiente = false;
      return 'kept';
    }
    entry.lastCode = `PROVISIONAL_${result.errorCode ?? 'PARCIAL'}`;
    // Zero successes means that doors were tried and none took it. A result without a summary
    // tried no door and says nothing about them.
    return result.summary?.successCount === 0 ? 'doors-down' : 'kept';
  }

  // Counts the attempt first, so it is recorded even where no provisional period is left to try. A
  // failed retry then replaces the code with a more exact one.
  async function waitForSale(entry: OutboxEntry, saleId: string, areDoorsDown: boolean): Promise<Outcome> {
    keep(entry, 'SALE_NOT_SYNCED');
    if (!entry.provisionalPendiente || !entry.vigenciaProvisional || areDoorsDown) return 'kept';
    try {
      return await reintentarProvisional(entry, saleId);
    } catch (error) {
      entry.lastCode = 'PROVISIONAL_EXCEPTION';
      console.error(`${TAG} Excepción al reintentar ${entry.memberId}:`, error);
      return 'kept';
    }
  }

  // A result can fail at single doors without a code of its own. Then the first failed door
  // supplies it, and REMOVE_FAILED is the last resort.
  function keepFailed(entry: OutboxEntry, { errorCode, summary }: MemberSyncResult): 'kept' {
    const code = errorCode ?? summary?.results.find(({ success }) => !success)?.errorCode ?? 'REMOVE_FAILED';
    if (!RECONCILER_QUIET_CODES.includes(code)) console.warn(`${TAG} ${entry.memberId} sigue pendiente (${code})`);
    return keep(entry, code);
  }

  // Writes the member by their current state. Normally a door that failed keeps the entry. For a
  // former employee the partial result is handed to formerStaff instead, and the entry is done.
  async function reconcile(entry: OutboxEntry, reason: string): Promise<Outcome> {
    const { memberId, firmaExPersonal } = entry;
    const result = await syncQueuedMember(memberId);
    outbox.noteTaken(entry, result);
    if (!result.success && result.errorCode !== 'NO_ACTIVE_DEVICES') return keepFailed(entry, result);
    // Also where this computer has no terminal of their branch, or every sweep would queue them again.
    if (firmaExPersonal)
      formerStaff.noteRewritten(memberId, firmaExPersonal, { onEveryDoor: !hasFailedTerminal(result) });
    else if (isPartialSuccess(result)) return keepFailed(entry, result);
    if (result.success) console.log(`${TAG} Reconciliado ${memberId} (${reason})`);
    return 'done';
  }

  async function revoke(entry: OutboxEntry, reason: string): Promise<Outcome> {
    const { memberId } = entry;
    // A revoke waits as long as a door is off. Meanwhile the person may be hired again, or pay on another computer.
    const member = await members.get(memberId);
    // Revoking now would shut out somebody with a right to enter, so the entry becomes a sync. If
    // it carries a sale, it is kept for the next pass, where the sale is looked at first.
    if (member && (member.esPersonal || willNeedCredential(member, await members.today()))) {
      entry.action = 'sync';
      return entry.saleId ? 'kept' : reconcile(entry, reason);
    }
    const result = await removal.removeMemberFromAccessControl(memberId, {
      exigirTodos: true,
      // A sale can come in after the check above, so the removal gets a way to ask again before it
      // deletes.
      antesDeBorrar: async () => !(await outbox.tieneVentaPendiente(memberId)),
    });
    outbox.noteTaken(entry, result);
    if (result.success) console.log(`${TAG} Revocado ${memberId} (${reason})`);
    return result.success || REVOKE_DONE_CODES.includes(result.errorCode ?? '') ? 'done' : keepFailed(entry, result);
  }

  // Age comes first, then whether the replica is current, then the kind of entry. With a replica
  // that lags behind, only urgent entries go on, as the others would be decided on old data.
  async function handle(entry: OutboxEntry, reason: string, areDoorsDown: boolean): Promise<Outcome> {
    const { memberId, saleId, enqueuedAt, lastCode } = entry;
    // A time that can't be read counts as zero, which is far beyond thirty days, so such an entry
    // is dropped and doesn't stay forever.
    if (clock.now() - (leerMarcaDeTiempo(enqueuedAt) ?? 0) > OUTBOX_MAX_AGE_DAYS * DAY_MS) {
      console.warn(`${TAG} Descarta ${memberId} (>${OUTBOX_MAX_AGE_DAYS}d, lastCode=${lastCode})`);
      return 'done';
    }
    const isCurrent = replica.isCurrent();
    if (!isCurrent && !isUrgent(entry)) return 'kept';
    if (entry.action === 'revoke') return revoke(entry, reason);
    if (saleId) {
      const hasArrived = await members.saleInHistory(saleId);
      if (entry.saleId !== saleId) return 'kept';
      // Both are needed: the sale in the history and a current replica. If one is missing, the
      // member's period may still be the one from before the sale.
      if (!hasArrived || !isCurrent) return waitForSale(entry, saleId, areDoorsDown);
      // From here on the server's period decides.
      Object.assign(entry, { saleId: undefined, vigenciaProvisional: undefined, provisionalPendiente: undefined });
    }
    return reconcile(entry, reason);
  }

  /** Rejects when the outbox can't be read or written. */
  return async function runPass(reason: string): Promise<void> {
    // The pass walks through this snapshot, so moving an entry to the end of the queue doesn't
    // bring it up twice.
    const { snapshot, takeUp, drop, moveToEnd } = await outbox.beginPass();
    if (snapshot.length === 0) return;
    // Then the other sales' doors are most likely down too, and each try costs seconds.
    let areDoorsDown = false;
    for (const [index, entry] of snapshot.entries()) {
      if ((index + 1) % OUTBOX_SAVE_EVERY === 0) {
        await outbox.save();
        console.log(`${TAG} Avance guardado: ${index + 1}/${snapshot.length} (${reason})`);
      }
      takeUp(entry);
      // An exception keeps the entry for another pass and lets the remaining ones have their turn.
      const outcome: Outcome = await handle(entry, reason, areDoorsDown).catch((error: unknown) => {
        console.error(`${TAG} Excepción con ${entry.memberId}:`, error);
        return keep(entry, 'EXCEPTION');
      });
      if (outcome === 'done') drop(entry);
      if (outcome !== 'doors-down') continue;
      // Holds for the rest of the pass, but stops only the provisional retries: syncs and revokes
      // still try their doors.
      areDoorsDown = true;
      // So that the next pass tries somebody else's doors first.
      moveToEnd(entry);
    }
    await outbox.save();
  };
}

export type OutboxPass = ReturnType<typeof createOutboxPass>;
