/** Listens for the barcode scanner wherever the keyboard is, except in fields that may hold a code. */
import { useEffect, useMemo } from 'react';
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

/** A quantity or an amount says so with `data-no-codes`: the next product's code must not become money. */
const isNumberField = (element: Element | null): element is HTMLInputElement =>
  element instanceof HTMLInputElement && element.matches('[data-no-codes]');

/** What no cashier enters as a number: digits as on packages, or letters. */
const isNoNumber = (text: string) => /^\d{8,14}$|^(?=.*\p{L}).{3,}$/u.test(text);

/** "+", "-" and "/" struck one after the other are commands of a quick hand. */
const isCode = (text: string) => /[\p{L}\d]/u.test(text);

export function usePosBarcodeScanner(options: ScannerOptions) {
  const { onScan, minLength = 3, maxDelay = SCANNER_DELAY_MS, enabled = true } = options;
  const latestOnScan = useLatestRef(onScan);
  const burst = useMemo(() => createKeyBurst(maxDelay), [maxDelay]);

  useEffect(() => {
    if (!enabled) return;
    let textBefore = '';
    let lastField: HTMLInputElement | null = null;
    const followIn = (field: HTMLInputElement, event: KeyboardEvent) => {
      const code = burst.follow(event);
      if (code === '') textBefore = field.value;
      if (event.key !== 'Enter' || !isNoNumber(code)) return;
      event.preventDefault();
      event.stopPropagation();
      setNativeValue(field, textBefore);
      field.select();
      latestOnScan.current(code);
    };
    const onKeyDown = (event: KeyboardEvent) => {
      const focused = document.activeElement;
      // A code stays where it began: what was struck in a field before this one was an amount.
      if (lastField && lastField !== focused) burst.reset();
      lastField = isNumberField(focused) ? focused : null;
      if (lastField) return followIn(lastField, event);
      if (isTypingField(focused)) return burst.reset();
      const code = burst.follow(event);
      if (!isCode(code) || !(event.key === 'Enter' ? code.length >= minLength : isCharacter(event))) return;
      // Inside a code no key is a command of the page.
      event.preventDefault();
      event.stopPropagation();
      if (event.key === 'Enter') latestOnScan.current(code);
    };
    addEventListener('keydown', onKeyDown, true);
    return () => removeEventListener('keydown', onKeyDown, true);
  }, [enabled, minLength, burst, latestOnScan]);

  return { resetBuffer: burst.reset };
}
