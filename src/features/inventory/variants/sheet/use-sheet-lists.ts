/** What the selects of the variants sheet offer. */
import { combineReads } from '@/common/async/read';
import { useRows } from '@/common/replica/use-rows';
import { productCategories, suppliers, unitOfMeasures } from '@main/powersync/tables/products.tables';
import type { ProductCategory, Supplier, UnitOfMeasure } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';

export interface SheetLists {
  categories: readonly ProductCategory[];
  units: readonly UnitOfMeasure[];
  suppliers: readonly Supplier[];
  /**
   * One state for the three selects together, not one for each.
   */
  isLoading: boolean;
}

/**
 * The last part must differ for each list, since their rows have different shapes.
 */
const keyOf = (list: string) => ['inventory', 'variant-sheet', list];
/**
 * The table's name is pasted into the SQL, not bound, so pass only names that come from a table
 * definition. Soft-deleted rows aren't offered, even if something still refers to them.
 */
const listSql = (table: string) => `SELECT * FROM ${table} WHERE deleted_at IS NULL ORDER BY name`;

/** Empty while they are read, and when they can't be: `error` then says so. */
export function useSheetLists(): SheetLists & { error: { message: string } | null; refetch: () => unknown } {
  const categories = useRows(keyOf('categorias'), listSql(productCategories.name), [], {
    transform: (row) => recordOf(productCategories, row),
  });
  const units = useRows(keyOf('unidades'), listSql(unitOfMeasures.name), [], {
    transform: (row) => recordOf(unitOfMeasures, row),
  });
  const providers = useRows(keyOf('proveedores'), listSql(suppliers.name), [], {
    transform: (row) => recordOf(suppliers, row),
  });
  // Only the state is merged. Each list takes its own `data`, so one that has arrived is returned
  // while another is still being read.
  const { isLoading, error, refetch } = combineReads({ categories, units, providers });
  return {
    categories: categories.data ?? [],
    units: units.data ?? [],
    suppliers: providers.data ?? [],
    isLoading,
    error,
    refetch,
  };
}
