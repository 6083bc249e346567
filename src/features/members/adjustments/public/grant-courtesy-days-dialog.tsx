/** Adds days to the membership of one member or of those chosen in the list. */
import { useState } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useTodayDateString } from '@/common/clock/use-today';
import { addDaysToDay, calendarDay } from '@/common/days/calendar-days';
import { MAX_MEMBERS_PER_GRANT } from '@/common/rules/membership/adjustments';
import { useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { formatCount } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { DialogCancel, DialogFooter } from '@/common/ui/overlays/dialog';
import { ADJUSTMENT_REASON_LABELS, daysText, membersText } from '../adjustment-texts';
import { IncludeLapsedField, NoteField, PeriodFields, ReasonField } from '../day-adjustment-fields';
import { DaysDialog, DaysForm, PreviewNotice } from '../days-dialog-parts';
import { GrantConfirmation, MAX_WITHOUT_CONFIRMATION } from '../grant-confirmation';
import { GrantProgress } from '../grant-progress';
import { GrantResult } from '../grant-result';
import { useDayAdjustmentForm } from '../use-day-adjustment-form';
import { useGrantToMembers } from '../use-grant-to-members';
import { useOperationId } from '../use-operation-id';
import { giftOccasion } from './gift-occasion';

export interface GrantTarget {
  memberId: string;
  name?: string | undefined;
  /**
   * Read only when this is the single target, to show the date it would move to.
   */
  expirationDate?: string | null | undefined;
  birthDate?: string | null | undefined;
}

interface GrantCourtesyDaysDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  targets: readonly GrantTarget[];
  /**
   * Tells by which filter the members were found. It takes precedence over a birthday month shared
   * by the targets, but not over the day's date that giftOccasion gives to an illness in a single
   * request.
   */
  occasionTag?: string | undefined;
}

/** Every opening is a new operation, with a new form. */
export function GrantCourtesyDaysDialog(props: GrantCourtesyDaysDialogProps) {
  const [operationId] = useOperationId(props.open);
  // A changed key remounts Operation, which clears its form, its result and a confirmation left
  // open.
  return <Operation key={operationId} {...props} operationId={operationId} />;
}

/**
 * Only a single target can be named. An empty list, or a target without a name, gets the general
 * wording.
 */
function descriptionOf(targets: readonly GrantTarget[]): string {
  if (targets.length > 1) return 'Se sumarán a la fecha de vencimiento de cada socio con membresía vigente.';
  const name = targets[0]?.name;
  return name
    ? `Se sumarán a la fecha de vencimiento de ${name}.`
    : 'Se sumarán a la fecha de vencimiento del socio seleccionado.';
}

/**
 * The targets and the form make one request, which useGrantToMembers previews and grants.
 * Submitting passes through submit, which may ask for confirmation first; a result then takes the
 * place of the form.
 */
function Operation(props: GrantCourtesyDaysDialogProps & { operationId: string }) {
  const { open, onOpenChange, targets } = props;
  const today = useTodayDateString();
  // The form hands over what it knows of the gift, and this adds the people, the day and the
  // filter. It is a function because the occasion depends on the reason and the closure dates,
  // which change as the user edits.
  const form = useDayAdjustmentForm(props.operationId, (gift) =>
    giftOccasion({ ...gift, people: targets, today, filterOccasion: props.occasionTag }),
  );
  const { days, reasonCode } = form.request;
  // The member ids join the form's request here, so the preview and the grant speak of the same
  // people. The hook also receives the means to close the dialog.
  const { isPaged, preview, grant, isApplying, runner, result } = useGrantToMembers(
    { ...form.request, memberIds: targets.map(({ memberId }) => memberId) },
    { open, close: () => onOpenChange(false) },
  );
  const [isConfirming, setConfirming] = useState(false);
  const network = useOnlineOnlyAction();
  // The same right as for a whole closure is asked for, but it matters only when the selection
  // needs several pages.
  const { hasAccess: mayGrantInPages } = usePermissionGuard({ access: 'members.closure_days' });

  const count = targets.length;
  // False when the selection fits in one request or the user may grant in pages; otherwise the
  // text that explains the limit.
  const tooMany =
    isPaged &&
    !mayGrantInPages &&
    `Has seleccionado ${formatCount(count)} socios y el máximo por operación es ${formatCount(MAX_MEMBERS_PER_GRANT)}. Para todo el gimnasio usa «Días por cierre».`;
  // Kept apart from disabledReason because these two also appear as a warning in the form, while a
  // fault in the fields or an empty selection is told only by the buttons.
  const obstacle = network.reason || tooMany;
  const disabledReason = obstacle || form.fault || (count === 0 && 'Elige al menos un socio.');
  // One request and a paged run are tracked separately; either one blocks another grant.
  const isBusy = isApplying || runner.running;
  // The new date can be foretold only for one member and with valid days: 2026-03-10 and 5 days
  // show 2026-03-15. The count check is what makes targets[0]! sound.
  const expiration = count === 1 && !form.areDaysInvalid ? calendarDay(targets[0]!.expirationDate) : null;

  function submit() {
    // Repeats the button's conditions because the form can also be submitted with Enter, and while
    // the dialog is closing.
    if (!open || disabledReason || isBusy) return;
    // Exactly MAX_WITHOUT_CONFIRMATION members still go straight through; one more opens
    // GrantConfirmation, which calls grant itself when confirmed.
    if (count > MAX_WITHOUT_CONFIRMATION) setConfirming(true);
    else grant();
  }

  // Only the single request sets mustStay and disables the cancel button. A paged run leaves both
  // free and offers its own stop in GrantProgress. The form's values no longer count as edits once
  // a grant is under way or has a result.
  return (
    <DaysDialog
      open={open}
      onOpenChange={onOpenChange}
      mustStay={isApplying}
      edits={result || isBusy ? {} : form.values}
      title={count > 1 ? `Agregar días (${formatCount(count)} socios)` : 'Agregar días'}
      description={!result && descriptionOf(targets)}
    >
      {result ? (
        <GrantResult resultado={result} motivo={ADJUSTMENT_REASON_LABELS[reasonCode]} conCierre={form.hasClosure} />
      ) : (
        <DaysForm
          onSubmit={submit}
          isBusy={isBusy}
          notices={
            <>
              {preview.data && (
                <PreviewNotice
                  title={`Se sumarán ${daysText(days)} a ${membersText(preview.data.eligible)}.`}
                  skipped={preview.data.skipped}
                  frozenRemark=" — su reloj ya está pausado y recuperan esos días al descongelar"
                />
              )}
              {obstacle && <Alert kind="warning">{obstacle}</Alert>}
              {runner.running && runner.progress && (
                <GrantProgress totals={runner.progress} count={count} onStop={runner.detener} />
              )}
            </>
          }
          footer={
            <DialogFooter>
              <DialogCancel disabled={isApplying} />
              <Button
                variant="neutral"
                disabled={isBusy}
                disabledReason={disabledReason}
                isLoading={preview.isPending}
                onClick={preview.ask}
              >
                Ver a quién afecta
              </Button>
              <Button type="submit" disabledReason={disabledReason} isLoading={isBusy}>
                Otorgar días
              </Button>
            </DialogFooter>
          }
        >
          <ReasonField form={form} className="sm:col-span-2" />
          <PeriodFields
            form={form}
            hint="Opcional. Si lo indicas, los días se calculan solos — y podrás incluir a quien venció durante esas fechas."
          />
          {expiration && (
            <p className="mb-2 sm:col-span-2">
              Su vencimiento pasaría de {expiration} a {addDaysToDay(expiration, days)}.
            </p>
          )}
          {form.hasClosure && (
            <IncludeLapsedField
              form={form}
              hint="Se les devuelven los días y se les reactiva la membresía. Sin esto, quien venció en medio del cierre se queda fuera."
            />
          )}
          <NoteField
            form={form}
            hint="Se guarda en la ficha del socio: es lo que recepción podrá leerle si pregunta por qué cambió su fecha."
          />
        </DaysForm>
      )}
      <GrantConfirmation open={isConfirming} onOpenChange={setConfirming} days={days} count={count} onConfirm={grant} />
    </DaysDialog>
  );
}
