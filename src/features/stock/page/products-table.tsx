/** The gym's products and services: searched, filtered and sorted, with what can be done to each. */
import { useMemo, useState } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { QueryDataTable } from '@/common/data-table/query-data-table';
import type { EffectiveQuery } from '@/common/data-table/table-query';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { useStableCallback } from '@/common/ui/hooks/use-stable-callback';
import { type EditableProduct, EditarProductoDialog } from '@/features/inventory/products/public/edit-product-dialog';
import { filtrosAParametros, type ProductFilters } from '@/features/inventory/products/public/product-filters';
import { copiarProducto, type ProductListItem } from '@/features/inventory/products/public/product-list-item';
import { useProductosQuery } from '@/features/inventory/products/public/use-products-query';
import { DeleteProductDialog } from './delete-product-dialog';
import { columnasDeProductos, type ProductRowAction } from './product-columns';
import { FiltrosDeProductos } from './product-filters-panel';
import { useProductTable } from './use-product-table';
import { VariantesDelGrupoDialog } from './variants-of-group-dialog';

/**
 * Draws the product table and holds the state around it: the applied filters, the search text the
 * table reports and the subjects of three dialogs. Opening a row, or its edit action, leads to the
 * editor of a single product or to the dialog of its variant group, and each of these two closes
 * the other. Adjusting stock is passed up to the parent. The filter panel keeps a draft apart from
 * the applied filters; the draft is counted by a query of its own and reaches the table once
 * applied.
 */
interface ProductosTableProps {
  onAdjustStock: (product: ProductListItem) => void;
}

export function ProductosTable({ onAdjustStock }: ProductosTableProps) {
  const [filters, setFilters] = useState<ProductFilters>({});
  // A copy of the search typed in the table, received through onEffectiveQueryChange. The filter
  // panel needs it so that its count covers the search as well as the draft.
  const [search, setSearch] = useState('');
  const deletion = useDialogFor<ProductListItem>();
  const group = useDialogFor<{ groupId: string; productId: string }>();
  const editing = useDialogFor<EditableProduct>();
  // Besides the edit action in the columns, this decides whether a row can be opened: without it,
  // onOpenRow is undefined.
  const { hasAccess: canEdit } = usePermissionGuard({ access: 'resources.inventory.products.edit' });
  const { hasAccess: canDelete } = usePermissionGuard({ access: 'resources.inventory.products.delete' });
  const { hasAccess: canAdjust } = usePermissionGuard({
    access: 'resources.inventory.products.adjust',
    accion: 'ajustarExistencias',
  });

  /** One of the two is open at a time. */
  function openSingle(product: EditableProduct) {
    // A variant chosen inside the group dialog also arrives here, with that dialog still open.
    group.dialog.onOpenChange(false);
    editing.show(product);
  }
  // The two ids become the dialog's subject and are spread onto it as props, so their names must
  // match groupId and productId there. The product editor receives this function too.
  function openGroup(groupId: string, productId: string) {
    editing.dialog.onOpenChange(false);
    group.show({ groupId, productId });
  }
  // The variant group decides the editor: a row 'p3' of group 'g1' opens 'g1' with 'p3' as the row
  // to show first, while a row with no group is turned into an editable product and opened alone.
  const edit = (product: ProductListItem) =>
    product.variantGroup ? openGroup(product.variantGroup.id, product.id) : openSingle(copiarProducto(product));

  // The memo of the columns depends on this callback, while edit is made anew at each render. A
  // plain function here would therefore rebuild the columns every time.
  const onAction = useStableCallback((action: ProductRowAction, product: ProductListItem) => {
    if (action === 'edit') edit(product);
    if (action === 'adjust') onAdjustStock(product);
    if (action === 'delete') deletion.show(product);
  });
  const columns = useMemo(
    () => columnasDeProductos({ may: { edit: canEdit, adjust: canAdjust, delete: canDelete }, onAction }),
    [canEdit, canAdjust, canDelete, onAction],
  );
  return (
    <>
      <QueryDataTable
        queryHook={useProductTable}
        columns={columns}
        columnPicker={{ storageKey: 'nubo.columnas.productos' }}
        firstStep={{
          access: 'resources.inventory.products.create',
          text: 'Registra el primero con «Agregar Producto».',
        }}
        externalFilters={{ filters: filtrosAParametros(filters) }}
        onEffectiveQueryChange={({ globalFilter }: EffectiveQuery) => setSearch(globalFilter)}
        // The figures above push it out of view.
        autoFocusSearch={false}
        onOpenRow={canEdit ? edit : undefined}
        extraButtons={<Filters filters={filters} search={search} onApply={setFilters} />}
      />
      {group.subject && (
        <VariantesDelGrupoDialog key={group.key} {...group.subject} {...group.dialog} onOpenVariant={openSingle} />
      )}
      <EditarProductoDialog
        key={editing.key}
        product={editing.subject}
        {...editing.dialog}
        onAbrirProductoConVariantes={openGroup}
      />
      {deletion.subject && <DeleteProductDialog key={deletion.key} product={deletion.subject} {...deletion.dialog} />}
    </>
  );
}

interface FiltersProps {
  filters: ProductFilters;
  search: string;
  onApply: (filters: ProductFilters) => void;
}

/** The filter panel, which shows how many products its draft would find. */
function Filters({ filters, search, onApply }: FiltersProps) {
  // Null means that no draft is being previewed and switches the count off. An empty object is
  // different: it is a draft without filters, which is counted.
  const [preview, setPreview] = useState<ProductFilters | null>(null);
  // One row per page is enough, since just totalRecords is read from the answer. The empty
  // fallback keeps the query well formed while the preview is null and the query is disabled.
  const wouldFind = useMemo(
    () => ({ page: 1, pageSize: 1, globalFilter: search, filters: filtrosAParametros(preview ?? {}) }),
    [search, preview],
  );
  const count = useProductosQuery(wouldFind, { enabled: preview !== null });
  return (
    <FiltrosDeProductos
      value={filters}
      onApply={onApply}
      onPreviewChange={setPreview}
      onCerrar={() => setPreview(null)}
      resultCount={count.data?.success ? count.data.totalRecords : undefined}
      isCounting={count.isFetching}
    />
  );
}
