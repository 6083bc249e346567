/** The page's end of the road to the main process, and the guards that keep the page inside its window. */
import { packArguments, type Delivery, type FromPage, type ToPage } from '../wire';
import { guardKeys } from './key-guard';
import { guardLinks } from './link-guard';
import type { PageListener, PageTransport } from './transport';

/** A local name around the injected script, not a global. */
declare const deskHost: {
  readonly post: (text: string) => void;
  /** Name of the window event that brings the main process's messages. */
  readonly mailbox: string;
  readonly bridgeArguments: readonly string[];
  readonly devTools: boolean;
};

async function unzip(base64: string): Promise<string> {
  const bytes = Uint8Array.from(atob(base64), (char) => char.charCodeAt(0));
  return new Response(new Blob([bytes]).stream().pipeThrough(new DecompressionStream('gzip'))).text();
}

export function createPageTransport(): PageTransport {
  const { post, mailbox, bridgeArguments, devTools } = deskHost;
  const tell = (message: FromPage) => post(JSON.stringify(message));

  const waiting = new Map<number, { resolve: (value: unknown) => void; reject: (error: Error) => void }>();
  const listeners = new Map<string, PageListener[]>();
  let lastId = 0;

  const receive = (text: string) => {
    for (const message of JSON.parse(text) as ToPage[]) {
      if (message[0] === 'event') {
        for (const listener of listeners.get(message[1]) ?? []) {
          try {
            listener({}, message[2]);
          } catch (error) {
            reportError(error);
          }
        }
        continue;
      }
      const request = waiting.get(message[1]);
      waiting.delete(message[1]);
      if (message[0] === 'answer') request?.resolve(message[2]);
      else request?.reject(new Error(message[2]));
    }
  };

  // Unzipping takes a moment: what arrives meanwhile waits behind it, so that order holds.
  let unzipping: Promise<void> | null = null;
  addEventListener(mailbox, (event) => {
    const delivery = (event as CustomEvent<Delivery>).detail;
    if ('text' in delivery && !unzipping) return receive(delivery.text);
    const turn = (unzipping ?? Promise.resolve())
      .then(async () => receive('text' in delivery ? delivery.text : await unzip(delivery.gzip)))
      .finally(() => {
        if (unzipping === turn) unzipping = null;
      });
    unzipping = turn;
  });

  guardLinks(tell);
  guardKeys(devTools);
  tell(['ready']);

  return {
    bridgeArguments,
    invoke: (channel, args) =>
      new Promise((resolve, reject) => {
        const id = ++lastId;
        tell(['request', id, channel, packArguments(args)]);
        waiting.set(id, { resolve, reject });
      }),
    send: (channel, args) => tell(['message', channel, packArguments(args)]),
    on: (channel, listener) => void listeners.set(channel, [...(listeners.get(channel) ?? []), listener]),
    off: (channel, listener) => {
      const left = [...(listeners.get(channel) ?? [])];
      const index = left.lastIndexOf(listener);
      if (index >= 0) left.splice(index, 1);
      listeners.set(channel, left);
    },
    removeAllListeners: (channel) => void listeners.delete(channel),
  };
}
