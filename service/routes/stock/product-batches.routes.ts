/** Batches of products that expire. */
import { productBatches } from '@main/powersync/tables/products.tables';
import { crudRoutes } from '../../core/crud-routes';

export default [
  ...crudRoutes({
    path: '/product-batches',
    table: productBatches,
    fields: 'productId quantity expirationDate status resolutionType resolvedAt resolvedBy notes',
  }),
];
