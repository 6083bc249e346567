/** Tells staff why a row is about to disappear from the list they filtered. */
import type { TableFilters } from '@/common/data-table/table-query';
import type { MemberMenuAction } from '@/features/members/actions/public/use-member-actions';

/** Null for a member who stays. */
export function rowLeavesListReason(action: MemberMenuAction, filters: TableFilters): string | null {
  // A filter may be missing, one value or a list; all three become a set. 'SUSPENDED' gives a set
  // of one, and a missing filter an empty set.
  const status = new Set([filters.status ?? []].flat());
  const access = new Set([filters.accessControlStatus ?? []].flat());
  const isOnTerminals = access.has('REGISTERED') || access.has('ACTIVE');
  const isOffTerminals = access.has('NOT_SYNCED') || access.has('ERROR') || access.has('INACTIVE');

  // Without a status filter the set is empty, has('ACTIVE') is false and the row stays.
  if (action === 'suspend' && status.has('ACTIVE') && !status.has('SUSPENDED'))
    return 'ahora su cuenta está suspendida';
  // The size check is needed because an empty set lacks ACTIVE too, and would otherwise report a
  // departure from an unfiltered list.
  if (action === 'reactivate' && status.size > 0 && !status.has('ACTIVE')) return 'ahora su cuenta está activa';
  // A filter that mixes both sides, such as NOT_SYNCED with ACTIVE, still admits the member after
  // the sync, so no reason is given.
  if (action === 'syncToAccessControl' && isOffTerminals && !isOnTerminals)
    return 'ya quedó sincronizado con el control de acceso';
  if (action === 'removeFromAccessControl' && isOnTerminals && !access.has('NOT_SYNCED'))
    return 'ya no está en el control de acceso';
  // Other actions, such as attendance, change neither of the two filters looked at here.
  return null;
}
