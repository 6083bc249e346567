/** The four figures at the top of the counts page. */
import { useFigure } from '@/common/access-guards/sensitive-value';
import type { Read } from '@/common/async/read';
import { formatMoney, isMaskedAmount, MASKED_AMOUNT } from '@/common/money/money-display';
import { countOf, formatCount } from '@/common/text/counts';
import { FigureTile, type FigureTileProps } from '@/common/ui/display/figure-tile';
import type { CyclePlan } from '../plan/cycle-plan';
import { useCountCadence } from '../public/use-count-cadence';
import { resumenDeFaltantes } from '../records/count-costs';
import { useUnexplainedShortages } from '../records/count-records';
import { LOG_VALUES } from './count-log';

/**
 * `error`, `onRetry` and `children` are left out because `SummaryCard` fills them itself, the
 * first two from `read` and the last from `action`.
 */
interface SummaryCardProps extends Omit<FigureTileProps, 'error' | 'onRetry' | 'children'> {
  /**
   * Unknown is enough, as the card only checks whether data has arrived. The caller works out the
   * figure.
   */
  read: Read<unknown>;
  /** Makes the whole card a button with this name. */
  action?: { label: string; run: () => void } | false | undefined;
}

/**
 * Passes the value on only once the read has data. Callers may therefore fall back to 0 or "—"
 * while they wait, and that fallback is not shown as if it were a result. The button lies over the
 * whole tile, which is why the tile is made `relative`.
 */
const SummaryCard = ({ read, value, action, className = '', ...tile }: SummaryCardProps) => (
  <FigureTile
    {...tile}
    value={read.data === undefined ? undefined : value}
    error={read.error}
    onRetry={read.refetch}
    className={`relative ${className}`}
  >
    {action && (
      <button
        type="button"
        aria-label={action.label}
        onClick={action.run}
        className="absolute inset-0 rounded-card hover:bg-hovered"
      />
    )}
  </FigureTile>
);

interface CountSummaryCardsProps {
  plan: Read<CyclePlan>;
  /** Null for those who may not see the differences that wait. */
  pending: Read<readonly unknown[]> | null;
  onStartCount: (() => void) | undefined;
  onShowPending: () => void;
}

/**
 * Gathers the figures from the plan, the cadence and the pending lines, while the shortages tile
 * does its own read. Each card has its own read, so one that fails can be retried without touching
 * the others.
 */
export function CountSummaryCards({ plan, pending, onStartCount, onShowPending }: CountSummaryCardsProps) {
  const cadence = useCountCadence();
  const due = plan.data?.totalDue ?? 0;
  // Products of class Z do not count as in rotation: with classes A, C, C and Z the note says "de
  // 3 en rotación".
  const inRotation = plan.data?.classified.filter(({ abcClass }) => abcClass !== 'Z').length ?? 0;
  const waiting = pending?.data?.length ?? 0;
  return (
    <div className="grid grid-cols-2 gap-3 xl:grid-cols-4">
      <SummaryCard
        label="Productos vencidos de conteo"
        read={plan}
        value={due}
        note={`de ${formatCount(inRotation)} en rotación`}
        tone={due > 0 ? 'warning' : 'neutral'}
        action={onStartCount && { label: 'Abrir el conteo de hoy', run: onStartCount }}
      />
      <SummaryCard
        label="Días desde el último conteo"
        read={cadence}
        value={cadence.data?.daysSinceLastCount ?? '—'}
        note={cadence.data?.headline}
        tone={cadence.data?.tone}
      />
      <SummaryCard
        label="Diferencias pendientes de aprobar"
        read={pending ?? NOTHING_PENDING}
        value={waiting}
        tone={waiting > 0 ? 'warning' : 'neutral'}
        action={pending !== null && { label: 'Ver las diferencias pendientes', run: onShowPending }}
      />
      <UnexplainedShortages />
    </div>
  );
}

/**
 * Used when `pending` is null. Its data is an empty list and not undefined, so the card shows 0
 * instead of waiting for a read that will not come. It can stand below the component because it is
 * only reached on render, after the module has run.
 */
const NOTHING_PENDING: Read<readonly unknown[]> = {
  data: [],
  error: null,
  isLoading: false,
  isFetching: false,
  refetch: () => {},
};

/**
 * Sums the shortages that nobody has explained. A viewer in 'hide' mode gets no tile, and in any
 * mode but 'show' the amount is masked while the number of products stays readable.
 */
function UnexplainedShortages() {
  const mode = useFigure(LOG_VALUES);
  // Runs before the check for 'hide' because hooks may not be skipped between renders. The 90 is
  // repeated in the label of the tile, so both must change together.
  const read = useUnexplainedShortages(90);
  if (mode === 'hide') return null;
  const { total: sum, productos, sinCosto } = resumenDeFaltantes(read.data ?? []);
  // From here on only `total` is used for the amount, so a masked viewer's sum does not reach the
  // tile.
  const total = mode === 'show' ? sum : MASKED_AMOUNT;
  const isHidden = isMaskedAmount(total);
  // A masked amount is red whatever the sum is, so the colour does not give the sum away. Products
  // without a cost also count as a loss, although they may add nothing to the total.
  const isLoss = isHidden || total > 0 || sinCosto > 0;
  // Text for a total of zero. With `total` 0 and `sinCosto` 2 the tile says "Sin costo", since the
  // shortage exists but has no price; with both at 0 it says "—". A total of 60 is written
  // "−$60.00".
  const nothing = sinCosto > 0 ? 'Sin costo' : '—';
  const products = countOf(productos, 'producto', 'productos');
  return (
    <div
      className="grid"
      title="Solo cuenta las diferencias sin explicación. Las mermas justificadas (caducidad, daño, transferencia) no entran aquí."
    >
      <SummaryCard
        label="Faltante no explicado (90 d)"
        read={read}
        value={isHidden ? MASKED_AMOUNT : total === 0 ? nothing : `−${formatMoney(total)}`}
        figure={LOG_VALUES}
        note={sinCosto > 0 && !isHidden ? `${products} · ${sinCosto} sin costo` : products}
        tone={isLoss ? 'danger' : 'neutral'}
      />
    </div>
  );
}
