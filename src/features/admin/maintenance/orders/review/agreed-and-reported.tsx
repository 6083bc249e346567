/** What was agreed against what the technician charges. */
import { formatMoney, formatMoneyIfAny } from '@/common/money/money-display';
import { mergeClassNames } from '@/common/ui/class-names';
import { diferenciaDeCosto, type ParDeCostos } from '../../public/maintenance-costs';

interface AgreedAndReportedProps {
  costs: ParDeCostos;
  agreedLabel: string;
  reportedLabel: string;
  /** The technician's word on the amount. */
  note: string | null;
}

const CARD = 'flex flex-col gap-0.5 rounded-control bg-recessed px-3 py-2';

/**
 * Shows both amounts side by side and, under the reported one, how far it is from the agreed one.
 */
export function AgreedAndReported({ costs, agreedLabel, reportedLabel, note }: AgreedAndReportedProps) {
  const { acordado, reportado } = costs;
  // Null or zero leaves out the line with the difference. With 1000 agreed and 1200 reported the
  // card is tinted and the line starts with "+"; with 900 reported it starts with "−" in the
  // success color.
  const difference = diferenciaDeCosto(costs);
  // The sign is written from this flag, which is why the amount is formatted from its absolute
  // value: otherwise a negative difference would carry two signs.
  const isMore = difference !== null && difference > 0;
  const amount = (pesos: number | null) => (
    <b className="font-display text-lg font-semibold tabular-nums">{formatMoneyIfAny(pesos)}</b>
  );
  return (
    <div className="flex flex-col gap-1.5">
      <div className="grid grid-cols-2 gap-2">
        <div className={CARD}>
          <span className="text-sm text-secondary">{agreedLabel}</span>
          {amount(acordado)}
        </div>
        <div className={mergeClassNames(CARD, isMore && 'bg-warning-soft')}>
          <span className="text-sm text-secondary">{reportedLabel}</span>
          {amount(reportado)}
          {difference !== null && difference !== 0 && (
            <span className={mergeClassNames('text-sm tabular-nums', isMore ? 'text-warning' : 'text-success')}>
              {isMore ? '+' : '−'}
              {formatMoney(Math.abs(difference))} vs. lo acordado
            </span>
          )}
        </div>
      </div>
      {note && <p className="text-sm wrap-anywhere text-secondary">«{note}»</p>}
    </div>
  );
}
