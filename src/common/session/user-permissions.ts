/** What the signed-in user may do, read from the replica: once, until it is there, or live. */
import type { SqlRow } from '@main/bridge/types/db.types';
import type { AccessGrants } from '../access/effective-access';
import {
  PERMISSION_LEVELS,
  type PermissionLevel,
  type PermissionModule,
  type PermissionPair,
} from '../access/legacy-permissions';
import { grantsForRoles } from '../access/role-grants';
import { pause } from '../async/pause';
import type { PowerSyncAdapter } from '../replica/adapter';
import { watchShared } from '../replica/shared-watches';
import { UNCLOSED_SESSION_CLAUSE } from '../rules/sales/unclosed-sessions';
import type { UserRole } from './auth-state';

export interface LoadedPermissions {
  permissions: PermissionPair[];
  role: UserRole | null;
  accessGrants: AccessGrants;
  legacyPermissions: string[];
}

export interface PermissionsOwner {
  userId: string | null;
  /** The role that the token names, for a user without a main role. */
  tokenRoleId: string | null;
  /** The user had permissions here before: having none is news then, not a replica that still lacks them. */
  hadPermissions: boolean;
}

const LIVE_ROLES = `ur.user_id = ? AND ur.deleted_at IS NULL AND r.deleted_at IS NULL AND r.is_active = 1`;

/**
 * The roles and their pairs together: read apart, the first sync could fall between the two, and the user would have
 * roles without any right.
 */
const ROLES_QUERY = `SELECT r.id, r.name, r.description, r.is_system_role, r.access, ur.is_primary,
    rp.module, rp.access_level
  FROM user_roles ur JOIN "ROLES" r ON r.id = ur.role_id
  LEFT JOIN role_permissions rp ON rp.role_id = r.id AND rp.deleted_at IS NULL AND rp.is_active = 1
    AND rp.module IS NOT NULL AND rp.access_level IS NOT NULL
  WHERE ${LIVE_ROLES}`;

/** Changes whenever a role, its profile or one of its pairs does. */
const WATCH_QUERY = `SELECT r.id, r.access, rp.id AS permission_id
  FROM user_roles ur JOIN "ROLES" r ON r.id = ur.role_id
  LEFT JOIN role_permissions rp ON rp.role_id = r.id AND rp.deleted_at IS NULL AND rp.is_active = 1
  WHERE ${LIVE_ROLES}`;

const SUPER_ADMIN_QUERY = `SELECT count(*) AS roles, sum(r.key = 'super_admin') AS super_admin_roles
  FROM user_roles ur JOIN "ROLES" r ON r.id = ur.role_id WHERE ${LIVE_ROLES}`;

/** In how many ways somebody was dismissed: the account is inactive, the employment, or both. */
const DISMISSALS_QUERY = `SELECT (u.is_active = 0) + EXISTS (SELECT 1 FROM "EMPLOYEES" e
    WHERE e.user_id = u.id AND +e.is_active = 0 AND +e.deleted_at IS NULL) AS dismissals
  FROM "USERS" u WHERE u.id = ?`;

/** Nothing while the user has a drawer open: that one still belongs to the branch where it was opened. */
const BRANCH_QUERY = `SELECT u.branch_id FROM "USERS" u
  WHERE u.id = ? AND u.branch_id IS NOT NULL AND NOT EXISTS (SELECT 1 FROM cash_register_sessions s
    WHERE s.user_id = u.id AND +s.${UNCLOSED_SESSION_CLAUSE} AND +s.deleted_at IS NULL)`;

const LOAD_ATTEMPTS = 26;
const LOAD_PAUSE_MS = 100;
const CLAIM_CHECKS = 10;
const CLAIM_PAUSE_MS = 1000;

const NO_PERMISSIONS: LoadedPermissions = { permissions: [], role: null, accessGrants: {}, legacyPermissions: [] };

export function createPermissionReader(getReplica: () => Promise<PowerSyncAdapter>) {
  /** Throws when the replica can't be read: a failed read says nothing about anybody's roles. */
  async function read(sql: string, userId: string): Promise<SqlRow[]> {
    const answer = await (await getReplica()).query(sql, [userId]);
    if (!answer.success) throw new Error(answer.error.message);
    return answer.data;
  }

  /** Null when nothing can be said: the read failed, or the replica doesn't hold the user's roles yet. */
  async function loadUserPermissions({
    userId,
    tokenRoleId,
    hadPermissions,
  }: PermissionsOwner): Promise<LoadedPermissions | null> {
    if (!userId) return null;
    try {
      const rows = await read(ROLES_QUERY, userId);
      if (rows.length > 0) return permissionsOf(rows, tokenRoleId);
      if (!hadPermissions) return null;
      const status = await (await getReplica()).getStatus();
      return status.success && status.data.hasSynced ? NO_PERMISSIONS : null;
    } catch (error) {
      console.error('[authStore] loadUserPermissions from PowerSync failed:', error);
      return null;
    }
  }

  /** The first sign-in on a computer is quicker than the replica that it starts. */
  async function loadPermissionsWithRetry(owner: PermissionsOwner): Promise<LoadedPermissions | null> {
    for (let attempt = 1; ; attempt++) {
      const loaded = await loadUserPermissions(owner);
      if (loaded || attempt === LOAD_ATTEMPTS) return loaded;
      await pause(LOAD_PAUSE_MS);
    }
  }

  /** Returns what ends it. */
  function watch(sql: string, userId: string, onResult: (rows: SqlRow[]) => void): () => void {
    let isStopped = false;
    let stopWatch = () => {};
    getReplica().then(
      (replica) => {
        // Shared ones start again after a failure, as when the replica is still being opened.
        if (!isStopped) stopWatch = watchShared(replica, sql, [userId], { onResult, onError: () => {} });
      },
      () => {},
    );
    return () => {
      isStopped = true;
      stopWatch();
    };
  }

  /** Calls back at every change, one after the other. Returns what ends it. */
  function watchUserPermissions(userId: string, onChange: () => Promise<unknown>): () => void {
    let isStopped = false;
    let last: Promise<unknown> = Promise.resolve();
    const stopWatch = watch(WATCH_QUERY, userId, () => {
      last = last.then(() => (isStopped ? undefined : onChange()));
    });
    return () => {
      isStopped = true;
      stopWatch();
    };
  }

  /** Calls back when the account or the employment turns out to be inactive. Returns what ends it. */
  function watchForDismissal(userId: string, onDismissed: () => void): () => void {
    let known = 0;
    return watch(DISMISSALS_QUERY, userId, ([row]) => {
      const dismissals = Number(row?.dismissals ?? 0);
      if (dismissals > known) onDismissed();
      known = dismissals;
    });
  }

  /** Calls back with each branch of the account, and with null while a drawer is open. Returns what ends it. */
  function watchBranch(userId: string, onBranch: (branchId: string | null) => void): () => void {
    let known: string | null = null;
    return watch(BRANCH_QUERY, userId, ([row]) => {
      const branchId = row ? String(row.branch_id) : null;
      if (branchId === known) return;
      known = branchId;
      onBranch(branchId);
    });
  }

  /** Whether the replica backs the token's word that the user is a super administrator; null while it can't tell. */
  async function confirmSuperAdminInReplica(userId: string): Promise<boolean | null> {
    const [row] = await read(SUPER_ADMIN_QUERY, userId).catch(() => []);
    return row?.roles ? Number(row.super_admin_roles) > 0 : null;
  }

  /** Resolves to false once the replica denies the claim. A replica that never tells leaves the privilege. */
  async function superAdminClaimHolds(userId: string): Promise<boolean> {
    for (let check = 1; ; check++) {
      const isConfirmed = await confirmSuperAdminInReplica(userId);
      if (isConfirmed !== null || check === CLAIM_CHECKS) return isConfirmed ?? true;
      await pause(CLAIM_PAUSE_MS);
    }
  }

  return {
    loadUserPermissions,
    loadPermissionsWithRetry,
    watchUserPermissions,
    watchForDismissal,
    watchBranch,
    superAdminClaimHolds,
  };
}

export type PermissionReader = ReturnType<typeof createPermissionReader>;

/** A row for each pair of each role; a role without any has one row, without a module. */
function permissionsOf(rows: SqlRow[], tokenRoleId: string | null): LoadedPermissions {
  const roles = new Map(rows.map((role) => [String(role.id), role]));
  const pairs = rows.filter((row) => {
    if (row.module === null) return false;
    const isKnown = PERMISSION_LEVELS.includes(row.access_level as PermissionLevel);
    if (!isKnown) console.warn('[authStore] Unknown access_level, skipping:', row);
    return isKnown;
  });
  const textOf = ({ module, access_level: level }: SqlRow) => `${module}:${level}`;
  const { grants, unreadable, legacyPairs } = grantsForRoles(
    [...roles].map(([roleId, { access }]) => ({
      roleId,
      access,
      pairs: [...new Set(pairs.filter((pair) => pair.id === roleId).map(textOf))],
    })),
  );
  const held = new Map(
    pairs
      .filter(({ id }) => !unreadable.includes(String(id)))
      .map((pair) => [
        textOf(pair),
        {
          module: pair.module as PermissionModule,
          accessLevel: pair.access_level as PermissionLevel,
          description: null,
        },
      ]),
  );
  const primary = rows.find((role) => role.is_primary === 1);
  return {
    permissions: [...held.values()],
    role: primary
      ? {
          id: String(primary.id),
          name: String(primary.name),
          description: primary.description as string | null,
          isSystemRole: primary.is_system_role === 1,
        }
      : { id: tokenRoleId ?? '', name: '', description: null, isSystemRole: false },
    accessGrants: grants,
    legacyPermissions: legacyPairs,
  };
}
