/** The dialog in which a cashier opens a session with the cash that the drawer starts with. */
import { z } from 'zod';
import { fromCents } from '@/common/money/cents';
import { toast } from '@/common/ui/feedback/toast';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { MAIN_REGISTER_ID } from '@/features/sales/drawer/public/cash-sessions';
import { type CashSessionError, useOpenCashSession } from '../use-cash-session-steps';

/**
 * The caller owns `open`; the dialog asks for changes through `onOpenChange`.
 */
interface OpenCashSessionDialogProps {
  open: boolean;
  /**
   * Also called with false from inside `save`, when the server's rules refuse the session.
   */
  onOpenChange: (open: boolean) => void;
  userId: string;
  branchId: string;
  onSuccess: () => void;
}

/**
 * Null is a field left empty and is accepted; zero is valid too, while anything below it gets the
 * message. Notes come out trimmed, so blanks alone become an empty string.
 */
const schema = z.object({
  balance: z.number().min(0, 'El balance no puede ser negativo').nullable(),
  notes: z.string().trim(),
});

/**
 * Joins the form to the mutation that opens the session. `save` tells `FormDialog` by its boolean
 * whether the session was opened, and `onSuccess` is handed on as `onSaved`.
 */
export function OpenCashSessionDialog({ open, onOpenChange, userId, branchId, onSuccess }: OpenCashSessionDialogProps) {
  const form = useZodForm(schema, { balance: null, notes: '' });
  const opening = useOpenCashSession();

  async function save({ balance, notes }: z.output<typeof schema>) {
    try {
      // An empty balance opens the drawer with 0. The form works in cents, so the value is
      // converted before it goes to the mutation.
      const openingBalance = fromCents(balance ?? 0);
      await opening.mutateAsync({
        registerId: MAIN_REGISTER_ID,
        userId,
        branchId,
        openingBalance,
        openingNotes: notes,
      });
    } catch (error) {
      // The cast only informs the compiler: `code` is simply undefined on an error of another
      // kind, which then takes the general branch below.
      const { code, message } = error as CashSessionError;
      console.error('[OpenSession] failed', message);
      // A broken rule isn't cured by other values in the form, so the dialog closes and the longer
      // toast explains. Any other failure leaves it open, and the cashier can submit again.
      if (code === 'BUSINESS_RULE_VIOLATION') {
        onOpenChange(false);
        toast.error(message, { duration: 8000 });
      } else toast.error('Error al abrir la sesión', { description: message });
      // Both kinds of failure end here, before the success toast.
      return false;
    }
    toast.success('Corte de caja abierto');
    return true;
  }

  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      size="narrow"
      keepValues
      title="Abrir Sesión de Caja"
      description="Registra el balance inicial de efectivo en caja"
      submitLabel="Abrir Caja"
      busyLabel="Abriendo..."
      onSubmit={save}
      onSaved={onSuccess}
    >
      <FormField
        control={form.control}
        name="balance"
        label="Balance Inicial"
        hint="Cantidad de efectivo con la que inicia la caja"
      >
        {(field) => <MoneyInput {...field} signed autoFocus />}
      </FormField>
      <FormField control={form.control} name="notes" label="Notas (Opcional)">
        {(field) => <Textarea {...field} rows={3} placeholder="Ej: Fondo fijo de $100, billetes de $50..." />}
      </FormField>
    </FormDialog>
  );
}
