/** The roles of a user: held and changed on the server alone, offered from the replica. */
import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { refreshUnwatched } from '@/common/query-keys';
import { useReplicaQuery } from '@/common/replica/use-replica-query';
import { pathOf, type RequestOptions } from '@/common/rest/api-client';
import { wrapApiResult } from '@/common/rest/api-result';
import { restCall } from '@/common/server/rest-calls';
import { notSentResult } from '@/common/server/server-error';
import { useServerAction } from '@/common/server/use-server-action';
import { createApiClient, usersService } from '@/common/session/session';
import { useGymContext } from '@/common/session/use-gym-context';
import { compareSpanish } from '@/common/text/collation';
import { type ResultEnvelope, unwrapApiResponse } from '@main/bridge/envelope';
import type { RecordOf } from '@main/powersync/tables/define-table';
import { recordOf } from '@main/powersync/tables/rows';
import { roles } from '@main/powersync/tables/users.tables';

/** What a user may do is the union of their roles; one of them is marked as the main one. */
export interface UserRoleAssignment {
  roleId: string;
  isPrimary: boolean;
  name: string;
}

export interface RoleCatalogueEntry {
  id: string;
  key?: string | null;
  name: string;
  /** Null: the same for every gym. */
  gymId: string | null;
}

/** The whole new set. */
export interface UserRolesUpdate {
  roleIds: string[];
  primaryRoleId: string;
}

const users = createApiClient('/users');
const permissions = createApiClient('/permissions');

const rolesPathOf = (userId: string) => pathOf(userId, '/roles');

/** The cache shall know of the failure. */
const dataOf = async <T>(answer: Promise<ResultEnvelope<T>>): Promise<T> =>
  unwrapApiResponse(await answer, 'Error').data;

const readUserRoles = (userId: string) =>
  wrapApiResult(() => users.get<UserRoleAssignment[] | null>(rolesPathOf(userId)), 'No se pudieron cargar los roles');

export function useUserRoles(userId: string | null | undefined) {
  return useQuery({
    queryKey: ['userRoles', userId ?? ''],
    queryFn: async () => (await dataOf(readUserRoles(userId!))) ?? [],
    enabled: Boolean(userId),
    staleTime: 0,
    retry: false,
  });
}

/** Every role that can be given. Suppliers get theirs with their access. */
export function useAvailableRoles() {
  return useQuery({
    queryKey: ['availableRoles'],
    queryFn: async () => {
      const load = () => permissions.get<{ data?: { role: RoleCatalogueEntry }[] } | null>('/roles');
      const body = await dataOf(wrapApiResult(load, 'No se pudo cargar el catálogo de roles'));
      const entries = Array.isArray(body?.data) ? body.data : [];
      return entries.map(({ role }) => role).filter(({ key }) => key !== 'provider');
    },
    staleTime: 0,
    retry: false,
  });
}

/**
 * A save replaces the whole set, so it starts from the roles that the user has at that moment: another desk may have
 * changed them since the screen read them. `change` gives the new set, or the reason why it can't be saved.
 */
export const useSaveUserRoles = (userId: string) =>
  useServerAction({
    send: async (change: (present: readonly UserRoleAssignment[]) => UserRolesUpdate | string, key) => {
      const present = await readUserRoles(userId);
      if (!present.success) return notSentResult(present.error.message);
      const update = change(present.data ?? []);
      if (typeof update === 'string') return notSentResult(update);
      return restCall(users, 'patch', rolesPathOf(userId), update, 'No se pudieron guardar los roles', key);
    },
    mayHaveHappened: 'los roles sí se hayan guardado',
    invalidate: (cache) => refreshUnwatched(cache, ['userRoles', userId]),
  });

export type AssignableRole = RecordOf<typeof roles>;

/** Roles of every gym first, so that the gym's own role takes the place of one with the same key. */
export const ASSIGNABLE_ROLES_SQL = `SELECT * FROM "ROLES"
  WHERE deleted_at IS NULL AND COALESCE(is_system_role, 0) = 0 AND COALESCE(is_active, 1) = 1
    AND (gym_id = ? OR gym_id IS NULL)
  ORDER BY gym_id IS NOT NULL, name COLLATE NOCASE`;

export function onePerKey(found: readonly AssignableRole[]): AssignableRole[] {
  const byKey = new Map(found.map((role) => [role.key?.trim().toLowerCase() || role.id, role]));
  return [...byKey.values()].sort((a, b) => compareSpanish(a.name, b.name));
}

export function useAssignableRoles() {
  const { gymId } = useGymContext();
  const query = useReplicaQuery<AssignableRole>(['roles', gymId ?? ''], ASSIGNABLE_ROLES_SQL, [gymId], {
    transform: (row) => recordOf(roles, row),
  });
  const { data } = query;
  return { ...query, data: data?.success ? { ...data, data: onePerKey(data.data) } : data };
}

/** The server's own list, for screens that page through it. */
export function useUsersList(filters: RequestOptions['params']) {
  return useQuery({
    queryKey: ['users', 'list', filters],
    queryFn: () => usersService.list(filters),
    // Nothing tells the window of somebody who was hired meanwhile.
    staleTime: 0,
    placeholderData: keepPreviousData,
  });
}
