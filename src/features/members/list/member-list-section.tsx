/** The table of members with its filters, row actions and selection. */
import { useState } from 'react';
import { useTodayDateString } from '@/common/clock/use-today';
import { QueryDataTable } from '@/common/data-table/query-data-table';
import type { EffectiveQuery } from '@/common/data-table/table-query';
import type { SelectionMode } from './bulk-selection';
import { MemberFiltersPanel } from './member-filters-panel';
import { useMemberListColumns } from './member-list-columns';
import { birthdayOccasionTag, type MemberListCriteria, toTableFilters } from './member-list-criteria';
import { normalizeMemberListFilters } from './member-list-filters';
import { useRowPermissions } from './member-row-actions';
import { useBulkSelection } from './use-bulk-selection';
import { useConfirmedActions } from './use-confirmed-actions';
import { useMembersCountQuery } from './use-members-count-query';
import { useMembersQuery } from './use-members-query';

/**
 * The initial filters are read on mounting only. To apply others the section has to be mounted
 * anew, which the page does by deriving its key from them.
 */
interface MemberListSectionProps {
  initialFilters: MemberListCriteria;
  modoSeleccion: SelectionMode | null;
  onSalirModoSeleccion: () => void;
}

/**
 * Two states run in a circle: the criteria from the panel go into the table as external filters,
 * and the table reports back the query it really uses, with search and column filters. Row
 * actions, selection and the panel's count work from that reported query.
 */
export function MemberListSection({ initialFilters, modoSeleccion, onSalirModoSeleccion }: MemberListSectionProps) {
  const [criteria, setCriteria] = useState(initialFilters);
  // Empty until the table first reports its query.
  const [query, setQuery] = useState<EffectiveQuery>({ filters: {}, globalFilter: '' });
  const permissions = useRowPermissions();
  const { onMenuAction, dialogs } = useConfirmedActions(query.filters);
  const columns = useMemberListColumns(permissions, onMenuAction);
  // The tag follows the applied criteria, not the panel's draft: the members on the list are those
  // the applied ones found.
  const selection = useBulkSelection({
    mode: modoSeleccion,
    onLeave: onSalirModoSeleccion,
    query,
    occasionTag: birthdayOccasionTag(criteria, useTodayDateString()),
  });
  return (
    <>
      <QueryDataTable
        {...selection.tableProps}
        queryHook={useMembersQuery}
        columns={columns}
        columnPicker={{ storageKey: 'nubo.columnas.socios' }}
        firstStep={{ access: 'members.new', text: 'Registra al primer socio con «Nuevo Socio».' }}
        externalFilters={{ filters: toTableFilters(criteria) }}
        onEffectiveQueryChange={setQuery}
        onOpenRow={permissions.ver ? (member) => onMenuAction('view', member) : undefined}
        extraButtons={<Filters criteria={criteria} query={query} onApply={setCriteria} />}
      />
      {dialogs}
      {selection.dialogs}
    </>
  );
}

interface FiltersProps {
  criteria: MemberListCriteria;
  query: EffectiveQuery;
  onApply: (criteria: MemberListCriteria) => void;
}

/** The filter panel, which shows how many members its draft would find. */
function Filters({ criteria, query, onApply }: FiltersProps) {
  // Null means there is no draft and no count is needed. An empty draft is something else: it
  // counts the members without any panel criterion.
  const [draft, setDraft] = useState<MemberListCriteria | null>(null);
  // The draft replaces the applied criteria; the search and the column filters still count.
  const columnFilters = Object.entries(query.filters).filter(([name]) => !(name in criteria));
  // The reported query also holds the applied criteria, so these are taken out by name first.
  // Otherwise, with staffOnly applied and then cleared in the draft, the count would still cover
  // staff alone. The draft is spread last and wins over a column filter of the same name. An empty
  // search becomes undefined.
  const wouldFind = {
    ...normalizeMemberListFilters({ ...Object.fromEntries(columnFilters), ...toTableFilters(draft ?? {}) }),
    search: query.globalFilter || undefined,
  };
  // Uses the same normalized filters as the list's SQL reads, so the number matches what applying
  // the draft would show.
  const count = useMembersCountQuery(wouldFind, draft !== null);
  return (
    <MemberFiltersPanel
      value={criteria}
      onApply={onApply}
      onPreviewChange={setDraft}
      resultCount={count.data}
      isCounting={count.isLoading}
    />
  );
}
