/** Why a member's expiration differs from their plan's: every adjustment, with a way to undo it. */
import { Undo2 } from 'lucide-react';
import { PermissionGuard, usePermissionGuard } from '@/common/access-guards/permission-guard';
import { messageForUser } from '@/common/async/action-error';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { formatDayShort } from '@/common/days/date-texts';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { Card, CardContent, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Alert } from '@/common/ui/feedback/alert';
import { toast } from '@/common/ui/feedback/toast';
import { type MemberAdjustmentRow, useMemberAdjustments } from '../adjustment-reads';
import { adjustmentTitle, closureText, dayText } from '../adjustment-texts';
import { adjustmentUndoQuestion, showAdjustmentUndoOutcome } from '../undo-texts';
import { useRevertAdjustmentMutation } from '../use-adjustment-mutations';
import { useUndoConfirmation } from '../use-undo-confirmation';

/**
 * One undo mutation and one confirmation dialog serve the whole list. A row's button only calls
 * `askToUndo` with its row; the request goes out when the dialog confirms, and the answer becomes
 * a toast.
 */
export function MemberAdjustmentsCard({ memberId }: { memberId: string }) {
  const { hasAccess } = usePermissionGuard({ access: 'members.adjustments' });
  // `hasAccess` is passed to the read because a hook can't sit behind an early return: all of them
  // have to run on each render, so the check that hides the card comes after them.
  const { data: rows, error } = useMemberAdjustments(memberId, hasAccess);
  const undoing = useRevertAdjustmentMutation();
  const { askToUndo, confirmation } = useUndoConfirmation<MemberAdjustmentRow>({
    title: '¿Deshacer estos días?',
    // `days` is signed. A negative count, such as -5 for a sanction, makes the question speak of
    // giving 5 days back; a positive one speaks of taking them away.
    questionOf: ({ days }) => adjustmentUndoQuestion(days),
    isUndoing: undoing.isPending,
    // The rejection is handled in the second argument of `then`, so a failed request ends in a
    // toast and not in an unhandled rejection. A request that resolves can still report that
    // nothing was undone, and `showAdjustmentUndoOutcome` words that case.
    onConfirm: ({ id }) =>
      void undoing
        .mutateAsync(id)
        .then(showAdjustmentUndoOutcome, (failure) =>
          toast.error(messageForUser(failure, 'No se pudo deshacer el ajuste')),
        ),
  });
  // Nothing is drawn without access, while the rows are still loading or when the list is empty.
  // An error does draw the card, since a silent absence would look like a member without
  // adjustments.
  if (!hasAccess || (!error && !rows?.length)) return null;

  return (
    <Card>
      <CardHeader>
        <CardTitle>Ajustes de vigencia</CardTitle>
      </CardHeader>
      <CardContent className="pt-2">
        {error ? (
          <Alert kind="warning">
            No se pudieron leer los ajustes de este socio. Si su vencimiento no cuadra con la duración de su plan, puede
            haber días de cortesía que esta tarjeta no está mostrando.
          </Alert>
        ) : (
          <ul className="divide-y divide-line">
            {rows?.map((row) => (
              <AdjustmentItem key={row.id} row={row} onUndo={() => askToUndo(row)} />
            ))}
          </ul>
        )}
      </CardContent>
      {confirmation}
    </Card>
  );
}

/**
 * A reverted adjustment stays in the list, struck through and with a badge in place of its button,
 * so it can't be undone again from here. The button has its own permission,
 * `members.detail.add_days`, so a user who may read the card doesn't necessarily see it.
 */
function AdjustmentItem({ row, onUndo }: { row: MemberAdjustmentRow; onUndo: () => void }) {
  // The zone is for `createdAt`, whose day depends on where it is read. The two expiration dates
  // go through `dayText` without one.
  const zone = useGymTimeZone();
  const closure = closureText(row);
  return (
    <li className={mergeClassNames('flex items-start gap-4 py-2.5 last:pb-0', row.revertedAt && 'text-secondary')}>
      <div className="min-w-0 flex-1 text-sm">
        <p className={mergeClassNames('text-base font-medium', row.revertedAt && 'line-through')}>
          {adjustmentTitle(row)}
        </p>
        {closure && <p className="text-secondary">{closure}</p>}
        {row.reasonNote && <p className="wrap-anywhere">{row.reasonNote}</p>}
        <p className="text-secondary tabular-nums">
          Venció el {dayText(row.previousExpirationDate)} → queda el {dayText(row.newExpirationDate)}
          {row.statusRestored ? ' · membresía reactivada' : ''}
        </p>
      </div>
      <div className="text-right text-sm text-secondary">
        <p className="tabular-nums">{row.createdAt ? formatDayShort(row.createdAt, zone) : '—'}</p>
        {row.performedByName && <p>{row.performedByName}</p>}
      </div>
      {row.revertedAt ? (
        <Badge>Revertido</Badge>
      ) : (
        <PermissionGuard access="members.detail.add_days">
          <Button variant="neutral" size="small" icon={<Undo2 aria-hidden />} onClick={onUndo}>
            Deshacer
          </Button>
        </PermissionGuard>
      )}
    </li>
  );
}
