/** Pushes of the main process. */
import type { ChannelListener, EventChannel, Events } from '@main/bridge/contract';

/** Returns the function that ends the subscription. Outside the desktop window nothing ever arrives. */
export function onBridgeEvent<Channel extends EventChannel>(
  channel: Channel,
  listener: (payload: Events[Channel]) => void,
): () => void {
  const bridge = window.rawChannelBridge;
  const withoutEvent: ChannelListener<[Events[Channel]]> = (_, payload) => listener(payload);
  bridge?.on(channel, withoutEvent);
  return () => bridge?.off(channel, withoutEvent);
}
