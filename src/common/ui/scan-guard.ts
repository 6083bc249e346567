/**
 * A barcode reader types into whatever has the focus and ends with Enter. Where nobody waits for a code, that Enter would
 * save the open form, or press a button or row that has nothing to do with it.
 */
import { type FieldSnapshot, isTypingField, restoreField, setNativeValue, snapshotOf } from './fields/set-native-value';
import { ignoreSecondEnter } from './hooks/use-enter-goes-on';
import { createKeyBurst, isBarcode, isLabelCode, isScannerFast } from './key-burst';

/** In a text the Enter only starts a line; a password is nobody's business. */
const LEFT_ALONE = 'textarea, [type=password]';

/**
 * No amount, quantity, date, time or phone is a barcode, nor is a name that is marked `data-no-codes`. In other fields the
 * digits stay: serial and invoice numbers are scanned too.
 */
const WITHOUT_CODES =
  '[type=number], [type=date], [type=tel], [inputmode=decimal], [inputmode=numeric], [data-no-codes], [data-no-codes] *';

/** In a field for barcodes, marked `data-codes`, a scanned one replaces what was there, wherever the caret stood. */
const CODE_FIELD = '[data-codes], [data-codes] *';

/** Nobody types more digits without a pause: so many come from a scanner, however slow it is. */
const MOST_TYPED_DIGITS = 11;

/** Returns how to stop. */
export function guardAgainstScans(): () => void {
  const keys = createKeyBurst();
  let startedAt = 0;
  let start: FieldSnapshot | null = null;
  let endsScan = false;

  // Before the page hears of the key: rows and other elements act on Enter by themselves.
  const follow = (event: KeyboardEvent) => {
    const { target, key, timeStamp } = event;
    const text = keys.follow(event);
    const field = isTypingField(target) ? target : null;
    if (text === '') {
      startedAt = timeStamp;
      start = field && snapshotOf(field);
    }
    const ms = timeStamp - startedAt;
    const isScan =
      (isBarcode(text) && (text.length > MOST_TYPED_DIGITS || isScannerFast(text, ms))) ||
      ((!field || field.matches(WITHOUT_CODES)) && isLabelCode(text, ms));
    endsScan = key === 'Enter' && isScan && !field?.matches(LEFT_ALONE);
    if (!endsScan) return;
    ignoreSecondEnter(timeStamp);
    if (field?.matches(CODE_FIELD)) setNativeValue(field, text);
    if (field) return;
    event.preventDefault();
    event.stopPropagation();
  };
  // A field that waits for codes has taken the Enter by now.
  const refuse = (event: KeyboardEvent) => {
    if (!endsScan) return;
    event.preventDefault();
    if (start?.field.matches(WITHOUT_CODES)) restoreField(start);
  };
  addEventListener('keydown', follow, true);
  addEventListener('keydown', refuse);
  return () => {
    removeEventListener('keydown', follow, true);
    removeEventListener('keydown', refuse);
  };
}
