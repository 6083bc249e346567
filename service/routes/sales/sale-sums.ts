/**
 * Checks the sums of an uploaded sale. One that doesn't add up is a bug in the desk: stored as it is, it would cause
 * a wrong cut later, when nobody can tell any more what was charged.
 */
import { multiplyCents, type Pesos, sumCents, toCents } from '@/common/money/cents';
import { vatIn } from '@/common/rules/sales/cart-totals';
import { DEFAULT_VAT_RATE } from '@/common/rules/sales/tax-regime';
import { Refusal } from '../../core/errors';
import type { Row } from '../../core/rows';

type Check = readonly [isValid: boolean, rule: string];

const cents = (row: Row, column: string) => toCents((row[column] ?? 0) as Pesos);
const sumOf = (rows: readonly Row[], column: string) => sumCents(rows.map((row) => cents(row, column)));

function checksOfLine(line: Row, at: number): Check[] {
  const total = cents(line, 'total');
  const quantity = Number(line.quantity);
  const where = `items.${at}.`;
  return [
    [quantity >= 1, `${where}quantity must not be less than 1`],
    [
      cents(line, 'subtotal') === multiplyCents(cents(line, 'unit_price'), quantity),
      `${where}subtotal must be the price of all units`,
    ],
    [total === cents(line, 'subtotal') - cents(line, 'discount'), `${where}total must be subtotal without discount`],
    [
      line.tax_amount == null || cents(line, 'tax_amount') === vatIn(total, Number(line.tax_rate ?? DEFAULT_VAT_RATE)),
      `${where}taxAmount must be the VAT in total`,
    ],
  ];
}

/** Change is not part of a payment: what the customer got back never stayed in the drawer. */
function checksOfPayments(sale: Row, payments: readonly Row[]): Check[] {
  const cash = sumOf(
    payments.filter(({ payment_method }) => payment_method === 'CASH'),
    'amount',
  );
  const paid = sumOf(payments, 'amount');
  const total = cents(sale, 'total');
  return [
    [payments.every(({ amount }) => Number(amount) >= 0), 'payments must not be less than 0'],
    [sale.status !== 'COMPLETED' || paid >= total, 'payments must cover a completed sale'],
    [cash === 0 || paid <= total, 'payments must not contain the change'],
    [
      sale.cash_received == null || cash === cents(sale, 'cash_received') - cents(sale, 'change'),
      'payments in cash must be cashReceived without change',
    ],
  ];
}

export function requireValidSums(sale: Row, lines: readonly Row[], payments: readonly Row[]): void {
  const total = cents(sale, 'total');
  const checks: Check[] = [
    [lines.length > 0, 'items should not be empty'],
    ...lines.flatMap(checksOfLine),
    [total === sumOf(lines, 'total'), 'total must be that of the items'],
    [cents(sale, 'discount') === sumOf(lines, 'discount'), 'discount must be that of the items'],
    [total === cents(sale, 'subtotal') + cents(sale, 'vat'), 'total must be subtotal and vat'],
    ...checksOfPayments(sale, payments),
  ];
  const broken = checks.filter(([isValid]) => !isValid).map(([, rule]) => rule);
  if (broken.length > 0) throw new Refusal(400, broken, { code: 'SUMS_DIFFER' });
}
