/** Text kept by the window from one start to the next. */

export interface TextStorage {
  getItem(key: string): string | null;
  setItem(key: string, text: string): void;
  removeItem(key: string): void;
}

function attempt<T>(action: (storage: TextStorage) => T): T | null {
  try {
    // Absent where modules are only tested.
    const storage: TextStorage | undefined = globalThis.localStorage;
    return storage ? action(storage) : null;
  } catch (error) {
    console.warn('[Auth] El almacenamiento de la ventana falló:', (error as Error).name);
    return null;
  }
}

/** A storage that is missing or full never stops a sign-in: what can't be kept holds until the window closes. */
export const windowStorage: TextStorage = {
  getItem: (key) => attempt((storage) => storage.getItem(key)),
  setItem: (key, text) => void attempt((storage) => storage.setItem(key, text)),
  removeItem: (key) => void attempt((storage) => storage.removeItem(key)),
};
