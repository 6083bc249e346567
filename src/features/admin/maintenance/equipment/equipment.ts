/** The gym's machines: reads and changes. */
import { useMemo } from 'react';
import { mapRead } from '@/common/async/read';
import { selectPage } from '@/common/data-table/rows-in-memory';
import type { TableQuery } from '@/common/data-table/table-query';
import { useLocalWrite } from '@/common/replica/use-local-write';
import { type ReadOptions, useRecord, useRows } from '@/common/replica/use-rows';
import { sqlSpanishOrder } from '@/common/text/collation';
import type { SqlRow } from '@main/bridge/types/db.types';
import { equipment } from '@main/powersync/tables/maintenance.tables';
import type { Equipment } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';
import { maintenanceQueryKeys, useMaintenanceBranch } from '../maintenance-queries';
import { type EquipmentChanges, equipmentLocalService } from './equipment-local-service';

/**
 * Reads the machines from the local database with SQL and changes them through the local service,
 * each behind a hook. Both reads leave out deleted rows and share the branch's clause and its
 * parameters. The table hook runs no query of its own: it takes the full list and searches and
 * pages it in memory.
 */
export type { Equipment };

/**
 * Shared by the list and the single read, so that both give a machine in the same shape.
 */
const equipmentOf = (row: SqlRow): Equipment => recordOf(equipment, row);

/** Of the branch and without a branch, by name; retired ones too. */
export function useEquipmentList(options: ReadOptions = {}) {
  const { branchId, params, equipmentClause } = useMaintenanceBranch();
  return useRows<Equipment>(
    maintenanceQueryKeys.EQUIPMENT(branchId),
    `SELECT * FROM equipment WHERE deleted_at IS NULL ${equipmentClause} ORDER BY ${sqlSpanishOrder('name')}`,
    params,
    { ...options, transform: equipmentOf },
  );
}

/**
 * The id's placeholder stands before the branch's clause, so the id must come first among the
 * parameters. Without an id the hook still runs, as hooks must, but the read is disabled.
 */
export function useEquipmentById(id: string | undefined) {
  const { branchId, params, equipmentClause } = useMaintenanceBranch();
  return useRecord<Equipment>(
    maintenanceQueryKeys.EQUIPMENT_BY_ID(id ?? '', branchId),
    `SELECT * FROM equipment WHERE id = ? AND deleted_at IS NULL ${equipmentClause}`,
    [id ?? null, ...params],
    { transform: equipmentOf, enabled: Boolean(id) },
  );
}

const SEARCHED = ['name', 'brand', 'model', 'serialNumber', 'location'] as const;

/**
 * The page is worked out again when the rows or the `params` object change; a caller that builds a
 * new object on each render loses the memo.
 */
export function useEquipmentTable(params: Partial<TableQuery>, { enabled }: { retry?: 0; enabled?: boolean } = {}) {
  const all = useEquipmentList({ enabled });
  return useMemo(() => mapRead(all, (rows) => selectPage(rows, params, SEARCHED)), [all, params]);
}

export const useCreateEquipment = () =>
  useLocalWrite({
    write: equipmentLocalService.create,
    failure: 'No se pudo crear el equipo',
  });

export const useUpdateEquipment = () =>
  useLocalWrite({
    // The write takes a single input, so the id and the changes travel together and are split
    // here.
    write: ({ id, data }: { id: string; data: EquipmentChanges }) => equipmentLocalService.update(id, data),
    failure: 'No se pudo actualizar el equipo',
  });

export const useDeleteEquipment = () =>
  useLocalWrite({
    write: equipmentLocalService.delete,
    failure: 'No se pudo eliminar el equipo',
  });
