/** The values of the expense form, their rules, and what they become when they are saved. */
import { z } from 'zod';
import { type DayString, esDiaValido } from '@/common/days/calendar-days';
import { hasShortYear, SHORT_YEAR_TEXT } from '@/common/days/short-years';
import { type Cents, fromCents, toCents } from '@/common/money/cents';
import { normalizePaymentReference, PAYMENT_REFERENCE_MAX_LENGTH } from '@/common/rules/expenses/payment-reference';
import { expenses } from '@main/powersync/tables/cash.tables';
import type { ExpenseCategory, PettyCashCategory } from '@main/powersync/tables/enums';
import type { Expense } from '@main/powersync/tables/row-types';
import { isSpecificPettyCashCategory } from '../public/expense-labels';
import type { ExpensePatch } from '../records/expenses-local-service';

/** Already paid, to be paid on a due date, or waiting for approval. */
export type SettlementMode = 'immediate' | 'scheduled' | 'draft';

export interface ExpenseFormValues {
  settlementMode: SettlementMode;
  /** A day, or empty. */
  dueDate: string;
  date: string;
  concept: string;
  amount: Cents | null;
  /** A general category, or the petty-cash one of an expense that is named by it. */
  category: string;
  receivedBy: string;
  paymentMethod: NonNullable<Expense['paymentMethod']> | '';
  paymentReference: string;
  invoiceNumber: string;
  comments: string;
}

export const CONCEPT_MAX_LENGTH = expenses.columns.concept.maxLength;
export const INVOICE_MAX_LENGTH = expenses.columns.invoice_number.maxLength;

export const EMPTY_EXPENSE_FORM: ExpenseFormValues = {
  settlementMode: 'immediate',
  dueDate: '',
  date: '',
  concept: '',
  amount: null,
  category: '',
  receivedBy: '',
  paymentMethod: '',
  paymentReference: '',
  invoiceNumber: '',
  comments: '',
};

const tooLong = (text: string | null, limit: number) =>
  (text ?? '').trim().length > limit && `Máximo ${limit} caracteres.`;

/** The server would refuse it, perhaps days later, and nobody would remember to pay what was scheduled. */
const yearFault = (day: string) => hasShortYear(day) && `${SHORT_YEAR_TEXT}.`;

/** The message of each field that is wrong. */
function validateExpenseForm(
  values: ExpenseFormValues,
  needsDueDate: boolean,
): Partial<Record<keyof ExpenseFormValues, string>> {
  const { settlementMode, concept, amount, paymentMethod } = values;
  const reference = normalizePaymentReference(paymentMethod, values.paymentReference);
  const messages = {
    concept: concept.trim() === '' ? 'Escribe un concepto.' : tooLong(concept, CONCEPT_MAX_LENGTH),
    amount: amount === null ? 'Escribe un importe.' : amount <= 0 && 'El importe debe ser mayor que cero.',
    category: !values.category && 'Elige una categoría.',
    paymentMethod: settlementMode === 'immediate' && !paymentMethod && 'Di cómo se pagó.',
    dueDate: yearFault(values.dueDate) || (needsDueDate && !esDiaValido(values.dueDate) && 'Elige para cuándo.'),
    date: yearFault(values.date) || (!esDiaValido(values.date) && 'Elige una fecha.'),
    invoiceNumber: tooLong(values.invoiceNumber, INVOICE_MAX_LENGTH),
    paymentReference: tooLong(reference, PAYMENT_REFERENCE_MAX_LENGTH),
  };
  return Object.fromEntries(Object.entries(messages).filter((entry): entry is [string, string] => Boolean(entry[1])));
}

const schemaWith = (needsDueDate: (values: ExpenseFormValues) => boolean) =>
  z.custom<ExpenseFormValues>().superRefine((values, context) => {
    for (const [field, message] of Object.entries(validateExpenseForm(values, needsDueDate(values))))
      context.addIssue({ code: 'custom', path: [field], message });
  });

export const expenseFormSchema = schemaWith(({ settlementMode }) => settlementMode === 'scheduled');
/** Of a new expense: what was paid already left the gym by today. */
export const newExpenseSchema = (today: DayString) =>
  expenseFormSchema.refine(({ settlementMode, date }) => settlementMode !== 'immediate' || date <= today, {
    path: ['date'],
    error: 'Si ya se pagó, no puede ser después de hoy.',
  });
/** Of a stored expense with a due date, which can be moved but not taken away. */
export const scheduledExpenseSchema = schemaWith(() => true);

/** Of valid values. What was left empty is undefined. */
export const expenseFieldsOf = (values: ExpenseFormValues) => ({
  concept: values.concept.trim(),
  amount: fromCents(values.amount ?? 0),
  category: values.category as ExpenseCategory,
  date: values.date as DayString,
  receivedBy: values.receivedBy.trim() || undefined,
  paymentMethod: values.paymentMethod || undefined,
  paymentReference: normalizePaymentReference(values.paymentMethod, values.paymentReference) ?? undefined,
  invoiceNumber: values.invoiceNumber.trim() || undefined,
  comments: values.comments.trim() || undefined,
});

/** As a draft, for which neither a method nor a due date is required. */
export const formValuesOf = (expense: Expense): ExpenseFormValues => ({
  settlementMode: 'draft',
  dueDate: expense.dueDate ?? '',
  date: expense.date.slice(0, 10),
  concept: expense.concept,
  amount: toCents(expense.amount),
  category: isSpecificPettyCashCategory(expense.pettyCashCategory) ? expense.pettyCashCategory! : expense.category,
  receivedBy: expense.receivedBy ?? '',
  paymentMethod: expense.paymentMethod ?? '',
  paymentReference: expense.paymentReference ?? '',
  invoiceNumber: expense.invoiceNumber ?? '',
  comments: expense.comments ?? '',
});

/** Only what the user changed in the expense as it was loaded, so that what others changed meanwhile stays. */
export function expensePatchOf(loaded: Expense, values: ExpenseFormValues): ExpensePatch {
  const fieldsOf = (form: ExpenseFormValues) => ({ ...expenseFieldsOf(form), dueDate: form.dueDate });
  const before: Record<string, unknown> = fieldsOf(formValuesOf(loaded));
  const changed = Object.entries(fieldsOf(values)).filter(([field, value]) => value !== before[field]);
  const patch: ExpensePatch = Object.fromEntries(changed.map(([field, value]) => [field, value ?? null]));
  if (!patch.category || !isSpecificPettyCashCategory(loaded.pettyCashCategory)) return patch;
  const pettyCashCategory = values.category as PettyCashCategory;
  // With "Otro" the general category would name the expense, unless it is "other" too.
  return { ...patch, pettyCashCategory, category: pettyCashCategory === 'OTHER_PETTY' ? 'OTHERS' : undefined };
}
