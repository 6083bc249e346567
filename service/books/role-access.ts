/** Stores what a role gives: its profile, and in `role_permissions` the pairs that the profile carries. */
import { ACCESS_PROFILE_VERSION, ACCESS_TREE_REVISION } from '@/common/access/access-profile';
import type { AccessGrants } from '@/common/access/effective-access';
import { evaluateAccess } from '@/common/access/session-access';
import { rolePermissions, roles } from '@main/powersync/tables/users.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import type { RowOf } from '../core/rows';

interface Permission {
  id: string;
  module: string;
  access_level: string;
}

export function storeRoleAccess({ store, clock }: Bookkeeper, roleId: string, grants: AccessGrants): void {
  const access = JSON.stringify({ v: ACCESS_PROFILE_VERSION, rev: ACCESS_TREE_REVISION, grants });
  store.update(roles, roleId, { access });
  const { gym_id } = store.find(roles, roleId)!;
  const carried = evaluateAccess(grants).compiled;
  const rows = store.all<RowOf<typeof rolePermissions>>('SELECT * FROM role_permissions WHERE role_id = ?', roleId);
  for (const { id, module, access_level } of store.all<Permission>('SELECT * FROM "PERMISSIONS"')) {
    // A role has at most one row for a permission, so a deleted one is brought back.
    const row = rows.find(({ permission_id }) => permission_id === id);
    if (!carried.has(`${module}:${access_level}`)) {
      if (row && !row.deleted_at) store.update(rolePermissions, row.id, { deleted_at: clock.iso() });
    } else if (!row)
      store.insert(rolePermissions, { role_id: roleId, gym_id, permission_id: id, module, access_level });
    else if (row.deleted_at || !row.is_active)
      store.update(rolePermissions, row.id, { deleted_at: null, is_active: true });
  }
}
