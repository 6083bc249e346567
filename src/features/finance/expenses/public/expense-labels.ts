/** The words for expenses that every money screen shares. */
import type { ExpenseCategory, PettyCashCategory } from '@main/powersync/tables/enums';

const EXPENSE_CATEGORY_LABELS: Record<ExpenseCategory, string> = {
  MAINTENANCE: 'Mantenimiento',
  SERVICES: 'Servicios',
  INVENTORY: 'Inventario',
  PAYROLL: 'Nómina',
  MARKETING: 'Marketing',
  OTHERS: 'Otros',
};

const PETTY_CASH_CATEGORY_LABELS: Record<PettyCashCategory, string> = {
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

export const CASH_OUTFLOW_LABELS = {
  cashOutflows: 'Salidas de efectivo',
  recordedExpenses: 'Gastos registrados',
  pendingExpenses: 'Pendientes de aprobar',
};

export const EXPENSE_NOTICE_TEXTS = { scheduledExpenses: 'Programados por pagar' };

/** What names it best: a petty-cash category, else a general one, each before its "other". Empty without either. */
export function expenseCategoryLabel(expense: { category: string | null; pettyCashCategory?: string | null }): string {
  const { category, pettyCashCategory } = expense;
  const general = category && (EXPENSE_CATEGORY_LABELS[category as ExpenseCategory] ?? category);
  const petty =
    pettyCashCategory && (PETTY_CASH_CATEGORY_LABELS[pettyCashCategory as PettyCashCategory] ?? pettyCashCategory);
  if (petty && pettyCashCategory !== 'OTHER_PETTY') return petty;
  if (general && category !== 'OTHERS') return general;
  return petty || general || '';
}
