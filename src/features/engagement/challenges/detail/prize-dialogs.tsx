/** The confirmations for handing out a prize and for voiding it. Both stay open until they succeed. */
import { useWatch } from 'react-hook-form';
import { z } from 'zod';
import { CHALLENGE_LIMITS } from '@/common/rules/challenges/challenge-rules';
import { Alert } from '@/common/ui/feedback/alert';
import { Input } from '@/common/ui/fields/input';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import type { ChallengeWinner } from '../records/challenge';
import { useRedeemChallengePrize, useVoidChallengePrize } from '../records/use-prize-changes';

interface PrizeDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  winner: ChallengeWinner;
}

const bold = (text: string) => <strong className="font-semibold text-main">{text}</strong>;

/**
 * While busy, requests to close are ignored. The success handler therefore calls the outer
 * `onOpenChange` directly, as the guarded one would hold the dialog open.
 */
export function RedeemPrizeDialog({ open, onOpenChange, winner }: PrizeDialogProps) {
  const redemption = useRedeemChallengePrize();
  // After the success too: it takes clicks while it fades out.
  const isBusy = redemption.isPending || redemption.isSuccess;
  return (
    <ConfirmDialog
      open={open}
      onOpenChange={(next) => isBusy || onOpenChange(next)}
      title="Confirmar entrega del premio"
      description={
        <>
          Verifica el código {bold(winner.redemptionCode)} que presenta el socio {bold(`@${winner.displayName}`)} y
          entrégale: {bold(winner.prize)}. Se registrará la entrega y el socio lo verá como canjeado en su app. Esta
          acción no se puede deshacer.
        </>
      }
      actionLabel={isBusy ? 'Registrando…' : 'Confirmar entrega'}
      isLoading={isBusy}
      onConfirm={(event) => {
        // Holds back the button's default action, so that closing is left to the success handler
        // and a refusal can still be read in the dialog.
        event.preventDefault();
        // The empty handler keeps a refusal from becoming an unhandled rejection. Nothing is lost,
        // because the alert below shows `redemption.error`.
        redemption.mutateAsync(winner.id).then(
          () => onOpenChange(false),
          () => {},
        );
      }}
    >
      {redemption.error && <Alert kind="danger">{redemption.error.message}</Alert>}
    </ConfirmDialog>
  );
}

const { VOID_REASON_MIN, VOID_REASON_MAX } = CHALLENGE_LIMITS;

/**
 * Trims what is sent, so " no era él" goes out as "no era él". The minimum length is not checked
 * here but through `isTooShort` below.
 */
const voidSchema = z.object({ reason: z.string().trim() });

/**
 * The rest of the props, `open` and `onOpenChange`, go to the form dialog unchanged. The submit
 * handler returns the mutation's promise, so the dialog can wait for it and, when it is refused,
 * stay open with the typed reason.
 */
export function VoidPrizeDialog({ winner, ...dialog }: PrizeDialogProps) {
  const form = useZodForm(voidSchema, { reason: '' });
  const voiding = useVoidChallengePrize();
  // Watched so that the button follows each keystroke. Trimmed like the schema does, or spaces
  // would count: " no " is two characters, not four. A reason from the mutation itself comes
  // before this one when the button is disabled.
  const isTooShort = useWatch({ control: form.control, name: 'reason' }).trim().length < VOID_REASON_MIN;
  return (
    <FormDialog
      {...dialog}
      form={form}
      size="narrow"
      variant="danger"
      title="Anular este premio"
      description={
        <>
          El código {bold(winner.redemptionCode)} de {bold(`@${winner.displayName}`)} dejará de ser canjeable, también
          en las cajas que estén sin conexión (en cuanto sincronicen). El socio conserva el código en su app, así que
          conviene avisarle. No se puede deshacer.
        </>
      }
      submitLabel="Anular premio"
      busyLabel="Anulando…"
      disabledReason={voiding.reason ?? (isTooShort && 'Escribe el motivo')}
      onSubmit={({ reason }) => voiding.mutateAsync({ winnerId: winner.id, reason })}
    >
      <FormField control={form.control} name="reason" mark="required" label="Motivo">
        {(field) => (
          <Input
            {...field}
            autoFocus
            maxLength={VOID_REASON_MAX}
            placeholder="Ej. el podio de la app estaba equivocado"
          />
        )}
      </FormField>
    </FormDialog>
  );
}
