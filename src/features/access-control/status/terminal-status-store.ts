/** The presence of every terminal, as the supervisor in the main process last reported it. */
import { create } from 'zustand';
import type { TerminalPresence } from '@main/bridge/types/terminal-status.types';

interface TerminalStatusStore {
  byDeviceId: Record<string, TerminalPresence>;
  setPresence: (presence: TerminalPresence) => void;
  removePresence: (deviceId: string) => void;
  setSnapshot: (list: readonly TerminalPresence[]) => void;
}

export const useTerminalStatusStore = create<TerminalStatusStore>((set) => ({
  byDeviceId: {},
  setPresence: (presence) =>
    set(({ byDeviceId }) => ({ byDeviceId: { ...byDeviceId, [presence.deviceId]: presence } })),
  removePresence: (deviceId) =>
    set((state) => {
      const { [deviceId]: removed, ...byDeviceId } = state.byDeviceId;
      return removed ? { byDeviceId } : state;
    }),
  setSnapshot: (list) => set({ byDeviceId: Object.fromEntries(list.map((presence) => [presence.deviceId, presence])) }),
}));

/** Has every terminal probed now. Never rejects: after a failure the store keeps what it had. */
export async function refreshTerminalStatus({ caminoUsb = false } = {}): Promise<void> {
  try {
    const terminals = window.api?.accessControl;
    const answer = await (caminoUsb
      ? terminals?.refreshTerminalStatus({ caminoUsb })
      : terminals?.refreshTerminalStatus());
    if (answer?.success && answer.data) useTerminalStatusStore.getState().setSnapshot(answer.data);
  } catch (error) {
    console.error('[TerminalStatus] Error forzando el barrido:', error);
  }
}
