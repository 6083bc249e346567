/** Owns the access token and tells the rest of the window when it changes. */
import type { TextStorage } from './text-storage';

const TOKEN_KEY = 'korvane_auth_token';

export interface TokenChangeEvent {
  token: string | null;
  oldToken: string | null;
  /** "update" also when another window stored the token. */
  action: 'set' | 'update' | 'clear';
}

/** What a window's storage event says. */
export interface StorageChange {
  key: string | null;
  newValue: string | null;
}

export class AuthTokenService {
  readonly #storage: TextStorage;
  readonly #listeners = new Set<(event: TokenChangeEvent) => void>();
  #token: string | null;

  constructor(storage: TextStorage) {
    this.#storage = storage;
    this.#token = storage.getItem(TOKEN_KEY) || null;
  }

  getToken(): string | null {
    return this.#token;
  }

  setToken(token: string): void {
    if (token === this.#token) return;
    this.#storage.setItem(TOKEN_KEY, token);
    this.#change(token, this.#token === null ? 'set' : 'update');
  }

  clearToken(): void {
    if (this.#token === null) return;
    this.#storage.removeItem(TOKEN_KEY);
    this.#change(null, 'clear');
  }

  /** Returns what removes the listener. */
  onTokenChange(listener: (event: TokenChangeEvent) => void): () => void {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  }

  /** Another window changed the storage that all share. */
  followStorage({ key, newValue }: StorageChange): void {
    // Without a key the whole storage was emptied.
    if (key !== null && key !== TOKEN_KEY) return;
    const token = newValue || null;
    if (token !== this.#token) this.#change(token, token ? 'update' : 'clear');
  }

  #change(token: string | null, action: TokenChangeEvent['action']) {
    const event = { token, oldToken: this.#token, action };
    this.#token = token;
    for (const listener of this.#listeners) {
      try {
        listener(event);
      } catch (error) {
        console.error('Error in token change listener:', error);
      }
    }
  }
}
