/** What a product's form chooses from: categories, units and suppliers. */
import { combineReads, unwrapRead } from '@/common/async/read';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { useProductCategoryLookup } from '@/features/inventory/categories/public/product-categories';
import { useUnitsOfMeasure } from '@/features/inventory/units/public/units-of-measure';
import { useProveedoresParaElegir } from '../public/suppliers';

/** While they are read, and when they can't be, the lists are empty and `loadingData` is true. */
export function useSheetLookups() {
  const { data, error, refetch } = combineReads({
    categories: useProductCategoryLookup(),
    units: useUnitsOfMeasure(),
    suppliers: unwrapRead(useProveedoresParaElegir()),
  });
  const { categories = [], units = [], suppliers = [] } = data ?? {};
  return {
    categories,
    units,
    suppliers,
    loadingData: data === undefined,
    failure: error && (
      <Alert
        kind="danger"
        title="Error al cargar datos"
        action={
          <Button size="small" variant="neutral" onClick={refetch}>
            Reintentar
          </Button>
        }
      >
        No se pudieron cargar las categorías, unidades o proveedores
      </Alert>
    ),
  };
}
