/** The latest batches of days given and taken. A batch is undone as a whole. */
import { CalendarPlus, LoaderCircle, Undo2 } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { messageForUser } from '@/common/async/action-error';
import { formatDayShort } from '@/common/days/date-texts';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { ROUTES } from '@/common/routing/routes';
import { countOf } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { Card } from '@/common/ui/display/card';
import { DataView, FailedNotice } from '@/common/ui/feedback/data-view';
import { toast } from '@/common/ui/feedback/toast';
import { type AdjustmentBatchRow, useAdjustmentBatches } from './adjustment-reads';
import { adjustmentTitle, closureText, membersText } from './adjustment-texts';
import { BATCH_NOT_REVERTED } from './membership-adjustments-client';
import { batchUndoQuestion, showUndoOutcome, undoProgressText } from './undo-texts';
import { useRevertBatchRunner } from './use-adjustment-runners';
import { useUndoConfirmation } from './use-undo-confirmation';

/**
 * Batches is a component of its own so that its read and its runner start only once the guard
 * renders it, not for a user who gets the fallback.
 */
export const MembershipAdjustmentBatchesPage = () => (
  <PermissionGuard access="members.adjustments" fallback={<PermissionDenied variant="section" />}>
    <Page>
      <PageHeader
        title="Días otorgados"
        subtitle="Días de cortesía sumados a la vigencia de los socios"
        backTo={ROUTES.MEMBERS.LIST}
        backLabel="Volver a Socios"
      />
      <Card className="min-h-48">
        <Batches />
      </Card>
    </Page>
  </PermissionGuard>
);

/**
 * Holds the one undo that may be under way. A row's button opens the confirmation, confirming
 * calls undo, and undo sets undoingId, which turns that row into a progress line and disables the
 * other buttons until the run settles.
 */
function Batches() {
  const batches = useAdjustmentBatches();
  const runner = useRevertBatchRunner();
  // Null while nothing is being undone. There is a single runner with a single progress, so a
  // second batch must not start before this is null again.
  const [undoingId, setUndoingId] = useState<string | null>(null);
  const { askToUndo, confirmation } = useUndoConfirmation<AdjustmentBatchRow>({
    title: '¿Deshacer este lote?',
    questionOf: batchUndoQuestion,
    isUndoing: undoingId !== null,
    // The promise isn't awaited here; undo handles a failed run itself, so the rejection doesn't
    // go unhandled.
    onConfirm: ({ batchId }) => void undo(batchId),
  });

  // The id is set before the run starts, so the buttons are disabled from the next render on and
  // stay so for as long as the run lasts.
  async function undo(batchId: string) {
    setUndoingId(batchId);
    try {
      showUndoOutcome(await runner.run(batchId));
    } catch (error) {
      toast.error(messageForUser(error, BATCH_NOT_REVERTED));
    }
    // Reached after a success and after a caught error alike. Without it a failed undo would leave
    // every button disabled and its row spinning.
    setUndoingId(null);
  }

  // The order of the cases matters. The running batch comes first, so its row keeps the progress
  // line even if a fresh read already counts no pending members.
  function stateOf(batch: AdjustmentBatchRow) {
    if (batch.batchId === undoingId)
      return (
        <p role="status" className="flex items-center gap-2 text-secondary tabular-nums">
          <LoaderCircle aria-hidden className="size-4 animate-spin" />
          Deshaciendo… {undoProgressText(runner.progress, batch.pendientes)}
        </p>
      );
    // No pending rows means that every member's adjustment was reverted. A batch undone in part,
    // such as 3 of 12, still has 9 pending and keeps its button, so the rest can be undone.
    if (batch.pendientes === 0) return <Badge>Deshecho</Badge>;
    // Undoing has a right of its own, apart from the one that opens the page; without it the row
    // has no button.
    return (
      <PermissionGuard access="members.adjustments.revert_batch">
        <Button
          variant="neutral"
          size="small"
          icon={<Undo2 aria-hidden />}
          disabled={undoingId !== null}
          onClick={() => askToUndo(batch)}
        >
          Deshacer
        </Button>
      </PermissionGuard>
    );
  }

  // Checked before the list is drawn, so a failed read can't be taken for an empty history.
  // Whoever believed that no days were given might give them twice.
  if (batches.error)
    return (
      <FailedNotice
        title="No se pudo leer el historial"
        message="Esto NO significa que no se hayan otorgado días. Revisa la conexión y vuelve a entrar antes de repetir ninguna operación."
        retry={batches.refetch}
        retrying={batches.isFetching}
      />
    );
  // The confirmation stands beside the list and not inside a row, so it isn't unmounted when its
  // row leaves the list.
  return (
    <>
      <DataView
        read={batches}
        empty={{
          icon: <CalendarPlus aria-hidden />,
          title: 'Todavía no se han otorgado días',
          description:
            'Cuando regales días a un socio o compenses un cierre, la operación aparecerá aquí y podrás deshacerla.',
        }}
      >
        {(rows) => (
          <ul className="divide-y divide-line">
            {rows.map((batch) => (
              <BatchItem key={batch.batchId} batch={batch}>
                {stateOf(batch)}
              </BatchItem>
            ))}
          </ul>
        )}
      </DataView>
      {confirmation}
    </>
  );
}

/**
 * The children are what stateOf chose for the batch: progress, badge or button. The undone count
 * appears only above zero, so 12 members with 3 reverted read "12 socios · 3 ya deshechos". The
 * closure line needs both of its dates, and a batch without a creation instant shows a dash.
 */
function BatchItem({ batch, children }: { batch: AdjustmentBatchRow; children: ReactNode }) {
  const { socios, revertidos, reasonNote, createdAt, performedByName } = batch;
  const closure = closureText(batch);
  return (
    <li className="flex items-center gap-4 px-4 py-3">
      <div className="min-w-0 flex-1 text-sm">
        <p className="text-base font-medium">{adjustmentTitle(batch)}</p>
        <p>
          {membersText(socios)}
          {revertidos > 0 && ` · ${countOf(revertidos, 'ya deshecho', 'ya deshechos')}`}
        </p>
        {closure && <p>{closure}</p>}
        {reasonNote && <p className="wrap-anywhere">{reasonNote}</p>}
        <p className="text-secondary tabular-nums">
          {createdAt ? formatDayShort(createdAt) : '—'}
          {performedByName && ` · ${performedByName}`}
        </p>
      </div>
      {children}
    </li>
  );
}
