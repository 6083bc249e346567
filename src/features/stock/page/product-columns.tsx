/** The columns of the product table. */
import { Package2, Pencil, Trash2 } from 'lucide-react';
import { RowActionsMenu } from '@/common/data-table/row-actions-menu';
import type { DataTableColumn } from '@/common/data-table/table-columns';
import { roundMoney } from '@/common/money/cents';
import { Badge } from '@/common/ui/display/badge';
import { Status } from '@/common/ui/display/status';
import type { ProductListItem } from '@/features/inventory/products/public/product-list-item';
import {
  MiniaturaDeProducto,
  ProductCostCell,
  ProductMarginCell,
  ProductNameCell,
  ProductStockCell,
} from './product-cells';

/**
 * These names key the permissions and are also what the row menu reports back, so a new action
 * needs an entry in both places below.
 */
export type ProductRowAction = 'edit' | 'adjust' | 'delete';

interface ColumnOptions {
  /** What the viewer may do with any product. */
  may: Readonly<Record<ProductRowAction, boolean>>;
  /**
   * Receives the product along with the action; opening the right dialog is left to the caller.
   */
  onAction: (action: ProductRowAction, product: ProductListItem) => void;
}

/**
 * Builds the columns from the viewer's permissions and one callback, and keeps no state. Columns
 * with an accessorKey are tied to that field of the product, while those with only an id draw
 * their cell from the whole row. The photo, the name and the actions refuse to be hidden, so a row
 * stays recognisable and usable however the other columns are set.
 */
export const columnasDeProductos = ({ may, onAction }: ColumnOptions): DataTableColumn<ProductListItem>[] => [
  {
    id: 'imageUrl',
    // The heading is there for screen readers only; the narrow column has no room for it.
    header: () => <span className="sr-only">Foto</span>,
    enableSorting: false,
    enableHiding: false,
    meta: { width: '3.75rem' },
    cell: ({ row }) => <MiniaturaDeProducto product={row.original} />,
  },
  {
    accessorKey: 'sku',
    header: 'SKU',
    enableSorting: true,
    meta: { className: 'font-mono text-xs' },
  },
  {
    accessorKey: 'name',
    header: 'Producto',
    enableSorting: true,
    enableHiding: false,
    meta: { width: '40%', minWidth: '13rem', className: 'font-medium' },
    cell: ({ row }) => <ProductNameCell product={row.original} />,
  },
  {
    id: 'category',
    header: 'Categoría',
    enableSorting: false,
    // A product without a category shows a dash and not an empty badge.
    cell: ({ row }) => (row.original.category ? <Badge outline>{row.original.category.name}</Badge> : '—'),
  },
  {
    accessorKey: 'salePrice',
    header: 'Precio',
    enableSorting: true,
    meta: { align: 'right' },
    // Rounded as money first, so toFixed only adds the missing decimals: 100 becomes $100.00.
    // There is no masked case here, unlike for cost and margin.
    cell: ({ row }) => `$${roundMoney(row.original.salePrice).toFixed(2)}`,
  },
  {
    accessorKey: 'cost',
    header: 'Costo',
    enableSorting: true,
    meta: { align: 'right', yields: true },
    // The cell gets the whole product and decides itself between an amount, a dash and a masked
    // figure.
    cell: ({ row }) => <ProductCostCell product={row.original} />,
  },
  {
    id: 'margin',
    header: 'Margen',
    enableSorting: true,
    meta: { align: 'right', yields: true },
    // Computed in the cell from the product, as the margin is not read through a field of the row.
    cell: ({ row }) => <ProductMarginCell product={row.original} />,
  },
  {
    accessorKey: 'currentStock',
    header: 'Stock',
    enableSorting: true,
    meta: { align: 'right' },
    // Takes the minimum from the same product, so the warning and the figure come from one
    // reading.
    cell: ({ row }) => <ProductStockCell product={row.original} />,
  },
  {
    accessorKey: 'isActive',
    header: 'Estado',
    enableSorting: true,
    cell: ({ row }) => (row.original.isActive ? <Status>Activo</Status> : <Status tone="off">Inactivo</Status>),
  },
  {
    id: 'actions',
    header: 'Acciones',
    enableSorting: false,
    enableHiding: false,
    // An action the viewer lacks leaves false in its place: with editing alone, the group is the
    // edit entry followed by two false values. The menu reports only the action's name, and the
    // product is added here from the row.
    cell: ({ row }) => (
      <RowActionsMenu
        label="Abrir menú"
        heading="Acciones"
        groups={[
          [
            may.edit && { action: 'edit', label: 'Editar', Icon: Pencil },
            may.adjust && { action: 'adjust', label: 'Ajustar Stock', Icon: Package2 },
            may.delete && { action: 'delete', label: 'Eliminar', Icon: Trash2, isDestructive: true },
          ],
        ]}
        onAction={(action) => onAction(action, row.original)}
      />
    ),
  },
];
