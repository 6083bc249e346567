/** What a product's form chooses from: categories, units and suppliers. */
import { useEffect, useEffectEvent, useState } from 'react';
import { combineReads, unwrapRead } from '@/common/async/read';
import { Alert } from '@/common/ui/feedback/alert';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import { useProductCategoryLookup } from '@/features/inventory/categories/public/product-categories';
import { useUnitsOfMeasure } from '@/features/inventory/units/public/units-of-measure';
import { useProveedoresParaElegir } from '../public/suppliers';

interface FormWithChoices {
  getValues: (field: 'category' | 'unit' | 'supplier') => string;
  setValue: (field: 'category' | 'unit' | 'supplier', id: string) => void;
}

/**
 * While they are read, and when they can't be, the lists are empty and `loadingData` is true. A choice that another desk
 * has deleted leaves the form: the server would refuse the whole product.
 */
export function useSheetLookups(form: FormWithChoices) {
  const { data, error, refetch } = combineReads({
    categories: useProductCategoryLookup(),
    units: useUnitsOfMeasure(),
    suppliers: unwrapRead(useProveedoresParaElegir()),
  });
  const { categories = [], units = [], suppliers = [] } = data ?? {};
  const forgetDeleted = useEffectEvent(() => {
    for (const [field, list] of [
      ['category', categories],
      ['unit', units],
      ['supplier', suppliers],
    ] as const) {
      const chosen = form.getValues(field);
      if (chosen && !list.some(({ id }) => id === chosen)) form.setValue(field, '');
    }
  });
  // The cached lists may lack what has come in since a form last showed them.
  const [isFresh, setFresh] = useState(false);
  const readAnew = useEffectEvent(refetch);
  useEffect(() => {
    void Promise.resolve(readAnew()).then(() => setFresh(true));
  }, []);
  const isRead = isFresh && data !== undefined;
  useEffect(() => {
    if (isRead) forgetDeleted();
  }, [isRead, data?.categories, data?.units, data?.suppliers]);
  return {
    categories,
    units,
    suppliers,
    loadingData: data === undefined,
    failure: error && (
      <Alert kind="danger" title="Error al cargar datos" action={<RetryButton onClick={refetch} />}>
        No se pudieron cargar las categorías, unidades o proveedores
      </Alert>
    ),
  };
}
