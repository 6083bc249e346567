/** The values that charts take, and how they are written. */
import { formatMoney, isMaskedAmount, MASKED_AMOUNT_TEXT, type MaybeMasked } from '../../money/money-display';

/** Null is a gap, such as an hour that has not come yet. Neither a gap nor a masked amount is drawn as zero. */
export type ChartValue = MaybeMasked | null | undefined;

export const isDrawable = (value: ChartValue): value is number => Number.isFinite(value);

export interface ValueFormat {
  /** In tooltips and in the text alternative. */
  exact: (value: number) => string;
  /** On the axis. */
  short: (value: number) => string;
}

const decimal = new Intl.NumberFormat('es-MX', { maximumFractionDigits: 2, signDisplay: 'negative' });

function shortMoney(value: number): string {
  const size = Math.abs(value);
  const [divisor, suffix] = size >= 1e6 ? [1e6, ' M'] : size >= 1e3 ? [1e3, ' mil'] : [1, ''];
  return `${value < 0 ? '-' : ''}$${decimal.format(size / divisor)}${suffix}`;
}

export const COUNT_FORMAT: ValueFormat = { exact: decimal.format, short: decimal.format };

/** For values in pesos. */
export const MONEY_FORMAT: ValueFormat = { exact: formatMoney, short: shortMoney };

export function valueText(value: ChartValue, format: ValueFormat): string {
  if (isMaskedAmount(value)) return MASKED_AMOUNT_TEXT;
  return isDrawable(value) ? format.exact(value) : '—';
}
