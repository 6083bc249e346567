/** Saved texts for announcements to members. */
import { announcementTemplates } from '@main/powersync/tables/engagement.tables';
import { crudRoutes, setCallerAs } from '../../core/crud-routes';
import { findOwn } from '../../core/resources';

export default [
  ...crudRoutes({
    path: '/announcement-templates',
    table: announcementTemplates,
    rights: { create: 'settings:create', update: 'settings:update', delete: 'settings:delete' },
    fields: 'title body category targetRoleKeys',
    beforeCreate: setCallerAs('created_by_user_id'),
    // For good: the edit of a factory template always has the same id, which must be free again once it is restored.
    // A row that is gone already is no failure, since two desks may restore the same template.
    remove(call, table, id) {
      if (findOwn(call, table, id)) call.store.run('DELETE FROM announcement_templates WHERE id = ?', id);
      return { id };
    },
  }),
];
