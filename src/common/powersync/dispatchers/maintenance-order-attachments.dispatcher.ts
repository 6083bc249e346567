/** Photos attached to maintenance orders. */
import { maintenanceOrderAttachments } from '@main/powersync/tables/maintenance.tables';
import { createRestDispatcher } from '../base.dispatcher';

/**
 * Attachments go out as rows of their own, apart from the order's request.
 */
export default [createRestDispatcher(maintenanceOrderAttachments, '/maintenance-order-attachments')];
