/** Takes a marked wage off the list, with a note of what was done. */
import { z } from 'zod';
import { messageForUser } from '@/common/async/action-error';
import { formatPayPeriodRange } from '@/common/rules/payroll/wage-rules';
import { toast } from '@/common/ui/feedback/toast';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { buildPayoutReviewBody, type PayoutReviewItem, useMarkPayoutReviewed } from '../records/payout-reviews';
import { flagLabels } from './flag-labels';

/**
 * A note left empty passes, which is what makes the field optional. The schema sets no length
 * limit: the 5000 characters are held by the textarea alone.
 */
const schema = z.object({ note: z.string() });

interface ReviewPayoutDialogProps {
  /** As it was when the dialog opened: only the marks that the reviewer saw are sent. */
  payout: PayoutReviewItem;
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** The server refused because the marks had changed. */
  onChanged: (payout: PayoutReviewItem) => void;
}

export function ReviewPayoutDialog({ payout, open, onOpenChange, onChanged }: ReviewPayoutDialogProps) {
  const form = useZodForm(schema, { note: '' });
  const marking = useMarkPayoutReviewed();

  // Ends in one of three ways: the answer 'revisado' shows success and returns, a failed call
  // shows its message and rejects, and any other answer counts as a payout that changed in the
  // meantime.
  async function save({ note }: z.output<typeof schema>) {
    try {
      const body = buildPayoutReviewBody(payout.flags, note);
      if ((await marking.mutateAsync({ payoutId: payout.id, body })) === 'revisado') {
        toast.success('Marcado como revisado');
        // Keeps a successful mark from running on into the warning below the try block.
        return;
      }
    } catch (error) {
      toast.error(messageForUser(error, 'No se pudo marcar como revisado'));
      // Without the rethrow, a failed request would fall through to the lines below and be
      // reported as a changed payout as well. It also makes the submit reject, so the form isn't
      // told that it succeeded.
      throw error;
    }
    // Reached only when the call went through with an answer other than 'revisado'. The parent
    // gets the payout as this dialog held it, not a fresh copy, and save then resolves normally.
    onChanged(payout);
    toast.warning('Este pago cambió desde que lo abriste', {
      description: 'Llegó otra marca o alguien ya lo revisó. Revisa la fila otra vez.',
    });
  }

  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      size="narrow"
      title="Marcar revisado"
      description={
        <>
          {payout.employeeName ?? 'Empleado'}, {formatPayPeriodRange(payout.periodStart, payout.periodEnd)}:{' '}
          {flagLabels(payout.flags)}. Las marcas se quedan; sólo sale de «Por revisar».
        </>
      }
      submitLabel="Marcar revisado"
      busyLabel="Marcando…"
      disabledReason={marking.blocked && marking.reason}
      onSubmit={save}
    >
      <FormField control={form.control} name="note" label="Nota (opcional)">
        {(field) => (
          <Textarea
            {...field}
            rows={3}
            maxLength={5000}
            placeholder="Qué revisaste o qué se hizo, p. ej. «Lo devolvió en efectivo»."
          />
        )}
      </FormField>
    </FormDialog>
  );
}
