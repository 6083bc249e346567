/**
 * Staff who passed the door and whose card nobody has answered: somebody else's event replaced it, or nobody was signed in.
 * They are kept on disk, so that a restart loses no entry. The alert brings them back.
 */
import { create } from 'zustand';
import { createJSONStorage, persist } from 'zustand/middleware';
import { onBridgeEvent } from '@/common/bridge-events';
import { DAY_MS } from '@/common/days/time-zones';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { windowStorage } from '@/common/session/text-storage';
import type { AccessEvent, EmployeeAccessInfo } from '@main/bridge/types/door.types';

export interface StaffPass extends AccessEvent {
  employeeInfo: EmployeeAccessInfo;
  /** Kept without what the person owes or has on loan. */
  lacksDebts?: true;
}

export const isStaffPass = (event: AccessEvent): event is StaffPass => event.employeeInfo !== undefined;

/** The server waits as long for an exit. */
const KEPT_MS = 3 * DAY_MS;

const NOBODY: readonly StaffPass[] = [];

export const useStaffPasses = create<{ waiting: readonly StaffPass[] }>()(
  persist(() => ({ waiting: NOBODY }), {
    name: 'access:staff-passes',
    version: 1,
    storage: createJSONStorage(() => windowStorage),
  }),
);

export function changeStaffPasses(next: (waiting: readonly StaffPass[]) => readonly StaffPass[]): void {
  const isRecent = ({ accessTime }: StaffPass) => Date.now() - (leerMarcaDeTiempo(accessTime) ?? 0) < KEPT_MS;
  useStaffPasses.setState(({ waiting }) => ({ waiting: next(waiting).filter(isRecent) }));
}

function keepStaffPass(event: AccessEvent): void {
  // After the exit there is nothing left to register that day.
  if (!isStaffPass(event) || event.employeeInfo.todayAttendance?.hasCheckedOut) return;
  // Whoever answers the card later may have no right to the amounts.
  const alerts = { ...event.alerts, pendingPayments: [], unseenDebts: [], pendingLoans: [] };
  changeStaffPasses((waiting) => [...waiting, { ...event, hasAlerts: false, alerts, lacksDebts: true }]);
}

/** Also while nobody is signed in. Returns the function that ends it. */
export const keepStaffPasses = (): (() => void) =>
  onBridgeEvent('access-control:member-accessed', ({ event }) => keepStaffPass(event));
