/** What a caller may do: the desk's access model, applied to the roles that the user has in the database right now. */
import { randomUUID } from 'node:crypto';
import { accessIndex, type AccessKey } from '@/common/access/access-tree';
import {
  PERMISSION_MODULE_LABELS,
  type PairText,
  type PermissionLevel,
  type PermissionModule,
} from '@/common/access/legacy-permissions';
import { grantsForRoles } from '@/common/access/role-grants';
import { allowsAction, SENSITIVE_ACTIONS, type SensitiveAction } from '@/common/access/sensitive-actions';
import { canAccessNode, type AccessState } from '@/common/access/session-access';
import type { TableDefinition } from '@main/powersync/tables/define-table';
import type { Bookkeeper } from './bookkeeper';
import { storeDrop } from './drops';
import { Refusal } from './errors';
import type { Row } from './rows';
import { staffRolesOf } from './staff-roles';
import type { Store } from './store';

/**
 * - A pair, "inventory:update": the usual choice. The `help` of an action in `src/common/access/tree` names it.
 * - An access key, "users.detail.edit": where lesser actions carry the same pair. Every cashier holds
 *   "employees:update", for clocking colleagues out.
 * - A name of `SENSITIVE_ACTIONS`, "anularVenta": where the screens ask for it.
 */
type SingleRight = PairText | AccessKey | SensitiveAction;

/**
 * What a route needs: one right, any one of a list, or "any-staff" (a staff role and nothing more).
 *
 * Queued uploads go up under whoever signs in next at that computer, and a 403 drops their whole transaction. So a
 * record of something that has already happened is "any-staff"; if it moved money, see `reportIfUnauthorized`.
 */
export type Right = SingleRight | readonly [SingleRight, ...SingleRight[]] | 'any-staff';

export interface UserAccess extends AccessState {
  isStaff: boolean;
  /** Of all the user's roles. */
  pairs: ReadonlySet<string>;
}

export function accessOf(store: Store, userId: string): UserAccess {
  const roles = staffRolesOf(store, userId);
  const { grants, legacyPairs } = grantsForRoles(roles);
  return {
    isAuthenticated: true,
    isStaff: roles.length > 0,
    isSuperAdmin: roles.some(({ key }) => key === 'super_admin'),
    accessGrants: grants,
    legacyPermissions: legacyPairs,
    preview: null,
    pairs: new Set(roles.flatMap(({ pairs }) => pairs)),
  };
}

interface Caller extends Bookkeeper {
  access: UserAccess;
}

const isPair = (right: SingleRight): right is PairText => right.includes(':');
const isNamedAction = (right: SingleRight): right is SensitiveAction => right in SENSITIVE_ACTIONS;

export function hasRight(access: UserAccess, right: Right): boolean {
  if (right === 'any-staff') return access.isStaff;
  if (typeof right !== 'string') return right.some((one) => hasRight(access, one));
  if (isPair(right)) return access.isSuperAdmin || access.pairs.has(right);
  return isNamedAction(right) ? allowsAction(access, right) : canAccessNode(access, right);
}

/** The desk looks this up in the access tree to name the right. */
const keyOrPairOf = (right: SingleRight) => (isNamedAction(right) ? SENSITIVE_ACTIONS[right].keys[0] : right);

const LEVEL_LABELS: Record<PermissionLevel, string> = {
  read: 'lectura',
  create: 'creación',
  update: 'edición',
  delete: 'eliminación',
  admin: 'administración',
};

function refusalText(right: Right): string {
  if (right === 'any-staff') return 'Este usuario no tiene acceso al escritorio.';
  const name = keyOrPairOf(typeof right === 'string' ? right : right[0]);
  if (!isPair(name)) return `Se requiere el permiso «${accessIndex.nodes.get(name)!.def.label}».`;
  const [module, level] = name.split(':') as [PermissionModule, PermissionLevel];
  return `Se requiere el permiso de ${PERMISSION_MODULE_LABELS[module]} (${LEVEL_LABELS[level]}).`;
}

/** Refuses with 403. The API calls it with the route's right; a handler, for a part of the body that needs more. */
export function requireRight({ access }: Pick<Caller, 'access'>, right: Right): void {
  if (!hasRight(access, right)) throw new Refusal(403, refusalText(right), { code: 'FORBIDDEN' });
}

function reportUnauthorized(call: Caller, right: SingleRight, table: TableDefinition, rowId: string, opType: string) {
  storeDrop(call, {
    reason: 'ACCESS_ACTION_UNAUTHORIZED',
    tableName: table.name,
    rowId,
    opType,
    errorMessage: keyOrPairOf(right),
    occurredAt: call.clock.iso(),
    clientEventId: randomUUID(),
  });
}

/** For money that has already moved: it is stored anyway, and listed on the sync errors page if the right is missing. */
export function reportIfUnauthorized(
  call: Caller,
  right: SingleRight,
  table: TableDefinition,
  rowId: string,
  opType: 'PUT' | 'PATCH' = 'PUT',
): void {
  if (!hasRight(call.access, right)) reportUnauthorized(call, right, table, rowId, opType);
}

/** Columns that only the holder of a right may change. */
export interface ProtectedColumns {
  columns: readonly string[];
  right: SingleRight;
  /** What a change of the other columns alone needs. */
  rowRight: Right;
}

/**
 * A change of a protected column without its right is ignored and listed on the sync errors page with the caller's name,
 * and the rest of the row is saved. Any other change needs the row's ordinary right, so none is saved unnoticed.
 */
export function ignoreUnauthorized(
  call: Caller,
  { columns, right, rowRight }: ProtectedColumns,
  table: TableDefinition,
  current: Row,
  changes: Row,
): Row {
  if (hasRight(call.access, right)) return changes;
  if (columns.some((column) => column in changes && changes[column] !== current[column]))
    reportUnauthorized(call, right, table, String(current.id), 'PATCH');
  else requireRight(call, rowRight);
  return Object.fromEntries(Object.entries(changes).filter(([column]) => !columns.includes(column)));
}
