/** Collects the keys pressed without a pause: a barcode scanner types like a keyboard, only faster than a person. */

/** The slowest scanner's pause between two keys. */
export const SCANNER_DELAY_MS = 100;

/** Milliseconds for a key. Nobody types a whole code as fast. */
const FASTEST_TYPING_MS = 40;

const BARCODE = /^\d{8,14}$/;

/** Codes that a gym or a supplier prints hold letters too. */
const LABEL_CODE = /^(?=.*\d)(?=.*\p{L}).{5,}$/u;

/** Where the browser fills in saved data, it reports a key without a name. */
type PressedKey = Pick<KeyboardEvent, 'timeStamp' | 'ctrlKey' | 'altKey' | 'metaKey'> & { key?: string };

const isCommand = ({ ctrlKey, altKey, metaKey }: PressedKey) => ctrlKey || altKey || metaKey;
const ENDS = ['Enter', 'Tab'];

/** A scanner presses Shift before each capital. */
export const isModifier = ({ key }: Pick<PressedKey, 'key'>): boolean => key === 'Shift' || key === 'CapsLock';

export const isCharacter = (event: PressedKey): boolean => event.key?.length === 1 && !isCommand(event);

export const isBarcode = (text: string): boolean => BARCODE.test(text);

/** Whether only a scanner could have typed the text within this time, its Enter included. */
export const isScannerFast = (text: string, ms: number): boolean => ms <= text.length * FASTEST_TYPING_MS;

/** Only where nobody writes letters: in a text it may as well be a coupon or a serial number. */
export const isLabelCode = (text: string, ms: number): boolean => LABEL_CODE.test(text) && isScannerFast(text, ms);

export function createKeyBurst(maxDelay = SCANNER_DELAY_MS) {
  let text = '';
  let lastKeyAt = 0;
  return {
    /** What came right before this key. Enter and Tab end it, and so does a command, which no scanner sends. */
    follow(event: PressedKey): string {
      // The event's own time, so that a busy window doesn't split a code.
      const before = event.timeStamp - lastKeyAt > maxDelay ? '' : text;
      lastKeyAt = event.timeStamp;
      text = ENDS.includes(event.key ?? '') || isCommand(event) ? '' : isCharacter(event) ? before + event.key : before;
      return before;
    },
    reset() {
      text = '';
    },
  };
}

/** For commands of a single letter. It may be the first one of a scanned code, which only the next moment tells. */
export function createLoneKeys(maxDelay = SCANNER_DELAY_MS) {
  const keys = createKeyBurst(maxDelay);
  let timer: ReturnType<typeof setTimeout> | undefined;
  return {
    /** Hears every key, also those without a command. */
    follow(event: PressedKey, command?: () => void): void {
      const isFirst = keys.follow(event) === '';
      if (isCharacter(event)) clearTimeout(timer);
      if (isFirst && command) timer = setTimeout(command, maxDelay);
    },
    stop: () => clearTimeout(timer),
  };
}
