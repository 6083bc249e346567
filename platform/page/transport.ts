/**
 * What the bridge script finds in the page: the road to the main process.
 *
 * The bridge script calls `createPageTransport()` of './create-page-transport' once, first of all. It is built as one
 * IIFE and runs before the page's own scripts on every load, only in the main frame of the interface. The shell hands
 * it what it needs as a local name, so the page sees no global besides those that the bridge script exposes. What
 * passes is JSON; arguments may also be undefined.
 */

export type PageListener = (event: unknown, ...args: any[]) => void;

export interface PageTransport {
  /** Resolves with what the handler returned; rejects when there is no handler or it threw. */
  invoke(channel: string, args: readonly unknown[]): Promise<unknown>;
  send(channel: string, args: readonly unknown[]): void;
  on(channel: string, listener: PageListener): void;
  off(channel: string, listener: PageListener): void;
  removeAllListeners(channel: string): void;
  /** Constants that the main process gave this window. */
  readonly bridgeArguments: readonly string[];
}
