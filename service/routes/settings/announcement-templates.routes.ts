/** Saved texts for announcements to members. */
import { announcementTemplates } from '@main/powersync/tables/engagement.tables';
import { byCaller, crudRoutes } from '../../core/crud-routes';

export default [
  ...crudRoutes({
    path: '/announcement-templates',
    table: announcementTemplates,
    fields: 'title body category targetRoleKeys',
    serverFields: byCaller('created_by_user_id'),
  }),
];
