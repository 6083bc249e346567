/** A small expense that the cashier pays on the spot from the open drawer. */
import { CircleCheck } from 'lucide-react';
import { useRef, useState } from 'react';
import { useWatch } from 'react-hook-form';
import { z } from 'zod';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { fromCents, type Pesos } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import { Input } from '@/common/ui/fields/input';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@/common/ui/overlays/dialog';
import { DrawerOwnerAlert } from '@/features/sales/drawer/public/drawer-owner-alert';
import { estadoDelEfectivo } from '@/features/sales/drawer/public/drawer-sufficiency';
import { expenses } from '@main/powersync/tables/cash.tables';
import { PETTY_CASH_CATEGORIES } from '@main/powersync/tables/enums';
import { PETTY_CASH_OPTIONS_WITHOUT_PAYROLL } from '../records/expense-options';
import { useCreatePettyCashExpense } from '../records/use-expense-changes';
import { ALREADY_RECORDED, useMoneyAttempts } from '../records/use-money-attempts';

/**
 * The caller holds the open state and supplies the drawer's facts; the dialog reads neither the
 * session nor the cash by itself.
 */
interface PettyCashExpenseDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Of the open session. */
  sessionId: string | null;
  /** `colleagueOf` that session. */
  drawerOwner: string | null;
  branchId: string;
  /** The drawer's expected cash; null while it isn't known. */
  availableCash: Pesos | null;
  /** Set when that cash could not be read. */
  retryCash?: (() => unknown) | null;
  /**
   * Runs once the expense is recorded, while the confirmation is still showing, so it is not a
   * signal that the dialog has closed.
   */
  onSuccess?: () => void;
}

/**
 * The column's limit serves both the schema and the input's maxLength, so the form cannot accept a
 * concept longer than the column allows.
 */
const { concept: CONCEPT } = expenses.columns;

/**
 * The input side admits the empty starting values, '' and null, and each pipe then refuses them
 * with its own message. The concept is trimmed before it is measured, so two letters padded with
 * spaces still fail the minimum of 3.
 */
const schema = z.object({
  pettyCashCategory: z.string().pipe(z.enum(PETTY_CASH_CATEGORIES, 'Seleccione una categoría')),
  amount: z.number().nullable().pipe(z.number('Ingrese un monto válido').positive('El monto debe ser mayor a 0')),
  concept: z
    .string()
    .trim()
    .min(3, 'El concepto debe tener al menos 3 caracteres')
    .max(CONCEPT.maxLength, `El concepto no puede exceder ${CONCEPT.maxLength} caracteres`),
  comments: z.string().trim(),
});

/** Every opening is a new expense. */
export const PettyCashExpenseDialog = ({ open, ...props }: PettyCashExpenseDialogProps) =>
  open && <PettyCashForm {...props} />;

/**
 * Mounted only while the dialog is open, so the id, the fields and the recorded flag start afresh
 * at each opening. A submission goes from save through attempt to the server; success swaps the
 * form for Recorded, and other outcomes leave it in place or close it through the callback given
 * to useMoneyAttempts.
 */
function PettyCashForm(props: Omit<PettyCashExpenseDialogProps, 'open'>) {
  const { onOpenChange, sessionId, drawerOwner, branchId, availableCash, retryCash, onSuccess } = props;
  const close = () => onOpenChange(false);
  // Created once per mount and sent with each attempt. A new id per submission would turn the
  // retry after a lost answer into a second expense.
  const [id] = useState(() => crypto.randomUUID());
  // Read during the first render, before the dialog takes the focus, so it is still the element
  // that opened it. Reading it later would give an element inside the form, which is gone by the
  // time the confirmation closes.
  const [opener] = useState(() => document.activeElement as HTMLElement | null);
  const [isRecorded, setRecorded] = useState(false);
  const form = useZodForm(schema, { pettyCashCategory: '', amount: null, concept: '', comments: '' });
  const { control } = form;
  const creating = useCreatePettyCashExpense();
  // The close callback serves the case where the server refuses a reused key: the first attempt
  // was recorded, so sending this form again has no use. isUnanswered marks an attempt whose
  // outcome is unknown.
  const { attempt, isUnanswered } = useMoneyAttempts(ALREADY_RECORDED, close);

  // Watched rather than read at submission, so that the verdict on the drawer follows the typing.
  const typed = useWatch({ control, name: 'amount' });
  // The field holds cents and the drawer's cash is in pesos, so 50001 is compared as 500.01 and
  // falls one cent short of a drawer with 500. An empty field counts as 0.
  const { estado } = estadoDelEfectivo({ sessionId, enCaja: availableCash }, fromCents(typed ?? 0));
  // The figure needs the permission, an open session and a known amount. The cash is compared with
  // null instead of tested for truth, so an empty drawer still shows its 0. Without the figure,
  // the error for an excessive amount names no number either.
  const showsCash = useFigure('sales.day_sales.expected_cash') === 'show' && sessionId && availableCash !== null;
  // While it saves, the drawer's cash may already have dropped by this amount.
  const excess =
    estado === 'no-alcanza' &&
    !isUnanswered &&
    !form.isBusy &&
    (showsCash ? `Excede el disponible (${formatMoney(availableCash)})` : 'No alcanza el efectivo del cajón');

  // Receives values that the schema has already trimmed and checked. A failed or unanswered
  // attempt skips the block below, so the typed values and the id remain for another try.
  async function save({ amount, comments, ...values }: z.output<typeof schema>) {
    // The amount goes from cents to pesos here, so 8000 is sent as 80. An empty comment becomes
    // undefined, which JSON leaves out of the body.
    const request = { ...values, id, branchId, amount: fromCents(amount), comments: comments || undefined };
    // The session is tested first, so without one the mutation is not even started. This also
    // narrows sessionId to a string for the request.
    if (sessionId && (await attempt(creating.mutateAsync({ ...request, sessionId })))) {
      // Set before onSuccess, so the change to the confirmation is already queued when the
      // caller's code runs.
      setRecorded(true);
      onSuccess?.();
    }
    // The confirmation takes the form's place, so the form never closes the dialog.
    return false;
  }

  // This return has to stay below all the hooks, since React needs the same hooks on each render.
  // The component itself remains mounted, which is why opener outlives the form.
  if (isRecorded) return <Recorded opener={opener} onClose={close} />;
  return (
    <FormDialog
      form={form}
      open
      onOpenChange={onOpenChange}
      title="Registrar Egreso de Caja Chica"
      description="Registre un gasto pequeño que se descuenta del efectivo en caja."
      submitLabel="Registrar Egreso"
      busyLabel="Registrando..."
      disabledReason={
        (estado === 'sin-turno' && 'Falta una caja abierta') ||
        (estado === 'consultando' && 'Todavía no se sabe cuánto hay en el cajón') ||
        (excess && 'Corrige el monto')
      }
      onSubmit={save}
    >
      {!sessionId && (
        <Alert kind="warning" className="col-span-full mb-2">
          No tienes una caja abierta: el gasto sale del efectivo del cajón. Abre tu corte en Ventas del día para
          registrarlo.
        </Alert>
      )}
      <DrawerOwnerAlert owner={drawerOwner} money="leaves" />
      {retryCash && (
        <Alert
          kind="danger"
          title="No se pudo leer el efectivo del cajón"
          action={<RetryButton onClick={() => void retryCash()} />}
          className="col-span-full mb-2"
        />
      )}
      {showsCash && (
        <p className="col-span-full mb-2 flex justify-between rounded-control bg-recessed px-3 py-2">
          Efectivo disponible: <b className="font-semibold tabular-nums">{formatMoney(availableCash)}</b>
        </p>
      )}
      <FormField control={control} name="pettyCashCategory" label="Categoría *">
        {({ onChange, ...field }) => (
          <SelectField {...field} onValueChange={onChange} placeholder="Seleccione una categoría">
            {PETTY_CASH_OPTIONS_WITHOUT_PAYROLL.map(({ value, label }) => (
              <SelectItem key={value} value={value}>
                {label}
              </SelectItem>
            ))}
          </SelectField>
        )}
      </FormField>
      <FormField control={control} name="amount" label="Monto *" error={excess}>
        {(field) => <MoneyInput {...field} signed />}
      </FormField>
      <FormField control={control} name="concept" label="Concepto *" className="col-span-full">
        {(field) => <Input {...field} maxLength={CONCEPT.maxLength} placeholder="Ej: Compra de agua para clientes" />}
      </FormField>
      <FormField control={control} name="comments" label="Notas (opcional)" className="col-span-full">
        {(field) => <Textarea {...field} rows={2} placeholder="Notas adicionales..." />}
      </FormField>
    </FormDialog>
  );
}

/** It opens from a form that is gone, so it has to be told where the focus returns. */
function Recorded({ opener, onClose }: { opener: HTMLElement | null; onClose: () => void }) {
  // Handed to the dialog as its initial focus, so the keyboard lands on Cerrar once the form has
  // gone.
  const closeButton = useRef<HTMLButtonElement>(null);
  return (
    <Dialog open onOpenChange={onClose}>
      {/* The form, which closes now, returns the focus after `autoFocus` has had its turn. */}
      <DialogContent size="narrow" initialFocus={closeButton} finalFocus={() => opener}>
        <DialogHeader>
          <DialogTitle>Egreso Registrado</DialogTitle>
          <DialogDescription>
            El egreso ha sido registrado exitosamente y descontado del efectivo en caja.
          </DialogDescription>
        </DialogHeader>
        <CircleCheck aria-hidden className="mx-auto size-12 text-success" />
        <DialogFooter>
          <Button ref={closeButton} onClick={onClose}>
            Cerrar
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
