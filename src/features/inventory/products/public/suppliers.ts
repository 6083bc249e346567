import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { pageOf, sortRows, wantedState } from '@/common/data-table/rows-in-memory';
import type { TableQuery } from '@/common/data-table/table-query';
import { getPowerSyncAdapter } from '@/common/replica/adapter';
import { useRefreshOnChange } from '@/common/replica/use-refresh-on-change';
import { useReplicaQuery } from '@/common/replica/use-replica-query';
/** The gym's suppliers, for their table and for the forms that name one. */
import { unwrapApiResponse } from '@main/bridge/envelope';
import { suppliers } from '@main/powersync/tables/products.tables';
import type { Supplier } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';
import { productsQueryKeys } from './products-queries';

const MINUTE_MS = 60_000;

async function readSuppliers(): Promise<Supplier[]> {
  const adapter = await getPowerSyncAdapter();
  const answer = await adapter.query('SELECT * FROM suppliers WHERE deleted_at IS NULL ORDER BY name');
  return unwrapApiResponse(answer, 'No se pudieron leer los proveedores').data.map((row) => recordOf(suppliers, row));
}

/** By name; none when they can't be read, so that a form opens all the same. */
export const leerProveedores = (): Promise<Supplier[]> => readSuppliers().catch(() => []);

export const useProveedoresActivos = () =>
  useReplicaQuery(
    productsQueryKeys.ACTIVE_SUPPLIERS,
    'SELECT * FROM suppliers WHERE deleted_at IS NULL AND is_active = 1 ORDER BY name',
    [],
    { transform: (row) => recordOf(suppliers, row), staleTime: MINUTE_MS },
  );

/** Inactive ones too: a product may still name them. */
export const useProveedoresParaElegir = () =>
  useReplicaQuery(
    productsQueryKeys.SUPPLIER_LOOKUP,
    'SELECT id, name, is_active FROM suppliers WHERE deleted_at IS NULL ORDER BY name',
    [],
    {
      transform: ({ id, name, is_active }) => ({
        id: String(id),
        name: String(name ?? ''),
        isActive: is_active === 1,
      }),
      staleTime: MINUTE_MS,
    },
  );

function selectSuppliers(list: readonly Supplier[], params: Partial<TableQuery>) {
  const search = params.globalFilter?.toLowerCase() ?? '';
  const state = wantedState(params.filters);
  const found = list.filter(
    ({ name, contactPerson, email, phone, isActive }) =>
      [name, contactPerson, email, phone].some((text) => (text ?? '').toLowerCase().includes(search)) &&
      (state === undefined || isActive === state),
  );
  return pageOf(sortRows(found, params.sorting), params);
}

export function useProveedoresQuery(params: Partial<TableQuery>, options: { retry?: number; enabled?: boolean } = {}) {
  useRefreshOnChange(['suppliers'], productsQueryKeys.SUPPLIERS);
  return useQuery({
    queryKey: productsQueryKeys.SUPPLIER_LIST(params),
    queryFn: async () => selectSuppliers(await readSuppliers(), params),
    staleTime: 5 * MINUTE_MS,
    placeholderData: keepPreviousData,
    networkMode: 'always',
    ...options,
  });
}
