/** How long the signed-in user's permissions have been awaited: after a while the screens offer to try again. */

const PERMISSIONS_WAIT_MS = 10_000;

export class PermissionsWait {
  readonly #listeners = new Set<() => void>();
  #timer: ReturnType<typeof setTimeout> | null = null;
  #hasExpired = false;

  /** Told at every change of the session. */
  feed(isPending: boolean): void {
    if (isPending) {
      if (!this.#hasExpired) this.#timer ??= setTimeout(() => this.#mark(true), PERMISSIONS_WAIT_MS);
      return;
    }
    if (this.#timer) clearTimeout(this.#timer);
    this.#timer = null;
    if (this.#hasExpired) this.#mark(false);
  }

  hasExpired = (): boolean => this.#hasExpired;

  subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  };

  #mark(hasExpired: boolean) {
    this.#timer = null;
    this.#hasExpired = hasExpired;
    for (const listener of this.#listeners) listener();
  }
}
