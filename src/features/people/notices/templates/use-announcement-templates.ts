/** The live reads behind every list of templates. */
import { useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { QUERY_KEYS } from '@/common/query-keys';
import { useRows } from '@/common/replica/use-rows';
import { useGymContext } from '@/common/session/use-gym-context';
import { sqlSpanishOrder } from '@/common/text/collation';
import type { SqlRow } from '@main/bridge/types/db.types';
import { categoryOf } from './announcement-template';
import { mergeTemplates, overrideIdsOf, type StoredTemplate } from './factory-overrides';
import { buildRoleCatalog, type RoleRow } from './role-catalog';
import { parseRoleKeys } from './role-keys';

/**
 * A missing title or body becomes an empty text, and `mergeTemplates` leaves out rows without
 * text.
 */
const toStoredTemplate = (row: SqlRow): StoredTemplate => ({
  id: String(row.id),
  title: String(row.title ?? ''),
  body: String(row.body ?? ''),
  category: categoryOf(row.category),
  targetRoleKeys: parseRoleKeys(row.target_role_keys),
});

/** While it loads, and after a failure, `templates` has the factory's only. */
export function useAnnouncementTemplates() {
  const { gymId } = useGymContext();
  // Newest first, and not run until there is a gym.
  const rows = useRows(
    QUERY_KEYS.ANNOUNCEMENTS.TEMPLATES(gymId),
    `SELECT id, title, body, category, target_role_keys FROM announcement_templates
     WHERE gym_id = ? AND deleted_at IS NULL ORDER BY ${expresionDeInstante('created_at')} DESC`,
    [gymId],
    { enabled: Boolean(gymId), transform: toStoredTemplate },
  );
  // The ids depend on the gym alone, so once derived they never grow stale; another gym has
  // another key.
  const overrideIds = useQuery({
    queryKey: ['announcementOverrideIds', gymId],
    queryFn: () => (gymId ? overrideIdsOf(gymId) : {}),
    staleTime: Infinity,
  });
  // Waits for both reads. With the rows alone, an edit could not be matched to its factory
  // template and would pass for one of the gym's own.
  const templates = useMemo(
    () => (rows.data && overrideIds.data ? mergeTemplates(rows.data, overrideIds.data) : mergeTemplates([], {})),
    [rows.data, overrideIds.data],
  );
  // `error` and `refetch` are those of the rows' read.
  return { templates, isLoading: rows.isLoading || overrideIds.isLoading, error: rows.error, refetch: rows.refetch };
}

/** Without readable roles the filters still offer those that the templates name. */
export function useAnnouncementRoleCatalog() {
  const { gymId } = useGymContext();
  // Reads shared roles and the gym's own, shared ones first. A null `is_system_role` counts as not
  // a system role. `is_active` is selected rather than filtered on, because an inactive role still
  // supplies a label.
  const { data, isLoading } = useRows<RoleRow>(
    QUERY_KEYS.ANNOUNCEMENTS.ROLE_CATALOG(gymId),
    `SELECT key, name, gym_id, is_active FROM "ROLES"
     WHERE deleted_at IS NULL AND (gym_id IS NULL OR gym_id = ?) AND COALESCE(is_system_role, 0) = 0
     ORDER BY (gym_id IS NULL) DESC, ${sqlSpanishOrder('name')}`,
    [gymId],
    { enabled: Boolean(gymId) },
  );
  // Memoized so that the catalog keeps its identity between renders until the data or the loading
  // state changes.
  return useMemo(() => ({ ...buildRoleCatalog(data ?? []), isLoading }), [data, isLoading]);
}
