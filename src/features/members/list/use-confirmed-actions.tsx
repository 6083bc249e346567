/** Carries out what is chosen in a row's menu, after asking where it matters, and says when the row leaves the list. */
import { useState } from 'react';
import type { TableFilters } from '@/common/data-table/table-query';
import { toast } from '@/common/ui/feedback/toast';
import {
  ReactivateMemberDialog,
  RemoveFromDevicesConfirmation,
  SuspendMemberDialog,
} from '@/features/members/actions/public/member-action-dialogs';
import { type MemberMenuAction, useMemberActions } from '@/features/members/actions/public/use-member-actions';
import { memberDisplayName, type MemberRecord } from '@/features/members/records/public/member-record';
import { rowLeavesListReason } from './row-leaves-list';

/**
 * Choosing one of these only fills `asked`; any other action is dispatched at once. An entry added
 * here needs its own dialog below, or choosing it would show nothing and do nothing.
 */
const ASKED_FIRST: ReadonlySet<MemberMenuAction> = new Set(['suspend', 'reactivate', 'removeFromAccessControl']);

interface Asked {
  action: MemberMenuAction;
  member: MemberRecord;
}

export function useConfirmedActions(filters: TableFilters) {
  // Holds one question at a time, so at most one of the dialogs below gets a member; null means
  // that nothing is being asked.
  const [asked, setAsked] = useState<Asked | null>(null);
  const { handleMenuAction } = useMemberActions();
  const forget = () => setAsked(null);

  const dispatch = async ({ action, member }: Asked) => {
    const reason = rowLeavesListReason(action, filters);
    // Who could not be suspended stays in the list.
    const isDone = await handleMenuAction(action, member);
    // Both are needed: an action that did not go through moves nobody, and without a reason the
    // row is still covered by the filters.
    if (isDone && reason)
      toast.info(`${memberDisplayName(member)} sale de esta lista: ${reason}.`, {
        description: 'Sigue en el padrón. Cambia o quita el filtro para verlo.',
        duration: 6000,
      });
  };

  const dialogFor = (action: MemberMenuAction) => ({
    member: asked?.action === action ? asked.member : null,
    onOpenChange: forget,
    // Reads `asked` as it was at this render, so the member still reaches `dispatch` when the
    // dialog closes, and `forget` runs, in the same click.
    onConfirm: () => void (asked && dispatch(asked)),
  });
  return {
    onMenuAction: (action: MemberMenuAction, member: MemberRecord) =>
      ASKED_FIRST.has(action) ? setAsked({ action, member }) : void dispatch({ action, member }),
    dialogs: (
      <>
        <SuspendMemberDialog {...dialogFor('suspend')} />
        <ReactivateMemberDialog {...dialogFor('reactivate')} />
        <RemoveFromDevicesConfirmation {...dialogFor('removeFromAccessControl')} />
      </>
    ),
  };
}
