/** Amounts as people type them, read digit by digit: no sum of money ever passes through a fraction. */
import { fromCents, type Cents } from '@/common/money/cents';

/** Beyond this the cents of a sum could no longer be told apart. */
const LONGEST_WHOLE = 11;

/**
 * "1,234.5" is 123450 cents. A comma separates thousands unless other than three digits follow it: whoever writes "12,50"
 * means twelve fifty, and whoever writes "1.500,50" means one thousand five hundred. Null for a text without digits.
 */
export function parseMoneyText(text: string): Cents | null {
  const clean = text.replace(/[^\d.,]/g, '');
  const isPointFirst = /^\d{1,3}(?:\.\d{3})+,/.test(clean);
  const point = clean.includes('.') && !isPointFirst ? clean.indexOf('.') : /,(?!\d{3}(?:,|$))\d*$/.exec(clean)?.index;
  const whole = clean.slice(0, point).replace(/\D/g, '').slice(0, LONGEST_WHOLE);
  const fraction = point === undefined ? '' : clean.slice(point).replace(/\D/g, '').slice(0, 2);
  return whole + fraction === '' ? null : Number(whole) * 100 + Number(fraction.padEnd(2, '0'));
}

const amount = new Intl.NumberFormat('es-MX', { minimumFractionDigits: 2, maximumFractionDigits: 2 });

export const moneyText = (cents: Cents | null | undefined): string =>
  cents === null || cents === undefined ? '' : amount.format(fromCents(cents));
