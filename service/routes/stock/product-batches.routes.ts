/** Batches of products that expire. */
import { productBatches } from '@main/powersync/tables/products.tables';
import { crudRoutes } from '../../core/crud-routes';

export default [
  ...crudRoutes({
    path: '/product-batches',
    table: productBatches,
    rights: {
      create: ['inventory:create', 'inventory:update'],
      update: 'inventory:update',
      delete: 'inventory:delete',
    },
    fields: 'productId quantity expirationDate status resolutionType resolvedAt resolvedBy notes',
  }),
];
