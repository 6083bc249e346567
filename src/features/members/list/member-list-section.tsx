/** The table of members with its filters. */
import { useMemo, useState } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { useTodayDateString } from '@/common/clock/use-today';
import { QueryDataTable } from '@/common/data-table/query-data-table';
import type { EffectiveQuery } from '@/common/data-table/table-query';
import { useGymContext } from '@/common/session/use-gym-context';
import { useLatestRef } from '@/common/ui/hooks/use-latest-ref';
import { useBranchFeeConfigQuery } from '@/features/settings/branches/public/branches';
import { MemberFiltersPanel } from './member-filters-panel';
import { memberListColumns } from './member-list-columns';
import { type MemberListCriteria, toTableFilters } from './member-list-criteria';
import { normalizeMemberListFilters } from './member-list-filters';
import type { RowPermissions } from './member-row-actions';
import { useConfirmedActions } from './use-confirmed-actions';
import { useMembersCountQuery } from './use-members-count-query';
import { useMembersQuery } from './use-members-query';

const DEFAULT_WARNING_DAYS = 3;
const COLUMN_PICKER = { storageKey: 'nubo.columnas.socios' };

function useRowPermissions(): RowPermissions {
  const { hasAccess: ver } = usePermissionGuard({ access: 'members.detail' });
  const { hasAccess: renovar } = usePermissionGuard({ access: 'members.renew' });
  const { hasAccess: asistencia } = usePermissionGuard({ access: 'members.check_in' });
  const { hasAccess: dispositivo } = usePermissionGuard({ access: 'members.device' });
  const { hasAccess: suspender } = usePermissionGuard({ access: 'members.suspend' });
  return useMemo(
    () => ({ ver, renovar, asistencia, dispositivo, suspender }),
    [ver, renovar, asistencia, dispositivo, suspender],
  );
}

export function MemberListSection({ initialFilters }: { initialFilters: MemberListCriteria }) {
  const [applied, setApplied] = useState(initialFilters);
  const [draft, setDraft] = useState<MemberListCriteria | null>(null);
  const [inForce, setInForce] = useState<EffectiveQuery>({ filters: {}, globalFilter: '' });

  // What the draft would find: it takes the place of the applied criteria, beside search and column filters.
  const others = Object.entries(inForce.filters).filter(([name]) => !(name in applied));
  const wouldFind = {
    ...normalizeMemberListFilters({ ...Object.fromEntries(others), ...toTableFilters(draft ?? {}) }),
    search: inForce.globalFilter || undefined,
  };
  const count = useMembersCountQuery(wouldFind, draft !== null);

  const { onMenuAction, dialogs } = useConfirmedActions(inForce.filters);
  const hoy = useTodayDateString();
  const zona = useGymTimeZone();
  const expirationWarningDays =
    useBranchFeeConfigQuery(useGymContext().branchId).data?.expirationWarningDays ?? DEFAULT_WARNING_DAYS;
  const permisosDeFila = useRowPermissions();
  const menuAction = useLatestRef(onMenuAction);
  const columns = useMemo(
    () =>
      memberListColumns({
        hoy,
        zona,
        expirationWarningDays,
        permisosDeFila,
        onMenuAction: (action, member) => menuAction.current(action, member),
      }),
    [hoy, zona, expirationWarningDays, permisosDeFila, menuAction],
  );
  const externalFilters = useMemo(() => ({ filters: toTableFilters(applied) }), [applied]);

  return (
    <>
      <QueryDataTable
        queryHook={useMembersQuery}
        columns={columns}
        columnPicker={COLUMN_PICKER}
        externalFilters={externalFilters}
        onEffectiveQueryChange={setInForce}
        extraButtons={
          <MemberFiltersPanel
            value={applied}
            onApply={setApplied}
            onPreviewChange={setDraft}
            resultCount={count.data}
            isCounting={count.isLoading}
          />
        }
      />
      {dialogs}
    </>
  );
}
