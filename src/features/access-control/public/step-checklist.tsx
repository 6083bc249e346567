/** The steps of a job that the main process does on a terminal, each with how it is going. */
import { LoaderCircle } from 'lucide-react';
import { StepBadge } from '@/common/ui/controls/stepper';

export type CheckStatus = 'pending' | 'running' | 'ok' | 'error';

export interface ChecklistStep {
  /**
   * Also the key of the row, so two steps of one list can't share a label.
   */
  label: string;
  status: CheckStatus;
  detail?: string | undefined;
}

/**
 * Read out after the label, because the spinner is hidden from screen readers. The Record type
 * makes a new status fail to compile until it has its word here.
 */
const SPOKEN: Record<CheckStatus, string> = { pending: 'pendiente', running: 'en curso', ok: 'listo', error: 'falló' };

/**
 * A running step swaps its numbered badge for the spinner. Of the others, only 'ok' is renamed, to
 * the badge's 'done'; 'pending' and 'error' go through unchanged. Numbers come from the position,
 * so the first step shows 1. The polite live region lets changes be announced without
 * interrupting.
 */
export const StepChecklist = ({ steps }: { steps: readonly ChecklistStep[] }) => (
  <ol aria-live="polite" className="flex flex-col gap-2">
    {steps.map(({ label, status, detail }, index) => (
      <li key={label} className="flex min-h-9 items-center gap-3">
        {status === 'running' ? (
          <LoaderCircle aria-hidden className="m-1 size-5 shrink-0 animate-spin text-accent-tone" />
        ) : (
          <StepBadge status={status === 'ok' ? 'done' : status}>{index + 1}</StepBadge>
        )}
        <div className="min-w-0">
          <p className="font-medium">
            {label}
            <span className="sr-only">: {SPOKEN[status]}</span>
          </p>
          {detail && <p className="text-sm text-secondary tabular-nums">{detail}</p>}
        </div>
      </li>
    ))}
  </ol>
);

export const MigrationSteps = ({ steps }: { steps: readonly ChecklistStep[] }) => (
  <div className="flex flex-col gap-3">
    <StepChecklist steps={steps} />
    <p className="text-sm text-secondary">
      No desconectes el terminal: tras aplicar la red tarda unos segundos en volver a responder.
    </p>
  </div>
);
