/** Gives days to chosen members: in one call, or page by page when they are many. */
import { useEffect, useRef, useState } from 'react';
import { messageForUser } from '@/common/async/action-error';
import { useTodayDateString } from '@/common/clock/use-today';
import {
  type AdjustmentApplyResult,
  type AdjustmentPreview,
  type AdjustmentRequest,
  MAX_MEMBERS_PER_GRANT,
} from '@/common/rules/membership/adjustments';
import { toast } from '@/common/ui/feedback/toast';
import { showBulkGrantOutcome, showGrantOutcome } from './grant-outcomes';
import {
  useGrantCourtesyDaysMutation,
  usePreviewAdjustmentMutation,
  usePreviewBulkAdjustmentMutation,
} from './use-adjustment-mutations';
import { useBulkAdjustmentRunner } from './use-adjustment-runners';
import { useGrantPreview } from './use-grant-preview';

/** `close` is called when a paged run ends while its dialog is still open. */
export function useGrantToMembers(
  request: AdjustmentRequest & { memberIds: string[] },
  { open, close }: { open: boolean; close: () => void },
) {
  const today = useTodayDateString();
  const isPaged = request.memberIds.length > MAX_MEMBERS_PER_GRANT;
  const [plainPreview, bulkPreview] = [usePreviewAdjustmentMutation(), usePreviewBulkAdjustmentMutation()];
  const preview = useGrantPreview<AdjustmentPreview>(
    isPaged ? { ...request, reasonNote: undefined } : request,
    isPaged ? bulkPreview : plainPreview,
  );
  const granting = useGrantCourtesyDaysMutation();
  const runner = useBulkAdjustmentRunner();
  const [result, setResult] = useState<AdjustmentApplyResult | null>(null);

  // A run outlives its dialog, and must not close the one that the user has opened since.
  const closeIfOpen = useRef<() => void>(null);
  useEffect(() => {
    closeIfOpen.current = open ? close : null;
    return () => {
      closeIfOpen.current = null;
    };
  });

  async function grantAtOnce() {
    const answer = await granting.mutateAsync(request);
    setResult(answer);
    showGrantOutcome(answer.counts.applied);
  }

  async function grantInPages() {
    showBulkGrantOutcome(await runner.run(request), today);
    closeIfOpen.current?.();
  }

  const grant = () =>
    void (isPaged ? grantInPages() : grantAtOnce()).catch((error: unknown) =>
      toast.error(messageForUser(error, 'No se pudieron otorgar los días')),
    );

  return { isPaged, preview, grant, isApplying: granting.isPending, runner, result };
}
