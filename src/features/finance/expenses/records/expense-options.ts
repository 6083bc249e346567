/** What the pickers and filters of expenses offer, in the order of the labels. */
import { optionsOf } from '@/common/text/codes';
import { compareSpanish } from '@/common/text/collation';
import {
  EXPENSE_CATEGORY_LABELS,
  EXPENSE_PAYMENT_METHOD_LABELS,
  EXPENSE_STATUS_LABELS,
  EXPENSE_TYPE_LABELS,
  PETTY_CASH_CATEGORY_LABELS,
} from '../public/expense-labels';

export interface ExpenseOption {
  value: string;
  label: string;
}

export const EXPENSE_TYPE_OPTIONS = optionsOf(EXPENSE_TYPE_LABELS);
const EXPENSE_CATEGORY_OPTIONS = optionsOf(EXPENSE_CATEGORY_LABELS);
export const EXPENSE_STATUS_OPTIONS = optionsOf(EXPENSE_STATUS_LABELS);
const EXPENSE_PAYMENT_METHOD_OPTIONS = optionsOf(EXPENSE_PAYMENT_METHOD_LABELS);
const PETTY_CASH_CATEGORY_OPTIONS = optionsOf(PETTY_CASH_CATEGORY_LABELS);

/** Wages are paid from the drawer through the payroll, which records them. */
export const PETTY_CASH_OPTIONS_WITHOUT_PAYROLL = PETTY_CASH_CATEGORY_OPTIONS.filter(
  ({ value }) => value !== 'PAYROLL',
);

/** Labels, not codes: a row is found under the label that it shows, whichever of its two categories gives it. */
export const EXPENSE_CATEGORY_FILTER_OPTIONS: readonly ExpenseOption[] = [
  ...new Set([...EXPENSE_CATEGORY_OPTIONS, ...PETTY_CASH_CATEGORY_OPTIONS].map(({ label }) => label)),
]
  .toSorted(compareSpanish)
  .map((label) => ({ value: label, label }));

/** Always holds the current code, also one that this version doesn't know. */
const withCurrent = (options: readonly ExpenseOption[], current: string | null | undefined) =>
  !current || options.some(({ value }) => value === current)
    ? options
    : [...options, { value: current, label: current }];

export const expenseCategoryOptionsFor = (current: string | undefined) =>
  withCurrent(EXPENSE_CATEGORY_OPTIONS, current);

/** Cash is for money that leaves now, and for an expense that already has it. */
export const paymentMethodOptionsFor = ({ movesCash, valorActual }: { movesCash: boolean; valorActual: string }) =>
  withCurrent(EXPENSE_PAYMENT_METHOD_OPTIONS, valorActual).filter(
    ({ value }) => value !== 'CASH' || movesCash || valorActual === 'CASH',
  );

export const pettyCashOptionsFor = (current: string | null): readonly ExpenseOption[] =>
  current === 'PAYROLL' ? PETTY_CASH_CATEGORY_OPTIONS : withCurrent(PETTY_CASH_OPTIONS_WITHOUT_PAYROLL, current);
