/**
 * Collects the keys pressed without a pause. A barcode scanner types like a keyboard, but faster than people. While the
 * computer hangs, a person's keys wait, and then carry nearly the same time: what came fast may still have been typed.
 */

/** The slowest scanner's pause between two keys. */
export const SCANNER_DELAY_MS = 100;

/** Nobody types a whole code as fast, on average. */
const FASTEST_TYPING_MS = 50;

/** What is shorter, people type at any speed. */
const SHORTEST_CODE = 5;

export const hasLetter = (text: string): boolean => /\p{L}/u.test(text);

/** Keys that came without a pause. */
export interface KeyRun {
  text: string;
  /** On average, with the time until the key that follows. */
  msPerKey: number;
}

/** Where the browser fills in saved data, it reports a key without a name. */
type PressedKey = Pick<KeyboardEvent, 'timeStamp' | 'ctrlKey' | 'altKey' | 'metaKey' | 'repeat'> & { key?: string };

const isCommand = ({ ctrlKey, altKey, metaKey }: PressedKey) => ctrlKey || altKey || metaKey;

/** A scanner presses Shift before each capital. */
export const isModifier = ({ key }: Pick<PressedKey, 'key'>): boolean => key === 'Shift' || key === 'CapsLock';

export const isCharacter = (event: PressedKey): boolean => event.key?.length === 1 && !isCommand(event);

export const isScannerFast = ({ msPerKey }: KeyRun): boolean => msPerKey <= FASTEST_TYPING_MS;

export const isLongAsCode = (text: string): boolean => text.length >= SHORTEST_CODE;

/** Of a product. */
export const isBarcode = (text: string): boolean => /^\d{8,14}$/.test(text);

export function createKeyBurst(maxDelay = SCANNER_DELAY_MS) {
  let text = '';
  let startedAt = 0;
  let lastKeyAt = 0;
  return {
    /** What came right before this key. Enter and Tab end it, and what no scanner sends: an arrow, a command, a held key. */
    follow(event: PressedKey): KeyRun {
      // The event's own time, so that a busy window doesn't split a code.
      const { key, timeStamp } = event;
      const before = Math.abs(timeStamp - lastKeyAt) > maxDelay ? '' : text;
      lastKeyAt = timeStamp;
      if (before === '') startedAt = timeStamp;
      text =
        event.repeat || isCommand(event) ? '' : isCharacter(event) ? before + key : isModifier(event) ? before : '';
      return { text: before, msPerKey: (timeStamp - startedAt) / Math.max(1, before.length) };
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
      const isFirst = keys.follow(event).text === '';
      if (isCharacter(event)) clearTimeout(timer);
      if (isFirst && command) timer = setTimeout(command, maxDelay);
    },
    stop: () => clearTimeout(timer),
  };
}
