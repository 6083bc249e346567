/** The result of the analysis in one sentence. */
import { formatInZone, formatTime, parseDateTime } from '@/common/days/date-texts';
import { countOf } from '@/common/text/counts';
import { Card, CardContent } from '@/common/ui/display/card';
import type { AnalysisWindow, AnchoredWindow } from './analysis-window';
import type { CountReconciliation } from './reconcile-difference';

/**
 * Looked up by the window's kind, so every kind other than ANCHORED needs a pair here: first the
 * headline, then the detail below it.
 */
const WITHOUT_ANCHOR = {
  FIRST_COUNT: [
    'No hay con qué comparar todavía: éste es el primer conteo de este producto.',
    'Este conteo fija el punto de partida. A partir del siguiente se podrá saber desde cuándo falta.',
  ],
  NO_BASELINE: [
    'No hay línea de partida: este producto no tiene conteos previos ni movimientos registrados.',
    'Sin conteos previos ni movimientos registrados no hay con qué comparar.',
  ],
} as const;

/** "5 mar, 14:30" in the zone. */
function momentText(stored: string, zone: string): string {
  // The parsed instant gives the day and the stored text gives the time. Both use the same zone,
  // or the two halves could name different days. Text that can't be parsed becomes a dash.
  const instant = parseDateTime(stored);
  return instant
    ? `${formatInZone(instant, { day: 'numeric', month: 'short' }, zone)}, ${formatTime(stored, zone)}`
    : '—';
}

interface WindowHeadlineProps {
  window: AnalysisWindow;
  /**
   * Null when the movement couldn't be reconciled, which is not the same as zero unexplained
   * units.
   */
  reconciliation: CountReconciliation | null;
  unit: string;
  movementCount: number;
  /** The gym's. */
  zone: string;
}

export function WindowHeadline({ window, ...rest }: WindowHeadlineProps) {
  // Both branches yield a headline and a detail. Only an anchored window has a start to compare
  // with, so the reconciliation and the movement count are ignored for the other kinds.
  const [headline, detail] =
    window.kind === 'ANCHORED'
      ? [<Finding key="finding" window={window} {...rest} />, factsOf(window, rest.movementCount)]
      : WITHOUT_ANCHOR[window.kind];
  return (
    <Card>
      <CardContent className="gap-1">
        <p className="text-lg text-balance">{headline}</p>
        <p className="text-sm text-secondary">{detail}</p>
      </CardContent>
    </Card>
  );
}

/**
 * Days are rounded: 6.6 reads as 7, and a window of less than half a day as 0. Skipped counts are
 * mentioned only when there are some.
 */
function factsOf({ windowDays, skippedAnchors }: AnchoredWindow, movements: number): string {
  const skipped = skippedAnchors > 0 ? ` · se saltaron ${skippedAnchors} conteo(s) rechazado(s)` : '';
  const moved = countOf(movements, 'movimiento registrado', 'movimientos registrados');
  return `${Math.round(windowDays)} días · ${moved}${skipped}`;
}

type FindingProps = Omit<WindowHeadlineProps, 'window' | 'movementCount'> & { window: AnchoredWindow };

/**
 * The quality of the anchor changes the wording: CLEAN is called a clean count, any other just the
 * last one, and PRIOR_UNRESOLVED also warns of its pending difference. The explicit spaces are
 * needed because JSX drops whitespace around line breaks.
 */
function Finding({ window: { anchor, endsAt }, reconciliation, unit, zone }: FindingProps) {
  return (
    <>
      Entre el <b className="font-semibold">{momentText(anchor.countedAt, zone)}</b>{' '}
      {anchor.quality === 'CLEAN' ? '(último conteo limpio)' : '(último conteo)'}
      {anchor.quality === 'PRIOR_UNRESOLVED' && ' (ese conteo dejó una diferencia pendiente de aprobar)'} y el{' '}
      <b className="font-semibold">{momentText(endsAt, zone)}</b>{' '}
      {reconciliation ? (
        <Ending units={reconciliation.unexplainedUnits} unit={unit} />
      ) : (
        'no se pudo conciliar el movimiento.'
      )}
    </>
  );
}

/**
 * The sign decides the sentence: -3 is shown as 3 missing, 3 as 3 left over. The minus is removed
 * for display because the verb already says it.
 */
function Ending({ units, unit }: { units: number; unit: string }) {
  if (units === 0)
    return (
      <>
        <span className="text-success">todo lo que se movió está explicado</span>.
      </>
    );
  return units < 0 ? (
    <>
      faltan{' '}
      <b className="font-semibold text-danger">
        {-units} {unit}
      </b>{' '}
      que las ventas y los ajustes no explican.
    </>
  ) : (
    <>
      sobran{' '}
      <b className="font-semibold text-warning">
        {units} {unit}
      </b>{' '}
      que nada explica.
    </>
  );
}
