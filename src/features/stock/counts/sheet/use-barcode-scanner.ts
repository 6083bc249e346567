/** Listens for a barcode reader that types into whatever field has the focus, and keeps its keys out of that field. */
import { useEffect } from 'react';
import { type FieldSnapshot, isTextControl, restoreField, snapshotOf } from '@/common/ui/fields/set-native-value';
import { isPageBlocked } from '@/common/ui/hooks/use-alt-keys';
import { ignoreSecondEnter } from '@/common/ui/hooks/use-enter-goes-on';
import { useLatestRef } from '@/common/ui/hooks/use-latest-ref';
import { isModifier, SCANNER_DELAY_MS } from '@/common/ui/key-burst';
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

export function useBarcodeScanner({ enabled = true, ...options }: BarcodeScannerOptions): void {
  const latest = useLatestRef(options);

  useEffect(() => {
    if (!enabled) return;
    let state = NO_SCAN;
    let snapshot: FieldSnapshot | null = null;
    let idleTimer: ReturnType<typeof setTimeout> | undefined;

    const undo = () => {
      if (snapshot) restoreField(snapshot);
      snapshot = null;
      latest.current.onUndone?.();
    };
    const waitForNextKey = () => {
      idleTimer = setTimeout(() => take(scanDetectorIdle(state)), latest.current.idleMs ?? 400);
    };
    const begin = (target: EventTarget | null) => {
      snapshot = isTextControl(target) ? snapshotOf(target) : null;
      latest.current.onRunStart?.();
      waitForNextKey();
    };

    function take({ state: next, action }: ScanStep, event?: KeyboardEvent) {
      state = next;
      clearTimeout(idleTimer);
      if (action.type === 'SWALLOW' || action.type === 'COMMIT') {
        event?.preventDefault();
        event?.stopPropagation();
      }
      if (action.type === 'SNAPSHOT') begin(event!.target);
      else if (action.type === 'SWALLOW') waitForNextKey();
      else if (action.type === 'COMMIT') {
        ignoreSecondEnter(event!.timeStamp);
        undo();
        if (!isPageBlocked()) latest.current.onScan(action.code);
      } else if (action.type === 'ABORT') {
        undo();
        // The key that came too late may be the first of another scan.
        if (next.buffer !== '') begin(event!.target);
      } else if (next.buffer === '') snapshot = null;
    }

    const onKeyDown = (event: KeyboardEvent) => {
      if (event.ctrlKey || event.altKey || event.metaKey || isModifier(event)) return;
      // Words are typed as fast as a slow reader types its digits, but no quantity is.
      const pace = /^\d+$/.test(state.buffer + event.key) ? { maxDelayMs: SCANNER_DELAY_MS } : {};
      // When the key was pressed, not when a busy page got to it.
      const at = event.timeStamp || performance.now();
      take(scanDetectorStep(state, event.key, at, { ...pace, ...latest.current }), event);
    };
    window.addEventListener('keydown', onKeyDown, true);
    return () => {
      clearTimeout(idleTimer);
      window.removeEventListener('keydown', onKeyDown, true);
    };
  }, [enabled, latest]);
}
