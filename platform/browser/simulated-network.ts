/** In development runs, lets the process that started the desk make the window see a lost connection. */
import type { BrowserAppWindow } from './app-window';

/** The demo's service refuses the traffic itself; this sets `navigator.onLine` and fires its events. */
export function followSimulatedNetwork(window: BrowserAppWindow): void {
  if (!process.send) return;
  let isOnline: boolean | undefined;
  async function apply() {
    if (isOnline === undefined || window.isDestroyed) return;
    await window.page.send('Network.enable');
    const state = { offline: !isOnline, latency: 0, downloadThroughput: -1, uploadThroughput: -1 };
    await window.page.send('Network.overrideNetworkState', state);
  }
  const update = () =>
    void apply().catch((error) => console.warn('[Shell] No se pudo simular el estado de la red:', error));
  // Node keeps the messages that arrived before there was a listener.
  process.on('message', ({ online }: { online?: boolean }) => {
    isOnline = online ?? isOnline;
    update();
  });
  // The browser may have been replaced after a crash.
  window.on('page-loaded', update);
}
