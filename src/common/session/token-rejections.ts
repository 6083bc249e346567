/** Remembers an access token that the API refused right after its renewal: renewing again would not help. */
import { elapsedSince } from './token-claims';

const REJECTION_MEMORY_MS = 60_000;

export class TokenRejections {
  readonly #listeners = new Set<() => void>();
  #noted: { token: string; at: number } | null = null;
  #hasRejected = false;

  anotarRechazoTrasRenovar(token: string | null): void {
    if (!token) return;
    this.#noted = { token, at: Date.now() };
    this.#hasRejected = true;
    this.#tell();
  }

  /** For a minute: then a renewal may be tried again. */
  apiRechazaElToken(token: string | null): boolean {
    return token !== null && this.#noted?.token === token && elapsedSince(this.#noted.at) < REJECTION_MEMORY_MS;
  }

  /** Until the API accepts a call again. */
  elApiRechazaLoQueFirmamos(token: string | null): boolean {
    return token !== null && this.#hasRejected;
  }

  olvidarElRechazo(): void {
    if (!this.#hasRejected) return;
    this.#noted = null;
    this.#hasRejected = false;
    this.#tell();
  }

  alCambiarElRechazo(listener: () => void): () => void {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  }

  #tell() {
    for (const listener of this.#listeners) listener();
  }
}
