/**
 * The sync client listens to a port as in a browser. To make an event of each message, Node then loads its whole HTTP
 * client, which costs 4 MB in every thread.
 */
import { MessagePort } from 'node:worker_threads';

type Listener = (event: { data: unknown }) => void;

/** For all ports of the thread that calls it. They can't forget a listener: the sync client closes its ports instead. */
export function hearPlainMessages(): void {
  const original = MessagePort.prototype.addEventListener as (...args: unknown[]) => void;
  Object.assign(MessagePort.prototype, {
    addEventListener(this: MessagePort, type: string, listener: Listener, options?: object) {
      // Node's own `on` comes here too.
      if (options) original.call(this, type, listener, options);
      else this.on(type, (data: unknown) => listener({ data }));
    },
  });
}
