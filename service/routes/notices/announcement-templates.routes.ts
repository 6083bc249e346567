/** Saved texts for announcements to members. */
import { announcementTemplates } from '@main/powersync/tables/engagement.tables';
import { crudRoutes } from '../../core/crud-routes';
import { changeRow, findOwn } from '../../core/resources';

export default [
  ...crudRoutes({
    path: '/announcement-templates',
    table: announcementTemplates,
    rights: { create: 'settings:create', update: 'settings:update', delete: 'settings:delete' },
    // Two desks may each make the first edit of a factory template. As with any edit, the later one holds.
    beforeCreate(call, row) {
      const id = String(row.id);
      if (findOwn(call, announcementTemplates, id))
        changeRow(call, announcementTemplates, id, { category: null, target_role_keys: null, ...row });
      return { ...row, created_by_user_id: call.session.userId };
    },
    // For good: the edit of a factory template always has the same id, which must be free again once it is restored.
    // A row that is gone already is no failure, since two desks may restore the same template.
    remove(call, table, id) {
      if (findOwn(call, table, id)) call.store.run('DELETE FROM announcement_templates WHERE id = ?', id);
      return { id };
    },
  }),
];
