/** The columns of the expense list. */
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import type { DataTableColumn } from '@/common/data-table/table-columns';
import { calendarDay } from '@/common/days/calendar-days';
import { formatDay, formatDayLocale } from '@/common/days/date-texts';
import { personFullName } from '@/common/people/person-name';
import { ROUTES } from '@/common/routing/routes';
import { isExpenseLive, isExpensePaid } from '@/common/rules/expenses/expense-state';
import { PageLink } from '@/common/ui/controls/page-link';
import { Badge } from '@/common/ui/display/badge';
import { CellText } from '@/common/ui/lists/table';
import { expenseCategoryLabel, expenseTypeLabel } from '../public/expense-labels';
import { ExpenseAmount } from '../records/expense-amount';
import {
  EXPENSE_CATEGORY_FILTER_OPTIONS,
  EXPENSE_STATUS_OPTIONS,
  EXPENSE_TYPE_OPTIONS,
} from '../records/expense-options';
import type { ExpenseWithRelations } from '../records/expense-reads';
import { ExpenseStatusBadge } from '../records/expense-status';
import { EXPENSE_RIGHTS } from '../records/expense-steps';
import { ExpenseRowActions, type OnRowAction } from './expense-row-actions';

/**
 * The concept leads to the detail page only for those with the right to view it. The others get
 * the same text without a link, so the column looks alike for both.
 */
function ConceptCell({ expense }: { expense: ExpenseWithRelations }) {
  const concept = <CellText>{expense.concept}</CellText>;
  return (
    <PermissionGuard {...EXPENSE_RIGHTS.view} fallback={concept}>
      <PageLink href={ROUTES.EXPENSES.DETAIL(expense.id)} className="block rounded-sm">
        {concept}
      </PageLink>
    </PermissionGuard>
  );
}

/** The due day tells why a bill of another month is in the list. */
function DateCell({ expense }: { expense: ExpenseWithRelations }) {
  const { date, dueDate } = expense;
  // All three must hold: there is a due date, it is not paid yet, and the expense is still live.
  // An expense dated March 3 and due on April 15 shows the note until it is paid, and then only
  // its own date.
  const isDue = dueDate && !isExpensePaid(expense) && isExpenseLive(expense);
  return (
    <CellText note={isDue ? `vence ${formatDayLocale(dueDate, { day: 'numeric', month: 'short' })}` : null}>
      {formatDay(calendarDay(date))}
    </CellText>
  );
}

/**
 * Columns read their value through accessorKey or accessorFn, while the cell decides what is
 * shown, so the two can differ. The callback is handed on only to the row actions at the end.
 */
export const expenseColumns = (onAction: OnRowAction): DataTableColumn<ExpenseWithRelations>[] => [
  {
    accessorKey: 'concept',
    header: 'Concepto',
    enableSorting: true,
    enableHiding: false,
    meta: { width: '28%', minWidth: '10rem', className: 'font-medium' },
    cell: ({ row }) => <ConceptCell expense={row.original} />,
  },
  {
    accessorKey: 'expenseType',
    header: 'Tipo',
    enableSorting: true,
    meta: { filterVariant: 'select', filterOptions: EXPENSE_TYPE_OPTIONS },
    // An expense without a type is shown as a general one, in blue. The fallback is in the cell
    // alone: the value of the column stays empty.
    cell: ({ row: { original } }) => (
      <Badge color={original.expenseType === 'PETTY_CASH' ? 'orange' : 'blue'}>
        {expenseTypeLabel(original.expenseType || 'GENERAL')}
      </Badge>
    ),
  },
  {
    accessorKey: 'amount',
    header: 'Importe',
    enableSorting: true,
    meta: { align: 'right' },
    cell: ({ row: { original } }) => <ExpenseAmount amount={original.amount} createdBy={original.createdBy} />,
  },
  {
    accessorKey: 'category',
    header: 'Categoría',
    enableSorting: true,
    meta: { filterVariant: 'select', filterOptions: EXPENSE_CATEGORY_FILTER_OPTIONS },
    // The label is worked out from the whole expense and not just from its category, because a
    // petty-cash category can name it instead. The column's own value remains the general
    // category.
    cell: ({ row }) => <Badge outline>{expenseCategoryLabel(row.original)}</Badge>,
  },
  {
    accessorKey: 'status',
    header: 'Estado',
    enableSorting: true,
    meta: { filterVariant: 'select', filterOptions: EXPENSE_STATUS_OPTIONS },
    cell: ({ row }) => <ExpenseStatusBadge status={row.original.status} />,
  },
  {
    accessorKey: 'date',
    header: 'Fecha',
    enableSorting: true,
    // The value of the column is the expense's own date. The due day is only a note in the cell
    // and takes no part in the order.
    cell: ({ row }) => <DateCell expense={row.original} />,
  },
  {
    id: 'authorizedBy.name',
    // The name lies two levels down and may be absent, so a function reads it and yields undefined
    // when nobody has authorized the expense. The dotted id is therefore a plain name for the
    // column, not the path that is read.
    accessorFn: ({ authorizedByEmployee }) => authorizedByEmployee?.user.name,
    header: 'Autorizado por',
    enableSorting: true,
    meta: { width: '18%', minWidth: '8rem', className: 'text-secondary' },
    // Shows the full name with the position as its note, whereas the column's value is the user's
    // name field alone. A change to one does not reach the other.
    cell: ({ row }) => {
      const employee = row.original.authorizedByEmployee;
      return employee ? <CellText note={employee.position}>{personFullName(employee.user)}</CellText> : 'N/A';
    },
  },
  {
    id: 'branch.name',
    // Undefined for an expense without a branch. The text for that case is added in the cell, so
    // it never becomes a value of the column.
    accessorFn: ({ branch }) => branch?.name,
    header: 'Sucursal',
    enableSorting: true,
    meta: { className: 'text-secondary' },
    cell: ({ row }) => row.original.branch?.name ?? 'Sin asignar',
  },
  {
    id: 'actions',
    header: 'Acciones',
    enableSorting: false,
    enableHiding: false,
    // This column has an id but no value to read, so there is nothing to sort by. It cannot be
    // hidden either, which keeps the actions of a row within reach.
    cell: ({ row }) => <ExpenseRowActions expense={row.original} onAction={onAction} />,
  },
];
