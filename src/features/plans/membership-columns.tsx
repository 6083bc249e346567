/** The columns of the plans' table. */
import { Check, Pencil, Trash2, Users, X } from 'lucide-react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { RowActionsMenu } from '@/common/data-table/row-actions-menu';
import type { DataTableColumn } from '@/common/data-table/table-columns';
import { formatMoney } from '@/common/money/money-display';
import { formatCount } from '@/common/text/counts';
import { Badge } from '@/common/ui/display/badge';
import { Status } from '@/common/ui/display/status';
import { CellText } from '@/common/ui/lists/table';
import type { MembershipPlan } from './public/membership-plans';
import { formatPlanDuration } from './public/plan-duration';

/**
 * The table carries out neither action itself; it reports the choice with its plan to whoever
 * built the columns.
 */
export type OnPlanAction = (action: 'edit' | 'delete', plan: MembershipPlan) => void;

/**
 * Flag of the plan, label, and the tooltips with and without the benefit. `as const` keeps the
 * flags as literal types, without which `plan[flag]` wouldn't type-check.
 */
const BENEFITS = [
  ['hasClassAccess', 'Clases', 'Acceso a clases', 'Sin acceso a clases'],
  ['hasTrainerAccess', 'Entrenador', 'Incluye a los entrenadores del gimnasio, sin cita', 'Sin acceso a entrenadores'],
  ['hasAppointmentAccess', 'Citas', 'Incluye citas con especialistas', 'Sin citas con especialistas'],
  ['hasMobileAppAccess', 'App Móvil', 'Acceso a app móvil', 'Sin acceso a app'],
] as const;

/**
 * All four badges are drawn for each plan, so that missing benefits show too. The icon's label
 * says "Con" or "Sin" before the name, as colour alone tells a screen reader nothing.
 */
const Benefits = ({ plan }: { plan: MembershipPlan }) => (
  <div className="flex gap-1">
    {BENEFITS.map(([flag, label, included, missing]) => (
      <Badge key={flag} color={plan[flag] ? 'green' : 'default'} title={plan[flag] ? included : missing}>
        {plan[flag] ? <Check role="img" aria-label="Con" /> : <X role="img" aria-label="Sin" />}
        {label}
      </Badge>
    ))}
  </div>
);

/**
 * An unknown count and a count of 0 are different answers: the first gives a dash with an
 * explanation, the second a "0" with a grey icon.
 */
function ActiveMembers({ count }: { count: MembershipPlan['activeMembersCount'] }) {
  if (typeof count !== 'number') return <span title="No se pudo contar a los socios activos">—</span>;
  return (
    <span className="inline-flex items-center gap-1.5">
      {formatCount(count)}
      <Users aria-hidden className={count > 0 ? 'size-3.5 text-success' : 'size-3.5 text-secondary'} />
    </span>
  );
}

/**
 * A component rather than code in the cell's function, because the permission guards are hooks and
 * need a component to run in.
 */
function MembershipRowActions({ plan, onAction }: { plan: MembershipPlan; onAction: OnPlanAction }) {
  // The two permissions are independent: a user may have either, both or neither. Without one,
  // `false` takes the place of its entry in the menu's groups.
  const { hasAccess: mayEdit } = usePermissionGuard({ access: 'finance.memberships.edit' });
  const { hasAccess: mayDelete } = usePermissionGuard({ access: 'finance.memberships.delete' });
  return (
    <span title="Acciones de la membresía">
      <RowActionsMenu
        label="Abrir menú de acciones de la membresía"
        groups={[
          [mayEdit && { action: 'edit', label: 'Editar', title: 'Editar información de la membresía', Icon: Pencil }],
          [
            mayDelete && {
              action: 'delete',
              label: 'Eliminar',
              title: 'Eliminar permanentemente esta membresía',
              Icon: Trash2,
              isDestructive: true,
            },
          ],
        ]}
        onAction={(action) => onAction(action, plan)}
      />
    </span>
  );
}

/**
 * Each call builds new column objects around `onAction`. Columns with an `accessorKey` sort by
 * that field of the plan, whatever their cell draws; the two with just an `id` have no value
 * behind them and can't be sorted.
 */
export const membershipColumns = (onAction: OnPlanAction): DataTableColumn<MembershipPlan>[] => [
  {
    accessorKey: 'name',
    header: 'Nombre',
    enableSorting: true,
    enableHiding: false,
    meta: { width: '30%', minWidth: '12rem' },
    // The duration stands beside the name as well as in its own column, here in the wording of
    // formatPlanDuration and there as plain days.
    cell: ({ row: { original: plan } }) => (
      <div className="flex items-center gap-2 font-medium">
        <CellText>{plan.name}</CellText>
        <Badge>{formatPlanDuration(plan.durationDays)}</Badge>
      </div>
    ),
  },
  {
    accessorKey: 'price',
    header: 'Precio',
    enableSorting: true,
    meta: { align: 'right' },
    // Only the drawing is formatted; the value behind the column remains the plan's own price.
    cell: ({ row }) => formatMoney(row.original.price),
  },
  {
    accessorKey: 'durationDays',
    header: 'Duración',
    enableSorting: true,
    meta: { align: 'right' },
    // A plan of 30 days reads "30 días".
    cell: ({ row }) => `${row.original.durationDays} días`,
  },
  {
    accessorKey: 'activeMembersCount',
    header: 'Miembros Activos',
    enableSorting: true,
    meta: { align: 'right' },
    // Passes the count on unchecked, since ActiveMembers deals with one that is missing.
    cell: ({ row }) => <ActiveMembers count={row.original.activeMembersCount} />,
  },
  {
    id: 'access',
    header: 'Accesos',
    enableSorting: false,
    meta: { yields: true },
    cell: ({ row }) => <Benefits plan={row.original} />,
  },
  {
    accessorKey: 'isActive',
    header: 'Estado',
    enableSorting: true,
    meta: {
      filterVariant: 'select',
      filterOptions: [
        { value: 'true', label: 'Activa' },
        { value: 'false', label: 'Inactiva' },
      ],
    },
    // The filter's options spell the flag as the texts "true" and "false", while the cell reads
    // the boolean itself.
    cell: ({ row }) =>
      row.original.isActive ? (
        <Status>Activa</Status>
      ) : (
        <Status tone="off" tinted>
          Inactiva
        </Status>
      ),
  },
  {
    id: 'actions',
    header: 'Acciones',
    enableSorting: false,
    enableHiding: false,
    // The menu gets the row's whole plan, which goes back through `onAction` with the chosen
    // action.
    cell: ({ row }) => <MembershipRowActions plan={row.original} onAction={onAction} />,
  },
];
