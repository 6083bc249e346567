/** What the bridge script finds in the page: the road to the main process. */

export type PageListener = (event: unknown, ...args: any[]) => void;

export interface PageTransport {
  invoke(channel: string, args: readonly unknown[]): Promise<unknown>;
  send(channel: string, args: readonly unknown[]): void;
  on(channel: string, listener: PageListener): void;
  off(channel: string, listener: PageListener): void;
  removeAllListeners(channel: string): void;
  /** Constants that the main process gave this window. */
  readonly bridgeArguments: readonly string[];
}
