/** Turns the member table into a picker, and hands the chosen members to the notice or the days dialog. */
import { lazy, Suspense, useEffect, useRef } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import type { QueryDataTableProps } from '@/common/data-table/query-data-table';
import type { EffectiveQuery } from '@/common/data-table/table-query';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import type { GrantTarget } from '@/features/members/adjustments/public/grant-courtesy-days-dialog';
import type { MemberRecord } from '@/features/members/records/public/member-record';
import {
  describeNoticeAudience,
  isWholeCriterionSelection,
  SELECTION_ACCESS,
  type SelectionMode,
} from './bulk-selection';
import { readGrantTargets, readMatchingIds, readNoticeCandidates } from './bulk-selection-reads';
import { MemberSelectionBanner } from './member-selection-banner';

/**
 * React's lazy expects a default export, so the named one is handed over under that name. The
 * dialog's code is fetched when it is first rendered.
 */
const GrantCourtesyDaysDialog = lazy(async () => ({
  default: (await import('@/features/members/adjustments/public/grant-courtesy-days-dialog')).GrantCourtesyDaysDialog,
}));
const BulkNoticeDialog = lazy(async () => ({
  default: (await import('@/features/people/notices/public/bulk-notice-dialog')).BulkNoticeDialog,
}));

interface BulkSelectionOptions {
  mode: SelectionMode | null;
  /**
   * Called when the viewer cancels from the banner and when either dialog closes.
   */
  onLeave: () => void;
  /** The table's; the same object until it changes. */
  query: EffectiveQuery;
  occasionTag: string | undefined;
}

/**
 * The caller spreads tableProps into the table and renders dialogs beside it. Confirming a
 * selection reads what the dialog needs, and the dialog opens only if the query and mode are still
 * those of the moment of confirming.
 */
export function useBulkSelection({ mode, onLeave, query, occasionTag }: BulkSelectionOptions) {
  // Hooks cannot be skipped, so without a mode the access for 'aviso' is asked for anyway; the
  // answer has no effect, because enableSelection also requires a mode.
  const { hasAccess } = usePermissionGuard({ access: SELECTION_ACCESS[mode ?? 'aviso'] });
  const { hasAccess: maySelectAll } = usePermissionGuard({ access: 'members.closure_days' });
  const days = useDialogFor<GrantTarget[]>();
  const notice = useDialogFor<{ candidatos: string[]; descripcionFiltro: string }>();

  // Replaced with the query or the mode, which also tells a read that it has come too late.
  const choice = useRef<{ matching: Set<string> | null }>({ matching: null });
  // A new object each time, even with the same content: the reads below compare identity, so one
  // started before the change no longer matches when it returns.
  useEffect(() => {
    choice.current = { matching: null };
  }, [query, mode]);

  // Returns the ids of everyone who matches, or null when the read gave nothing or the filters
  // changed meanwhile. It also remembers them, so that openNotice can tell whether the whole
  // result was chosen.
  async function resolveAllMatchingIds() {
    const askedFor = choice.current;
    const ids = await readMatchingIds(query);
    if (!ids || choice.current !== askedFor) return null;
    // Written to the object held since before the read, which the check above has just shown to be
    // the current one.
    askedFor.matching = new Set(ids);
    return ids;
  }

  // The audience is worded by the filters only when the selection is the whole result; a selection
  // by hand is described as chosen from the list. The wording is settled before the read, from the
  // same choice and query the ids belong to.
  async function openNotice(memberIds: string[]) {
    const askedFor = choice.current;
    const descripcionFiltro = isWholeCriterionSelection(memberIds, askedFor.matching)
      ? describeNoticeAudience(query)
      : 'que elegiste de la lista';
    const candidatos = await readNoticeCandidates(memberIds);
    // Both conditions matter: no candidates means there is nothing to show, and a replaced choice
    // means the dialog would open for a list the viewer has left.
    if (candidatos && choice.current === askedFor) notice.show({ candidatos, descripcionFiltro });
  }

  // The same guard as for the notice, but with no wording, since this dialog receives only the
  // targets.
  async function openDays(memberIds: string[]) {
    const askedFor = choice.current;
    const targets = await readGrantTargets(memberIds);
    if (targets && choice.current === askedFor) days.show(targets);
  }

  // Wraps a dialog's state so that closing it also ends the selection mode, whether the work was
  // done or abandoned. Opening does not call onLeave.
  const closingLeaves = ({ open, onOpenChange }: typeof days.dialog) => ({
    open,
    onOpenChange(next: boolean) {
      onOpenChange(next);
      if (!next) onLeave();
    },
  });

  const tableProps: Partial<QueryDataTableProps<MemberRecord>> = {
    enableSelection: mode !== null && hasAccess,
    enableMultiRowSelection: true,
    // One table serves both modes, so the label and the confirm handler each branch on the mode;
    // anything other than 'aviso' means days.
    confirmSelectionLabel: (count) => (mode === 'aviso' ? `Avisar a ${count}` : `Agregar días (${count})`),
    // The keys of the selection are used as member ids, so the table must identify its rows by the
    // member's id. The promise is not awaited, as the result shows up as an open dialog.
    onConfirmRowSelection(selection) {
      const memberIds = Object.keys(selection);
      void (mode === 'aviso' ? openNotice(memberIds) : openDays(memberIds));
    },
    renderSelectionBanner: (info) => mode && <MemberSelectionBanner {...info} mode={mode} onCancel={onLeave} />,
    ...(maySelectAll && { resolveAllMatchingIds }),
  };
  // A dialog is mounted only once it has a subject, so its code is not loaded before the first
  // confirmation. Suspense has no fallback: nothing shows while it loads.
  const dialogs = (
    <Suspense>
      {days.subject && (
        <GrantCourtesyDaysDialog {...closingLeaves(days.dialog)} targets={days.subject} occasionTag={occasionTag} />
      )}
      {notice.subject && <BulkNoticeDialog {...closingLeaves(notice.dialog)} {...notice.subject} />}
    </Suspense>
  );
  return { tableProps, dialogs };
}
