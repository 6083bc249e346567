/** Listens for the barcode scanner wherever the keyboard is, except in fields that may hold a code. */
import { useCallback, useEffect, useMemo, useRef } from 'react';
import { setNativeValue } from '@/common/ui/fields/set-native-value';
import { useLatestRef } from '@/common/ui/hooks/use-latest-ref';
import { createKeyBurst, isCharacter, SCANNER_DELAY_MS } from './key-burst';

interface ScannerOptions {
  onScan: (code: string) => void;
  minLength?: number;
  /** Milliseconds between two keys of one code. */
  maxDelay?: number;
  enabled?: boolean;
}

const isTypingField = (element: Element | null) =>
  element instanceof HTMLElement && (element.isContentEditable || /^(INPUT|TEXTAREA)$/.test(element.tagName));

/**
 * Quantities and amounts are marked `data-no-codes`: a code scanned into them is taken out again. The mark's value is the
 * text that the cart gives the field by itself, which may change while a code arrives.
 */
const isNumberField = (element: Element | null): element is HTMLInputElement =>
  element instanceof HTMLInputElement && element.matches('[data-no-codes]');

/** What no cashier types as a number: a barcode's 8 to 14 digits, or letters. */
const isNoNumber = (text: string) => /^\d{8,14}$|^(?=.*\p{L}).{3,}$/u.test(text);

/** "+", "-" and "/" pressed in quick succession are commands, not a code. */
const isCode = (text: string) => /[\p{L}\d]/u.test(text);

function consume(event: KeyboardEvent): void {
  event.preventDefault();
  event.stopPropagation();
}

/** `reportScan` is for a field that recognises a scan by itself. */
export function usePosBarcodeScanner(options: ScannerOptions) {
  const { onScan, minLength = 3, maxDelay = SCANNER_DELAY_MS, enabled = true } = options;
  const latestOnScan = useLatestRef(onScan);
  const burst = useMemo(() => createKeyBurst(maxDelay), [maxDelay]);
  const lastKey = useRef({ at: 0, endedScan: false });
  const reportScan = useCallback(
    (code: string) => {
      lastKey.current.endedScan = true;
      latestOnScan.current(code);
    },
    [latestOnScan],
  );

  useEffect(() => {
    if (!enabled) return;
    /** Null when the field showed the cart's own text. */
    let textBefore: string | null = null;
    let lastField: HTMLInputElement | null = null;
    const followIn = (field: HTMLInputElement, event: KeyboardEvent) => {
      const code = burst.follow(event);
      if (code === '') textBefore = field.value === field.dataset.noCodes ? null : field.value;
      if (event.key !== 'Enter' || !isNoNumber(code)) return;
      consume(event);
      setNativeValue(field, textBefore ?? field.dataset.noCodes!);
      field.select();
      reportScan(code);
    };
    const onKeyDown = (event: KeyboardEvent) => {
      const pause = event.timeStamp - lastKey.current.at;
      // Some scanners end a code with two Enters. The second would press whatever has the focus.
      const isSecondEnter = event.key === 'Enter' && lastKey.current.endedScan && Math.abs(pause) <= maxDelay;
      lastKey.current = { at: event.timeStamp, endedScan: false };
      if (isSecondEnter) return consume(event);
      const focused = document.activeElement;
      // Keys typed in the previous field were an amount, not the start of a code.
      if (lastField && lastField !== focused) burst.reset();
      lastField = isNumberField(focused) ? focused : null;
      if (lastField) return followIn(lastField, event);
      if (isTypingField(focused)) return burst.reset();
      const code = burst.follow(event);
      if (!isCode(code) || !(event.key === 'Enter' ? code.length >= minLength : isCharacter(event))) return;
      // Inside a code no key is a command of the page.
      consume(event);
      if (event.key === 'Enter') reportScan(code);
    };
    addEventListener('keydown', onKeyDown, true);
    return () => removeEventListener('keydown', onKeyDown, true);
  }, [enabled, minLength, maxDelay, burst, reportScan]);

  return { resetBuffer: burst.reset, reportScan };
}
