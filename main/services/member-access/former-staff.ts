/** Queues the credentials that former staff have left on the terminals. */
import type { AccessContext } from '../access/access-context';
import type { StaffAccess } from './staff-access';
import type { SyncOutbox } from './sync-outbox';

/** Without this pause, one door that always fails would have the others rewritten every minute. */
const STAFF_DOOR_RETRY_MS = 10 * 60_000;

interface Collaborators {
  staff: Pick<StaffAccess, 'findStaleStaffCredentials'>;
  outbox: Pick<SyncOutbox, 'enqueue'>;
}

export function createFormerStaffScan({ clock }: AccessContext, { staff, outbox }: Collaborators) {
  /**
   * By signature, not by the time of the last sync: that time travels to other computers, which would take it for a new
   * write and rewrite in turn. After a restart each member is rewritten once more, which does no harm.
   */
  const reescritos = new Map<string, { firma: string; reintentarDesde: number }>();

  return {
    async scanForStaleStaffCredentials(): Promise<void> {
      const { revocar, reescribir } = await staff.findStaleStaffCredentials();
      for (const memberId of reescritos.keys())
        if (!reescribir.some(({ id }) => id === memberId)) reescritos.delete(memberId);
      for (const memberId of revocar) await outbox.enqueue(memberId, { action: 'revoke', kick: false });
      for (const { id, firma } of reescribir) {
        const written = reescritos.get(id);
        if (written?.firma === firma && clock.now() < written.reintentarDesde) continue;
        await outbox.enqueue(id, { firmaExPersonal: firma, kick: false });
      }
    },

    noteRewritten(memberId: string, firma: string, { onEveryDoor }: { onEveryDoor: boolean }): void {
      reescritos.set(memberId, { firma, reintentarDesde: onEveryDoor ? Infinity : clock.now() + STAFF_DOOR_RETRY_MS });
    },
  };
}

export type FormerStaffScan = ReturnType<typeof createFormerStaffScan>;
