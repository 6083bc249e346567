/** The columns of the suppliers' table. */
import { Mail, Pencil, Phone, Trash2 } from 'lucide-react';
import { activeColumn } from '@/common/data-table/active-column';
import { RowActionsMenu } from '@/common/data-table/row-actions-menu';
import type { DataTableColumn } from '@/common/data-table/table-columns';
import { readablePhone } from '@/common/text/phone';
import { Badge } from '@/common/ui/display/badge';
import { Status } from '@/common/ui/display/status';
import { type PortalAction, portalActionsOf } from '@/features/people/provider-access/public/portal-actions';
import type { Supplier } from '@main/powersync/tables/row-types';

/**
 * What a row's menu can report back. The portal's actions come from portalActionsOf, which picks
 * them per supplier, so this union grows with PortalAction by itself.
 */
export type SupplierAction = 'edit' | PortalAction | 'delete';

interface ColumnOptions {
  /**
   * The edit permission covers the portal's actions too: with edit false and delete true, the menu
   * holds just "Eliminar".
   */
  may: { edit: boolean; delete: boolean };
  onAction: (action: SupplierAction, supplier: Supplier) => void;
}

/**
 * The account is looked at first: a supplier with a directoryId but no userId still reads "Sin
 * acceso".
 */
function PortalBadge({ supplier: { userId, directoryId } }: { supplier: Supplier }) {
  if (!userId) return <span className="text-secondary">Sin acceso</span>;
  return directoryId ? <Badge color="purple">Directorio de Nubo</Badge> : <Status>Con acceso</Status>;
}

/**
 * Phone and email are each optional. With neither, the cell stays blank, unlike the address, which
 * shows a dash.
 */
const Contact = ({ supplier: { phone, email } }: { supplier: Supplier }) => (
  <span className="flex flex-wrap gap-x-3">
    {phone && (
      <span className="inline-flex items-center gap-1.5">
        <Phone aria-hidden className="size-3.5 text-secondary" />
        {readablePhone(phone)}
      </span>
    )}
    {email && (
      <span className="inline-flex items-center gap-1.5">
        <Mail aria-hidden className="size-3.5 text-secondary" />
        {email}
      </span>
    )}
  </span>
);

export const supplierColumns = ({ may, onAction }: ColumnOptions): DataTableColumn<Supplier>[] => [
  {
    accessorKey: 'name',
    header: 'Proveedor',
    enableSorting: true,
    enableHiding: false,
    meta: { width: '30%', minWidth: '12rem' },
    // The contact person shares the truncated line with the name, so a long name can push it out
    // of sight. The tooltip repeats the name alone.
    cell: ({ row: { original: supplier } }) => (
      <span className="block truncate font-medium" title={supplier.name}>
        {supplier.name}
        {supplier.contactPerson && (
          <span className="ml-1.5 text-xs font-normal text-secondary">{supplier.contactPerson}</span>
        )}
      </span>
    ),
  },
  {
    id: 'contact',
    header: 'Contacto',
    enableSorting: false,
    cell: ({ row }) => <Contact supplier={row.original} />,
  },
  {
    accessorKey: 'address',
    header: 'Dirección',
    enableSorting: false,
    meta: { minWidth: '8rem', yields: true },
    // An empty text gets the dash as well as null, which ?? would let through as a blank cell.
    cell: ({ row }) => row.original.address || '—',
  },
  {
    id: 'portal',
    header: 'Portal',
    enableSorting: false,
    cell: ({ row }) => <PortalBadge supplier={row.original} />,
  },
  activeColumn(),
  {
    id: 'actions',
    header: 'Acciones',
    enableSorting: false,
    enableHiding: false,
    // Each inner array is one group of the menu. A missing permission leaves false in its group,
    // or an empty array for the portal. The menu knows just the action, so the callback adds the
    // row's supplier to it.
    cell: ({ row: { original: supplier } }) => (
      <RowActionsMenu<SupplierAction>
        label="Abrir menú"
        heading="Acciones"
        groups={[
          [may.edit && { action: 'edit', label: 'Editar', Icon: Pencil }],
          may.edit ? portalActionsOf(supplier) : [],
          [may.delete && { action: 'delete', label: 'Eliminar', Icon: Trash2, isDestructive: true }],
        ]}
        onAction={(action) => onAction(action, supplier)}
      />
    ),
  },
];
