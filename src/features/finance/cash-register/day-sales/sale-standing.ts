/** How a sale stands with its payments, as its detail tells it. */
import { sumMoney, toCents } from '@/common/money/cents';
import {
  amountOrUndefined,
  formatMoney,
  hasAmountToShow,
  isMaskedAmount,
  MASKED_AMOUNT,
  type MaybeMasked,
} from '@/common/money/money-display';
import { subtractMoney } from '@/common/rules/sales/drawer-cash';
import { isOwed } from '@/common/rules/sales/owed-sales';
import { cashGivenBack } from '@/common/rules/sales/sale-payments';
import { maskSaleAmounts } from '@/features/sales/records/public/sale-amounts';
import type { PaymentHistoryEntry, SaleWithDetails } from '@/features/sales/records/public/use-sales';
import { isCancelled } from './find-sales';

export function saleStanding(read: SaleWithDetails, maySeeAmounts: boolean) {
  const sale = maySeeAmounts ? read : maskSaleAmounts(read);
  const stands = !isCancelled(sale);
  const isHidden = isMaskedAmount(sale.total);
  const total = amountOrUndefined(sale.total);
  const paid = amountOrUndefined(sale.paidAmount);
  const kept = sumMoney(sale.paymentHistory.flatMap(({ cancelled, amount }) => (cancelled ? [] : amount)));
  /** Some payments were taken by others, or haven't come down yet. */
  const lacksPayments = stands && paid !== undefined && toCents(kept) < toCents(paid);
  const isOnAccount =
    sale.paymentStatus !== 'paid' || lacksPayments || sale.paymentHistory.some(({ atCheckout }) => !atCheckout);
  return {
    /** With its amounts as this viewer may see them. */
    sale,
    isHidden,
    show: (amount: MaybeMasked | null) => formatMoney(isHidden ? MASKED_AMOUNT : amount),
    owes: isOwed(sale) && hasAmountToShow(sale.remainingAmount),
    /** In percent; null where it can't be told. */
    progress: total && paid !== undefined ? Math.min(100, Math.max(0, (paid / total) * 100)) : null,
    lacksPayments,
    cashGivenBack: cashGivenBack(sale.paymentHistory.filter(({ cancelled }) => cancelled)),
    /** Taken from the customer though nothing, or less, was owed: two desks without a connection can't know of each other. */
    excess: isHidden || total === undefined ? 0 : Math.max(0, subtractMoney(kept, stands ? total : 0)),
    labelOf: ({ atCheckout }: PaymentHistoryEntry) => (!atCheckout ? 'Abono' : isOnAccount ? 'Anticipo' : 'Pago'),
  };
}
