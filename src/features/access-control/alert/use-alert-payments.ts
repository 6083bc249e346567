/** Payments that reception takes from the access alert. */
import { useState } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { type Cents, fromCents, type Pesos, toCents } from '@/common/money/cents';
import { readRow } from '@/common/replica/read-rows';
import { useAuthStore } from '@/common/session/session';
import { useGymContext } from '@/common/session/use-gym-context';
import { toast } from '@/common/ui/feedback/toast';
import type { PayableSale } from '@/features/finance/cash-register/public/record-payment-dialog';
import { colleagueOf, MAIN_REGISTER_ID } from '@/features/sales/drawer/public/cash-sessions';
import { useCurrentCashSession } from '@/features/sales/drawer/public/use-cash-sessions';
import type { PendingPayment } from '@main/bridge/types/door.types';
import { accessEventStore, useAccessEventStore } from '../events/access-event-store';

/**
 * By sale id. A sale without an entry has had nothing paid from the alert, and readers take it as
 * 0.
 */
type PaidBySale = Readonly<Record<string, Cents>>;

/** The event may be minutes old. When the sale can't be read, its figures stand. */
const readSale = (saleId: string) =>
  readRow<{ total: Pesos | null; remaining_amount: Pesos | null; status: string }>(
    'SELECT total, remaining_amount, status FROM sales WHERE id = ? AND deleted_at IS NULL LIMIT 1',
    [saleId],
  ).catch(() => null);

/** What was paid from the alert. A new event brings new balances, so it starts empty again. */
function usePaidBySale() {
  const eventSeq = useAccessEventStore((state) => state.eventSeq);
  // The sums carry the number of the event they belong to, so old ones can be told apart without
  // an effect that clears them.
  const [paid, setPaid] = useState({ eventSeq, bySale: {} as PaidBySale });
  const add = (saleId: string, cents: Cents) =>
    setPaid((before) => {
      // Read from the store and not from the render, because a payment may finish after another
      // event has arrived. The sums of the earlier event are then dropped, not carried over.
      const now = accessEventStore.getState().eventSeq;
      const bySale = before.eventSeq === now ? before.bySale : {};
      // Several payments to one sale add up: 100 pesos and then 50 are kept as 15000 cents.
      return { eventSeq: now, bySale: { ...bySale, [saleId]: (bySale[saleId] ?? 0) + cents } };
    });
  // Until the first payment under a new event the state still holds the old sums, so they are
  // hidden here.
  return [paid.eventSeq === eventSeq ? paid.bySale : {}, add] as const;
}

export function useAlertPayments() {
  const isAlertOpen = useAccessEventStore((state) => state.isAlertModalOpen);
  const { branchId } = useGymContext();
  const userId = useAuthStore((state) => state.user?.id);
  const session = useCurrentCashSession(
    { branchId, registerId: MAIN_REGISTER_ID },
    { enabled: isAlertOpen && Boolean(branchId) },
  );
  const { hasAccess } = usePermissionGuard({ access: 'reception.access.record_payment', accion: 'registrarAbono' });
  const [paidBySale, addPaid] = usePaidBySale();
  const [paymentTarget, setPaymentTarget] = useState<PayableSale | null>(null);
  const [paymentDialogOpen, setPaymentDialogOpen] = useState(false);

  // In whole cents, and never below 0: with 300 pesos owed by the event and 120 paid here, 18000
  // cents remain.
  const remainingCents = ({ saleId, remainingAmount }: PendingPayment): Cents =>
    Math.max(0, toCents(remainingAmount) - (paidBySale[saleId] ?? 0));

  // Checks the sale again before the dialog opens, and stops with a message if it was cancelled or
  // has nothing left to pay.
  async function openPaymentDialog(payment: PendingPayment): Promise<void> {
    const { saleId } = payment;
    const sale = await readSale(saleId);
    // The alert may have been closed during the read, and the dialog must not open without it.
    if (!accessEventStore.getState().isAlertModalOpen) return;
    if (sale?.status === 'CANCELLED') return void toast.error('No puedes abonar a una venta anulada');
    const shown = remainingCents(payment);
    // Either figure may be behind, so the lower one counts. With 200 shown, a row that says 150
    // gives 150, and one that says 300 gives 200.
    const remaining = sale?.remaining_amount == null ? shown : Math.min(shown, toCents(sale.remaining_amount));
    if (remaining <= 0) {
      // Records no payment. It adds the whole balance shown to the local sums, so that the card
      // drops to 0 and reads as paid.
      addPaid(saleId, shown);
      return void toast.info('Esta venta ya no tiene saldo pendiente');
    }
    const total = toCents(sale?.total ?? payment.total);
    // The amount paid is derived from the other two, so the three agree: a total of 500 with 150
    // left gives 350 paid and the status "partial".
    setPaymentTarget({
      id: saleId,
      total: fromCents(total),
      paidAmount: fromCents(Math.max(0, total - remaining)),
      remainingAmount: fromCents(remaining),
      paymentStatus: remaining < total ? 'partial' : 'pending',
    });
    setPaymentDialogOpen(true);
  }

  return {
    canRecordPayments: hasAccess,
    /** Null also while the session is paused. */
    sessionId: session.data?.status === 'OPEN' ? session.data.id : null,
    drawerOwner: colleagueOf(session.data, userId),
    isLoadingSession: session.isLoading,
    sessionError: session.error,
    paidBySale,
    getEffectiveRemaining: (payment: PendingPayment): Pesos => fromCents(remainingCents(payment)),
    paymentTarget,
    paymentDialogOpen,
    setPaymentDialogOpen,
    openPaymentDialog,
    // Lowers the balance at once, without waiting for a new event to bring it.
    handlePaymentSuccess: ({ saleId, amount }: { saleId: string; amount: Pesos }) => addPaid(saleId, toCents(amount)),
  };
}
