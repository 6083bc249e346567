/** Saved texts for announcements to members. */
import { announcementTemplates } from '@main/powersync/tables/engagement.tables';
import { crudRoutes, setCallerAs } from '../../core/crud-routes';

/**
 * The author's column is not among the fields taken from the body: the hook supplies it on
 * creation, and an update has no such hook.
 */
export default [
  ...crudRoutes({
    path: '/announcement-templates',
    table: announcementTemplates,
    rights: { create: 'settings:create', update: 'settings:update', delete: 'settings:delete' },
    fields: 'title body category targetRoleKeys',
    beforeCreate: setCallerAs('created_by_user_id'),
  }),
];
