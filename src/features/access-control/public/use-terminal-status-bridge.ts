/** Keeps the terminal status store up to date. The signed-in frame mounts it once. */
import { useEffect } from 'react';
import type { ChannelListener } from '@main/bridge/contract';
import type { TerminalStatusPush } from '@main/bridge/types/terminal-status.types';
import { useTerminalStatusStore } from '../status/terminal-status-store';

async function loadSnapshot(): Promise<void> {
  try {
    const answer = await window.api?.accessControl.getTerminalStatus();
    if (answer?.success && answer.data) useTerminalStatusStore.getState().setSnapshot(answer.data);
  } catch (error) {
    console.error('[TerminalStatus] Error cargando el estado inicial:', error);
  }
}

const applyPush: ChannelListener<[TerminalStatusPush]> = (_, push) => {
  if (!push?.presence) return;
  const { setPresence, removePresence } = useTerminalStatusStore.getState();
  if (push.removed) removePresence(push.presence.deviceId);
  else setPresence(push.presence);
};

export function useTerminalStatusBridge(): void {
  useEffect(() => {
    const channels = window.rawChannelBridge;
    if (!channels) return;
    void loadSnapshot();
    channels.on('access-control:terminal-status', applyPush);
    return () => channels.off('access-control:terminal-status', applyPush);
  }, []);
}
