/** A barcode scanner types like a keyboard, only faster than any hand: that is how its codes are told from typing. */
import { useEffect, useRef } from 'react';
import { useLatestRef } from '@/common/ui/use-latest-ref';

interface ScannerOptions {
  onScan: (code: string) => void;
  minLength?: number;
  /** Milliseconds between two keys of one code. */
  maxDelay?: number;
  enabled?: boolean;
}

const isTypingField = (element: Element | null) =>
  element instanceof HTMLElement && (element.isContentEditable || /^(INPUT|TEXTAREA)$/.test(element.tagName));

export function usePosBarcodeScanner({ onScan, minLength = 3, maxDelay = 100, enabled = true }: ScannerOptions) {
  const buffer = useRef('');
  const latestOnScan = useLatestRef(onScan);

  useEffect(() => {
    if (!enabled) return;
    let lastKeyAt = 0;
    const onKeyDown = (event: KeyboardEvent) => {
      if (isTypingField(document.activeElement)) {
        buffer.current = '';
        return;
      }
      // Its own clock: keys that waited for a busy window are as fast as they were struck.
      if (event.timeStamp - lastKeyAt > maxDelay) buffer.current = '';
      lastKeyAt = event.timeStamp;
      const code = buffer.current;
      const stop = () => {
        event.preventDefault();
        event.stopPropagation();
      };
      if (event.key === 'Enter') {
        buffer.current = '';
        if (code.length < minLength) return;
        stop();
        latestOnScan.current(code);
      } else if (event.key.length === 1 && !event.ctrlKey && !event.altKey && !event.metaKey) {
        // Inside a code "/", "+" and "-" are no commands.
        if (code !== '' && !event.repeat) stop();
        buffer.current = code + event.key;
      }
    };
    addEventListener('keydown', onKeyDown, true);
    return () => removeEventListener('keydown', onKeyDown, true);
  }, [enabled, maxDelay, minLength, latestOnScan]);

  return {
    resetBuffer() {
      buffer.current = '';
    },
  };
}
