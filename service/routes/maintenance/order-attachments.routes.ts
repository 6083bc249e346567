/** Photos attached to maintenance orders. */
import { maintenanceOrderAttachments } from '@main/powersync/tables/maintenance.tables';
import { crudRoutes, setCallerAs } from '../../core/crud-routes';

export default [
  ...crudRoutes({
    path: '/maintenance-order-attachments',
    table: maintenanceOrderAttachments,
    rights: {
      create: ['maintenance:create', 'maintenance:update'],
      update: 'maintenance:update',
      delete: ['maintenance:delete', 'maintenance:update'],
    },
    fields: 'orderId r2Key mimeType uploadedByKind',
    beforeCreate: setCallerAs('uploaded_by_user_id'),
  }),
];
