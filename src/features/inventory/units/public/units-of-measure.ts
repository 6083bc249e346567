/** The units that products are counted in, common to all gyms: for forms, for their table, and their changes. */
import { useMemo } from 'react';
import { mapRead } from '@/common/async/read';
import { selectPage } from '@/common/data-table/rows-in-memory';
import type { TableQuery } from '@/common/data-table/table-query';
import type { QueryKey } from '@/common/query-keys';
import { useLocalWrite } from '@/common/replica/use-local-write';
import { useRows } from '@/common/replica/use-rows';
import { sqlSpanishOrder } from '@/common/text/collation';
import type { SqlRow } from '@main/bridge/types/db.types';
import { unitOfMeasures } from '@main/powersync/tables/products.tables';
import type { UnitOfMeasure } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';
import { type UnitInput, unitsOfMeasureLocalService } from '../units-local-service';

/**
 * The common start of the units' query keys; the list adds its own part to it.
 */
const UNITS: QueryKey = ['inventory', 'unit-of-measures'];

/**
 * Defined outside the hook, so the transform is the same function at each render.
 */
const unitOf = (row: SqlRow): UnitOfMeasure => recordOf(unitOfMeasures, row);

/** By name, inactive ones too. */
export const useUnitsOfMeasure = () =>
  useRows(
    [...UNITS, 'list'],
    `SELECT * FROM unit_of_measures WHERE deleted_at IS NULL ORDER BY ${sqlSpanishOrder('name')}`,
    [],
    {
      transform: unitOf,
    },
  );

/**
 * Reads the whole list and then searches, sorts and pages it in memory, which suits a short
 * catalogue. The memo compares params by identity: a caller that builds a new object at each
 * render has the page worked out again each time.
 */
export function useUnitsOfMeasureQuery(params: Partial<TableQuery>) {
  const all = useUnitsOfMeasure();
  return useMemo(
    () => mapRead(all, (list) => selectPage(list, params, ['name', 'abbreviation', 'description'])),
    [all, params],
  );
}

/**
 * A repeated abbreviation comes back from the service as a refusal with its own code, which the
 * dialogs look for; this text is the hook's general one.
 */
export const useCreateUnitOfMeasure = () =>
  useLocalWrite({
    write: unitsOfMeasureLocalService.create,
    failure: 'No se pudo crear la unidad de medida',
  });

export const useUpdateUnitOfMeasure = () =>
  useLocalWrite({
    // The write takes one argument, so id and data travel in one object and are split here for the
    // service.
    write: ({ id, data }: { id: string; data: Partial<UnitInput> }) => unitsOfMeasureLocalService.update(id, data),
    failure: 'No se pudo actualizar la unidad de medida',
  });

/**
 * The service's delete takes the bare id, so it can be passed as it is.
 */
export const useDeleteUnitOfMeasure = () =>
  useLocalWrite({
    write: unitsOfMeasureLocalService.delete,
    failure: 'No se pudo eliminar la unidad de medida.',
  });
