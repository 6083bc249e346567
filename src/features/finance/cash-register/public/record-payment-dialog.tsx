/** Takes a payment on account of a sale that was left unpaid or part-paid. */
import { type SubmitEvent, useRef, useState } from 'react';
import { fromCents, type Pesos, toCents } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { PAYMENT_METHOD_LABELS } from '@/common/money/payment-methods';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { Fact, Facts } from '@/common/ui/display/facts';
import { toast } from '@/common/ui/feedback/toast';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { Textarea } from '@/common/ui/fields/textarea';
import { FORM_DIALOG_CLASS, FormDialogBody, FormDialogHeader } from '@/common/ui/forms/form-dialog';
import { Dialog, DialogCancel, DialogContent, DialogFooter } from '@/common/ui/overlays/dialog';
import { useRecordSalePayment } from '@/features/sales/records/public/sale-payments-recorder';
import { useSaleDetail } from '@/features/sales/records/public/use-sales';
import { errorMessageOr } from '@main/bridge/envelope';
import type { PaymentMethod, PaymentStatus } from '@main/powersync/tables/enums';

export interface PayableSale {
  id: string;
  total: Pesos;
  paidAmount: Pesos;
  remainingAmount: Pesos;
  paymentStatus: PaymentStatus;
}

const METHODS: Record<PaymentMethod, { label: string; reference: string }> = {
  CASH: { label: PAYMENT_METHOD_LABELS.CASH, reference: 'Ej: Referencia del pago' },
  CARD: { label: 'Tarjeta de Débito/Crédito', reference: 'Ej: Código de autorización' },
  TRANSFER: { label: 'Transferencia Bancaria', reference: 'Ej: Número de referencia' },
};

const STATES: Record<PaymentStatus, { label: string; color: 'green' | 'yellow' | 'red' }> = {
  paid: { label: 'Pagado', color: 'green' },
  partial: { label: 'Parcial', color: 'yellow' },
  pending: { label: 'Pendiente', color: 'red' },
};

interface RecordPaymentDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  sale: PayableSale;
  /** The open cash session that the money enters. */
  sessionId: string;
  /** Who takes it. */
  receivedById: string;
  onSuccess?: (payment: { saleId: string; amount: Pesos }) => void;
}

/** What is owed now: a colleague may have taken a payment since the sale was chosen, or cancelled it. */
function useOwed(sale: PayableSale, enabled: boolean): PayableSale {
  const { data: now } = useSaleDetail(sale.id, { enabled });
  if (typeof now?.paidAmount !== 'number' || typeof now.remainingAmount !== 'number') return sale;
  const { status, paymentStatus, paidAmount } = now;
  return { ...sale, paymentStatus, paidAmount, remainingAmount: status === 'CANCELLED' ? 0 : now.remainingAmount };
}

export function RecordPaymentDialog({ open, onOpenChange, ...form }: RecordPaymentDialogProps) {
  const sale = useOwed(form.sale, open);
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className={FORM_DIALOG_CLASS}>
        {/* Starts over when what is owed changed. */}
        <PaymentForm key={sale.remainingAmount} {...form} sale={sale} onClose={() => onOpenChange(false)} />
      </DialogContent>
    </Dialog>
  );
}

type PaymentFormProps = Omit<RecordPaymentDialogProps, 'open' | 'onOpenChange'> & { onClose: () => void };

function PaymentForm({ sale, sessionId, receivedById, onSuccess, onClose }: PaymentFormProps) {
  const owed = toCents(sale.remainingAmount);
  const [cents, setCents] = useState<number | null>(owed);
  const [paymentMethod, setMethod] = useState<PaymentMethod>('CASH');
  const [reference, setReference] = useState('');
  const [notes, setNotes] = useState('');
  const { mutateAsync, isPending } = useRecordSalePayment();
  /** Known at once, unlike the state of the write: a second press must not pay twice. */
  const isPaying = useRef(false);
  const isTooMuch = (cents ?? 0) > owed;
  const state = STATES[sale.paymentStatus];

  async function submit(event: SubmitEvent) {
    event.preventDefault();
    if (!cents || isTooMuch || isPaying.current) return;
    isPaying.current = true;
    const amount = fromCents(cents);
    const texts = { reference: reference.trim() || null, notes: notes.trim() || null };
    try {
      await mutateAsync({ saleId: sale.id, amount, paymentMethod, sessionId, receivedById, ...texts });
    } catch (error) {
      toast.error('Error al registrar el pago', { description: errorMessageOr(error, '') });
      return;
    } finally {
      isPaying.current = false;
    }
    toast.success(`Pago de ${formatMoney(amount)} registrado exitosamente`);
    onClose();
    onSuccess?.({ saleId: sale.id, amount });
  }

  return (
    <form noValidate onSubmit={(event) => void submit(event)} className="flex min-h-0 flex-col">
      <FormDialogHeader title="Registrar Pago" description="Registra un pago para esta venta" />
      <FormDialogBody>
        <Facts aria-label="Información de la Venta" className="col-span-full mb-3 rounded-control bg-recessed px-3">
          <Fact name="Total de Venta">{formatMoney(sale.total)}</Fact>
          <Fact name="Ya Pagado">
            <span className="text-success">{formatMoney(sale.paidAmount)}</span>
          </Fact>
          <Fact name="Monto Pendiente">
            <span className="font-semibold text-warning">{formatMoney(sale.remainingAmount)}</span>
          </Fact>
          <Fact name="Estado del Pago:">
            <Badge color={state.color}>{state.label}</Badge>
          </Fact>
        </Facts>
        <Field
          label="Monto a Pagar"
          error={
            isTooMuch
              ? `El monto no puede exceder ${formatMoney(sale.remainingAmount)}`
              : !cents && 'El monto debe ser mayor a 0'
          }
        >
          <MoneyInput autoFocus value={cents} onChange={setCents} disabled={isPending} />
        </Field>
        <Field label="Método de Pago">
          <SelectField
            value={paymentMethod}
            onValueChange={(method) => setMethod(method as PaymentMethod)}
            placeholder="Selecciona un método"
            disabled={isPending}
          >
            {Object.entries(METHODS).map(([method, { label }]) => (
              <SelectItem key={method} value={method}>
                {label}
              </SelectItem>
            ))}
          </SelectField>
        </Field>
        <Button
          variant="neutral"
          size="small"
          disabled={isPending || cents === owed}
          onClick={() => setCents(owed)}
          className="col-span-full mb-1 justify-self-start"
        >
          Pagar Todo ({formatMoney(sale.remainingAmount)})
        </Button>
        <Field label="Referencia (Opcional)" className="col-span-full">
          <Input
            placeholder={METHODS[paymentMethod].reference}
            value={reference}
            onChange={(event) => setReference(event.target.value)}
            disabled={isPending}
          />
        </Field>
        <Field label="Notas (Opcional)" className="col-span-full">
          <Textarea
            rows={2}
            placeholder="Notas adicionales sobre el pago..."
            value={notes}
            onChange={(event) => setNotes(event.target.value)}
            disabled={isPending}
          />
        </Field>
      </FormDialogBody>
      <DialogFooter>
        <DialogCancel disabled={isPending} />
        <Button type="submit" disabled={!cents || isTooMuch} isLoading={isPending}>
          {isPending ? 'Registrando...' : 'Registrar Pago'}
        </Button>
      </DialogFooter>
    </form>
  );
}
