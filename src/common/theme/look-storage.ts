/** The look of this computer's window, kept in its local storage; without storage the defaults hold. */

export function readSetting(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

export function storeSetting(key: string, value: string): void {
  try {
    localStorage.setItem(key, value);
  } catch {
    // A look that can't be kept still holds until the window closes.
  }
}
