/** The technicians whom the gym calls: reads and changes of its own list. */
import { useMemo } from 'react';
import { mapRead } from '@/common/async/read';
import { selectPage } from '@/common/data-table/rows-in-memory';
import type { TableQuery } from '@/common/data-table/table-query';
import { useLocalWrite } from '@/common/replica/use-local-write';
import { type ReadOptions, useRows } from '@/common/replica/use-rows';
import { sqlSpanishOrder } from '@/common/text/collation';
import { maintenanceProviders } from '@main/powersync/tables/maintenance.tables';
import type { MaintenanceProvider } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';
import { maintenanceQueryKeys } from '../maintenance-queries';
import { maintenanceProvidersLocalService, type ProviderInput } from './providers-local-service';

/**
 * Lets screens take the row type from the same module as its hooks.
 */
export type { MaintenanceProvider };

/** By name, in all branches; those who take no new orders too. */
export const useMaintenanceProviders = (options: ReadOptions = {}) =>
  useRows<MaintenanceProvider>(
    maintenanceQueryKeys.PROVIDERS,
    `SELECT * FROM maintenance_providers WHERE deleted_at IS NULL ORDER BY ${sqlSpanishOrder('name')}`,
    [],
    { ...options, transform: (row) => recordOf(maintenanceProviders, row) },
  );

/**
 * The fields that the table's search text is matched against. Portal state and notes are not among
 * them.
 */
const SEARCHED = ['name', 'company', 'phone', 'email', 'specialty'] as const;

/**
 * Reads the full list and does the searching and paging in memory, so a change of `params` needs
 * no new query. The memo recomputes when the read or the `params` object changes; callers should
 * keep `params` stable between renders.
 */
export function useProvidersTable(params: Partial<TableQuery>, { enabled }: { retry?: 0; enabled?: boolean } = {}) {
  const all = useMaintenanceProviders({ enabled });
  return useMemo(() => mapRead(all, (rows) => selectPage(rows, params, SEARCHED)), [all, params]);
}

/**
 * The method is passed detached from its object, which works because `create` doesn't use `this`.
 * It would break if it came to call a sibling through `this`.
 */
export const useCreateProvider = () =>
  useLocalWrite({
    write: maintenanceProvidersLocalService.create,
    failure: 'No se pudo crear el proveedor',
  });

export const useUpdateProvider = () =>
  useLocalWrite({
    // A write takes a single argument, so id and changes travel in one object and are separated
    // here for the service.
    write: ({ id, data }: { id: string; data: Partial<ProviderInput> }) =>
      maintenanceProvidersLocalService.update(id, data),
    failure: 'No se pudo actualizar el proveedor',
  });

export const useDeleteProvider = () =>
  useLocalWrite({
    write: maintenanceProvidersLocalService.delete,
    failure: 'No se pudo eliminar el proveedor',
  });
