/** Whether this computer can work: one row for each thing that it needs. */
import {
  AppWindow,
  Clock,
  Cloud,
  Database,
  DoorOpen,
  Fingerprint,
  Printer,
  RotateCw,
  type LucideIcon,
} from 'lucide-react';
import { formatTime } from '@/common/days/date-texts';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { StepBadge, type StepStatus } from '@/common/ui/controls/stepper';
import { Alert } from '@/common/ui/feedback/alert';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import type { HealthLevel, HealthSnapshot } from '@main/bridge/types/health.types';
import { useHealthSnapshot } from '../use-health-snapshot';

/**
 * Turns one health snapshot into a list of rows: ROWS gives the order, label and icon, and LEVELS
 * turns a level into a mark and a spoken word. The snapshot comes from useHealthSnapshot, and once
 * there is one the rows stay up even if a later read fails. Before that, a spinner or an alert
 * with a retry takes their place. The key type leaves out capturedAt, which is the time of the
 * read and has no level. It does not demand a row for each service, so a new one has to be added
 * by hand.
 */
const ROWS: readonly [key: Exclude<keyof HealthSnapshot, 'capturedAt'>, label: string, icon: LucideIcon][] = [
  ['app', 'Aplicación', AppWindow],
  ['backend', 'Servidor (nube)', Cloud],
  ['replica', 'Datos sincronizados', Database],
  ['terminal', 'Terminal de acceso', DoorOpen],
  ['fingerprint', 'Lector de huellas', Fingerprint],
  ['printer', 'Impresora de tickets', Printer],
  ['clock', 'Reloj del gimnasio', Clock],
];

/** The mark, and what a screen reader says in its place. */
const LEVELS: Record<HealthLevel, [mark: StepStatus, word: string]> = {
  ok: ['done', 'Bien'],
  warn: ['skipped', 'Atención'],
  error: ['error', 'Error'],
  unknown: ['pending', 'Sin dato'],
};

interface SystemStatusPanelProps {
  /** Milliseconds between reads; without them there is one. */
  pollMs?: number;
  /**
   * False hides the time of the read together with the button, as the wizard's last step does.
   */
  showRefresh?: boolean;
}

export function SystemStatusPanel({ pollMs, showRefresh = true }: SystemStatusPanelProps) {
  const { snapshot, loading, refreshing, error, refresh } = useHealthSnapshot(pollMs);
  // True only while there is neither a snapshot nor a failure to show, so a refresh over an
  // existing snapshot keeps the rows on screen instead of flashing the spinner.
  if (loading) return <LoadingSpinner text="Consultando el estado del sistema…" />;
  // Reached when no read has succeeded yet, and then error holds the text for the title. A failure
  // after a good read does not come here, because the hook still returns the earlier snapshot.
  if (!snapshot)
    return <Alert kind="danger" title={error} action={<RetryButton isLoading={refreshing} onClick={refresh} />} />;
  return (
    <div className="flex flex-col gap-3">
      <ul className="grid gap-x-6 lg:grid-cols-2">
        {ROWS.map(([key, label, Icon]) => {
          const { level, detail } = snapshot[key];
          // A level of "warn" gives the mark "skipped" and the word "Atención", which a screen
          // reader hears after the label because the mark alone would not tell it.
          const [mark, word] = LEVELS[level];
          // A detail that is "ok" is cut to one line, with the whole text in its tooltip. At the
          // other levels it wraps in full, so a problem can be read without hovering.
          return (
            <li key={key} className="flex min-w-0 items-start gap-3 border-t border-line py-2.5">
              <StepBadge status={mark}>?</StepBadge>
              <div className="min-w-0 flex-1">
                <p className="flex items-center gap-1.5 font-medium">
                  <Icon aria-hidden className="size-3.5 shrink-0 text-secondary" />
                  {label}
                  <span className="sr-only">: {word}.</span>
                </p>
                <p
                  title={level === 'ok' ? detail : undefined}
                  className={mergeClassNames('text-sm text-secondary', level === 'ok' && 'truncate')}
                >
                  {detail}
                </p>
              </div>
            </li>
          );
        })}
      </ul>
      {showRefresh && (
        <div className="flex items-center gap-3 text-sm text-secondary">
          <Clock aria-hidden className="size-3.5" />
          Actualizado {formatTime(snapshot.capturedAt)}
          <Button variant="neutral" text size="small" icon={<RotateCw aria-hidden />} onClick={refresh}>
            Actualizar
          </Button>
        </div>
      )}
    </div>
  );
}
