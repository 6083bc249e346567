/**
 * Tells a barcode reader that types like a keyboard from a person, by timing alone. Its first keys still reach the page,
 * because nobody can know yet; the listener takes them back out of the field.
 */

export interface ScanDetectorState {
  /** The characters of the present run of quick keys. */
  buffer: string;
  lastKeyAt: number;
  /** The run is long enough to be a reader's. */
  confirmed: boolean;
}

export interface ScanDetectorOptions {
  /** The longest pause within a run, in milliseconds. */
  maxDelayMs?: number;
  /** The shortest code. */
  minLength?: number;
  /** From how many quick keys on it is a reader. */
  confirmLength?: number;
}

type ScanAction =
  /** The key is the page's. */
  | { type: 'PASS' }
  /** The key is the page's, but a run may begin: remember the field as it was before. */
  | { type: 'SNAPSHOT' }
  /** The key is the reader's. */
  | { type: 'SWALLOW' }
  | { type: 'COMMIT'; code: string }
  /** A reader's run that ended without a code. */
  | { type: 'ABORT' };

export interface ScanStep {
  state: ScanDetectorState;
  action: ScanAction;
}

export const NO_SCAN: Readonly<ScanDetectorState> = { buffer: '', lastKeyAt: 0, confirmed: false };

/** When no key has followed for a while. */
export const scanDetectorIdle = ({ confirmed }: ScanDetectorState): ScanStep => ({
  state: NO_SCAN,
  action: { type: confirmed ? 'ABORT' : 'PASS' },
});

export function scanDetectorStep(
  state: ScanDetectorState,
  key: string,
  at: number,
  { maxDelayMs = 60, minLength = 5, confirmLength = 5 }: ScanDetectorOptions = {},
): ScanStep {
  const { buffer, confirmed } = state;
  if ((key === 'Enter' || key === 'Tab') && confirmed && buffer.length >= minLength)
    return { state: NO_SCAN, action: { type: 'COMMIT', code: buffer } };
  if (key.length !== 1) return scanDetectorIdle(state);
  if (buffer === '' || at - state.lastKeyAt > maxDelayMs)
    return {
      state: { buffer: key, lastKeyAt: at, confirmed: false },
      action: { type: confirmed ? 'ABORT' : 'SNAPSHOT' },
    };
  const run = buffer + key;
  const isReader = run.length >= confirmLength;
  return {
    state: { buffer: run, lastKeyAt: at, confirmed: isReader },
    action: { type: isReader ? 'SWALLOW' : 'PASS' },
  };
}
