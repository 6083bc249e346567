/** From the earlier count, over what moved since, to what should be on the shelf and what was found there. */
import type { ReactNode } from 'react';
import { SensitiveValue } from '@/common/access-guards/sensitive-value';
import { formatMoney, isMaskedAmount } from '@/common/money/money-display';
import { mergeClassNames } from '@/common/ui/class-names';
import { MaskedFigure } from '@/common/ui/display/masked-figure';
import { signedUnits } from '../records/count-texts';
import type { CountReconciliation } from './reconcile-difference';

/**
 * Shows the sum behind a difference as a list: the earlier count, the movements since, what should
 * be there, what was counted and what stays unexplained. The numbers arrive finished in the
 * reconciliation; here they only get signs, units and colours. Below the list come the value in
 * money, subject to the right to see it, and a note when the stock record has changed since the
 * count. For example, 12 − 3 = 9 expected and 5 counted leave −4.
 */
const VALUES = 'resources.inventory.counts.analysis.values';

interface BreakdownRowProps {
  label: string;
  /** A result: bold, under a rule. */
  isResult?: boolean;
  tone?: string;
  children: ReactNode;
}

/**
 * The `div` keeps a label and its figure on one line and is allowed as a group inside the `dl`, so
 * rows must be rendered within one.
 */
const BreakdownRow = ({ label, isResult, tone, children }: BreakdownRowProps) => (
  <div
    className={mergeClassNames(
      'flex items-baseline justify-between gap-4 py-1',
      isResult && 'mt-1 border-t border-line pt-2 font-semibold',
    )}
  >
    <dt>{label}</dt>
    <dd className={mergeClassNames('text-right tabular-nums', tone)}>{children}</dd>
  </div>
);

interface DifferenceBreakdownProps {
  reconciliation: CountReconciliation;
  /**
   * What was physically found at the earlier count, not what the system showed then.
   */
  anchorPhysicalQty: number;
  countedQty: number;
  unit: string;
}

export function DifferenceBreakdown(props: DifferenceBreakdownProps) {
  const { reconciliation, anchorPhysicalQty, countedQty, unit } = props;
  // `bookDrift` is what the system showed at the count minus what the stock record says now: with
  // 7 then and 9 now it is −2, so adding it to the present figure gives back the 7. Null and zero
  // both leave the note out.
  const { buckets, expectedFromAnchor, expectedFromKardex, unexplainedUnits, bookDrift } = reconciliation;
  // Negative means that goods are missing, positive that there are too many. Zero keeps the normal
  // colour.
  const tone = unexplainedUnits < 0 ? 'text-danger' : unexplainedUnits > 0 ? 'text-warning' : undefined;
  return (
    <div>
      <dl>
        <BreakdownRow label="Conteo anterior">
          {anchorPhysicalQty} {unit}
        </BreakdownRow>
        {buckets.map(({ key, label, units }) => (
          <BreakdownRow key={key} label={label}>
            {signedUnits(units)} {unit}
          </BreakdownRow>
        ))}
        <BreakdownRow label="Debería haber" isResult>
          {expectedFromAnchor} {unit}
        </BreakdownRow>
        <BreakdownRow label="Contaste">
          {countedQty} {unit}
        </BreakdownRow>
        <BreakdownRow label="Sin explicar" isResult tone={tone}>
          {signedUnits(unexplainedUnits)} {unit}
        </BreakdownRow>
      </dl>
      {unexplainedUnits !== 0 && (
        <p className={mergeClassNames('text-right tabular-nums empty:hidden', tone)}>
          <UnexplainedValue {...reconciliation} />
        </p>
      )}
      {bookDrift !== null && bookDrift !== 0 && (
        <p className="mt-2 text-sm text-secondary">
          Cuando contaste, el sistema mostraba {expectedFromKardex + bookDrift}; el kardex de hoy dice{' '}
          {expectedFromKardex}. Llegaron movimientos después de que enviaste el acta.
        </p>
      )}
    </div>
  );
}

function UnexplainedValue({ unexplainedUnits, unexplainedValue }: CountReconciliation) {
  // Without a value the paragraph around this stays empty, and its `empty:hidden` class removes it
  // from the layout.
  if (unexplainedValue === null) return null;
  // The guard wraps the masked and the plain form alike. The mask is tested before formatting, as
  // a masked amount is no number to format. The sign comes from the units: −4 pieces worth 120
  // read −$120.00.
  return (
    <SensitiveValue figure={VALUES}>
      {isMaskedAmount(unexplainedValue) ? (
        <MaskedFigure figure={VALUES} />
      ) : (
        `${unexplainedUnits < 0 ? '−' : '+'}${formatMoney(unexplainedValue)}`
      )}
    </SensitiveValue>
  );
}
