/** Suppliers' access to their portal, and the directory of verified suppliers. */
import { suppliers } from '@main/powersync/tables/products.tables';
import { SUPPLIER_DIRECTORY } from '../../books/provider-directory';
import { providerAccessRoutes } from '../users/provider-access';

/**
 * The supplier row that adding a directory entry creates is named after the company. `??` falls
 * back to the person's name only for null or undefined.
 */
export default providerAccessRoutes({
  resource: '/suppliers',
  directoryPath: '/suppliers/directory',
  table: suppliers,
  directory: SUPPLIER_DIRECTORY,
  rights: {
    read: 'inventory:read',
    create: 'resources.inventory.suppliers.create',
    edit: 'resources.inventory.suppliers.edit',
  },
  newRow: ({ name, company }) => ({ name: company ?? name }),
  // Written again when an earlier supplier is linked anew, whereas the name from `newRow` is set
  // on insert only.
  contactOf: ({ name, phone, email }) => ({ contact_person: name, phone, email }),
});
