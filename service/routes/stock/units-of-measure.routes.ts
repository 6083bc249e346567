/** Units of measure, common to all gyms. */
import { unitOfMeasures } from '@main/powersync/tables/products.tables';
import { crudRoutes } from '../../core/crud-routes';

export default [
  ...crudRoutes({
    path: '/unit-of-measures',
    table: unitOfMeasures,
    rights: { create: 'system:create', update: 'system:update', delete: 'system:delete' },
  }),
];
