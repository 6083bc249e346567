/** What an element of a screen may ask of the session before it shows, and whether the session meets it. */
import type { AccessKey } from '../access/access-tree';
import type { PermissionLevel, PermissionModule } from '../access/legacy-permissions';
import type { SensitiveAction } from '../access/sensitive-actions';

export interface LegacyPair {
  module: PermissionModule;
  permissionLevel: PermissionLevel;
}

/** All that are given have to pass; of the pairs only one form is read: the single one, else `anyOf`, else `allOf`. */
export interface GuardRequirements extends Partial<LegacyPair> {
  access?: AccessKey | undefined;
  accion?: SensitiveAction | undefined;
  anyOf?: readonly LegacyPair[];
  allOf?: readonly LegacyPair[];
  /** Nobody else passes, and no super administrator while previewing a role. */
  requireSuperAdmin?: boolean;
}

export interface GuardView {
  /** Outside a preview. */
  isSuperAdmin: boolean;
  hasPermission: (module: PermissionModule, level: PermissionLevel) => boolean;
  can: (key: AccessKey) => boolean;
  allows: (action: SensitiveAction) => boolean;
}

const singlePair = ({ module, permissionLevel }: GuardRequirements): LegacyPair | null =>
  module && permissionLevel ? { module, permissionLevel } : null;

const hasLegacyRequirement = (wanted: GuardRequirements): boolean =>
  singlePair(wanted) !== null || Boolean(wanted.anyOf?.length || wanted.allOf?.length);

export const hasGuardRequirement = (wanted: GuardRequirements): boolean =>
  Boolean(wanted.requireSuperAdmin || wanted.access || wanted.accion) || hasLegacyRequirement(wanted);

export function evaluateGuardProps(wanted: GuardRequirements, view: GuardView): boolean {
  if (wanted.requireSuperAdmin || view.isSuperAdmin) return view.isSuperAdmin;
  if (wanted.accion && !view.allows(wanted.accion)) return false;
  if (wanted.access && !view.can(wanted.access)) return false;
  if (!hasLegacyRequirement(wanted)) return Boolean(wanted.accion || wanted.access);

  const holds = ({ module, permissionLevel }: LegacyPair) => view.hasPermission(module, permissionLevel);
  const single = singlePair(wanted);
  if (single) return holds(single);
  return wanted.anyOf?.length ? wanted.anyOf.some(holds) : (wanted.allOf ?? []).every(holds);
}
