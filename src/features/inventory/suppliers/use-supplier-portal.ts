/** Suppliers' access to their portal, and the directory of verified suppliers. */
import { productsQueryKeys } from '@/features/inventory/records/public/products-queries';
import { portalOf } from '@/features/people/provider-access/public/provider-portal';
import { suppliers } from '@main/powersync/tables/products.tables';

/**
 * portalOf builds the hooks and the directory's source from these settings; the source is renamed
 * on the way out.
 */
export const {
  useAccesoAlPortal,
  useQuitarAcceso,
  fuente: FUENTE_DE_PROVEEDORES,
} = portalOf({
  resource: '/suppliers',
  directoryPath: '/suppliers/directory',
  table: suppliers.name,
  // Begins with the suppliers' own key and ends with text and city, so each search has its own
  // entry.
  directoryKey: (text, city) => [...productsQueryKeys.SUPPLIERS, 'directory', text, city],
});
