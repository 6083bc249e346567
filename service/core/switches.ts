/** Faults on demand, for tests and for showing how the desk handles them. */
import { DEFAULT_INSTANT_FORM, type InstantForm } from '../sync/value-forms';

interface ClientPolicy {
  minVersion: string | null;
  nivel: string;
}

/** What happens to the next calls of a route; without a route, to the next calls of all. */
export interface NextCalls {
  /** As the route is written: "POST /sales", "PATCH /products/:id". */
  route?: string;
  /** How many calls; one by default. */
  times?: number;
  /** Refused with this status before anything is done. */
  refuse?: number;
  /** What the body of that refusal holds beside or in place of its message. */
  body?: Record<string, unknown>;
  /** Done, but the connection breaks before the answer. */
  dropAnswer?: boolean;
  /** Done, but the answer comes this much later. */
  delayMs?: number;
}

export interface Switches {
  /** False: the backend is unreachable. */
  restUp: boolean;
  syncUp: boolean;
  clientPolicy: ClientPolicy;
  /** By how much the backend's clock is ahead of this computer's. */
  clockOffsetMs: number;
  /** How the sync stream writes instants and times of day in the rows that it sends from now on. */
  instantForm: InstantForm;
  /** "off": not switched on for the gym. "outdated": the service lacks its settings and the song that plays. */
  jukebox: 'on' | 'off' | 'outdated';
}

export const defaultSwitches: Switches = {
  restUp: true,
  syncUp: true,
  clientPolicy: { minVersion: null, nivel: 'avisar' },
  clockOffsetMs: 0,
  instantForm: DEFAULT_INSTANT_FORM,
  jukebox: 'on',
};

export class PlannedFaults {
  readonly #planned: (NextCalls & { times: number })[] = [];

  plan(next: NextCalls): void {
    this.#planned.push({ times: 1, ...next });
  }

  clear(): void {
    this.#planned.length = 0;
  }

  take(route: string): NextCalls | undefined {
    const index = this.#planned.findIndex((next) => !next.route || next.route === route);
    const next = this.#planned[index];
    if (next && --next.times <= 0) this.#planned.splice(index, 1);
    return next;
  }
}
