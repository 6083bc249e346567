/** Records that the money of a scheduled or approved expense went out, from the drawer or from the gym's account. */
import { useEffect, useEffectEvent, useRef } from 'react';
import { useWatch } from 'react-hook-form';
import { z } from 'zod';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { todayInZone } from '@/common/days/calendar-days';
import { toCents } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { awaitsApproval, isExpenseLive, isExpensePaid } from '@/common/rules/expenses/expense-state';
import {
  methodNeedsReference,
  normalizePaymentReference,
  PAYMENT_REFERENCE_MAX_LENGTH,
  paymentReferenceLabel,
  paymentReferencePlaceholder,
} from '@/common/rules/expenses/payment-reference';
import { useGymContext } from '@/common/session/use-gym-context';
import { isOneOf } from '@/common/text/codes';
import { MaskedFigure } from '@/common/ui/display/masked-figure';
import { Alert } from '@/common/ui/feedback/alert';
import { toast } from '@/common/ui/feedback/toast';
import { Input } from '@/common/ui/fields/input';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { FormaDePagoDelCajon } from '@/features/sales/drawer/public/drawer-payment-picker';
import { estadoDelEfectivo, useEfectivoDelCajon } from '@/features/sales/drawer/public/drawer-sufficiency';
import { UnreadDrawerAlert } from '@/features/sales/drawer/public/unread-drawer-alert';
import type { ExpensePaymentMethod } from '@main/powersync/tables/enums';
import type { Expense } from '@main/powersync/tables/row-types';
import { useCanSeeExpenseAmount } from '../records/expense-amount';
import { useSettleExpense } from '../records/use-expense-changes';
import { useMoneyAttempts } from '../records/use-money-attempts';
import { useOrderWarning } from '../records/use-order-warning';
import { useExpenseDetailQuery, usePurchaseOrderOfExpense } from './use-expenses';

interface SettleExpenseDialogProps {
  /** Null closes the dialog. */
  expense: Expense | null;
  /**
   * Also called with false when the server reports that the expense was already paid, since
   * nothing is left to do in the form.
   */
  onOpenChange: (open: boolean) => void;
  /**
   * Passed on as the form's onSaved, so it belongs to a successful save and not to closing the
   * dialog by hand.
   */
  onSettled?: () => void;
  titulo?: string;
  /** The label of the main button. */
  accion?: string;
  /**
   * Selects the register whose drawer is read for the cash and its session.
   */
  registerId?: string;
  /** The caller's own figure lets the viewer see the amount. */
  importeVisible?: boolean;
}

/**
 * One list feeds the schema, the picker and the check of the stored method, so a new method needs
 * an entry in the texts below as well.
 */
const METHODS = ['CASH', 'TRANSFER', 'CARD', 'CHECK'] as const;

const SETTLE_METHOD_OPTIONS = {
  CASH: { titulo: 'Efectivo de la caja', ayuda: 'Sale ahora del cajón de tu turno y aparece en el corte.' },
  TRANSFER: {
    titulo: 'Transferencia',
    ayuda: 'No toca el cajón. Anota la clave de rastreo: es lo que la encuentra en el banco.',
  },
  CARD: { titulo: 'Tarjeta', ayuda: 'No toca el cajón.' },
  CHECK: { titulo: 'Cheque', ayuda: 'No toca el cajón.' },
};

const OF_OTHER_BRANCH = 'Este gasto es de otra sucursal: su efectivo sale de una caja de esa sucursal.';

const ALREADY_PAID = 'Este gasto ya se había pagado.';

/**
 * The method may be null while the form is open, but the second enum refuses null, so save
 * receives a real method.
 */
const schema = z.object({
  method: z.enum(METHODS).nullable().pipe(z.enum(METHODS)),
  reference: z.string(),
  comments: z.string().trim(),
});

/** The stored reference belongs to the stored method; without one it fits any. */
const referenceFor = ({ paymentMethod, paymentReference }: Expense, method: ExpensePaymentMethod | null) =>
  ((!paymentMethod || paymentMethod === method) && paymentReference) || '';

/**
 * All computers settle an expense under one key, so the server would answer a second person's payment as done too.
 * One's own attempt may be repeated.
 */
function whyNotPayable(current: Expense | null, mayBeOwnPayment: boolean): string | false {
  // Null means that the row is gone. While the query is still loading, the caller passes the
  // expense it was opened with, so loading is not taken for deletion.
  if (!current) return 'Este gasto ya fue eliminado';
  if (!isExpenseLive(current)) return 'Un gasto cancelado o rechazado ya no se paga';
  // With an own attempt pending or unanswered this yields false, so a PAID row that arrives by
  // sync does not stop the repetition that would confirm it.
  if (isExpensePaid(current)) return !mayBeOwnPayment && ALREADY_PAID;
  return awaitsApproval(current) && 'Este gasto está pendiente de aprobación';
}

/**
 * The key mounts a new form when the expense changes, so a method or reference typed for one
 * expense cannot be carried over to the next.
 */
export const SettleExpenseDialog = ({ expense, ...props }: SettleExpenseDialogProps) =>
  expense && <SettleForm key={expense.id} expense={expense} {...props} />;

/**
 * Combines the live expense, the drawer and the order into one reason for disabling the button.
 * The initial method and reference come from the expense that was passed in, while the amount and
 * the state follow the current row.
 */
function SettleForm({ expense, onOpenChange, ...props }: SettleExpenseDialogProps & { expense: Expense }) {
  const { titulo = 'Registrar la salida', accion = 'Registrar salida', registerId } = props;
  const zone = useGymTimeZone();
  const { branchId } = useGymContext();
  const drawer = useEfectivoDelCajon({ registerId });
  const order = usePurchaseOrderOfExpense(expense.purchaseOrderId);
  // The warning informs but does not block: it appears in the form and as a hint, and is not part
  // of disabledReason.
  const orderWarning = useOrderWarning(expense);
  // The server pays the amount that it has, which someone may correct while this is open.
  const { data: current = expense } = useExpenseDetailQuery(expense.id);
  // Once the row is deleted current is null, so the last amount passed in stays on display while
  // notPayable blocks the button.
  const { amount } = current ?? expense;
  // The hook stands on the left of the condition so that it runs on each render, whatever
  // importeVisible says.
  const showsAmount = useCanSeeExpenseAmount(expense.createdBy) || props.importeVisible;
  const settling = useSettleExpense();
  const { attempt, isUnanswered } = useMoneyAttempts(ALREADY_PAID, () => onOpenChange(false));

  // Cash is never chosen in advance: one Enter must not take money out of the drawer.
  const stored = expense.paymentMethod;
  // Only a stored method that takes a reference is preselected. A stored TRANSFER starts chosen,
  // while CASH starts as null and has to be picked.
  const first = methodNeedsReference(stored) && isOneOf(METHODS, stored) ? stored : null;
  // When no method is stored, first is null but a stored reference is still loaded, because it
  // fits whichever method is chosen.
  const form = useZodForm(schema, { method: first, reference: referenceFor(expense, first), comments: '' });
  const { control } = form;
  const chosen = useWatch({ control, name: 'method' });

  // The money may have gone out already, as a transfer whose reference was being typed: what is recorded must be read again.
  const chosenBefore = useRef<ExpensePaymentMethod>(null);
  const askAgain = useEffectEvent(() => {
    // An untouched form has nothing to confirm again, which also covers the run on mount. During
    // or after an own attempt the choice must stay, so that the same payment can be repeated.
    if (!form.isUsed() || form.isBusy || isUnanswered || chosen === null) return;
    // Remembered before the method is cleared, so that choosing the same one again keeps the
    // reference already typed.
    chosenBefore.current = chosen;
    form.setValue('method', null);
    toast.warning('El importe del gasto cambió', {
      description: 'Alguien lo corrigió. Revísalo y vuelve a elegir cómo salió el dinero.',
    });
  });
  // Depends on the amount alone. The effect event reads the latest form state without making
  // typing or choosing a method trigger the question.
  useEffect(() => askAgain(), [amount]);

  // isBusy counts as well, because the sync may bring the paid state before the server's answer
  // arrives.
  const notPayable = whyNotPayable(current, isUnanswered || form.isBusy);
  // Set only for the payment of an order. It is then shown as text in place of the field and left
  // out of the request.
  const orderReference = expense.purchaseOrderId ? expense.paymentReference : null;
  // Both branches have to be known and differ. If either is missing, cash is not ruled out on this
  // ground.
  const isOfOtherBranch = Boolean(expense.branchId && branchId && expense.branchId !== branchId);
  // Judged against the current amount, so a correction or a movement in the drawer changes the
  // verdict while the form is open. After an unanswered attempt a shortage no longer blocks, since
  // the drawer may already reflect this very payment.
  const cash = estadoDelEfectivo(drawer, amount);
  const whyNoCash =
    ((isOfOtherBranch || cash.estado === 'sin-turno') && 'Elige otra forma de pago') ||
    (cash.estado === 'consultando' && 'Todavía no se sabe cuánto hay en el cajón') ||
    (cash.estado === 'no-alcanza' && !isUnanswered && 'Falta efectivo en el cajón');

  // Sends the payment and, when it is confirmed, compares the amount shown with the one the server
  // recorded. A false result keeps the form open with its values for another attempt.
  async function save({ method, reference, comments }: z.output<typeof schema>) {
    const isCash = method === 'CASH';
    // The session goes along for cash only. For an order's payment the reference is undefined and
    // drops out of the body, whereas cash on an ordinary expense sends it as null.
    const request = settling.mutateAsync({
      id: expense.id,
      paymentMethod: method,
      sessionId: (isCash && drawer.sessionId) || undefined,
      paymentReference: orderReference ? undefined : normalizePaymentReference(method, reference),
      comments: comments || undefined,
      date: todayInZone(zone),
    });
    // The amount on screen at the moment of submission. A sync during the wait does not alter it,
    // so 400 is still what an answer of 450.50 is compared with.
    const shown = amount;
    let answer: unknown;
    // attempt tells only whether the payment succeeded, so the response is caught on the way
    // through. The assignment runs before attempt settles, and answer is therefore filled in by
    // the time it is read.
    if (!(await attempt(request.then((data) => (answer = data))))) return false;
    toast.success(isCash ? 'Gasto cerrado y descontado del cajón' : 'Gasto cerrado');
    // A correction that hadn't reached this computer.
    const paid = Number((answer as { amount?: unknown } | null)?.amount);
    // Compared in cents, so that fractions of a peso do not differ by rounding. An answer without
    // a usable amount gives NaN and is skipped, and a viewer who may not see the amount gets no
    // figure from the toast.
    if (showsAmount && paid && toCents(paid) !== toCents(shown))
      toast.warning(`Se registraron ${formatMoney(paid)}, no ${formatMoney(shown)}`, {
        description: 'Alguien había corregido el importe del gasto.',
        duration: 10_000,
      });
    return true;
  }

  // Supplies the picker with the detail for a method: nothing, the order's stored reference as
  // text, or the field to type one.
  function referenceOf(method: ExpensePaymentMethod) {
    if (!methodNeedsReference(method)) return null;
    const label = paymentReferenceLabel(method);
    if (orderReference)
      return (
        <p className="text-sm wrap-anywhere text-secondary">
          {label} que registró el pedido: <b className="font-medium text-main">{orderReference}</b>
        </p>
      );
    // The reference is optional, so a transfer can be settled before its tracking key is at hand.
    return (
      <FormField control={control} name="reference" label={label} optional className="-mb-4">
        {(field) => (
          <Input
            {...field}
            maxLength={PAYMENT_REFERENCE_MAX_LENGTH}
            placeholder={paymentReferencePlaceholder(method)}
          />
        )}
      </FormField>
    );
  }

  // The reasons for disabling are tried in order: the state of the expense, then a missing choice,
  // then the drawer. The drawer counts only when cash is chosen, so a shortage does not hold back
  // a transfer.
  return (
    <FormDialog
      form={form}
      open
      onOpenChange={onOpenChange}
      title={titulo}
      description={expense.concept}
      submitLabel={accion}
      busyLabel="Cerrando…"
      disabledReason={notPayable || (chosen === null ? 'Elige cómo salió el dinero' : chosen === 'CASH' && whyNoCash)}
      // The warning may appear while its place is scrolled out of sight.
      hint={orderWarning && 'El pedido cambió: lee el aviso'}
      onSubmit={save}
      onSaved={props.onSettled}
    >
      <div className="col-span-full flex flex-col gap-3">
        <div className="rounded-control bg-recessed px-3 py-2">
          <p className="flex items-baseline justify-between">
            Importe acordado
            <b className="font-display text-xl font-semibold tabular-nums">
              {showsAmount ? formatMoney(amount) : <MaskedFigure />}
            </b>
          </p>
          {expense.purchaseOrderId && (
            <p className="text-sm text-secondary">Pago del pedido {order?.folio || 'a proveedor'}</p>
          )}
        </div>
        {orderWarning && <Alert kind="warning">{orderWarning}</Alert>}
        <FormaDePagoDelCajon
          leyenda="¿Cómo salió el dinero?"
          formas={METHODS}
          opciones={SETTLE_METHOD_OPTIONS}
          formaEfectivo="CASH"
          valor={chosen}
          onCambio={(method) => {
            form.setValue('method', method);
            // A different method gets the stored reference if it belongs there, or an empty field.
            // Only the method that a correction had cleared keeps what was typed.
            if (method !== chosenBefore.current) form.setValue('reference', referenceFor(expense, method));
            // The exception holds for one choice. Later changes of method replace the reference as
            // usual.
            chosenBefore.current = null;
          }}
          efectivo={cash}
          importe={showsAmount ? amount : null}
          duenoDelCajon={drawer.deOtraPersona}
          motivoSinEfectivo={isOfOtherBranch ? OF_OTHER_BRANCH : null}
          disabled={form.isBusy}
          detalle={referenceOf}
        />
        <UnreadDrawerAlert {...drawer} />
        <FormField control={control} name="comments" label="Comentario (opcional)">
          {(field) => <Textarea {...field} rows={2} placeholder="Ej. llegó completo, factura pendiente" />}
        </FormField>
      </div>
    </FormDialog>
  );
}
