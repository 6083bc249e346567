/** The right column of the sales screen: what is being sold, to whom, how it is paid, and its charge. */
import { useQuery } from '@tanstack/react-query';
import { Clock, ShoppingCart } from 'lucide-react';
import { type Ref, useImperativeHandle } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { isDesktopApp } from '@/common/desktop-app';
import { memberHasTerminals } from '@/common/people/terminal-resync';
import { useSyncStatus } from '@/common/replica/use-sync-status';
import { useGymContext } from '@/common/session/use-gym-context';
import { Button } from '@/common/ui/controls/button';
import { Card } from '@/common/ui/display/card';
import { Alert } from '@/common/ui/feedback/alert';
import { EmptyNotice } from '@/common/ui/feedback/data-view';
import { useStableCallback } from '@/common/ui/hooks/use-stable-callback';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import { isAccountSuspended, useMemberHolds } from '@/features/members/records/public/member-holds';
import type { CartItem } from '@/features/sales/cart/public/cart-item';
import { cartMoney } from '@/features/sales/cart/public/cart-money';
import { updateQuantity } from '@/features/sales/cart/public/change-cart';
import { DiscountPanel } from '@/features/sales/discounts/public/discount-panel';
import { isNotYetSynced } from '@/features/sales/drawer/public/cash-sessions';
import { useDesglosaImpuestos } from '@/features/settings/taxes/public/use-tax-regime';
import { soldDurations } from '../after-sale';
import { CartLineList } from '../cart-line-list';
import { CartTotalsBlock, TaxBreakdownPanel } from '../cart-totals';
import { needsLockerClient, needsMember, paymentBlockedReason, pendingBlockedReason } from '../charge-guards';
import { ClientSection } from '../client-section';
import { PaidSummary, PaymentEntry } from '../payment-entry';
import { PendingSaleDialog } from '../pending-sale-dialog';
import { SaleCompletedDialog } from '../sale-completed-dialog';
import { UnconfirmedSessionNotice } from '../unconfirmed-session-notice';
import { useCartFocus } from '../use-cart-focus';
import { type CartPanelProps, type Checkout, useCheckout } from '../use-checkout';

/**
 * The parent reaches the panel through this one method; the refs to the sections and to the charge
 * button stay inside.
 */
export interface CartPanelHandle {
  /** Moves the focus to what the sale needs next: its client, a payment or the charge. */
  focusNextStep: () => void;
}

/**
 * One `useCheckout` result feeds the client section, the payments, the buttons and the dialogs, so
 * they all show the same sale. An empty cart hides the lines, the payments and the footer. The
 * three dialogs stand outside that branch, so the summary of a finished sale can stay open over a
 * cart that has no lines left.
 */
export function CartPanel({ ref, ...props }: CartPanelProps & { ref?: Ref<CartPanelHandle> }) {
  const { currentSession, onRemoveItem } = props;
  const sale = useCheckout(props);
  // The count, the list and the guards below read the checkout's `items` rather than
  // `props.cartItems`. Take the lines from here too when adding something, or it may disagree with
  // what the rest of the panel shows.
  const { items, client, totals, payments, discount, isBusy } = sale;
  const desglosaImpuestos = useDesglosaImpuestos(useGymContext().branchId);
  const { connected } = useSyncStatus();
  // The refs mark where the focus can go. Once a payment is done, the charge button gets it only
  // if `sale.isComplete`; removing a payment sends it back to the payment section.
  const { clientSection, paymentSection, chargeButton, focusPayment, focusNextStep } = useCartFocus(sale);
  // Without a dependency list the handle is rebuilt on each render, so the parent calls the
  // current `focusNextStep` and not one that remembers an earlier state of the sale.
  useImperativeHandle(ref, () => ({ focusNextStep }));
  const changeClient = useStableCallback(sale.handleClientChange);
  const leaveClient = useStableCallback(focusNextStep);
  const isEmpty = items.length === 0;
  // For the employee mark, `discount.employeeInfo` wins over the client even when it says no; with
  // neither of them the answer is false. The permission guard encloses both footer buttons, so
  // without `sales.pos.checkout` a sale can't be left pending from here either.
  return (
    <Card aria-label="Carrito" data-side-panel className="min-h-0 flex-1 overflow-hidden max-lg:min-h-152">
      <header className="flex items-baseline justify-between px-4 pt-2.5">
        <h2 className="text-base font-semibold">Carrito</h2>
        <p className="text-sm text-secondary">
          {isEmpty ? 'Sin productos' : items.length === 1 ? '1 producto' : `${items.length} productos`}
        </p>
      </header>
      {/* A client is never hidden: the next sale would be theirs without the cashier knowing. */}
      {(!isEmpty || client) && (
        <ClientSection
          ref={clientSection}
          client={client}
          isEmployee={(discount.employeeInfo ?? client)?.isEmployee ?? false}
          isMembership={needsMember(items)}
          isLocker={needsLockerClient(items)}
          disabled={isBusy}
          onChange={changeClient}
          onEmployeeDetected={discount.setEmployeeInfo}
          onDone={leaveClient}
        />
      )}
      {isEmpty ? (
        <EmptyNotice
          icon={<ShoppingCart aria-hidden />}
          title="Carrito vacío"
          description="Selecciona productos para comenzar una venta"
        />
      ) : (
        <>
          <div className="flex min-h-0 flex-1 flex-col overflow-y-auto">
            {/* The lines scroll, so that the payment always stays in view. */}
            <div className="min-h-28 flex-1 overflow-y-auto px-4">
              <SeveralMembershipsWarning items={items} />
              <CartLineList
                items={items}
                discount={discount.applied}
                disabled={isBusy}
                onRemove={onRemoveItem}
                onQuantityChange={updateQuantity}
              />
              <TaxBreakdownPanel totals={totals} desglosaImpuestos={desglosaImpuestos} />
              <DiscountPanel discount={discount} />
              {needsMember(items) && <AccessControlNotice memberId={client?.memberId} />}
            </div>
            <PaymentEntry
              ref={paymentSection}
              payments={payments}
              total={totals.total}
              disabled={isBusy}
              onDone={() => sale.isComplete && chargeButton.current?.focus()}
              onRemoved={focusPayment}
            />
          </div>
          <footer className="flex flex-col gap-1.5 border-t border-line px-4 pt-1.5 pb-3">
            <CartTotalsBlock totals={totals} desglosaImpuestos={desglosaImpuestos} />
            <PaidSummary payments={payments} total={totals.total} />
            {currentSession && isNotYetSynced(currentSession) && (
              <UnconfirmedSessionNotice conectado={connected} isShort={payments.lines.length > 0} />
            )}
            <PermissionGuard access="sales.pos.checkout">
              <ChargeButtons sale={sale} chargeButton={chargeButton} />
            </PermissionGuard>
          </footer>
        </>
      )}
      <PendingSaleDialog sale={sale} desglosaImpuestos={desglosaImpuestos} />
      <SaleCompletedDialog {...sale.dialog} />
      <ConfirmDialog
        {...sale.newTotal.dialog}
        title={`El total ahora es ${cartMoney(totals.total)}`}
        description={sale.newTotal.subject}
        cancelLabel="Entendido"
        actionLabel={null}
      />
    </Card>
  );
}

/**
 * Shown while the cart needs a member, also before one is chosen. It disappears for a suspended
 * account, and in the desktop app for a member whose terminals query answered false. On the web
 * that query doesn't run, so there only a suspension hides it.
 */
function AccessControlNotice({ memberId }: { memberId: string | undefined }) {
  // The default of true covers a query that is switched off, still running or failed: the notice
  // shows first and goes away only on a clear false. The member's id in the key keeps one member's
  // answer from serving another, and `gcTime: 0` drops an answer once nothing uses it, so that
  // returning to a member asks again.
  const { data: hasTerminals = true } = useQuery({
    queryKey: ['member-terminals', memberId],
    // The assertion rests on `enabled`, which keeps the query from running without a member.
    queryFn: () => memberHasTerminals(memberId!),
    enabled: isDesktopApp() && memberId !== undefined,
    gcTime: 0,
  });
  // Called also while `memberId` is undefined, since a hook can't be skipped between renders.
  const isShutOut = isAccountSuspended(useMemberHolds(memberId));
  return (
    hasTerminals &&
    !isShutOut && (
      <Alert title="Control de Acceso" className="mb-2 py-1.5">
        {isDesktopApp()
          ? 'Datos del socio se registrarán automáticamente en el dispositivo.'
          : 'Desde la web no se registra en el terminal de acceso. Al cobrar, sincroniza al socio desde el escritorio del mostrador (Socios → menú → «Sincronizar Control Acceso»).'}
      </Alert>
    )
  );
}

function SeveralMembershipsWarning({ items }: { items: readonly CartItem[] }) {
  // One entry per membership, in days. With [30, 30] the warning speaks of 2 memberships and 60
  // days; with one entry or none there is nothing to add up, and nothing is shown.
  const durations = soldDurations(items);
  if (durations.length < 2) return null;
  return (
    <Alert kind="warning" className="my-1 py-1.5">
      {durations.length} membresías en el carrito: al cobrar se suman al socio, una detrás de otra (
      {durations.reduce((sum, days) => sum + days, 0)} días). Verifica que sea lo que se quiere cobrar.
    </Alert>
  );
}

/**
 * `chargeButton` comes from `useCartFocus` in the panel, which focuses the button after the last
 * payment; it has to end up on the charge button itself.
 */
interface ChargeButtonsProps {
  sale: Checkout;
  chargeButton: Ref<HTMLButtonElement>;
}

/**
 * The left button only opens the pending dialog, where the saving happens; the right one starts
 * the charge directly.
 */
function ChargeButtons({ sale, chargeButton }: ChargeButtonsProps) {
  const { items, totals, paid, payments, isComplete, isBusy } = sale;
  // For the charge, `unsettledReason` goes before the payment's own reason, which is asked for
  // only when the first is null or undefined. The label follows the same kind of order: busy
  // first, then "Completar Venta" once the payments are complete, otherwise "Pagar".
  return (
    <div className="flex gap-2">
      <Button
        variant="neutral"
        outline
        disabled={isBusy}
        disabledReason={pendingBlockedReason(items, paid, totals.total)}
        icon={<Clock aria-hidden />}
        onClick={() => sale.setIsPendingOpen(true)}
        className="h-10"
      >
        Guardar Pendiente
      </Button>
      <Button
        ref={chargeButton}
        size="large"
        disabledReason={sale.unsettledReason ?? paymentBlockedReason(payments.lines, paid, totals.total)}
        isLoading={isBusy}
        onClick={() => void sale.checkoutSale()}
        className="flex-1 px-2"
      >
        {isBusy ? 'Procesando...' : isComplete ? 'Completar Venta' : 'Pagar'}
      </Button>
    </div>
  );
}
