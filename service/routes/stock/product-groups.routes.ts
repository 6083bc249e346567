/** Product categories and groups of variants. */
import { productCategories, productVariantGroups } from '@main/powersync/tables/products.tables';
import { crudRoutes } from '../../core/crud-routes';
import { Refusal } from '../../core/errors';

/**
 * Both resources take their routes from `crudRoutes`, and only categories add a check before a
 * deletion.
 */
export default [
  ...crudRoutes({
    path: '/product-categories',
    table: productCategories,
    rights: { create: 'inventory:create', update: 'inventory:update', delete: 'inventory:delete' },
    // A product counts while its `deleted_at` is null, so a category is free again once its last
    // product is deleted. Throwing here ends the call with a 409 before the category is touched.
    beforeDelete({ store }, id) {
      if (store.get('SELECT 1 FROM products WHERE category_id = ? AND deleted_at IS NULL', id))
        throw new Refusal(409, 'La categoría tiene productos asignados', { code: 'FK_CONSTRAINT_VIOLATION' });
    },
  }),
  ...crudRoutes({
    path: '/product-variant-groups',
    table: productVariantGroups,
    // Editing a product may start its group, or leave the group empty.
    rights: {
      create: ['inventory:create', 'inventory:update'],
      update: 'inventory:update',
      delete: ['inventory:delete', 'inventory:update'],
    },
  }),
];
