/** Listens for the barcode scanner wherever the keyboard is. What it types into a field is taken out again. */
import { useCallback, useEffect, useMemo, useRef } from 'react';
import { consume } from '@/common/ui/consume';
import { markText } from '@/common/ui/fields/marked-number';
import {
  type FieldSnapshot,
  isTypingField,
  restoreField,
  setNativeValue,
  snapshotOf,
  type TextControl,
} from '@/common/ui/fields/set-native-value';
import { isPageBlocked } from '@/common/ui/hooks/use-alt-keys';
import { useLatestRef } from '@/common/ui/hooks/use-latest-ref';
import {
  createKeyBurst,
  isCharacter,
  isLongAsCode,
  isScannerFast,
  type KeyRun,
  SCANNER_DELAY_MS,
} from '@/common/ui/key-burst';
import { isInList, isNeverTyped } from '@/common/ui/scan-guard';

interface ScannerOptions {
  onScan: (code: string) => void;
  /** Whether a product has exactly this code. */
  isProductCode: (code: string) => boolean;
  minLength?: number;
  /** Milliseconds between two keys of one code. */
  maxDelay?: number;
  enabled?: boolean;
}

/** The search recognises a code by itself, and a password is nobody's business. */
const isLeftAlone = (field: TextControl) => field.matches('[data-search], [type=password]');

/**
 * Quantities and amounts are marked `data-no-codes`. The mark's value is the text that the cart gives the field by itself,
 * which may change while a code arrives.
 */
const holdsNumber = (field: TextControl) => field.matches('[data-no-codes]');

/** No phone either, which has twelve with its country's code. */
const LONG_NUMBER = /^(?!52)\d{12,}$/;

/** "+", "-" and "/" pressed in quick succession are commands, not a code. */
const isCode = (text: string) => /[\p{L}\d]/u.test(text);

/** A field as it was before the first key of what may be a code. */
interface BurstStart extends FieldSnapshot {
  /** The field showed the cart's own text. */
  isCarts: boolean;
}

function takeOut(start: BurstStart): void {
  const { field, isCarts } = start;
  if (!holdsNumber(field)) return restoreField(start);
  setNativeValue(field, isCarts ? field.dataset.noCodes! : start.value);
  markText(field);
}

/** `reportScan` is for a field that recognises a scan by itself. */
export function usePosBarcodeScanner(options: ScannerOptions) {
  const { minLength = 3, maxDelay = SCANNER_DELAY_MS, enabled = true } = options;
  const latest = useLatestRef(options);
  const burst = useMemo(() => createKeyBurst(maxDelay), [maxDelay]);
  const lastKey = useRef({ at: 0, endedScan: false });
  const reportScan = useCallback(
    (code: string) => {
      lastKey.current.endedScan = true;
      if (!isPageBlocked()) latest.current.onScan(code);
    },
    [latest],
  );

  useEffect(() => {
    if (!enabled) return;
    let start: BurstStart | null = null;
    /** In a text or a list, where people type a name, a phone or a coupon, and press Enter to choose what they found. */
    const isProduct = (run: KeyRun) =>
      latest.current.isProductCode(run.text)
        ? isLongAsCode(run.text) && (isScannerFast(run) || run.text.length >= 8)
        : LONG_NUMBER.test(run.text);
    const followIn = (field: TextControl, event: KeyboardEvent) => {
      const run = burst.follow(event);
      if (run.text === '' || !start) start = { ...snapshotOf(field), isCarts: field.value === field.dataset.noCodes };
      if (event.key !== 'Enter' || !(holdsNumber(field) ? isNeverTyped(field, run.text) : isProduct(run))) return;
      consume(event);
      takeOut(start);
      reportScan(run.text);
    };
    const onKeyDown = (event: KeyboardEvent) => {
      const pause = event.timeStamp - lastKey.current.at;
      // Some scanners end a code with two Enters. The second would press whatever has the focus.
      const isSecondEnter = event.key === 'Enter' && lastKey.current.endedScan && Math.abs(pause) <= maxDelay;
      lastKey.current = { at: event.timeStamp, endedScan: false };
      if (isSecondEnter) return consume(event);
      const focused = document.activeElement;
      // Keys typed in the previous field were an amount, not the start of a code.
      if (start && start.field !== focused) burst.reset();
      if (isTypingField(focused) && !isLeftAlone(focused)) return followIn(focused, event);
      start = null;
      if (isTypingField(focused)) return burst.reset();
      const run = burst.follow(event);
      const { text: code } = run;
      // Letters choose something there, and only the Enter tells a code from them.
      if (isInList(focused) && !(event.key === 'Enter' && isProduct(run))) return;
      if (!isCode(code) || !(event.key === 'Enter' ? code.length >= minLength : isCharacter(event))) return;
      // Inside a code no key is a command of the page.
      consume(event);
      if (event.key === 'Enter') reportScan(code);
    };
    addEventListener('keydown', onKeyDown, true);
    return () => removeEventListener('keydown', onKeyDown, true);
  }, [enabled, minLength, maxDelay, burst, latest, reportScan]);

  return { resetBuffer: burst.reset, reportScan };
}
