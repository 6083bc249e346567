/** A verb of `npm run demo`: something that happens to the running demo from outside. */
import type { SimulatedNetwork } from '../devices/simulated-network';
import type { RunningService } from '../start';

/** What the demo simulates inside the desk's own process. */
export interface DeskSimulation {
  online?: boolean;
}

export interface RunningDemo {
  service: RunningService;
  network: SimulatedNetwork;
  tellDesk(change: DeskSimulation): void;
}

export interface Verb {
  /** The arguments as the help shows them: "<member number>". */
  usage?: string;
  description: string;
  /** Returns what to tell the user. The message of a thrown error is shown as a failure. */
  run(demo: RunningDemo, args: string[]): string | Promise<string>;
}

export interface VerbResult {
  ok: boolean;
  message: string;
}
