/** A small typed event source: one listener's failure never keeps the others from hearing. */
import type { CancellableEvent, Unsubscribe } from '../port';

export class Events<Map extends { [E in keyof Map]: unknown[] }> {
  readonly #listeners = new globalThis.Map<keyof Map, Set<(...args: any[]) => void>>();

  on<E extends keyof Map>(event: E, listener: (...args: Map[E]) => void): Unsubscribe {
    const listeners = this.#listeners.get(event) ?? new Set();
    this.#listeners.set(event, listeners.add(listener));
    return () => void listeners.delete(listener);
  }

  emit<E extends keyof Map>(event: E, ...args: Map[E]): void {
    for (const listener of this.#listeners.get(event) ?? []) {
      try {
        listener(...args);
      } catch (error) {
        console.error(`[Shell] Falló un oyente de '${String(event)}':`, error);
      }
    }
  }
}

/** Runs `announce` with an event and tells whether a listener called its default action off. */
export function isCalledOff<Details extends object>(
  announce: (event: Details & CancellableEvent) => void,
  details: Details,
): boolean {
  let calledOff = false;
  announce({ ...details, preventDefault: () => void (calledOff = true) });
  return calledOff;
}
