/**
 * A barcode reader types into whatever has the focus and ends with Enter. Where nobody waits for a code, that Enter would
 * save the open form, or press a button or row that has nothing to do with it.
 */
import { consume } from './consume';
import {
  type FieldSnapshot,
  isTypingField,
  restoreField,
  setNativeValue,
  snapshotOf,
  type TextControl,
} from './fields/set-native-value';
import { ignoreSecondEnter } from './hooks/use-enter-goes-on';
import { createKeyBurst, hasLetter, isBarcode, isLongAsCode, isScannerFast } from './key-burst';

/** In a text the Enter only starts a line; a password is nobody's business. */
const LEFT_ALONE = 'textarea, [type=password]';

const DATE = '[type=date]';
const PHONE = '[type=tel], [inputmode=tel]';
const AMOUNT = '[type=number], [inputmode=decimal], [inputmode=numeric]';
const DIGITS = `${DATE}, ${PHONE}, ${AMOUNT}`;

/**
 * What nobody types there, at any pace: too many digits in a row, or a letter first. Names of products and people are marked
 * `data-no-codes`. In other fields a code stays: serial and invoice numbers are scanned too.
 */
const NEVER_TYPED: readonly (readonly [fields: string, text: RegExp])[] = [
  [DATE, /^\p{L}|\d{9}/u],
  // With the country's code it has twelve digits or more.
  [PHONE, /^\p{L}|^(?!\+?52).*\d{12}/u],
  [AMOUNT, /^\p{L}|\d{8}/u],
  ['[data-no-codes], [data-no-codes] *', /\d{8}/],
];

export const isNeverTyped = (field: TextControl, text: string): boolean =>
  isLongAsCode(text) && Boolean(NEVER_TYPED.find(([fields]) => field.matches(fields))?.[1].test(text));

/** In a field for barcodes or a search, marked `data-codes`, a scanned one replaces what was there, wherever the caret stood. */
const CODE_FIELD = '[data-codes], [data-codes] *';

/**
 * People type on after a pause behind the first digits of a group, as in "7501", "+52 44" or "FAC-". Elsewhere a whole
 * barcode is a scanned one, also from a slow reader.
 */
const BEGINS_GROUP = /(^|[^\p{L}\d])\d{0,7}$/u;

const LIST = '[role=combobox], [role=listbox], [role=menu], select';
/** Whether letters choose something there. */
export const isInList = (target: EventTarget | null): boolean =>
  target instanceof Element && target.closest(LIST) !== null;

/** For a reader that ends with Tab: the field knows where the next code belongs, and goes there by Enter. */
function goOnByEnter(event: KeyboardEvent, field: TextControl): void {
  event.preventDefault();
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }));
}

/** Returns how to stop. */
export function guardAgainstScans(): () => void {
  const keys = createKeyBurst();
  let start: FieldSnapshot | null = null;
  let endsScan = false;
  let isBlankOfCode = false;

  // Before the page hears of the key: rows and other elements act on Enter by themselves.
  const follow = (event: KeyboardEvent) => {
    const { target, key, timeStamp } = event;
    const field = isTypingField(target) ? target : null;
    endsScan = false;
    // What people typed before belongs to another place.
    if (field !== (start?.field ?? null)) keys.reset();
    const run = keys.follow(event);
    if (run.text === '') start = field && snapshotOf(field);
    // A code may hold a blank, which presses buttons as well.
    isBlankOfCode = key === ' ' && !field && run.text !== '';
    // A list still hears it, because people type an option's first words.
    if (isBlankOfCode) return isInList(target) ? event.preventDefault() : consume(event);
    const isEnter = key === 'Enter';
    if ((!isEnter && key !== 'Tab') || !isLongAsCode(run.text) || field?.matches(LEFT_ALONE)) return;
    const isTakenBack = field !== null && isNeverTyped(field, run.text);
    // On a button or a row nobody types.
    if (!isTakenBack && !isScannerFast(run) && (field || isInList(target))) {
      if (field?.matches(CODE_FIELD) && isBarcode(run.text) && !BEGINS_GROUP.test(start!.value))
        setNativeValue(field, run.text);
      return;
    }
    if (isEnter) ignoreSecondEnter(timeStamp);
    if (field?.matches(CODE_FIELD)) {
      setNativeValue(field, run.text);
      endsScan = isEnter;
      if (!isEnter) goOnByEnter(event, field);
    } else if (isTakenBack || !field || field.matches(DIGITS)) {
      if (isTakenBack) restoreField(start!);
      // The text may have been typed while the computer hung. Then the next Enter counts.
      if (isEnter) consume(event);
    } else {
      // With letters it may as well be a name, a coupon or a serial number, whose Enter counts.
      endsScan = isEnter && !hasLetter(run.text);
    }
  };
  // A field that waits for codes has taken the Enter by now.
  const refuse = (event: KeyboardEvent) => {
    if (endsScan) event.preventDefault();
  };
  const release = (event: KeyboardEvent) => {
    if (event.key === ' ' && isBlankOfCode) consume(event);
  };
  addEventListener('keydown', follow, true);
  addEventListener('keydown', refuse);
  addEventListener('keyup', release, true);
  return () => {
    removeEventListener('keydown', follow, true);
    removeEventListener('keydown', refuse);
    removeEventListener('keyup', release, true);
  };
}
