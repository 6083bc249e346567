/** The paged runs with their progress, for a screen. A run goes on when its screen is gone. */
import { useRef, useState } from 'react';
import { useAction } from '@/common/async/use-action';
import { withCloseWarning } from '@/common/ui/hooks/use-close-warning';
import { resyncMembers } from './adjustment-effects';
import { runBatchUndo, runBulkGrant, type RunWatcher } from './paged-runs';

function useRunner<Input, Totals>(runPages: (input: Input, watcher: RunWatcher<Totals>) => Promise<Totals>) {
  const [progress, setProgress] = useState<Totals | null>(null);
  const isStopAsked = useRef(false);
  const { mutateAsync, isPending } = useAction((input: Input) => {
    isStopAsked.current = false;
    setProgress(null);
    return withCloseWarning(
      runPages(input, {
        shouldStop: () => isStopAsked.current,
        onPage(totals, changed) {
          setProgress(totals);
          // Page by page, so that the turnstile follows a long run.
          resyncMembers(changed);
        },
      }),
    );
  });
  return {
    run: mutateAsync,
    /** The totals after the last page; null before the first. */
    progress,
    running: isPending,
    /** Ends a grant after the page in flight. An undo can't be stopped. */
    detener() {
      isStopAsked.current = true;
    },
  };
}

export const useBulkAdjustmentRunner = () => useRunner(runBulkGrant);

export const useRevertBatchRunner = () => useRunner(runBatchUndo);
