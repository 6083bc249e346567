/** Disables what the server must confirm while this computer is offline. */
import { useSyncExternalStore } from 'react';

export interface OnlineOnlyAction {
  blocked: boolean;
  /** To show beside the disabled button. */
  reason?: string;
}

export const OFFLINE_REASON =
  'Sin conexión a internet: esta acción se confirma en el servidor y no puede guardarse sin red.';

const ONLINE: OnlineOnlyAction = { blocked: false };
const OFFLINE: OnlineOnlyAction = { blocked: true, reason: OFFLINE_REASON };

/** Where the state can't be read, as in Node, it counts as online. */
export const isOnline = (): boolean => globalThis.navigator?.onLine ?? true;

function followNetwork(onChange: () => void) {
  const listening = new AbortController();
  for (const event of ['online', 'offline']) window.addEventListener(event, onChange, { signal: listening.signal });
  return () => listening.abort();
}

export function useOnlineOnlyAction(): OnlineOnlyAction {
  return useSyncExternalStore(followNetwork, () => (isOnline() ? ONLINE : OFFLINE));
}
