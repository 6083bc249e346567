/** Collects what is struck without a pause: a barcode scanner types like a keyboard, only faster than any hand. */

/** The slowest scanner's pause between two keys. */
export const SCANNER_DELAY_MS = 100;

type StruckKey = Pick<KeyboardEvent, 'key' | 'timeStamp' | 'ctrlKey' | 'altKey' | 'metaKey'>;

export const isCharacter = ({ key, ctrlKey, altKey, metaKey }: StruckKey): boolean =>
  key.length === 1 && !ctrlKey && !altKey && !metaKey;

export function createKeyBurst(maxDelay = SCANNER_DELAY_MS) {
  let text = '';
  let lastKeyAt = 0;
  return {
    /** What came right before this key. Enter ends it. */
    follow(event: StruckKey): string {
      // The key's own clock: keys that waited for a busy window are as fast as they were struck.
      const before = event.timeStamp - lastKeyAt > maxDelay ? '' : text;
      lastKeyAt = event.timeStamp;
      text = event.key === 'Enter' ? '' : isCharacter(event) ? before + event.key : before;
      return before;
    },
    reset() {
      text = '';
    },
  };
}
