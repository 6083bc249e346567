/** Collects the keys pressed without a pause: a barcode scanner types like a keyboard, only faster than a person. */

/** The slowest scanner's pause between two keys. */
export const SCANNER_DELAY_MS = 100;

type PressedKey = Pick<KeyboardEvent, 'key' | 'timeStamp' | 'ctrlKey' | 'altKey' | 'metaKey'>;

const isCommand = ({ ctrlKey, altKey, metaKey }: PressedKey) => ctrlKey || altKey || metaKey;
const ENDS = ['Enter', 'Tab'];

export const isCharacter = (event: PressedKey): boolean => event.key.length === 1 && !isCommand(event);

export function createKeyBurst(maxDelay = SCANNER_DELAY_MS) {
  let text = '';
  let lastKeyAt = 0;
  return {
    /** What came right before this key. Enter and Tab end it, and so does a command, which no scanner sends. */
    follow(event: PressedKey): string {
      // The event's own time, so that a busy window doesn't split a code.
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
