/** The role being edited, and how it differs from what was last saved. */
import type { AccessGrants } from '@/common/access/effective-access';
import { ROUTES } from '@/common/routing/routes';
import { normalizeGrants, sameGrants } from '@/common/rules/roles/normalize-grants';

export interface RoleEditorSession {
  /** The same from opening the role until another is opened, also across the save that gives it an id. */
  opening: symbol;
  /** Null for a role that is not created yet. */
  roleId: string | null;
  /** These two as typed. */
  name: string;
  description: string;
  editable: boolean;
  renamable: boolean;
  /** These three as last saved; empty for a new role. */
  baselineName: string;
  baselineDescription: string;
  baseline: AccessGrants;
  /** Always normalized. */
  grants: AccessGrants;
  /** Earlier grants, the newest last. */
  history: readonly AccessGrants[];
  residue: readonly string[];
  fromLegacy: boolean;
  /** The role that a new one was copied from. */
  sourceName: string | null;
}

export type RoleToOpen = Pick<RoleEditorSession, 'roleId' | 'name' | 'description' | 'editable' | 'grants'> &
  Partial<Pick<RoleEditorSession, 'renamable' | 'residue' | 'fromLegacy' | 'sourceName'>>;

export function sessionOf(role: RoleToOpen): RoleEditorSession {
  const isNew = role.roleId === null;
  const grants = normalizeGrants(role.grants);
  return {
    opening: Symbol(),
    renamable: isNew,
    residue: [],
    fromLegacy: false,
    sourceName: null,
    ...role,
    grants,
    history: [],
    baselineName: isNew ? '' : role.name,
    baselineDescription: isNew ? '' : role.description,
    baseline: isNew ? {} : grants,
  };
}

export const hasMetaChanges = (session: RoleEditorSession): boolean =>
  session.roleId !== null &&
  session.renamable &&
  (session.name.trim() !== session.baselineName.trim() ||
    session.description.trim() !== session.baselineDescription.trim());

export function hasUnsavedChanges(session: RoleEditorSession | null): boolean {
  if (!session?.editable) return false;
  if (session.roleId === null) return session.name.trim() !== '' || Object.keys(session.grants).length > 0;
  return hasMetaChanges(session) || !sameGrants(session.grants, session.baseline);
}

export const roleDisplayName = (session: RoleEditorSession | null): string =>
  session?.name.trim() || session?.baselineName.trim() || 'Rol sin nombre';

export const NEW_ROLE_SEGMENT = 'new';

export const roleEditorPath = (roleId: string | null): string =>
  `${ROUTES.SETTINGS.ACCESS}/${roleId ?? NEW_ROLE_SEGMENT}`;
