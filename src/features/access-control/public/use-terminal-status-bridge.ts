/** Keeps the terminal status store up to date. The signed-in frame mounts it once. */
import { useEffect } from 'react';
import { onBridgeEvent } from '@/common/bridge-events';
import type { TerminalStatusPush } from '@main/bridge/types/terminal-status.types';
import { useTerminalStatusStore } from '../status/terminal-status-store';

/**
 * An absent bridge, an unsuccessful answer or an exception leaves the store as it was; only the
 * exception is logged.
 */
async function loadSnapshot(): Promise<void> {
  try {
    const answer = await window.api?.accessControl.getTerminalStatus();
    if (answer?.success && answer.data) useTerminalStatusStore.getState().setSnapshot(answer.data);
  } catch (error) {
    console.error('[TerminalStatus] Error cargando el estado inicial:', error);
  }
}

/**
 * A removal also carries a presence, of which only the `deviceId` is used. A push without a
 * presence changes nothing.
 */
function applyPush(push: TerminalStatusPush): void {
  if (!push?.presence) return;
  const { setPresence, removePresence } = useTerminalStatusStore.getState();
  if (push.removed) removePresence(push.presence.deviceId);
  else setPresence(push.presence);
}

export function useTerminalStatusBridge(): void {
  useEffect(() => {
    void loadSnapshot();
    // The returned function is the effect's cleanup, so the subscription ends when the frame
    // unmounts.
    return onBridgeEvent('access-control:terminal-status', applyPush);
  }, []);
}
