import type { PermissionLevel, PermissionModule } from '../access/legacy-permissions';
import type { AuthState } from './auth-state';

/** Whether the signed-in user holds one of the older permissions, whatever role is previewed. */
export const holdsOwnPair = (
  { isSuperAdmin, permissions }: AuthState,
  module: PermissionModule,
  level: PermissionLevel,
): boolean =>
  isSuperAdmin || (permissions?.some((pair) => pair.module === module && pair.accessLevel === level) ?? false);
