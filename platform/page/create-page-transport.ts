/** The page's end of the connection to the main process, and the guards that keep the page inside its window. */
import { packArguments, type Delivery, type FromPage, type ToPage } from '../wire';
import { guardKeys } from './key-guard';
import { guardLinks } from './link-guard';
import { guardSize, type Size } from './size-guard';
import type { PageListener, PageTransport } from './transport';
import { readBase64, unpackBytes } from './unpack-bytes';

/** A parameter of the function that wraps the injected script, not a global. */
declare const deskHost: {
  readonly post: (text: string) => void;
  /** Name of the window event that brings the main process's messages. */
  readonly mailbox: string;
  readonly bridgeArguments: readonly string[];
  readonly smallest: Size;
};

/**
 * The first `Response` turns the bytes into a stream, the second gathers the unzipped stream and
 * parses it as JSON.
 */
async function unzip(base64: string): Promise<ToPage[]> {
  const zipped = new Response(readBase64(base64)).body!;
  return new Response(zipped.pipeThrough(new DecompressionStream('gzip'))).json();
}

export function createPageTransport(): PageTransport {
  const { post, mailbox, bridgeArguments, smallest } = deskHost;
  const tell = (message: FromPage) => post(JSON.stringify(message));

  // Requests without an answer yet, by id. Each entry leaves with its answer, so a second answer
  // to the same id finds nothing and is ignored.
  const waiting = new Map<number, { resolve: (value: unknown) => void; reject: (error: Error) => void }>();
  const listeners = new Map<string, PageListener[]>();
  let lastId = 0;

  const receive = (messages: readonly ToPage[]) => {
    for (const message of messages) {
      if (message[0] === 'event') {
        // `on` and `off` store a new array instead of changing this one, so a listener may remove
        // itself during the loop without another being skipped.
        for (const listener of listeners.get(message[1]) ?? []) {
          try {
            listener({}, message[2]);
          } catch (error) {
            // Reported like an uncaught error, while the other listeners and the remaining
            // messages still get their turn.
            reportError(error);
          }
        }
        continue;
      }
      const request = waiting.get(message[1]);
      waiting.delete(message[1]);
      if (message[0] === 'answer') request?.resolve(unpackBytes(message[2]));
      else request?.reject(new Error(message[2]));
    }
  };

  // Unzipping takes a moment: messages that arrive meanwhile are queued, to keep their order.
  let unzipping: Promise<void> | null = null;
  addEventListener(mailbox, (event) => {
    const delivery = (event as CustomEvent<Delivery>).detail;
    // Text is handled at once only when nothing is queued; otherwise it would overtake the zipped
    // messages before it.
    if ('text' in delivery && !unzipping) return receive(JSON.parse(delivery.text));
    const turn = (unzipping ?? Promise.resolve())
      .then(async () => receive('text' in delivery ? JSON.parse(delivery.text) : await unzip(delivery.gzip)))
      .finally(() => {
        // Only the last turn clears the queue. If text B arrives while A is being unzipped,
        // `unzipping` already points to B's turn when A ends, so it stays set until B is done.
        if (unzipping === turn) unzipping = null;
      });
    unzipping = turn;
  });

  guardLinks(tell);
  guardKeys(() => tell(['dev-tools']));
  guardSize(smallest);
  // Comes after the mailbox listener is in place, since messages sent to a page that isn't
  // listening yet would be lost.
  tell(['ready']);

  return {
    bridgeArguments,
    invoke: (channel, args) =>
      new Promise((resolve, reject) => {
        const id = ++lastId;
        // If the arguments can't be written as JSON, this throws: the promise rejects and no entry
        // stays behind in `waiting`.
        tell(['request', id, channel, packArguments(args)]);
        waiting.set(id, { resolve, reject });
      }),
    send: (channel, args) => tell(['message', channel, packArguments(args)]),
    on: (channel, listener) => void listeners.set(channel, [...(listeners.get(channel) ?? []), listener]),
    // Removes one registration, the latest: of [a, b, a], taking off a leaves [a, b].
    off: (channel, listener) => {
      const left = [...(listeners.get(channel) ?? [])];
      const index = left.lastIndexOf(listener);
      if (index >= 0) left.splice(index, 1);
      listeners.set(channel, left);
    },
    removeAllListeners: (channel) => void listeners.delete(channel),
  };
}
