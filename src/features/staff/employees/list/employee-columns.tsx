/** The columns of the staff's table. */
import { activeColumn } from '@/common/data-table/active-column';
import type { DataTableColumn, FilterOption } from '@/common/data-table/table-columns';
import { isMaskedAmount, MASKED_AMOUNT_TEXT } from '@/common/money/money-display';
import { MemberAvatar } from '@/common/people/member-avatar';
import { ROUTES } from '@/common/routing/routes';
import { PageLink } from '@/common/ui/controls/page-link';
import { CellText } from '@/common/ui/lists/table';
import type { Employee } from '@/features/staff/records/public/employees';
import { employeeName, salaryText } from '../records/employee-texts';
import { SalaryFigure } from '../records/salary-figure';
import { EmployeeRowActions, type EmployeeRowPermissions, type OnEmployeeAction } from './employee-row-actions';

/**
 * An employee whose user isn't found still gets a row and a link, with `userId` in the note to
 * trace them by. The initials of Ana Ruiz are "AR", without a last name just "A", and without a
 * user "??".
 */
function NameCell({ employee }: { employee: Employee }) {
  const { id, userId, user } = employee;
  const name = employeeName(employee);
  return (
    <PageLink href={ROUTES.EMPLOYEES.DETAIL(id)} className="flex items-center gap-2 rounded-sm font-medium">
      <MemberAvatar
        foto={user?.profilePictureUrl}
        nombre={name}
        iniciales={user ? user.name.charAt(0) + (user.lastName ?? '').charAt(0) : '??'}
        className="size-6"
      />
      {user ? (
        <CellText note={[user.email, user.phone].filter(Boolean).join(' · ')}>{name}</CellText>
      ) : (
        <span className="text-danger">
          <CellText note={`ID: ${userId}`}>Usuario no encontrado</CellText>
        </span>
      )}
    </PageLink>
  );
}

/**
 * A masked salary and an undefined one are different things: the first is a figure the viewer may
 * not see, the second reads "No definido". The mask must be checked first, before the value is
 * formatted as an amount. Its label tells a screen reader what the mask stands for.
 */
function SalaryCell({ employee: { monthlySalary, userId } }: { employee: Employee }) {
  if (isMaskedAmount(monthlySalary))
    return (
      <span role="img" aria-label="Sueldo oculto">
        {MASKED_AMOUNT_TEXT}
      </span>
    );
  return (
    <SalaryFigure figure="hr.employees.list.salary" employeeUserId={userId}>
      {salaryText(monthlySalary, 'No definido')}
    </SalaryFigure>
  );
}

interface ColumnOptions {
  /**
   * Branches and positions come from outside because the select filters need the possible values,
   * not just those in the loaded rows.
   */
  branches: readonly FilterOption[];
  positions: readonly FilterOption[];
  /** Otherwise their order and range would tell who earns more. */
  showsSalaries: boolean;
  /**
   * Handed on unchanged with `onAction` to the menu of each row; the columns decide nothing by it.
   */
  permissions: EmployeeRowPermissions;
  onAction: OnEmployeeAction;
}

/**
 * A function instead of a constant, since filters, sorting and row menus depend on the viewer and
 * the gym's lists. The name and the actions can't be hidden: without them a row could be neither
 * recognized nor acted upon.
 */
export const employeeListColumns = (options: ColumnOptions): DataTableColumn<Employee>[] => [
  {
    id: 'user.name',
    header: 'Empleado',
    enableSorting: true,
    enableHiding: false,
    meta: { width: '34%', minWidth: '15rem' },
    cell: ({ row }) => <NameCell employee={row.original} />,
  },
  {
    accessorKey: 'position',
    header: 'Puesto',
    enableSorting: true,
    meta: { filterVariant: 'select', filterOptions: options.positions },
  },
  {
    accessorKey: 'monthlySalary',
    header: 'Salario',
    enableSorting: options.showsSalaries,
    meta: { align: 'right', ...(options.showsSalaries && { filterVariant: 'range' }) },
    // The column stays even when `showsSalaries` is false, and each cell masks its own figure.
    // Spreading `false` into `meta` adds nothing, so the range filter is then absent, not just
    // disabled.
    cell: ({ row }) => <SalaryCell employee={row.original} />,
  },
  {
    id: 'branch',
    header: 'Sucursal',
    enableSorting: true,
    meta: { filterVariant: 'select', filterOptions: options.branches },
    // `||` also catches an empty name, which `??` would let through as a blank cell.
    cell: ({ row }) => row.original.branchName || 'Sin asignar',
  },
  {
    id: 'contactInfo',
    header: 'Contacto Emergencia',
    enableSorting: false,
    meta: { width: '20%', minWidth: '9rem', yields: true },
    // The phone is only the note of the cell, so it is still passed on where the name is missing
    // and the text reads "No especificado".
    cell: ({ row: { original } }) => (
      <CellText note={original.emergencyContactPhone}>{original.emergencyContactName || 'No especificado'}</CellText>
    ),
  },
  activeColumn(),
  {
    id: 'actions',
    header: 'Acciones',
    enableSorting: false,
    enableHiding: false,
    cell: ({ row }) => (
      <EmployeeRowActions employee={row.original} permissions={options.permissions} onAction={options.onAction} />
    ),
  },
];
