/**
 * Listens for a barcode reader that types into whatever field has the focus, and keeps its keys out of that field. What a
 * person may have typed there stays, however fast it came.
 */
import { useEffect } from 'react';
import { consume } from '@/common/ui/consume';
import {
  type FieldSnapshot,
  isTypingField,
  restoreField,
  snapshotOf,
  type TextControl,
} from '@/common/ui/fields/set-native-value';
import { isPageBlocked } from '@/common/ui/hooks/use-alt-keys';
import { ignoreSecondEnter } from '@/common/ui/hooks/use-enter-goes-on';
import { useLatestRef } from '@/common/ui/hooks/use-latest-ref';
import { isBarcode, isModifier, isScannerFast, type KeyRun, SCANNER_DELAY_MS } from '@/common/ui/key-burst';
import { NO_SCAN, type ScanDetectorOptions, scanDetectorIdle, scanDetectorStep, type ScanStep } from './scan-detector';

interface BarcodeScannerOptions extends ScanDetectorOptions {
  onScan: (code: string) => void;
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

/** A quantity or an amount. More digits are a code. */
const NUMBER = /^\d{1,6}([.,][\d.,]*)?$/;

/** Nobody types letters into a number, nor anything where there is no field. */
const mayBeTyped = (text: string, field: TextControl | undefined): boolean =>
  field !== undefined && (NUMBER.test(text) || !field.matches('[inputmode=numeric], [inputmode=decimal]'));

/** Whether a run that ended with Enter came from a reader. */
const isCode = (run: KeyRun, field: TextControl | undefined): boolean =>
  !mayBeTyped(run.text, field) || isBarcode(run.text) || (/^\S*\d\S*$/.test(run.text) && isScannerFast(run));

export function useBarcodeScanner({ enabled = true, ...options }: BarcodeScannerOptions): void {
  const latest = useLatestRef(options);

  useEffect(() => {
    if (!enabled) return;
    let state = NO_SCAN;
    let startedAt = 0;
    let snapshot: FieldSnapshot | null = null;
    let idleTimer: ReturnType<typeof setTimeout> | undefined;

    const undo = () => {
      if (snapshot) restoreField(snapshot);
      latest.current.onUndone?.();
    };
    const waitForNextKey = () => {
      idleTimer = setTimeout(() => take(scanDetectorIdle(state)), latest.current.idleMs ?? 400);
    };
    const begin = ({ target }: KeyboardEvent) => {
      startedAt = state.lastKeyAt;
      snapshot = isTypingField(target) ? snapshotOf(target) : null;
      latest.current.onRunStart?.();
      waitForNextKey();
    };
    const runOf = (text: string, end: KeyboardEvent) => ({ text, msPerKey: (timeOf(end) - startedAt) / text.length });

    function take({ state: next, action }: ScanStep, event?: KeyboardEvent) {
      const before = state.buffer;
      const field = snapshot?.field;
      state = next;
      clearTimeout(idleTimer);
      if (action.type === 'SWALLOW') {
        if (!mayBeTyped(next.buffer, field)) consume(event!);
        waitForNextKey();
      } else if (action.type === 'COMMIT' && isCode(runOf(action.code, event!), field)) {
        consume(event!);
        ignoreSecondEnter(event!.timeStamp);
        undo();
        if (!isPageBlocked()) latest.current.onScan(action.code);
      } else if (action.type === 'ABORT' && !mayBeTyped(before, field)) undo();
      if (next.buffer === '') snapshot = null;
      // Also the key that came too late for the run before.
      else if (action.type === 'SNAPSHOT' || action.type === 'ABORT') begin(event!);
    }

    const onKeyDown = (event: KeyboardEvent) => {
      if (event.ctrlKey || event.altKey || event.metaKey || isModifier(event)) return;
      const pace = { maxDelayMs: SCANNER_DELAY_MS, ...latest.current };
      take(scanDetectorStep(state, event.key, timeOf(event), pace), event);
    };
    window.addEventListener('keydown', onKeyDown, true);
    return () => {
      clearTimeout(idleTimer);
      window.removeEventListener('keydown', onKeyDown, true);
    };
  }, [enabled, latest]);
}
