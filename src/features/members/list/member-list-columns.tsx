/** The columns of the member list. */
import { useMemo } from 'react';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { useTodayDateString } from '@/common/clock/use-today';
import type { DataTableColumn } from '@/common/data-table/table-columns';
import type { DayString } from '@/common/days/calendar-days';
import { useGymContext } from '@/common/session/use-gym-context';
import { Checkbox } from '@/common/ui/fields/checkbox';
import { useLatestRef } from '@/common/ui/hooks/use-latest-ref';
import { CellText } from '@/common/ui/lists/table';
import { memberDisplayName, type MemberRecord } from '@/features/members/records/public/member-record';
import { useBranchFeeConfigQuery } from '@/features/settings/branches/public/branches';
import { branches } from '@main/powersync/tables/gym.tables';
import { ACCESS_CONTROL_BADGES, AccessControlStatusCell, MemberNameCell, MembershipStatusCell } from './member-cells';
import { MemberRowActions, type OnMenuAction, type RowPermissions } from './member-row-actions';

/**
 * What the cells need beyond their own row. It is passed in because `memberListColumns` is a plain
 * function and can't call hooks.
 */
interface ColumnOptions {
  expirationWarningDays: number;
  hoy: DayString;
  /** The gym's time zone. */
  zona: string;
  onMenuAction: OnMenuAction;
  permisosDeFila: RowPermissions;
}

/**
 * Columns that show a field of the member take their id from `accessorKey`, while the checkbox and
 * the actions have no field and name theirs. Those that can't be hidden set `enableHiding` to
 * false.
 */
const memberListColumns = (options: ColumnOptions): DataTableColumn<MemberRecord>[] => [
  {
    id: 'select',
    enableSorting: false,
    meta: { width: '2.5rem', className: 'pr-0' },
    // Three states: true when the whole page is ticked, "indeterminate" when part of it is, and
    // false otherwise. Toggling acts on the rows of this page alone, so members chosen on other
    // pages stay chosen.
    header: ({ table }) => (
      <Checkbox
        aria-label="Seleccionar los socios de esta página"
        checked={table.getIsAllPageRowsSelected() || (table.getIsSomePageRowsSelected() && 'indeterminate')}
        onCheckedChange={(isChecked) => table.toggleAllPageRowsSelected(isChecked)}
      />
    ),
    // The name in the label tells the boxes apart for screen readers, and the tests find a
    // member's box by it.
    cell: ({ row }) => (
      <Checkbox
        aria-label={`Seleccionar ${memberDisplayName(row.original)}`}
        checked={row.getIsSelected()}
        onCheckedChange={(isChecked) => row.toggleSelected(isChecked)}
      />
    ),
  },
  {
    accessorKey: 'userName',
    header: 'Socio',
    enableSorting: true,
    enableHiding: false,
    meta: { width: '36%', minWidth: '18rem' },
    cell: ({ row }) => <MemberNameCell member={row.original} />,
  },
  {
    accessorKey: 'userEmail',
    header: 'Email',
    enableSorting: true,
    meta: { width: '16%', minWidth: '7rem', yields: true, className: 'text-secondary' },
    // `||` and not `??`, so that an empty email also shows the placeholder.
    cell: ({ row }) => <CellText>{row.original.userEmail || 'Sin email'}</CellText>,
  },
  {
    accessorKey: 'userPhone',
    header: 'Teléfono',
    enableSorting: false,
    meta: { className: 'text-secondary' },
    cell: ({ row }) => row.original.userPhone || 'Sin teléfono',
  },
  {
    accessorKey: 'membershipExpirationDate',
    header: 'Membresía',
    enableSorting: true,
    // Sorting goes by the expiration date, not by the badge that the cell derives from it.
    cell: ({ row }) => (
      <MembershipStatusCell member={row.original} today={options.hoy} warningDays={options.expirationWarningDays} />
    ),
  },
  {
    accessorKey: 'accessControlStatus',
    header: 'Control de Acceso',
    enableSorting: true,
    meta: {
      filterVariant: 'select',
      filterOptions: Object.entries(ACCESS_CONTROL_BADGES).map(([value, { label }]) => ({ value, label })),
    },
    // The zone is needed for the time in the tooltip, which says when the status got its reason.
    cell: ({ row }) => <AccessControlStatusCell member={row.original} zone={options.zona} />,
  },
  {
    id: 'actions',
    header: 'Acciones',
    enableSorting: false,
    enableHiding: false,
    cell: ({ row }) => (
      <MemberRowActions
        member={row.original}
        permissions={options.permisosDeFila}
        onMenuAction={options.onMenuAction}
      />
    ),
  },
];

/** Keeps the same array between renders, so that the table's rows don't render again. */
export function useMemberListColumns(permisosDeFila: RowPermissions, onMenuAction: OnMenuAction) {
  // A dependency of the memo below, so the columns are built again when the day changes and the
  // badges follow the new date.
  const hoy = useTodayDateString();
  const zona = useGymTimeZone();
  // Until the branch's settings have been read, or when they hold no value, the default of the
  // table's column is used. Zero is kept, since `??` replaces only null and undefined.
  const expirationWarningDays =
    useBranchFeeConfigQuery(useGymContext().branchId).data?.expirationWarningDays ??
    branches.columns.expiration_warning_days.default;
  // Holds the callback of the latest render without being a dependency that changes, so the page
  // may pass a new function each time.
  const menuAction = useLatestRef(onMenuAction);
  // `permisosDeFila` is compared by identity: a caller that builds a new object on each render
  // would have the columns built again each time.
  return useMemo(
    () =>
      memberListColumns({
        hoy,
        zona,
        expirationWarningDays,
        permisosDeFila,
        // Reads `current` at the moment of the click and not when the columns are built. Passing
        // `menuAction.current` itself would freeze the function of an earlier render, with
        // whatever state it had captured.
        onMenuAction: (action, member) => menuAction.current(action, member),
      }),
    [hoy, zona, expirationWarningDays, permisosDeFila, menuAction],
  );
}
