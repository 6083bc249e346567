/** Registers request handlers as the program does and asks them as a window would, without a window. */
import type { RequestArguments, RequestChannel, RequestData } from '@main/bridge/contract';
import type { ResultEnvelope } from '@main/bridge/envelope';
import { packBytes } from '../../../platform/browser/pack-bytes';
import { unpackBytes } from '../../../platform/page/unpack-bytes';
import type { AppWindow, MessageEvent } from '../../../platform/port';
import { createRequestHandlers, type RequestHandlers } from '../handle';

export interface WindowRequests {
  requests: RequestHandlers;
  ask: <C extends RequestChannel>(channel: C, ...args: RequestArguments<C>) => Promise<ResultEnvelope<RequestData<C>>>;
}

/**
 * The default sender has just isDestroyed and on. A handler that uses more of the window needs a
 * sender passed in.
 */
export function createWindowRequests(sender = { isDestroyed: false, on() {} } as unknown as AppWindow): WindowRequests {
  const handlers = new Map<string, (event: MessageEvent, ...args: any[]) => unknown>();
  return {
    requests: createRequestHandlers({
      // Keeps one handler per channel; a second registration replaces the first.
      handle: (channel, handler) => void handlers.set(channel, handler),
      // Listeners for one-way messages are dropped, so only requests can be asked here.
      on: () => () => {},
    }),
    // Rejects with a TypeError when no handler is registered on the channel.
    async ask<C extends RequestChannel>(channel: C, ...args: RequestArguments<C>) {
      // Everything between the processes is JSON.
      const answer = await handlers.get(channel)!({ sender }, ...(JSON.parse(JSON.stringify(args)) as unknown[]));
      // Bytes don't survive JSON as they are, so the answer is packed before the round trip and
      // unpacked after it.
      return unpackBytes(JSON.parse(JSON.stringify(packBytes(answer)))) as ResultEnvelope<RequestData<C>>;
    },
  };
}
