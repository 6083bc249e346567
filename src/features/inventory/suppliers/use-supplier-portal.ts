/** Suppliers' access to their portal, and the directory of verified suppliers. */
import { portalOf } from '@/features/admin/provider-access/public/provider-portal';
import { invalidarProveedores, productsQueryKeys } from '@/features/inventory/products/public/products-queries';
import { suppliers } from '@main/powersync/tables/products.tables';

export const {
  useAccesoAlPortal,
  useQuitarAcceso,
  fuente: FUENTE_DE_PROVEEDORES,
} = portalOf({
  resource: '/suppliers',
  directoryPath: '/suppliers/directory',
  table: suppliers.name,
  directoryKey: (text, city) => [...productsQueryKeys.SUPPLIERS, 'directory', text, city],
  invalidate: invalidarProveedores,
});
