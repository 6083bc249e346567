/** A sale with a balance and an item on loan, as the alert's details show them. */
import type { ReactNode } from 'react';
import type { Pesos } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { PAYMENT_METHOD_LABELS } from '@/common/money/payment-methods';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { loanItemTypeLabel } from '@/features/facilities/loans/public/loan-texts';
import type { PendingLoan, PendingPayment, UnseenDebt } from '@main/bridge/types/door.types';
import type { PaymentMethod } from '@main/powersync/tables/enums';
import { formatDateTimeShort } from '../events/access-texts';

interface PendingCardProps {
  title: string;
  badge: ReactNode;
  /**
   * Any falsy value leaves out the whole row. A fragment counts as content even when all its
   * children are false, so callers must decide before they build one.
   */
  footer?: ReactNode;
  children: ReactNode;
}

/**
 * The frame shared by the three cards below. The title is also the accessible name of the article,
 * so it must not be empty: the sale cards fall back to "Venta pendiente" when there is no
 * description.
 */
const PendingCard = ({ title, badge, footer, children }: PendingCardProps) => (
  <article aria-label={title} className="flex flex-col gap-1 rounded-control border border-line p-3">
    <div className="flex items-center justify-between gap-3">
      <h4 className="min-w-0 font-medium wrap-anywhere">{title}</h4>
      {badge}
    </div>
    <div className="flex flex-col gap-1 text-sm text-secondary tabular-nums">{children}</div>
    {footer && <div className="mt-1 flex flex-wrap items-center justify-end gap-2">{footer}</div>}
  </article>
);

interface PendingPaymentCardProps {
  payment: PendingPayment;
  /**
   * What is still owed, worked out by the caller. It decides the badge and the footer, while the
   * payment's own remainingAmount isn't read here.
   */
  effectiveRemaining: Pesos;
  /** Something was paid from this alert. */
  hasLocalPayment: boolean;
  /**
   * Decides whether the button is there at all. payEnabled only decides whether it can be pressed,
   * and while it can't, a note about the cash session stands beside it.
   */
  canPay: boolean;
  payEnabled: boolean;
  onPay: (payment: PendingPayment) => void;
}

/**
 * The list of payments comes from the payment as it was received. One taken from this alert
 * therefore shows through the lower balance and the "Abono registrado" badge, not as a new row. A
 * payment method without a label is shown by its raw value.
 */
export function PendingPaymentCard(props: PendingPaymentCardProps) {
  const { payment, effectiveRemaining, hasLocalPayment, canPay, payEnabled, onPay } = props;
  // Zero counts as paid. A sale of 500 with 200 left has a red badge with the 200; at 0 the badge
  // turns green and the footer disappears, along with the button and the note of a local payment.
  const isPaid = effectiveRemaining <= 0;
  return (
    <PendingCard
      title={payment.description || 'Venta pendiente'}
      badge={<Badge color={isPaid ? 'green' : 'red'}>{isPaid ? 'Pagado' : formatMoney(effectiveRemaining)}</Badge>}
      footer={
        !isPaid &&
        (hasLocalPayment || canPay) && (
          <>
            {hasLocalPayment && (
              <Badge color="green" outline className="mr-auto">
                Abono registrado
              </Badge>
            )}
            {canPay && !payEnabled && <span className="text-sm text-secondary">Requiere un corte de caja abierto</span>}
            {canPay && (
              <Button variant="neutral" size="small" disabled={!payEnabled} onClick={() => onPay(payment)}>
                Registrar pago
              </Button>
            )}
          </>
        )
      }
    >
      <p>Total de venta: {formatMoney(payment.total)}</p>
      <p>Registrado: {formatDateTimeShort(payment.createdAt)}</p>
      {payment.payments.length > 0 && <p className="mt-1">Abonos realizados ({payment.payments.length}):</p>}
      {payment.payments.map(({ paymentId, amount, paymentMethod, paymentDateTime }) => (
        <p key={paymentId} className="flex items-center gap-2">
          <span className="font-medium text-success">+{formatMoney(amount)}</span>
          <Badge>{PAYMENT_METHOD_LABELS[paymentMethod as PaymentMethod] ?? paymentMethod}</Badge>
          {formatDateTimeShort(paymentDateTime)}
        </p>
      ))}
    </PendingCard>
  );
}

/**
 * Shows no amount and offers no payment. TotalPending likewise gives no sum while there is a debt
 * of this kind.
 */
export const UnseenDebtCard = ({ debt }: { debt: UnseenDebt }) => (
  <PendingCard title={debt.description || 'Venta pendiente'} badge={<Badge color="red">Pendiente</Badge>}>
    <p>Registrado: {formatDateTimeShort(debt.createdAt)}</p>
  </PendingCard>
);

interface PendingLoanCardProps {
  loan: PendingLoan;
  /**
   * Wins over canReturn: a loan marked as returned shows its badge in place of the button, so it
   * can't be returned from here a second time.
   */
  isResolved: boolean;
  canReturn: boolean;
  onReturn: (loan: PendingLoan) => void;
}

/**
 * A loan that isn't resolved, seen by somebody who may not return it, gets false as its footer and
 * so no row at all.
 */
export const PendingLoanCard = ({ loan, isResolved, canReturn, onReturn }: PendingLoanCardProps) => (
  <PendingCard
    title={loan.itemName}
    badge={<Badge color="blue">{loanItemTypeLabel(loan.itemType)}</Badge>}
    footer={
      isResolved ? (
        <Badge color="green">Devuelto</Badge>
      ) : (
        canReturn && (
          <Button variant="neutral" size="small" onClick={() => onReturn(loan)}>
            Registrar devolución
          </Button>
        )
      )
    }
  >
    <p>Prestado: {formatDateTimeShort(loan.loanedAt)}</p>
    <p>Devolver antes de: {formatDateTimeShort(loan.expectedReturnDate)}</p>
    {loan.loanNotes && <p>Notas: {loan.loanNotes}</p>}
  </PendingCard>
);
