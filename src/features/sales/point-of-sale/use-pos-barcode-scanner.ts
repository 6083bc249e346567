/** Listens for the barcode scanner wherever the keyboard is, except in fields. */
import { useEffect, useMemo } from 'react';
import { useLatestRef } from '@/common/ui/use-latest-ref';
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

/** "+", "-" and "/" struck one after the other are commands of a quick hand. */
const isCode = (text: string) => /[\p{L}\d]/u.test(text);

export function usePosBarcodeScanner(options: ScannerOptions) {
  const { onScan, minLength = 3, maxDelay = SCANNER_DELAY_MS, enabled = true } = options;
  const latestOnScan = useLatestRef(onScan);
  const burst = useMemo(() => createKeyBurst(maxDelay), [maxDelay]);

  useEffect(() => {
    if (!enabled) return;
    const onKeyDown = (event: KeyboardEvent) => {
      if (isTypingField(document.activeElement)) return burst.reset();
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
