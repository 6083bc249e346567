/** The main process for a component test: the given methods answer, and the test sends the pushes. It ends with the test. */
import { onTestFinished } from 'vitest';
import type { ChannelListener, EventChannel, Events, WindowApi } from '@main/bridge/contract';

type Methods = { [Namespace in keyof WindowApi]?: { [Method in keyof WindowApi[Namespace]]?: unknown } };

export function installFakeBridge(api: Methods) {
  const listeners = new Map<string, Set<ChannelListener>>();
  const listenersOf = (channel: string) => listeners.get(channel) ?? listeners.set(channel, new Set()).get(channel)!;
  const rawChannelBridge = {
    on: (channel: string, listener: ChannelListener) => listenersOf(channel).add(listener),
    off: (channel: string, listener: ChannelListener) => listenersOf(channel).delete(listener),
  };
  Object.assign(window, { api, rawChannelBridge });
  onTestFinished(() => {
    delete window.api;
    delete window.rawChannelBridge;
  });
  return {
    push: <Channel extends EventChannel>(channel: Channel, payload: Events[Channel]) =>
      listenersOf(channel).forEach((listener) => listener({}, payload)),
    isListening: (channel: EventChannel) => listenersOf(channel).size > 0,
  };
}
