/*
 * Renders corrections of paid days as one line of text, separated by commas. Each shows its day
 * and the cents between c_from and c_to: 30000 and 42000 give +$120.00, which passes through the
 * caller's function before it is shown.
 */
import { Fragment, type ReactNode } from 'react';
import { fromCents } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import type { PayoutAdjustmentEntry } from '@/common/rules/payroll/day-adjustments';
import { formatShortDate } from '@/common/rules/payroll/wage-rules';

interface CorrectionDaysProps {
  corrections: readonly PayoutAdjustmentEntry[];
  /** Shows an amount as the viewer may see it. */
  money: (amount: string) => ReactNode;
}

/** "5 dic +$120.00, 6 dic +$80.00" */
export const CorrectionDays = ({ corrections, money }: CorrectionDaysProps) =>
  corrections.map(({ payout_id, d, c_from, c_to }, index) => (
    <Fragment key={`${payout_id} ${d}`}>
      {index > 0 && ', '}
      {formatShortDate(d)} {money(`+${formatMoney(fromCents(c_to - c_from))}`)}
    </Fragment>
  ));
