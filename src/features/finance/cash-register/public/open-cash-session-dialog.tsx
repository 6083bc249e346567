/** The dialog in which a cashier opens his session with the cash that the drawer starts with. */
import { type SubmitEvent, useState } from 'react';
import { type Cents, fromCents } from '@/common/money/cents';
import { Button } from '@/common/ui/controls/button';
import { toast } from '@/common/ui/feedback/toast';
import { Field } from '@/common/ui/fields/field';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { Textarea } from '@/common/ui/fields/textarea';
import { FORM_DIALOG_CLASS, FormDialogBody, FormDialogHeader } from '@/common/ui/forms/form-dialog';
import { Dialog, DialogCancel, DialogContent, DialogFooter } from '@/common/ui/overlays/dialog';
import { errorMessageOr } from '@main/bridge/envelope';
import { MAIN_REGISTER_ID } from './cash-sessions';
import { CashSessionError, useOpenCashSession } from './use-cash-session-steps';

interface OpenCashSessionDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  userId: string;
  branchId: string;
  onSuccess: () => void;
}

export function OpenCashSessionDialog({ open, onOpenChange, userId, branchId, onSuccess }: OpenCashSessionDialogProps) {
  const [balance, setBalance] = useState<Cents | null>(null);
  const [notes, setNotes] = useState('');
  const { mutateAsync, isPending } = useOpenCashSession();

  async function submit(event: SubmitEvent) {
    event.preventDefault();
    try {
      const openingBalance = fromCents(balance ?? 0);
      await mutateAsync({ registerId: MAIN_REGISTER_ID, userId, branchId, openingBalance, openingNotes: notes.trim() });
    } catch (error) {
      const message = errorMessageOr(error, '');
      console.error('[OpenSession] failed', message);
      if (!(error instanceof CashSessionError) || error.code !== 'BUSINESS_RULE_VIOLATION') {
        toast.error('Error al abrir la sesión', { description: message });
        return;
      }
      onOpenChange(false);
      toast.error(message, { duration: 8000 });
      return;
    }
    toast.success('Corte de caja abierto');
    setBalance(null);
    setNotes('');
    onOpenChange(false);
    onSuccess();
  }

  return (
    <Dialog open={open} onOpenChange={(next) => !isPending && onOpenChange(next)}>
      <DialogContent className={FORM_DIALOG_CLASS + ' w-[440px]'}>
        <form noValidate onSubmit={(event) => void submit(event)} className="flex min-h-0 flex-col">
          <FormDialogHeader
            title="Abrir Sesión de Caja"
            description="Registra el balance inicial de efectivo en caja"
          />
          <FormDialogBody className="sm:grid-cols-1">
            <Field label="Balance Inicial" hint="Cantidad de efectivo con la que inicia la caja">
              <MoneyInput autoFocus value={balance} onChange={setBalance} disabled={isPending} />
            </Field>
            <Field label="Notas (Opcional)">
              <Textarea
                rows={3}
                placeholder="Ej: Fondo fijo de $100, billetes de $50..."
                value={notes}
                onChange={(event) => setNotes(event.target.value)}
                disabled={isPending}
              />
            </Field>
          </FormDialogBody>
          <DialogFooter>
            <DialogCancel disabled={isPending} />
            <Button type="submit" isLoading={isPending}>
              {isPending ? 'Abriendo...' : 'Abrir Caja'}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}
