/** What a preventive plan means: the day of the next service, by the same rule as the page's alerts. */
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { useTodayDateString } from '@/common/clock/use-today';
import { formatDay, formatInZone } from '@/common/days/date-texts';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { MaintenanceStatusBadge } from '@/common/orders/maintenance-status-badge';
import { uncapitalized } from '@/common/text/words';
import { ProgressBar } from '@/common/ui/feedback/progress-bar';
import { useMaintenanceThresholds } from '../public/equipment-due';
import { computeDueStatus, dueLabel } from './due-status';
import { noonOf } from './equipment-form';

export interface PlanHistory {
  lastCompletedAt: string | null;
  createdAt: string;
}

interface NextServicePreviewProps {
  interval: number | null;
  /** The typed day of the last service; empty for none. */
  baseline: string;
  history: PlanHistory;
  isEdit: boolean;
}

/**
 * A null text hides the line: with a baseline, the user has just typed the day it counts from.
 * 'created' needs two texts, because a machine being added has no registration day to speak of
 * yet.
 */
const SOURCE_TEXTS = {
  order: 'Cuenta desde la última orden completada.',
  baseline: null,
  created: { add: 'Sin último servicio: cuenta desde hoy.', edit: 'Sin último servicio: cuenta desde el alta.' },
};

export function NextServicePreview({ interval, baseline, history, isEdit }: NextServicePreviewProps) {
  const zone = useGymTimeZone();
  const today = useTodayDateString();
  const thresholds = useMaintenanceThresholds();
  // The id and the empty name only complete the shape. The history is spread in last and brings
  // the last completed order and the creation date.
  const machine = {
    id: 'preview',
    name: '',
    maintenanceIntervalDays: interval,
    baselineMaintenanceAt: baseline ? noonOf(baseline, zone) : null,
    hasOpenOrder: false,
    ...history,
  };
  const due = computeDueStatus(machine, thresholds, today, zone);
  // Everything below leans on this return: the division needs an interval, and the `!` marks take
  // it that a result with a due date also has its days, its last service and its source.
  if (interval === null || due.nextDueAt === null)
    return <p className="text-sm text-secondary">Indica cada cuántos días para ver el próximo servicio.</p>;

  const written = (instant: string, options: Intl.DateTimeFormatOptions) =>
    formatInZone(leerMarcaDeTiempo(instant)!, options, zone);
  // The share of the cycle already gone, held between 0 and 1. With an interval of 60 and 15 days
  // left it is 45 / 60 = 0.75, so the bar shows 75; five days overdue gives 65 / 60, cut to 1.
  const elapsed = Math.min(1, Math.max(0, (interval - due.daysUntilDue!) / interval));
  const source = SOURCE_TEXTS[due.lastServiceSource!];
  return (
    <div className="flex flex-col gap-1.5 rounded-control bg-recessed p-3">
      <div className="flex items-center justify-between gap-2">
        <span className="text-sm text-secondary">Próximo servicio</span>
        <MaintenanceStatusBadge status={due.status} />
      </div>
      <p className="text-lg font-semibold">{formatDay(due.nextDueAt, zone)}</p>
      <p className="text-sm text-secondary">
        {written(due.nextDueAt, { weekday: 'long' })} · {uncapitalized(dueLabel(due.daysUntilDue))}
      </p>
      <ProgressBar
        aria-label="Avance del ciclo"
        value={Math.round(elapsed * 100)}
        tone={due.status === 'warning' ? 'warning' : due.status === 'good' ? 'accent' : 'danger'}
      />
      <p className="flex justify-between text-xs text-secondary">
        <span>{written(due.lastServiceAt!, { day: 'numeric', month: 'short' })}</span>
        <span>hoy</span>
        <span>{written(due.nextDueAt, { day: 'numeric', month: 'short' })}</span>
      </p>
      {source && (
        <p className="text-xs text-secondary">
          {typeof source === 'string' ? source : isEdit ? source.edit : source.add}
        </p>
      )}
    </div>
  );
}
