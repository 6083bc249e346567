/** An import under way. Only its owner closes it: leaving the page would lose what came of the rows. */
import { CircleCheck, CircleX, LoaderCircle } from 'lucide-react';
import type { ReactNode } from 'react';
import { mergeClassNames } from '@/common/ui/class-names';
import { ProgressBar } from '@/common/ui/feedback/progress-bar';
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '@/common/ui/overlays/dialog';
import type { ProgresoDeImportacion } from './import-batches';

interface DialogoDeProgresoProps {
  /**
   * The one thing that closes the dialog. Escape has no effect because no change handler is given
   * to `Dialog`, clicks outside are switched off, and the close button is hidden.
   */
  open: boolean;
  progress: ProgresoDeImportacion;
  /**
   * Shown only while the import runs; afterwards a fixed text takes its place.
   */
  title?: string;
  successLabel?: string;
  failureLabel?: string;
  /**
   * Comes last, below the counts, both during the import and after it.
   */
  children?: ReactNode;
}

/**
 * Holds no state: all it shows follows from `progress`, so the owner has to pass a new one for
 * each request and a last one with `isImporting` false. That last one swaps the spinner for a
 * check mark, changes the title and takes away the line with the row number.
 */
export function DialogoDeProgreso({
  open,
  progress,
  title = 'Importando Socios...',
  successLabel = 'Importados u omitidos',
  failureLabel = 'Fallidos o sin confirmar',
  children,
}: DialogoDeProgresoProps) {
  const { isImporting, currentRow, totalRows, successCount, failureCount, currentStatus } = progress;
  // Goes by the first row of the request under way, not by the rows already answered: at row 21 of
  // 250 it is 8, whatever the counts say. Before the total is known it is 0, where the division
  // would give NaN.
  const percentage = totalRows > 0 ? Math.round((currentRow / totalRows) * 100) : 0;
  return (
    <Dialog open={open} disablePointerDismissal>
      <DialogContent hideClose>
        <DialogHeader className="pr-0">
          <DialogTitle className="flex items-center gap-2">
            {isImporting ? (
              <LoaderCircle aria-hidden className="size-5 shrink-0 animate-spin text-accent-tone" />
            ) : (
              <CircleCheck aria-hidden className="size-5 shrink-0 text-success" />
            )}
            {isImporting ? title : 'Importación Completada'}
          </DialogTitle>
        </DialogHeader>
        <div className="flex flex-col gap-2">
          <p className="flex justify-between text-secondary">
            Progreso
            <span className="font-medium text-main tabular-nums">{percentage} %</span>
          </p>
          <ProgressBar aria-label="Progreso" value={percentage} />
          <p role="status" className="min-h-5 text-center text-sm text-secondary tabular-nums">
            {currentStatus}
          </p>
        </div>
        <div className="grid grid-cols-2 gap-3">
          <Count icon={<CircleCheck />} tone="text-success" count={successCount} label={successLabel} />
          <Count icon={<CircleX />} tone="text-danger" count={failureCount} label={failureLabel} />
        </div>
        {isImporting && (
          <p className="text-center text-sm text-secondary tabular-nums">
            Procesando registro {currentRow} de {totalRows}
          </p>
        )}
        {children}
      </DialogContent>
    </Dialog>
  );
}

/**
 * The label names the group for assistive technology, so a count can be found by it. Being a
 * `const` below its user does no harm, since it is read only when the dialog renders.
 */
const Count = ({ icon, tone, count, label }: { icon: ReactNode; tone: string; count: number; label: string }) => (
  <div
    role="group"
    aria-label={label}
    className="flex flex-col items-center rounded-control bg-recessed p-3 text-center"
  >
    <span className={mergeClassNames('flex items-center gap-2 text-xl font-semibold tabular-nums', tone)}>
      <span aria-hidden className="[&_svg]:size-5">
        {icon}
      </span>
      {count}
    </span>
    <span className="text-sm text-secondary">{label}</span>
  </div>
);
