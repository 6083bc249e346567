/** Event subscription and raw sending on any channel, subject only to the preview write lock. */
import type { PageListener, PageTransport } from '../../platform/page/transport';
import type { RawChannelBridge } from './contract';
import type { PreviewWriteLock } from './preview-write-lock';

/**
 * The lock is asked at the moment of each call, so channels marked after this bridge is created
 * are covered too; `exposeBridge` relies on that, as it creates the bridge before it calls
 * `buildApi`.
 */
export function createRawChannelBridge(transport: PageTransport, lock: PreviewWriteLock): RawChannelBridge {
  // A listener may be subscribed more than once: each `off` takes back one subscription.
  const wrappers = new Map<string, { listener: PageListener; wrapper: PageListener }[]>();

  return {
    on(channel: string, listener: PageListener) {
      // A new function per subscription, so that the same listener subscribed twice gives the
      // transport two distinct ones to take back separately.
      const wrapper: PageListener = (...args) => listener(...args);
      wrappers.set(channel, [...(wrappers.get(channel) ?? []), { listener, wrapper }]);
      transport.on(channel, wrapper);
    },
    off(channel: string, listener: PageListener) {
      const pairs = wrappers.get(channel);
      if (!pairs) return transport.off(channel, listener);
      const pair = pairs.find((candidate) => candidate.listener === listener);
      if (!pair) return;
      // Compares the pair, not the listener: with the same listener subscribed twice, one pair
      // goes and one stays.
      const rest = pairs.filter((candidate) => candidate !== pair);
      if (rest.length > 0) wrappers.set(channel, rest);
      else wrappers.delete(channel);
      transport.off(channel, pair.wrapper);
    },
    removeAllListeners(channel: string) {
      wrappers.delete(channel);
      transport.removeAllListeners(channel);
    },
    send(channel: string, ...args: unknown[]) {
      // A refused send is dropped without an answer; only the lock's console warning shows it.
      if (!lock.refusalOf(channel)) transport.send(channel, args);
    },
    async invoke(channel: string, ...args: unknown[]) {
      // A refusal resolves as a failure envelope instead of rejecting, so callers must look at
      // `success`.
      return lock.refusalOf(channel) ?? transport.invoke(channel, args);
    },
  };
}
