/** The sale being made at the cart panel, and its two ends: charged, or left to be paid later. */
import { useMemo, useState } from 'react';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { dayStringInZone } from '@/common/days/calendar-days';
import { sumMoney } from '@/common/money/cents';
import { memberHasTerminals } from '@/common/people/terminal-resync';
import type { PreselectedMember } from '@/common/pos-hand-off';
import { readRow } from '@/common/replica/read-rows';
import { ROUTES } from '@/common/routing/routes';
import { usePageAction } from '@/common/routing/use-page-action';
import { buildDiscountInfo } from '@/common/rules/discounts/cart-discount';
import { computeCartTotals } from '@/common/rules/sales/cart-totals';
import type { SalePayment } from '@/common/rules/sales/sale-payments';
import { useAuthStore } from '@/common/session/session';
import { useGymContext } from '@/common/session/use-gym-context';
import { toast } from '@/common/ui/feedback/toast';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import type { SelectedPerson } from '@/features/people/picker/public/user-autocomplete';
import { type CartItem, discountLineOf } from '@/features/sales/cart/public/cart-item';
import { usePosCartStore } from '@/features/sales/cart/public/cart-store';
import { clearAfterCheckout } from '@/features/sales/cart/public/change-cart';
import { useChargeRunner } from '@/features/sales/cart/public/use-charge-runner';
import type { PosCart } from '@/features/sales/cart/public/use-pos-cart';
import { useAppliedDiscount } from '@/features/sales/discounts/public/use-applied-discount';
import type { CashRegisterSession } from '@/features/sales/drawer/public/cash-sessions';
import type { SaleRequest } from '@/features/sales/records/public/sale-request';
import type { RecordedSale } from '@/features/sales/records/public/sales-local-writer';
import { useCreateSale } from '@/features/sales/records/public/use-create-sale';
import { errorMessageOr } from '@main/bridge/envelope';
import { loyaltyLineOf, useAfterSale, WARNING_MS } from './after-sale';
import { type ChargeInput, type ChargeRefusal, chargeRefusal, covers, pendingRefusal } from './charge-guards';
import { useFeeLine } from './fee-line';
import { lostReservationRefusal } from './lost-places';
import { usePaymentLines } from './payment-lines';
import { useCartClient } from './use-cart-client';

/**
 * Takes the cart setter from PosCart because the fee line, kept in step with the client, is
 * written back into the cart itself.
 */
export interface CartPanelProps extends Pick<PosCart, 'setCartItems'> {
  /** The lines that the cashier sees. */
  cartItems: CartItem[];
  onRemoveItem: (lineId: string) => void;
  /** Null while the branch has none; undefined until it is read, and when it can't be. */
  currentSession: CashRegisterSession | null | undefined;
  /** Handed over by another screen. */
  preselectedMember: PreselectedMember | null;
  onClearPreselectedMember: () => void;
}

/** Never rejects: a sale is recorded also where the cashier's own record is missing. */
async function employeeIdOfUser(userId: string): Promise<string | undefined> {
  const sql = 'SELECT id FROM "EMPLOYEES" WHERE user_id = ? AND deleted_at IS NULL LIMIT 1';
  // A failed read and a cashier without a row both end as undefined, which the sale then stores as
  // a null employee.
  return (await readRow<{ id: string }>(sql, [userId]).catch(() => null))?.id;
}

/**
 * Joins the cart, its client, the discount, the totals and the payment lines, each derived from
 * the one before, and offers two ways to end the sale. Both check first, write through record, and
 * only then clear up, so a refusal or a failed write leaves the cashier's entries in place.
 */
export function useCheckout(props: CartPanelProps) {
  const { currentSession, preselectedMember, onClearPreselectedMember, setCartItems } = props;
  const { branchId } = useGymContext();
  const timeZone = useGymTimeZone();
  const pageAction = usePageAction();
  const createSale = useCreateSale();
  const { enCurso: isBusy, correr } = useChargeRunner();
  const { afterSale, dialog, fingerprint } = useAfterSale();

  /** The cart is emptied as soon as its sale is written; the panel shows it until the charge ends. */
  const [charged, setCharged] = useState<CartItem[] | null>(null);
  // Everything below reads these items, not the props. Without the snapshot, a cart emptied in
  // mid-charge would drop the total to that of no lines and trigger the clearing of payments and
  // notes further down while the sale is still being finished.
  const items = charged ?? props.cartItems;
  const { client, setClient } = useCartClient({ items, preselectedMember, isCharging: isBusy });
  const [notes, setNotes] = useState('');
  const [isPendingOpen, setIsPendingOpen] = useState(false);
  /** Tells why the total is another one now. */
  const newTotal = useDialogFor<string>();
  // The fee depends on the member, so this has to follow the client. Until it is known the
  // discount is not settled either, and unsettledReason stays set.
  const isFeeKnown = useFeeLine(items, setCartItems, client?.memberId);
  const isAddingProduct = usePosCartStore((state) => state.isLoading);
  const lines = useMemo(() => items.map(discountLineOf), [items]);
  // Disabled while a charge or a save runs, so that the discount being recorded is not changed
  // under it.
  const discount = useAppliedDiscount({ lines, client, branchId, isSettled: isFeeKnown, disabled: isBusy });
  const totals = useMemo(
    () => computeCartTotals(items, discount.applied?.calculatedAmount ?? 0, discount.eligibility),
    [items, discount.applied, discount.eligibility],
  );
  // The payment lines work against the discounted total, so this must come after the totals.
  const payments = usePaymentLines(totals.total);
  // The payments and the notes of an abandoned cart are not the next customer's.
  if (items.length === 0 && payments.lines.length > 0) payments.clear();
  // State is set during render here, which is allowed only because the condition turns false at
  // once: on the next pass the notes are already empty and the loop ends.
  if (items.length === 0 && notes !== '') setNotes('');
  const paid = sumMoney(payments.lines.map(({ amount }) => amount));

  function handleClientChange(next: SelectedPerson | null): void {
    // Or the handed-over member would return as soon as the field is cleared.
    onClearPreselectedMember();
    setClient(next);
  }

  /** Naming who will pay later must not change what the sale costs. */
  function nameDebtor(debtor: SelectedPerson | null): void {
    // The discount is told whom to keep for before the client changes; in the other order it could
    // be judged anew for the debtor. Clearing the debtor passes undefined.
    discount.keepFor(debtor?.userId);
    setClient(debtor);
  }

  // Puts the panel back for the next customer. Call it only once a sale is written: it throws away
  // client, notes, discount and payments, which a failed attempt must keep.
  function reset(): void {
    setCharged(null);
    setClient(null);
    setNotes('');
    setIsPendingOpen(false);
    onClearPreselectedMember();
    discount.onClearDiscount();
    payments.clear();
  }

  // The cashier is read from the store at the moment of the call, while the other values are those
  // of the render whose button was pressed. A cashier or branch may be missing here; the guards
  // that receive this input come before the code that asserts both.
  function inputNow(): ChargeInput {
    const cashierId = useAuthStore.getState().user?.id;
    return {
      items,
      client,
      payments: payments.lines,
      total: totals.total,
      paid,
      session: currentSession,
      cashierId,
      branchId,
    };
  }

  function refuse({ text, description, action, hasNewTotal }: ChargeRefusal): void {
    // A changed total closes the pending dialog first and is explained in a dialog of its own, not
    // in a toast that vanishes before the cashier has seen the new amount.
    if (hasNewTotal) {
      setIsPendingOpen(false);
      newTotal.show(text);
      return;
    }
    // Optional keys are spread in only when they have a value. A toast with a description or an
    // action stays 5 seconds, as there is more to read or press.
    toast.error(text, {
      ...(description && { description }),
      ...((description || action) && { duration: 5000 }),
      ...(action && { action: pageAction(action.label, action.path, ROUTES.SALES.DAY_SALES) }),
    });
  }

  /** What changed while the lines waited in the cart. */
  const changeRefusal = async () => (await lostReservationRefusal(items, client)) ?? (await discount.changedRefusal());

  /** Null when nothing was written; the cashier then knows why, and the cart is as it was. */
  async function record(
    cashierUserId: string,
    request: Partial<SaleRequest>,
    failure: string,
    log: string,
  ): Promise<RecordedSale | null> {
    // Built from the applied discount before the write; without a result the discountInfo key is
    // left out of the request altogether.
    const discountInfo = buildDiscountInfo(discount.applied);
    try {
      // The request is spread last, so its payments replace the empty list given here, and its
      // status or notes join the common fields.
      const sale = await createSale.mutateAsync({
        items,
        totals,
        payments: [],
        branchId: branchId!,
        sessionId: currentSession?.id ?? null,
        userId: client?.userId ?? null,
        cashierUserId,
        employeeId: (await employeeIdOfUser(cashierUserId)) ?? null,
        ...(discountInfo && { discountInfo }),
        ...request,
      });
      // Has to come before anything that asks for a fingerprint, since a request is compared with
      // the latest recorded sale. A request still held for the previous sale is dropped here with
      // a notice.
      fingerprint.saleRecorded(sale.id);
      return sale;
    } catch (error) {
      console.error(log, error);
      // An error without a message of its own, or with an empty one, falls back to the failure
      // text of the caller.
      toast.error(errorMessageOr(error, '') || failure);
      return null;
    }
  }

  // Lines without a positive amount are left out: cash 200 and card 0 are recorded as cash 200
  // alone.
  const enteredPayments = (): SalePayment[] =>
    payments.lines.flatMap(({ method, amount }) => (amount > 0 ? { method, amount } : []));
  // Notes of blanks only count as none, which lets the discount's name take their place in a
  // charged sale.
  const typedNotes = notes.trim() || null;

  // Runs in a fixed order: refusals, facts about the member, the write, then the after-sale work.
  // Until record returns a sale, nothing has been sold and the attempt may be repeated; after that
  // it must not be.
  async function checkoutSale(): Promise<void> {
    const input = inputNow();
    // The check that needs no waiting comes first; the lookups for lost reservations and a changed
    // discount run only if it finds nothing.
    const refusal = chargeRefusal(input) ?? (await changeRefusal());
    if (refusal) return refuse(refusal);
    const memberId = client?.memberId;
    const loyaltyLine = loyaltyLineOf(memberId, items, timeZone);
    const opens = memberId !== undefined && (await memberHasTerminals(memberId));
    // One instant serves both the charge time and the door's day, so they can't fall on two sides
    // of midnight. The day is the gym's own: at UTC-6, 03:00 UTC still belongs to the day before.
    const chargedAt = new Date();
    const opensOn = opens ? dayStringInZone(chargedAt, timeZone) : undefined;
    // A sale that costs nothing is recorded without payments, even if amounts were entered.
    const paidWith = totals.total > 0 ? enteredPayments() : [];
    const saleNotes = typedNotes ?? discount.applied?.name ?? null;
    setCharged(items);
    const sale = await record(
      input.cashierId!,
      {
        payments: paidWith,
        notes: saleNotes,
        cobradaEl: chargedAt.toISOString(),
        ...(opensOn && { abreLaPuertaEl: opensOn }),
      },
      'Error al completar la venta',
      'Error creating sale:',
    );
    // Letting go of the snapshot shows the live cart again, still filled, with its payments and
    // notes, so the cashier can retry.
    if (!sale) return setCharged(null);
    // The sale exists from here on. A failure below must be told as a warning and must not look
    // like a failed charge, or the customer would be charged twice.
    try {
      await afterSale(
        {
          items,
          totals,
          payments: paidWith,
          sale,
          discountName: discount.applied?.name ?? null,
          customerName: client?.name ?? null,
          notes: saleNotes,
          loyaltyLine,
          memberId,
          opensOn,
        },
        () => clearAfterCheckout(items),
      );
    } catch (error) {
      console.error('Error after the sale was registered:', error);
      toast.warning(
        'La venta se registró, pero algo falló después. No la cobres otra vez: ya está en Ventas del Corte.',
        { duration: WARNING_MS },
      );
    } finally {
      // Runs after success and failure alike, since the sale is written in both cases.
      reset();
    }
  }

  // Needs no snapshot of the items: the cart is cleared and the panel reset in one go, with no
  // wait between them.
  async function saveSaleAsPending(): Promise<void> {
    const input = inputNow();
    const refusal = pendingRefusal(input) ?? (await changeRefusal());
    if (refusal) return refuse(refusal);
    // What was already paid is kept with the pending sale: 200 entered of 500 is recorded as 200.
    // With nothing entered, a single cash line of 0 is recorded in place of an empty list.
    const taken = enteredPayments();
    const sale = await record(
      input.cashierId!,
      {
        status: 'PENDING',
        payments: taken.length > 0 ? taken : [{ method: 'CASH', amount: 0 }],
        notes: typedNotes,
      },
      'Error al guardar la venta',
      'Error saving pending sale:',
    );
    if (!sale) return;
    try {
      clearAfterCheckout(items);
      reset();
      toast.success('Venta guardada como pendiente');
    } catch (error) {
      console.error('Error after the pending sale was saved:', error);
      toast.warning(
        'La venta pendiente se guardó, pero algo falló después. No la guardes otra vez: ya está en Ventas del Corte, en Pendientes.',
        { duration: WARNING_MS },
      );
    }
  }

  return {
    items,
    client,
    handleClientChange,
    nameDebtor,
    notes,
    setNotes,
    totals,
    discount,
    payments,
    paid,
    isComplete: covers(paid, totals.total),
    /**
     * Set while a line may still arrive, which a sale ended now would leave unpaid in the next customer's cart, and while the
     * member may still get a loyalty discount.
     */
    unsettledReason: isFeeKnown && !isAddingProduct && discount.isLevelKnown ? null : 'Verificando...',
    newTotal,
    isPendingOpen,
    setIsPendingOpen,
    isBusy,
    // Both ends go through the same runner, so isBusy covers a charge and a pending save alike.
    checkoutSale: () => correr(checkoutSale),
    saveSaleAsPending: () => correr(saveSaleAsPending),
    dialog,
  };
}

/**
 * Follows what the hook returns, so hooks that take a Checkout, such as useCartFocus, are checked
 * against it.
 */
export type Checkout = ReturnType<typeof useCheckout>;
