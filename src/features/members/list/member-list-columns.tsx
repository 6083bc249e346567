/** The columns of the member list. */
import type { DataTableColumn } from '@/common/data-table/table-columns';
import type { DayString } from '@/common/days/calendar-days';
import type { MemberRecord } from '@/features/members/records/public/member-record';
import { ACCESS_CONTROL_BADGES, AccessControlStatusCell, MemberNameCell, MembershipStatusCell } from './member-cells';
import { MemberRowActions, type OnMenuAction, type RowPermissions } from './member-row-actions';

interface ColumnOptions {
  expirationWarningDays: number;
  hoy: DayString;
  /** The gym's time zone. */
  zona: string;
  onMenuAction: OnMenuAction;
  permisosDeFila: RowPermissions;
}

export const memberListColumns = (options: ColumnOptions): DataTableColumn<MemberRecord>[] => [
  {
    accessorKey: 'userName',
    header: 'Socio',
    enableSorting: true,
    enableHiding: false,
    meta: { width: '28%', className: 'max-w-0 min-w-48' },
    cell: ({ row }) => <MemberNameCell member={row.original} />,
  },
  {
    accessorKey: 'userEmail',
    header: 'Email',
    enableSorting: true,
    meta: { width: '20%', className: 'max-w-0 min-w-28 truncate text-secondary' },
    cell: ({ row: { original: member } }) =>
      member.userEmail ? <span title={member.userEmail}>{member.userEmail}</span> : 'Sin email',
  },
  {
    accessorKey: 'userPhone',
    header: 'Teléfono',
    enableSorting: false,
    meta: { width: '108px', className: 'text-secondary whitespace-nowrap' },
    cell: ({ row }) => row.original.userPhone || 'Sin teléfono',
  },
  {
    accessorKey: 'membershipExpirationDate',
    header: 'Membresía',
    enableSorting: true,
    meta: { width: '186px', className: 'whitespace-nowrap' },
    cell: ({ row }) => (
      <MembershipStatusCell member={row.original} today={options.hoy} warningDays={options.expirationWarningDays} />
    ),
  },
  {
    accessorKey: 'accessControlStatus',
    header: 'Control de Acceso',
    enableSorting: true,
    meta: {
      width: '152px',
      filterVariant: 'select',
      filterOptions: Object.entries(ACCESS_CONTROL_BADGES).map(([value, { label }]) => ({ value, label })),
    },
    cell: ({ row }) => <AccessControlStatusCell member={row.original} zone={options.zona} />,
  },
  {
    id: 'actions',
    header: 'Acciones',
    enableSorting: false,
    enableHiding: false,
    meta: { align: 'right', width: '72px' },
    cell: ({ row }) => (
      <MemberRowActions
        member={row.original}
        permissions={options.permisosDeFila}
        onMenuAction={options.onMenuAction}
      />
    ),
  },
];
