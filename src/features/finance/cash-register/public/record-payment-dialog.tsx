/** Takes a payment on account of a sale that was left unpaid or part-paid. */
import { useEffect, useEffectEvent } from 'react';
import { useWatch } from 'react-hook-form';
import { z } from 'zod';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { messageForUser } from '@/common/async/action-error';
import { type Cents, fromCents, type Pesos, toCents } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { PAYMENT_METHOD_LABELS } from '@/common/money/payment-methods';
import { useGymContext } from '@/common/session/use-gym-context';
import { factOf } from '@/common/text/codes';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { Fact, Facts } from '@/common/ui/display/facts';
import { Alert } from '@/common/ui/feedback/alert';
import { toast } from '@/common/ui/feedback/toast';
import { Input } from '@/common/ui/fields/input';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { DrawerOwnerAlert } from '@/features/sales/drawer/public/drawer-owner-alert';
import { useLostOnSale } from '@/features/sales/records/public/lost-on-sale';
import { useRecordSalePayment } from '@/features/sales/records/public/sale-payments-recorder';
import { useSaleDetail } from '@/features/sales/records/public/use-sales';
import type { PaymentMethod, PaymentStatus } from '@main/powersync/tables/enums';
import type { SaleRecord } from '@main/powersync/tables/row-types';

export interface PayableSale {
  id: string;
  total: Pesos;
  paidAmount: Pesos;
  remainingAmount: Pesos;
  paymentStatus: SaleRecord['paymentStatus'];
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
  /** `colleagueOf` that session. */
  drawerOwner: string | null;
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

const schemaFor = (owed: Cents) =>
  z.object({
    cents: z
      .number()
      .nullable()
      .transform((cents) => cents ?? 0)
      .refine((cents) => cents > 0, 'El monto debe ser mayor a 0')
      .refine((cents) => cents <= owed, `El monto no puede exceder ${formatMoney(fromCents(owed))}`),
    paymentMethod: z.enum(['CASH', 'CARD', 'TRANSFER']),
    reference: z.string().trim(),
    notes: z.string().trim(),
  });

const startingValues = (owed: Cents) => ({ cents: owed, paymentMethod: 'CASH' as const, reference: '', notes: '' });

function whyNotPayable(cents: Cents | null, owed: Cents, isLost: boolean): string | null {
  if (owed === 0) return 'Esta venta ya no tiene saldo pendiente.';
  if (isLost) return 'El cliente ya no tiene todo lo que esta venta cobra.';
  return !cents || cents > owed ? 'Corrige el monto a pagar.' : null;
}

function LostNotice({ saleId, lost }: { saleId: string; lost: string }) {
  const { branchId } = useGymContext();
  const { data: sale } = useSaleDetail(saleId);
  const { hasAccess: mayCancel } = usePermissionGuard({ accion: 'anularVenta' });
  // Each branch lists its own debts, and the access alert takes payments for any.
  const place = sale?.branchName && sale.branchId !== branchId ? ` de ${sale.branchName}` : '';
  return (
    <Alert kind="danger" title={lost} className="col-span-full mb-3">
      {mayCancel
        ? `Anula esta venta en «Ventas del Corte»${place}, entre las pendientes, y cobra lo demás en una nueva.`
        : 'Pide a quien pueda anular ventas que anule ésta, y cobra lo demás en una nueva.'}
    </Alert>
  );
}

export function RecordPaymentDialog(props: RecordPaymentDialogProps) {
  const { open, onOpenChange, sessionId, drawerOwner, receivedById, onSuccess } = props;
  const sale = useOwed(props.sale, open);
  const owed = toCents(sale.remainingAmount);
  const schema = schemaFor(owed);
  const form = useZodForm(schema, startingValues(owed), { mode: 'onChange' });
  const { control } = form;
  // The card terminal may already have taken the amount that the user saw: from their first action on it stays, and is
  // refused if it is too much by now.
  const follow = useEffectEvent(() => {
    // The payment itself changes what is owed.
    if (!open || form.isBusy) return;
    if (form.isUsed()) void form.trigger('cents');
    else form.setValue('cents', owed);
  });
  useEffect(() => follow(), [owed]);
  const [typedCents, method] = useWatch({ control, name: ['cents', 'paymentMethod'] });
  const payment = useRecordSalePayment();
  const state = factOf(STATES, sale.paymentStatus);
  const { data: lost } = useLostOnSale(sale.id, { enabled: open });

  async function save({ cents, paymentMethod, reference, notes }: z.output<typeof schema>) {
    const amount = fromCents(cents);
    const texts = { reference: reference || null, notes: notes || null };
    try {
      await payment.mutateAsync({ saleId: sale.id, amount, paymentMethod, sessionId, receivedById, ...texts });
    } catch (error) {
      toast.error('Error al registrar el pago', { description: messageForUser(error, '') });
      return false;
    }
    toast.success(`Pago de ${formatMoney(amount)} registrado exitosamente`);
    onSuccess?.({ saleId: sale.id, amount });
    return true;
  }

  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      title="Registrar Pago"
      description="Registra un pago para esta venta"
      submitLabel="Registrar Pago"
      busyLabel="Registrando..."
      disabledReason={whyNotPayable(typedCents, owed, Boolean(lost))}
      onSubmit={save}
    >
      {lost && owed > 0 && <LostNotice saleId={sale.id} lost={lost} />}
      <DrawerOwnerAlert owner={drawerOwner} money="enters" />
      <Facts aria-label="Información de la Venta" className="col-span-full mb-3 rounded-control bg-recessed px-3">
        <Fact name="Total de Venta">{formatMoney(sale.total)}</Fact>
        <Fact name="Ya Pagado">
          <span className="text-success">{formatMoney(sale.paidAmount)}</span>
        </Fact>
        <Fact name="Monto Pendiente">
          <span className="font-semibold text-warning">{formatMoney(sale.remainingAmount)}</span>
        </Fact>
        <Fact name="Estado del Pago:">
          <Badge color={state?.color}>{state?.label ?? sale.paymentStatus}</Badge>
        </Fact>
      </Facts>
      <FormField control={control} name="cents" label="Monto a Pagar">
        {(field) => <MoneyInput {...field} autoFocus />}
      </FormField>
      <FormField control={control} name="paymentMethod" label="Método de Pago">
        {({ onChange, ...field }) => (
          <SelectField {...field} onValueChange={onChange} placeholder="Selecciona un método">
            {Object.entries(METHODS).map(([value, { label }]) => (
              <SelectItem key={value} value={value}>
                {label}
              </SelectItem>
            ))}
          </SelectField>
        )}
      </FormField>
      <Button
        variant="neutral"
        size="small"
        disabled={typedCents === owed}
        onClick={() => form.setValue('cents', owed, { shouldValidate: true })}
        className="col-span-full mb-1 justify-self-start"
      >
        Pagar Todo ({formatMoney(sale.remainingAmount)})
      </Button>
      <FormField control={control} name="reference" label="Referencia (Opcional)" className="col-span-full">
        {(field) => <Input {...field} placeholder={METHODS[method].reference} />}
      </FormField>
      <FormField control={control} name="notes" label="Notas (Opcional)" className="col-span-full">
        {(field) => <Textarea {...field} rows={2} placeholder="Notas adicionales sobre el pago..." />}
      </FormField>
    </FormDialog>
  );
}
