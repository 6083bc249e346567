/** Photos attached to maintenance orders. */
import { maintenanceOrderAttachments } from '@main/powersync/tables/maintenance.tables';
import { crudRoutes, setCallerAs } from '../../core/crud-routes';
import { requirePhotos } from './order-photos';

/**
 * Puts the signed-in user in the uploader's column, so the body has no say in it.
 */
const setUploader = setCallerAs('uploaded_by_user_id');

export default [
  ...crudRoutes({
    path: '/maintenance-order-attachments',
    table: maintenanceOrderAttachments,
    rights: {
      create: ['maintenance:create', 'maintenance:update'],
      update: 'maintenance:update',
      delete: ['maintenance:delete', 'maintenance:update'],
    },
    beforeCreate(call, row) {
      requirePhotos(call, String(row.order_id), [{ r2Key: String(row.r2_key) }]);
      // The kind is set after the row is spread, so whatever the client sent for it is replaced.
      return setUploader(call, { ...row, uploaded_by_kind: 'STAFF' });
    },
    beforeUpdate(call, changes, current) {
      // A change may bring one of the two fields alone, so it is laid over the stored row first.
      // Moving a photo to another order without a new key fails, as the stored key lies in the old
      // order's folder.
      const { order_id, r2_key } = { ...current, ...changes };
      requirePhotos(call, String(order_id), [{ r2Key: String(r2_key) }]);
      // Who sent a photo never changes.
      const { uploaded_by_kind: _, ...others } = changes;
      return others;
    },
  }),
];
