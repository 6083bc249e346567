/** The suppliers of the gym's products. */
import { suppliers } from '@main/powersync/tables/products.tables';
import { crudRoutes } from '../../core/crud-routes';

/**
 * Editing a supplier here takes `inventory:update`, whereas giving it portal access takes
 * `resources.inventory.suppliers.edit`.
 */
export default [
  ...crudRoutes({
    path: '/suppliers',
    table: suppliers,
    rights: { create: 'inventory:create', update: 'inventory:update', delete: 'inventory:delete' },
  }),
];
