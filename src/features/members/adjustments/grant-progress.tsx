/** How far a paged grant to chosen members has come, and the way to stop it. */
import { useState } from 'react';
import { formatCount } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { ProgressBar } from '@/common/ui/feedback/progress-bar';
import type { BulkGrantTotals } from './paged-runs';

interface GrantProgressProps {
  totals: BulkGrantTotals;
  /**
   * Divides the progress below, so it must be above zero.
   */
  count: number;
  onStop: () => void;
}

/**
 * The text counts those who got days, the bar everyone handled: 40 applied, 8 skipped and 2 failed
 * of 100 read "40 de 100" with the bar at 50.
 */
export function GrantProgress({ totals: { applied, skipped, failed }, count, onStop }: GrantProgressProps) {
  // Never set back here: after the first press the button stays loading until this view goes away.
  const [isStopping, setStopping] = useState(false);
  function stop() {
    setStopping(true);
    onStop();
  }
  return (
    <div className="flex items-center gap-4">
      <div className="flex flex-1 flex-col gap-1.5">
        <p role="status" className="tabular-nums">
          Aplicando… {formatCount(applied)} de {formatCount(count)} socios.
        </p>
        <ProgressBar aria-label="Avance" value={(100 * (applied + skipped + failed)) / count} />
      </div>
      <Button variant="neutral" size="small" isLoading={isStopping} onClick={stop}>
        Detener
      </Button>
    </div>
  );
}
