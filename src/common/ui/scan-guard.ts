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
import { createKeyBurst, hasLetter, isLongAsCode, isScan, isScannerFast, type TypingPlace } from './key-burst';

/** In a text the Enter only starts a line; a password is nobody's business. */
const LEFT_ALONE = 'textarea, [type=password]';

const AMOUNT = '[type=number], [inputmode=decimal], [inputmode=numeric]';
const PHONE = '[type=tel], [inputmode=tel]';

/**
 * No amount, quantity, date, time or phone is a barcode, nor is a name that is marked `data-no-codes`. In other fields the
 * code stays: serial and invoice numbers are scanned too.
 */
const WITHOUT_CODES = `${AMOUNT}, ${PHONE}, [type=date], [data-no-codes], [data-no-codes] *`;

/** In a field for barcodes, marked `data-codes`, a scanned one replaces what was there, wherever the caret stood. */
const CODE_FIELD = '[data-codes], [data-codes] *';

const LIST = '[role=combobox], [role=listbox], [role=menu], select';
/** Whether letters choose something there. */
export const isInList = (target: Element | null): boolean => Boolean(target?.closest(LIST));

function placeOf(target: EventTarget | null): TypingPlace {
  if (!(target instanceof Element)) return 'nothing';
  if (!isTypingField(target)) return isInList(target) ? 'words' : 'nothing';
  if (target.matches('[type=date]')) return 'date';
  if (target.matches(PHONE)) return 'phone';
  return target.matches(AMOUNT) ? 'amount' : 'text';
}

/** For a reader that ends with Tab: the field knows where the next code belongs, and goes there by Enter. */
function goOnByEnter(event: KeyboardEvent, field: TextControl): void {
  event.preventDefault();
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }));
}

/** Returns how to stop. */
export function guardAgainstScans(): () => void {
  const keys = createKeyBurst();
  let start: FieldSnapshot | null = null;
  /** The focus changed while the keys came: what people typed before belongs to another place. */
  let hasMoved = false;
  let endsScan = false;
  let isBlankOfCode = false;

  // Before the page hears of the key: rows and other elements act on Enter by themselves.
  const follow = (event: KeyboardEvent) => {
    const { target, key, timeStamp } = event;
    const run = keys.follow(event);
    const field = isTypingField(target) ? target : null;
    endsScan = false;
    if (run.text === '' || field !== (start?.field ?? null)) {
      hasMoved = run.text !== '';
      start = field && snapshotOf(field);
    }
    const place = placeOf(target);
    // A code may hold a blank, which presses buttons as well.
    isBlankOfCode = key === ' ' && !field && run.text !== '';
    // A list still hears it, because people type an option's first words.
    if (isBlankOfCode) return place === 'words' ? event.preventDefault() : consume(event);
    if ((key !== 'Enter' && key !== 'Tab') || field?.matches(LEFT_ALONE)) return;
    if (!isScan(run, hasMoved ? undefined : place)) return;
    const isEnter = key === 'Enter';
    if (isEnter) ignoreSecondEnter(timeStamp);
    if (field?.matches(CODE_FIELD)) {
      // At a slower pace it may be typed, and the rest of what stands there already.
      if (isScannerFast(run) || isLongAsCode(start!.value)) setNativeValue(field, run.text);
      endsScan = isEnter;
      if (!isEnter) goOnByEnter(event, field);
    } else if (field && !field.matches(WITHOUT_CODES)) {
      // With letters it may as well be a coupon or a serial number, whose Enter counts.
      endsScan = isEnter && !hasLetter(run.text);
    } else {
      if (start) restoreField(start);
      if (isEnter) consume(event);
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
