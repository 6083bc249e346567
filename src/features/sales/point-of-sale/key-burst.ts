/** Collects what is struck without a pause: a barcode scanner types like a keyboard, only faster than any hand. */

/** The slowest scanner's pause between two keys. */
export const SCANNER_DELAY_MS = 100;

type StruckKey = Pick<KeyboardEvent, 'key' | 'timeStamp' | 'ctrlKey' | 'altKey' | 'metaKey'>;

const isCommand = ({ ctrlKey, altKey, metaKey }: StruckKey) => ctrlKey || altKey || metaKey;
const ENDS = ['Enter', 'Tab'];

export const isCharacter = (event: StruckKey): boolean => event.key.length === 1 && !isCommand(event);

export function createKeyBurst(maxDelay = SCANNER_DELAY_MS) {
  let text = '';
  let lastKeyAt = 0;
  return {
    /** What came right before this key. Enter and Tab end it, and so does a command, which no scanner strikes. */
    follow(event: StruckKey): string {
      // The key's own clock: keys that waited for a busy window are as fast as they were struck.
      const before = event.timeStamp - lastKeyAt > maxDelay ? '' : text;
      lastKeyAt = event.timeStamp;
      text = ENDS.includes(event.key) || isCommand(event) ? '' : isCharacter(event) ? before + event.key : before;
      return before;
    },
    reset() {
      text = '';
    },
  };
}
