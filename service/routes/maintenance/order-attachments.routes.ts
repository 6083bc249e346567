/** Photos attached to maintenance orders. */
import { maintenanceOrderAttachments } from '@main/powersync/tables/maintenance.tables';
import { byCaller, crudRoutes } from '../../core/crud-routes';

export default [
  ...crudRoutes({
    path: '/maintenance-order-attachments',
    table: maintenanceOrderAttachments,
    fields: 'orderId r2Key mimeType uploadedByKind',
    serverFields: byCaller('uploaded_by_user_id'),
  }),
];
