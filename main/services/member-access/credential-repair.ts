/** Renewals of a staff window, and the repair of a credential that a terminal judged differently from the desk. */
import type { AccessContext } from '../access/access-context';
import { messageOf } from '../access/message-of';
import type { RenewExpiredWindows } from './expired-window';
import type { StaffRenewalReason } from './member-access';
import type { MemberRows } from './member-rows';
import type { MemberSync } from './member-sync';
import type { SyncOutbox } from './sync-outbox';
import { isPartialSuccess } from './sync-results';

/** Somebody who tries the turnstile again and again starts one repair. */
const REPAIR_THROTTLE_MS = 60_000;

interface Collaborators {
  members: Pick<MemberRows, 'saleInHistory'>;
  outbox: Pick<SyncOutbox, 'enqueue' | 'pendingSaleId' | 'reactivarProvisional'>;
  sync: Pick<MemberSync, 'syncMemberToAccessControl'>;
  renewExpiredWindows: RenewExpiredWindows;
}

export function createCredentialRepair(context: AccessContext, collaborators: Collaborators) {
  const { members, outbox, sync, renewExpiredWindows } = collaborators;
  const { auditLog, clock, replica } = context;
  const lastRepairAt = new Map<string, number>();

  async function queue(auditPrefix: string, details: { memberId: string; reason?: string; motivo?: string }) {
    try {
      await outbox.enqueue(details.memberId);
      auditLog(`${auditPrefix}_QUEUED`, details);
    } catch (error) {
      auditLog(`${auditPrefix}_ENQUEUE_FAILED`, { ...details, error: messageOf(error) });
    }
  }

  const queueCredentialRepair = (memberId: string, motivo: string) =>
    queue('ACCESS_CONTROL_CREDENTIAL_REPAIR', { memberId, motivo });

  async function repair(memberId: string, motivo: string): Promise<void> {
    const saleId = await outbox.pendingSaleId(memberId);
    const isSaleUnderway = saleId !== undefined && !(await members.saleInHistory(saleId));
    // The replica's dates are older than those of a sale that is still on its way.
    if (isSaleUnderway && (await outbox.reactivarProvisional(memberId)))
      return auditLog('ACCESS_CONTROL_CREDENTIAL_REPAIR_QUEUED_SALE', { memberId, motivo });
    // Then the terminals may have what other desks have changed.
    if (!replica.isCurrent()) {
      const renewed = await renewExpiredWindows(memberId);
      const action =
        renewed > 0
          ? 'ACCESS_CONTROL_CREDENTIAL_REPAIRED_EXPIRED_WINDOW'
          : 'ACCESS_CONTROL_CREDENTIAL_REPAIR_SKIPPED_STALE_REPLICA';
      return auditLog(action, { memberId, motivo, renewed });
    }
    try {
      const result = await sync.syncMemberToAccessControl(memberId);
      auditLog('ACCESS_CONTROL_CREDENTIAL_REPAIRED_DIRECT', { memberId, motivo, ok: result.success });
      if (result.success && !isPartialSuccess(result)) return;
    } catch (error) {
      auditLog('ACCESS_CONTROL_CREDENTIAL_REPAIR_DIRECT_FAILED', { memberId, motivo, error: messageOf(error) });
    }
    await queueCredentialRepair(memberId, motivo);
  }

  return {
    queueStaffAccessRenewal: (memberId: string, reason: StaffRenewalReason): Promise<void> =>
      queue('ACCESS_CONTROL_STAFF_ACCESS_RENEWAL', { memberId, reason }),

    async repararCredencialAhora(memberId: string, motivo: string): Promise<void> {
      const since = clock.now() - (lastRepairAt.get(memberId) ?? -Infinity);
      if (since >= 0 && since < REPAIR_THROTTLE_MS) return;
      lastRepairAt.set(memberId, clock.now());
      await repair(memberId, motivo).catch((error: unknown) =>
        console.error(`[AccessControl] No se pudo reparar la credencial de ${memberId}:`, error),
      );
    },
  };
}

export type CredentialRepair = ReturnType<typeof createCredentialRepair>;
