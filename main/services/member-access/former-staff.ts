/** Queues the credentials that former staff have left on the terminals, and the staff whose employment has changed. */
import { MINUTE_MS } from '@/common/days/time-zones';
import type { AccessContext } from '../access/access-context';
import type { MemberRows } from './member-rows';
import type { StaffAccess } from './staff-access';
import { hasNoEnd } from './staff-rules';
import type { SyncOutbox } from './sync-outbox';

/** Without this pause, one door that always fails would have the others rewritten every minute. */
const STAFF_DOOR_RETRY_MS = 10 * MINUTE_MS;

interface Collaborators {
  members: Pick<MemberRows, 'today'>;
  staff: Pick<StaffAccess, 'findStaleStaffCredentials' | 'presentStaff' | 'windowByEmployment'>;
  outbox: Pick<SyncOutbox, 'enqueue'>;
}

export function createFormerStaffScan({ clock }: AccessContext, { members, staff, outbox }: Collaborators) {
  /**
   * By signature, not by the time of the last sync: that time travels to other computers, which would take it for a new
   * write and rewrite in turn. After a restart each member is rewritten once more, which does no harm.
   */
  const reescritos = new Map<string, { firma: string; reintentarDesde: number }>();

  /** By member, as they were at the last scan. */
  let employments: Map<string, string> | undefined;

  /**
   * The terminals follow a change of dates or of branch at once, also one made on another computer. What changed while
   * the program was closed is found by the comparison with the terminals, which comes with the first sweep.
   */
  async function scanForChangedStaff(): Promise<void> {
    const today = await members.today();
    const present = new Map<string, string>();
    for (const member of await staff.presentStaff()) {
      const window = await staff.windowByEmployment(member);
      const lastDay = hasNoEnd(window?.expirationDate, today) ? null : window?.expirationDate;
      const employment = JSON.stringify([member.branchId, window?.startDate, lastDay]);
      present.set(member.id, employment);
      if (employments && member.deviceEmployeeNo && employments.get(member.id) !== employment)
        await outbox.enqueue(member.id, { kick: false });
    }
    employments = present;
  }

  return {
    scanForChangedStaff,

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
