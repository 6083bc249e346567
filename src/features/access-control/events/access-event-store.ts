/** The latest door event and the state of its alert, for the whole window. */
import { create } from 'zustand';
import { onBridgeEvent } from '@/common/bridge-events';
import type { AccessEvent, EventServerStatus } from '@main/bridge/types/door.types';

const NOTICES_KEPT = 10;
const STATUS_EVERY_MS = 1000;

interface AccessEventStore {
  /** It outlives the alert: the monitor goes on showing it. */
  currentEvent: AccessEvent | null;
  /** Grows each time `currentEvent` is replaced. */
  eventSeq: number;
  isAlertModalOpen: boolean;
  /** While a staff member's attendance is being registered, no other event replaces theirs. */
  attendanceFlowBusy: boolean;
  /** The events that another member's replaced in the open alert, newest first. */
  avisosPendientes: AccessEvent[];
  serverStatus: EventServerStatus | null;
  addEvent: (event: AccessEvent) => void;
  openAlertModal: () => void;
  closeAlertModal: () => void;
  setAttendanceFlowBusy: (isBusy: boolean) => void;
  setServerStatus: (status: EventServerStatus | null) => void;
}

export const accessEventStore = create<AccessEventStore>((set) => ({
  currentEvent: null,
  eventSeq: 0,
  isAlertModalOpen: false,
  attendanceFlowBusy: false,
  avisosPendientes: [],
  serverStatus: null,
  addEvent: (event) =>
    set((state) => {
      if (state.attendanceFlowBusy) return state;
      const { currentEvent: shown, isAlertModalOpen, avisosPendientes, eventSeq } = state;
      const displaces = isAlertModalOpen && shown !== null && shown.memberId !== event.memberId;
      return {
        currentEvent: event,
        eventSeq: eventSeq + 1,
        avisosPendientes: displaces ? [shown, ...avisosPendientes].slice(0, NOTICES_KEPT) : avisosPendientes,
      };
    }),
  openAlertModal: () => set({ isAlertModalOpen: true }),
  closeAlertModal: () => set({ isAlertModalOpen: false, attendanceFlowBusy: false, avisosPendientes: [] }),
  setAttendanceFlowBusy: (attendanceFlowBusy) => set({ attendanceFlowBusy }),
  setServerStatus: (serverStatus) => set({ serverStatus }),
}));

export const useAccessEventStore = accessEventStore;

/** Never rejects: after a failure the store keeps what it had. */
export async function readServerStatus(): Promise<void> {
  try {
    const answer = await window.api?.accessControl.getEventServerStatus();
    if (answer?.success) accessEventStore.getState().setServerStatus(answer.data ?? null);
  } catch (error) {
    console.error('[AccessEvents] Error fetching server status:', error);
  }
}

/** Keeps the listener's counters up to date until the returned function is called. */
export function followServerStatus(): () => void {
  let timer: number | undefined;
  const stop = onBridgeEvent('access-control:raw-event', () => {
    timer ??= window.setTimeout(() => {
      timer = undefined;
      void readServerStatus();
    }, STATUS_EVERY_MS);
  });
  void readServerStatus();
  return () => {
    stop();
    clearTimeout(timer);
  };
}
