/** One key figure in a card. While it loads, or after its read failed, it never shows a zero. */
import { CircleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { formatCount } from '@/common/text/counts';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import type { FigureMode } from '../../access/effective-access';
import { isMaskedAmount, MASKED_AMOUNT_TEXT, type MaskedAmount } from '../../money/money-display';
import { EditHereToggle } from '../../preview/edit-here';
import { mergeClassNames } from '../class-names';
import { Skeleton } from '../feedback/skeleton';
import { Badge } from './badge';
import { Card } from './card';
import { MaskedFigure } from './masked-figure';
import { formatPercentChange, type PeriodChange } from './period-change';

const DOTS = {
  accent: 'bg-accent',
  success: 'bg-success',
  warning: 'bg-warning',
  danger: 'bg-danger',
  neutral: 'bg-secondary',
};
const CHANGE_COLORS = { bueno: 'green', malo: 'red', neutro: 'default' } as const;

export interface FigureTileProps {
  label: string;
  /** A count, or a text that is formatted already; undefined while it loads. */
  value: ReactNode | MaskedAmount;
  /** What the user may see of it, from `useFigure`. */
  mode?: FigureMode;
  /** The access key behind `mode`. */
  figure?: string;
  /** For the headline figures of a report: a larger figure, with the note under it. */
  large?: boolean;
  /** The failure of its read. */
  error?: { message: string } | null;
  onRetry?: () => void;
  /** The colour of a dot before the label. */
  tone?: keyof typeof DOTS;
  /** A few words beside the figure, also when it is masked. They never wrap, so the tile keeps its height. */
  note?: string;
  change?: PeriodChange | null;
  /** The period that the change compares with: "vs. 10 nov – 30 nov". */
  changeLabel?: string;
  className?: string;
  /** What derives from the figure, as a `Sparkline` or more lines. Like the change, shown only with the figure. */
  children?: ReactNode;
}

export function FigureTile(props: FigureTileProps) {
  const { label, value, mode = 'show', error, onRetry, tone, note, change, changeLabel, className, children } = props;
  const { figure, large } = props;
  if (mode === 'hide') return null;
  // `formatMoney` turns a masked amount into its text.
  const isMasked = mode === 'mask' || isMaskedAmount(value) || value === MASKED_AMOUNT_TEXT;
  const isLoading = !error && !isMasked && value === undefined;
  const isShown = !error && !isMasked && !isLoading;

  return (
    <Card
      role="group"
      aria-label={label}
      aria-busy={isLoading || undefined}
      className={mergeClassNames('px-4', large ? 'gap-1 py-3.5' : 'py-2.5', className)}
    >
      <div className="flex items-center gap-2 text-secondary">
        {tone && <span aria-hidden className={mergeClassNames('size-1.5 shrink-0 rounded-full', DOTS[tone])} />}
        <span className="flex-1 truncate max-xl:text-sm" title={label}>
          {label}
        </span>
        {isShown && change && (
          <Badge color={CHANGE_COLORS[change.tono]} title={changeLabel} className="tabular-nums">
            {formatPercentChange(change.porcentaje)}
            {changeLabel && <span className="sr-only"> {changeLabel}</span>}
          </Badge>
        )}
      </div>
      {error ? (
        <div role="alert">
          <p className="flex h-6 items-center gap-1.5 font-medium text-danger">
            <CircleAlert aria-hidden className="size-4 shrink-0" />
            No se pudo calcular
          </p>
          <p className="text-xs text-secondary">{error.message}</p>
          {onRetry && <RetryButton className="mt-1.5" onClick={() => onRetry()} />}
        </div>
      ) : (
        <div className={mergeClassNames('flex items-baseline gap-x-2', large ? 'flex-col gap-y-1' : 'max-xl:flex-col')}>
          <div
            className={mergeClassNames(
              'min-w-0 font-display font-semibold tabular-nums',
              large ? 'text-2xl' : 'text-xl',
            )}
          >
            {isMasked && <MaskedFigure figure={figure} className="text-secondary" />}
            {isLoading && <LoadingFigure />}
            {isShown && (typeof value === 'number' ? formatCount(value) : (value as ReactNode))}
          </div>
          {note && (
            <p className="max-w-full flex-1 text-xs text-secondary xl:truncate" title={note}>
              {note}
            </p>
          )}
        </div>
      )}
      {isShown && children}
      <EditHereToggle k={figure} />
    </Card>
  );
}

const LoadingFigure = () => (
  <>
    <span className="sr-only">Cargando…</span>
    <Skeleton className="inline-block h-3.5 w-12" />
  </>
);
