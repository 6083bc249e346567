/** What the rest of the main process calls on the terminal supervisor. */
import type { TerminalPresence } from '@main/bridge/types/terminal-status.types';

export interface TerminalSupervisor {
  start(): void;
  /** Also forgets everything it knows, without telling the windows. */
  stop(): void;
  /** In the order in which the terminals were first probed. */
  getSnapshot(): TerminalPresence[];
  /**
   * Probes every terminal now. While a pass is running it answers the present snapshot, and the next pass probes them
   * all. `releerCaminoUsb` is only for a request made by hand, since it starts a PowerShell for each terminal.
   */
  runNow(options?: { releerCaminoUsb?: boolean }): Promise<TerminalPresence[]>;
  /** Called when a terminal answers again. Returns the function that removes the listener. */
  onReconnected(listener: (deviceId: string) => unknown): () => void;
}
