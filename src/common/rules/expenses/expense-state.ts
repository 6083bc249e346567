/** What an expense's state still allows. The screens and the backend decide by the same questions. */

/** The money has left, so amount, date and method can't change. Petty cash has only its drawer movement to show for it. */
export const isExpensePaid = (expense: { paidAt: string | null; transactionId: string | null }): boolean =>
  Boolean(expense.paidAt || expense.transactionId);

/** Only a live expense can be edited, paid or cancelled. */
export const isExpenseLive = ({ status }: { status: string }): boolean =>
  status !== 'CANCELLED' && status !== 'REJECTED';

/** A scheduled expense is paid on its day without approval, and the payment of an order was approved with the order. */
export const awaitsApproval = (expense: {
  status: string;
  dueDate: string | null;
  purchaseOrderId: string | null;
}): boolean => expense.status === 'PENDING' && !expense.dueDate && !expense.purchaseOrderId;

/** Whoever approved the former amount hasn't seen the new one. Undefined leaves the amount as it is. */
export const endsApproval = (expense: { status: string; amount: number }, newAmount: unknown): boolean =>
  expense.status === 'APPROVED' && newAmount !== undefined && newAmount !== expense.amount;
