/** The words for expenses that every money screen shares. */
import { factOf, labelOf } from '@/common/text/codes';
import type { StatusTone } from '@/common/ui/display/status';
import type {
  ExpenseCategory,
  ExpensePaymentMethod,
  ExpenseStatus,
  ExpenseType,
  PettyCashCategory,
} from '@main/powersync/tables/enums';

export const EXPENSE_TYPE_LABELS: Record<ExpenseType, string> = { PETTY_CASH: 'Caja Chica', GENERAL: 'General' };

/**
 * The `Record` over the enum makes a category without a label a type error; the maps below do the
 * same for theirs.
 */
export const EXPENSE_CATEGORY_LABELS: Record<ExpenseCategory, string> = {
  MAINTENANCE: 'Mantenimiento',
  SERVICES: 'Servicios',
  INVENTORY: 'Inventario',
  PAYROLL: 'Nómina',
  MARKETING: 'Marketing',
  OTHERS: 'Otros',
};

/**
 * "Nómina" is also a general category's label, so a total grouped by label alone joins the two.
 */
export const PETTY_CASH_CATEGORY_LABELS: Record<PettyCashCategory, string> = {
  SUPPLIES: 'Insumos',
  MINOR_MAINTENANCE: 'Mantenimiento menor',
  TRAVEL: 'Viáticos',
  LOCAL_PROMOTION: 'Promoción local',
  STATIONERY: 'Papelería',
  PAYROLL: 'Nómina',
  CLEANING: 'Limpieza',
  SUPPLIERS: 'Proveedores',
  OTHER_PETTY: 'Otro',
};

export const EXPENSE_PAYMENT_METHOD_LABELS: Record<ExpensePaymentMethod, string> = {
  CASH: 'Efectivo',
  CARD: 'Tarjeta',
  TRANSFER: 'Transferencia',
  CHECK: 'Cheque',
};

export const EXPENSE_STATUS_LABELS: Record<ExpenseStatus, string> = {
  PENDING: 'Pendiente',
  APPROVED: 'Aprobado',
  PAID: 'Pagado',
  REJECTED: 'Rechazado',
  CANCELLED: 'Cancelado',
};

const EXPENSE_STATUS_TONES: Record<ExpenseStatus, StatusTone> = {
  PENDING: 'warning',
  APPROVED: 'accent',
  PAID: 'ok',
  REJECTED: 'danger',
  CANCELLED: 'off',
};

export const CASH_OUTFLOW_LABELS = {
  cashOutflows: 'Salidas de efectivo',
  recordedExpenses: 'Gastos registrados',
  pendingExpenses: 'Pendientes de aprobar',
};

export const EXPENSE_NOTICE_TEXTS = {
  moneyLocked:
    'El dinero de este gasto ya salió. Importe, fecha y método de pago no se pueden cambiar; para corregirlos, cancélalo y vuelve a capturarlo.',
  moneyInClosedCut:
    'El dinero de este gasto ya salió y su corte está cerrado: importe, fecha y método de pago ya no se pueden corregir.',
  scheduledExpenses: 'Programados por pagar',
};

/**
 * Wide on purpose: rows may hold null, or a code that the enums here don't list.
 */
type Code = string | null | undefined;

/**
 * Binds a map once, so that the label functions below share one way of looking up a code.
 */
const labelIn = (labels: Record<string, string>) => (code: Code) => labelOf(labels, code);

export const expenseTypeLabel = labelIn(EXPENSE_TYPE_LABELS);
const generalCategoryLabel = labelIn(EXPENSE_CATEGORY_LABELS);
const pettyCashCategoryLabel = labelIn(PETTY_CASH_CATEGORY_LABELS);
export const expensePaymentMethodLabel = labelIn(EXPENSE_PAYMENT_METHOD_LABELS);
export const expenseStatusLabel = labelIn(EXPENSE_STATUS_LABELS);

/**
 * A missing or unlisted status gets the neutral tone of a cancelled one, so a badge can still be
 * drawn.
 */
export const expenseStatusTone = (status: Code): StatusTone => factOf(EXPENSE_STATUS_TONES, status) ?? 'off';

/**
 * False for null and an empty code as well as for the "other" category, none of which says what
 * the money went to.
 */
export const isSpecificPettyCashCategory = (code: Code): boolean => Boolean(code) && code !== 'OTHER_PETTY';

/** What names it best: a petty-cash category, else a general one, each before its "other". Empty without either. */
export function expenseCategoryLabel(expense: { category: string | null; pettyCashCategory?: string | null }): string {
  // The two fields can both be filled, and the order of the returns below decides which one names
  // the expense.
  const { category, pettyCashCategory } = expense;
  const general = generalCategoryLabel(category);
  const petty = pettyCashCategoryLabel(pettyCashCategory);
  // TRAVEL with the general category SERVICES reads as "Viáticos".
  if (isSpecificPettyCashCategory(pettyCashCategory)) return petty;
  // Reached when petty cash says nothing specific: OTHER_PETTY with SERVICES reads as "Servicios".
  if (general && category !== 'OTHERS') return general;
  // What is left is an "other" or nothing. OTHER_PETTY with OTHERS gives "Otro", OTHERS alone
  // gives "Otros", and two empty labels give an empty text, for which callers need their own
  // words.
  return petty || general;
}
