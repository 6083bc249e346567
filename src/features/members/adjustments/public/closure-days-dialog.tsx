/** Gives every member of the branch or the gym their days back after a closure. */
import { useState } from 'react';
import { messageForUser } from '@/common/async/action-error';
import { useTodayDateString } from '@/common/clock/use-today';
import { MAX_OCCASION_LENGTH } from '@/common/rules/membership/adjustments';
import { useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { useGymContext } from '@/common/session/use-gym-context';
import { countOf, formatCount } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { toast } from '@/common/ui/feedback/toast';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { DialogCancel, DialogFooter } from '@/common/ui/overlays/dialog';
import { daysText } from '../adjustment-texts';
import { ClosureResult } from '../closure-result';
import { IncludeLapsedField, NoteField, PeriodFields, ReasonField } from '../day-adjustment-fields';
import { DaysDialog, DaysForm, PreviewNotice } from '../days-dialog-parts';
import { BATCH_CAP_TEXT, showBulkGrantOutcome } from '../grant-outcomes';
import type { BulkGrantTotals } from '../paged-runs';
import { usePreviewBulkAdjustmentMutation } from '../use-adjustment-mutations';
import { useBulkAdjustmentRunner } from '../use-adjustment-runners';
import { type DayAdjustmentForm, useDayAdjustmentForm } from '../use-day-adjustment-form';
import { useGrantPreview } from '../use-grant-preview';
import { useOperationId } from '../use-operation-id';

interface ClosureDaysDialogProps {
  /**
   * Beyond showing the dialog, this drives the operation id, and Operation checks it again before
   * it grants.
   */
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/** Every opening is a new operation, with a new form. */
export function ClosureDaysDialog(props: ClosureDaysDialogProps) {
  const [operationId] = useOperationId(props.open);
  // The key makes React discard the old Operation when the id changes. That is what resets the
  // scope, the form and the result; without it, the last closure's result could still be there at
  // the next opening.
  return <Operation key={operationId} {...props} operationId={operationId} />;
}

/**
 * Works in two steps over one request. The preview is asked for first, and the button that grants
 * stays disabled until its data is there. Then grant runs the request page by page, and the totals
 * take the place of the form.
 */
function Operation({ open, onOpenChange, operationId }: ClosureDaysDialogProps & { operationId: string }) {
  const { branchId } = useGymContext();
  const today = useTodayDateString();
  // Starts as "branch" even for a user who has none, since the choice is not offered to them. The
  // request below therefore checks branchId as well as the scope.
  const [scope, setScope] = useState('branch');
  const form = useDayAdjustmentForm(operationId);
  // Spreading false or undefined adds no key, so branchId is present only for a branch closure.
  // With scope "gym", or for a user without a branch, the request names no branch and stands for
  // the whole gym, as the notice in the form says.
  const request = { ...form.request, ...(scope === 'branch' && branchId && { branchId }) };
  // The preview takes the same request that grant sends, scope included. Build any new filter into
  // request, not into one of the two calls, or the number shown would differ from the members
  // reached.
  const preview = useGrantPreview(request, usePreviewBulkAdjustmentMutation());
  const { run, running, progress } = useBulkAdjustmentRunner();
  // Null while the form is on screen. Once set, it swaps the form for ClosureResult, and edits
  // becomes empty because nothing typed is left to lose.
  const [result, setResult] = useState<BulkGrantTotals | null>(null);
  const network = useOnlineOnlyAction();
  // The connection comes before the form's own fault, so an offline user reads that reason first.
  // Both buttons use it, and so does the Enter key, which does not go through a button's disabled
  // state.
  const disabledReason = network.reason || form.fault;

  // Started only by the button's click, never by submitting the form.
  async function grant() {
    try {
      const totals = await run(request);
      // Also set for a run that ended early, as its totals still say how many members got days.
      setResult(totals);
      showBulkGrantOutcome(totals, today);
    } catch (error) {
      // The result stays null here, so the form remains with its values and the same operationId,
      // and pressing again repeats the same operation instead of opening another.
      toast.error(messageForUser(error, 'No se pudieron otorgar los días'));
    }
  }

  // While the run lasts, mustStay is set and the cancel button is disabled. The grant button is
  // not of type submit, so Enter cannot reach it, and its click does nothing once open is false.
  // Its disabled reason asks for the preview first and gives the common reasons only afterwards.
  return (
    <DaysDialog
      open={open}
      onOpenChange={onOpenChange}
      mustStay={running}
      edits={result ? {} : { ...form.values, scope }}
      title="Días por cierre"
      description={!result && 'Suma los mismos días a todos los socios con membresía vigente.'}
    >
      {result ? (
        <ClosureResult totals={result} />
      ) : (
        <DaysForm
          // Enter only previews: a second Enter must not give days to the whole gym.
          onSubmit={() => disabledReason || running || preview.ask()}
          isBusy={running}
          notices={
            <>
              {preview.data && (
                <PreviewNotice
                  title={`Se sumarán ${daysText(request.days)} a ${formatCount(preview.data.eligible)} de ${formatCount(preview.data.total)} socios.`}
                  skipped={preview.data.skipped}
                  frozenRemark=" — recuperan esos días al descongelar"
                >
                  {preview.data.truncated && (
                    <p className="font-medium">
                      El alcance supera el tope por operación: se atenderán hasta {BATCH_CAP_TEXT} socios. Vuelve a
                      lanzarlo después para el resto.
                    </p>
                  )}
                </PreviewNotice>
              )}
              {network.reason && <Alert kind="warning">{network.reason}</Alert>}
              {running && progress && (
                <p role="status" className="tabular-nums">
                  Aplicando… {formatCount(progress.applied)} socios en {countOf(progress.pages, 'tanda', 'tandas')}.
                </p>
              )}
            </>
          }
          footer={
            <DialogFooter>
              <DialogCancel disabled={running} />
              <Button
                type="submit"
                variant="neutral"
                disabled={running}
                disabledReason={disabledReason}
                isLoading={preview.isPending}
              >
                Ver a cuántos afecta
              </Button>
              <Button
                disabledReason={preview.data ? disabledReason : 'Primero mira a cuántos socios afecta'}
                isLoading={running}
                onClick={() => open && void grant()}
              >
                Otorgar días
              </Button>
            </DialogFooter>
          }
        >
          {branchId ? (
            <Field label="Alcance" hint="Se toma la sucursal donde entrena el socio, no dónde compró su membresía.">
              <SelectField value={scope} onValueChange={setScope}>
                <SelectItem value="branch">Sólo mi sucursal</SelectItem>
                <SelectItem value="gym">Todo el gimnasio</SelectItem>
              </SelectField>
            </Field>
          ) : (
            <Alert className="mb-3 sm:col-span-2">
              Tu usuario no tiene sucursal asignada: se aplicará a todo el gimnasio.
            </Alert>
          )}
          <ReasonField form={form} className={branchId ? undefined : 'sm:col-span-2'} />
          <PeriodFields form={form} />
          {form.hasClosure ? (
            <IncludeLapsedField
              form={form}
              hint="Se les devuelven los días y se les reactiva la membresía. Es el socio que más reclama en mostrador."
            />
          ) : (
            <OccasionField form={form} />
          )}
          <NoteField form={form} />
        </DaysForm>
      )}
    </DaysDialog>
  );
}

/**
 * Shown in place of IncludeLapsedField when the form has no closure dates. The text lives in the
 * form's values, so it also counts among the dialog's edits, and its length is limited while
 * typing.
 */
const OccasionField = ({ form }: { form: DayAdjustmentForm }) => (
  <Field
    label="Ocasión (opcional)"
    hint="Es lo que distingue este regalo de otro igual más adelante. Sin ella, volver a dar los mismos días por el mismo motivo este año no le llegaría a quien ya los recibió."
    className="sm:col-span-2"
  >
    <Input
      maxLength={MAX_OCCASION_LENGTH}
      placeholder="Ej. Aniversario del gimnasio"
      value={form.values.occasionTagManual}
      onChange={({ target }) => form.change({ occasionTagManual: target.value })}
    />
  </Field>
);
