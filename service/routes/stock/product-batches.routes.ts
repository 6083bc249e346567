/** Batches of products that expire. */
import { productBatches } from '@main/powersync/tables/products.tables';
import { crudRoutes } from '../../core/crud-routes';
import { requireRight } from '../../core/rights';

/** What says that a batch is closed, and how. */
const RESOLUTION = new Set(['status', 'resolution_type', 'resolved_at', 'resolved_by', 'notes']);

export default [
  ...crudRoutes({
    path: '/product-batches',
    table: productBatches,
    rights: {
      create: ['inventory:create', 'inventory:update'],
      update: 'any-staff',
      delete: 'inventory:delete',
    },
    beforeUpdate(call, changes) {
      // Its pieces have left the stock already, and this may be uploaded under the next user.
      const isResolution = changes.status === 'RESOLVED' && Object.keys(changes).every((name) => RESOLUTION.has(name));
      if (!isResolution) requireRight(call, 'inventory:update');
      return changes;
    },
  }),
];
