/**
 * Listens for a barcode reader that types into a number, or where there is no field, and keeps its keys out of there. A
 * number that a person may have typed stays, however fast it came. The sheet's search knows codes by itself.
 */
import { useEffect } from 'react';
import { consume } from '@/common/ui/consume';
import { type FieldSnapshot, isTypingField, restoreField, snapshotOf } from '@/common/ui/fields/set-native-value';
import { isPageBlocked } from '@/common/ui/hooks/use-alt-keys';
import { ignoreSecondEnter } from '@/common/ui/hooks/use-enter-goes-on';
import { useLatestRef } from '@/common/ui/hooks/use-latest-ref';
import { isModifier, SCANNER_DELAY_MS } from '@/common/ui/key-burst';
import { NO_SCAN, type ScanDetectorOptions, scanDetectorIdle, scanDetectorStep, type ScanStep } from './scan-detector';

interface BarcodeScannerOptions extends ScanDetectorOptions {
  onScan: (code: string) => void;
  /** Whether a product of the sheet has this code. */
  isProductCode?: (code: string) => boolean;
  /** The first key of what may be a scan is about to reach the page. */
  onRunStart?: () => void;
  /** The field has its value from before that key again. */
  onUndone?: () => void;
  enabled?: boolean;
  /** A run ends after this long without a key. */
  idleMs?: number;
}

/** When the key was pressed, not when a busy page got to it. */
const timeOf = (event: KeyboardEvent): number => event.timeStamp || performance.now();

/** A quantity, perhaps with its unit, or an amount. More digits are a code. */
const NUMBER = /^\d{1,6}(\s?\p{Ll}*|[.,][\d.,]*)$/u;

const holdsText = (target: EventTarget | null): boolean =>
  isTypingField(target) && !target.matches('[inputmode=numeric], [inputmode=decimal]');

export function useBarcodeScanner({ enabled = true, ...options }: BarcodeScannerOptions): void {
  const latest = useLatestRef(options);

  useEffect(() => {
    if (!enabled) return;
    let state = NO_SCAN;
    let snapshot: FieldSnapshot | null = null;
    let idleTimer: ReturnType<typeof setTimeout> | undefined;

    const undo = () => {
      if (snapshot) restoreField(snapshot);
      latest.current.onUndone?.();
    };
    const waitForNextKey = () => {
      idleTimer = setTimeout(() => {
        if (scanDetectorIdle(state).action.type === 'ABORT' && isNeverTyped(state.buffer)) undo();
        // The rest of a code may only be late, on a busy computer. Its keys tell when they were pressed.
        state = { ...state, confirmed: false };
      }, latest.current.idleMs ?? 400);
    };
    const begin = ({ target }: KeyboardEvent) => {
      snapshot = isTypingField(target) ? snapshotOf(target) : null;
      latest.current.onRunStart?.();
      waitForNextKey();
    };
    /** Where there is no field, nobody types. */
    const isNeverTyped = (text: string) => !snapshot || !NUMBER.test(text);

    function take({ state: next, action }: ScanStep, event: KeyboardEvent) {
      const before = state.buffer;
      state = next;
      clearTimeout(idleTimer);
      if (action.type === 'SWALLOW') {
        if (isNeverTyped(next.buffer)) consume(event);
        waitForNextKey();
      } else if (
        action.type === 'COMMIT' &&
        (isNeverTyped(action.code) || latest.current.isProductCode?.(action.code))
      ) {
        consume(event);
        ignoreSecondEnter(event.timeStamp);
        undo();
        if (!isPageBlocked()) latest.current.onScan(action.code);
      } else if (action.type === 'ABORT' && isNeverTyped(before)) undo();
      if (next.buffer === '') snapshot = null;
      // Also the key that came too late for the run before.
      else if (action.type === 'SNAPSHOT' || action.type === 'ABORT') begin(event);
    }

    const onKeyDown = (event: KeyboardEvent) => {
      if (event.ctrlKey || event.altKey || event.metaKey || holdsText(event.target)) return;
      const at = timeOf(event);
      const pace = { maxDelayMs: SCANNER_DELAY_MS, ...latest.current };
      if (!isModifier(event)) take(scanDetectorStep(state, event.key, at, pace), event);
      // A slow reader takes as long for it as for a character.
      else if (at - state.lastKeyAt <= pace.maxDelayMs) state = { ...state, lastKeyAt: at };
    };
    window.addEventListener('keydown', onKeyDown, true);
    return () => {
      clearTimeout(idleTimer);
      window.removeEventListener('keydown', onKeyDown, true);
    };
  }, [enabled, latest]);
}
