/** Binds request channels to their handlers and sees to it that every call of a window gets an envelope back. */
import type { RequestArguments, RequestChannel, RequestData } from '@main/bridge/contract';
import { diskFailureText } from '@main/bridge/disk-failure';
import { errorMessageOr, errorResult, okResult, type ResultEnvelope } from '@main/bridge/envelope';
import { API_NAMESPACES, type ApiNamespaceConfig } from '@main/bridge/namespaces';
import type { MessageEvent, ShellMessages } from '../../platform/port';

type Answer<C extends RequestChannel> = ResultEnvelope<RequestData<C>>;

export interface RequestHandlers {
  /** For handlers that validate, refuse or pass on a service's own code: they build their envelope themselves. */
  handle<C extends RequestChannel>(
    channel: C,
    handler: (event: MessageEvent, ...args: RequestArguments<C>) => Answer<C> | Promise<Answer<C>>,
  ): void;
  /** For handlers with nothing to validate: the operation's result is the data, a failure becomes `code`. */
  handleSafely<C extends RequestChannel>(
    channel: C,
    code: string,
    fallbackText: string,
    operation: (...args: RequestArguments<C>) => RequestData<C> | Promise<RequestData<C>>,
  ): void;
  /** For handlers that build their envelope themselves, and whose unexpected failure becomes `code`. */
  handleChecked<C extends RequestChannel>(
    channel: C,
    code: string,
    fallbackText: string,
    handler: (...args: RequestArguments<C>) => Answer<C> | Promise<Answer<C>>,
  ): void;
  /** Throws when a method of `window.api` has no handler: a window's call would never be answered. */
  requireAll(): void;
}

/** A full disk can meet every request, so it is worded here for all of them. */
function worded<C extends RequestChannel>(answer: Answer<C>): Answer<C> {
  const text = answer.success ? null : diskFailureText(answer.error.message);
  return text && !answer.success ? { ...answer, error: { ...answer.error, message: text, isForUser: true } } : answer;
}

export function createRequestHandlers(messages: ShellMessages): RequestHandlers {
  const bound = new Set<string>();

  const handle: RequestHandlers['handle'] = (channel, handler) => {
    bound.add(channel);
    messages.handle(channel, async (event, ...args) => {
      try {
        return worded(await handler(event, ...(args as RequestArguments<typeof channel>)));
      } catch (error) {
        console.error(`[Core IPC] ${channel}:`, error);
        return worded(errorResult('INTERNAL_ERROR', errorMessageOr(error, 'Ocurrió un error inesperado')));
      }
    });
  };

  const handleChecked: RequestHandlers['handleChecked'] = (channel, code, fallbackText, handler) =>
    handle(channel, async (_event, ...args) => {
      try {
        return await handler(...args);
      } catch (error) {
        console.error(`[Core IPC] ${channel}:`, error);
        return errorResult(code, errorMessageOr(error, fallbackText));
      }
    });

  return {
    handle,
    handleChecked,
    handleSafely: (channel, code, fallbackText, operation) =>
      handleChecked(channel, code, fallbackText, async (...args) => okResult(await operation(...args))),
    requireAll() {
      const declared = (API_NAMESPACES as readonly ApiNamespaceConfig[]).flatMap(({ methods }) =>
        Object.values(methods).map(({ channel }) => channel),
      );
      const unbound = declared.filter((channel) => !bound.has(channel));
      if (unbound.length > 0) throw new Error(`Without a handler: ${unbound.join(', ')}`);
    },
  };
}
