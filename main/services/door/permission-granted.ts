/** Whether a user holds a permission, by the replica: doors are opened without internet too. */
import type { PermissionLevel, PermissionModule } from '@/common/access/legacy-permissions';
import type { ReplicaAccess } from '../access/access-context';

const GRANTING_ROLE = `
  SELECT 1 FROM user_roles ur JOIN "ROLES" r ON r.id = ur.role_id AND r.is_active = 1 AND +r.deleted_at IS NULL
  WHERE ur.user_id = ? AND +ur.deleted_at IS NULL AND (r.key = 'super_admin' OR EXISTS (
    SELECT 1 FROM role_permissions p
    WHERE p.role_id = r.id AND p.module = ? AND p.access_level = ? AND p.is_active = 1 AND +p.deleted_at IS NULL))
  LIMIT 1`;

/** No level implies another. A failed read grants nothing. */
export async function permissionGranted(
  replica: ReplicaAccess,
  userId: string,
  module: PermissionModule,
  level: PermissionLevel,
): Promise<boolean> {
  return (await replica.getOptional(GRANTING_ROLE, [userId, module, level]).catch(() => null)) !== null;
}
