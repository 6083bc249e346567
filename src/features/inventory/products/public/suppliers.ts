/** The gym's suppliers, for their table and for the forms that name one. */
import { useMemo } from 'react';
import { mapRead } from '@/common/async/read';
import { selectPage } from '@/common/data-table/rows-in-memory';
import type { TableQuery } from '@/common/data-table/table-query';
import { readRows } from '@/common/replica/read-rows';
import { useReplicaQuery } from '@/common/replica/use-replica-query';
import { useRows } from '@/common/replica/use-rows';
import { sqlSpanishOrder } from '@/common/text/collation';
import { productsQueryKeys } from '@/features/inventory/records/public/products-queries';
import type { SqlRow } from '@main/bridge/types/db.types';
import { suppliers } from '@main/powersync/tables/products.tables';
import type { Supplier } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';

/**
 * Suppliers come from the replica, without the deleted ones and by name in Spanish order. This
 * statement keeps the inactive ones and serves both the one-off read and the table; the two hooks
 * for forms have statements of their own. The table's search and paging run in memory over the
 * full list.
 */
const SUPPLIERS_SQL = `SELECT * FROM suppliers WHERE deleted_at IS NULL ORDER BY ${sqlSpanishOrder('name')}`;

const supplierOf = (row: SqlRow): Supplier => recordOf(suppliers, row);

/** By name; none when they can't be read, so that a form opens all the same. */
export const leerProveedores = (): Promise<Supplier[]> =>
  readRows(SUPPLIERS_SQL).then(
    (rows) => rows.map(supplierOf),
    () => [],
  );

/**
 * Inactive suppliers are left out by the SQL itself, where `is_active` is a number and not a
 * boolean.
 */
export const useProveedoresActivos = () =>
  useReplicaQuery(
    productsQueryKeys.ACTIVE_SUPPLIERS,
    `SELECT * FROM suppliers WHERE deleted_at IS NULL AND is_active = 1 ORDER BY ${sqlSpanishOrder('name')}`,
    [],
    { transform: supplierOf },
  );

/** Inactive ones too: a product may still name them. */
export const useProveedoresParaElegir = () =>
  useReplicaQuery(
    productsQueryKeys.SUPPLIER_LOOKUP,
    `SELECT id, name, is_active FROM suppliers WHERE deleted_at IS NULL ORDER BY ${sqlSpanishOrder('name')}`,
    [],
    {
      // Only three columns are read, too few for `supplierOf`, so they are converted by hand. A
      // null name becomes an empty text.
      transform: ({ id, name, is_active }) => ({
        id: String(id),
        name: String(name ?? ''),
        isActive: is_active === 1,
      }),
    },
  );

/**
 * Names of the record's fields, not of the columns: `contactPerson`, for example.
 */
const SEARCHED = ['name', 'contactPerson', 'email', 'phone'] as const;

export function useProveedoresQuery(params: Partial<TableQuery>, { enabled }: { retry?: 0; enabled?: boolean } = {}) {
  // `params` takes no part in the key or the SQL, so turning a page or searching needs no new
  // read.
  const all = useRows(productsQueryKeys.SUPPLIER_LIST, SUPPLIERS_SQL, [], { transform: supplierOf, enabled });
  // Worked out again whenever `params` is another object, so callers should keep the same one
  // between renders.
  return useMemo(() => mapRead(all, (list) => selectPage(list, params, SEARCHED)), [all, params]);
}
