/** The right column of the sales screen: what is being sold, to whom, how it is paid, and its charge. */
import { Clock, ShoppingCart } from 'lucide-react';
import { type Ref, useRef } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { isDesktopApp } from '@/common/desktop-app';
import { useGymContext } from '@/common/session/use-gym-context';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { Card } from '@/common/ui/display/card';
import { Alert } from '@/common/ui/feedback/alert';
import { EmptyNotice } from '@/common/ui/feedback/data-view';
import { useAltKeys } from '@/common/ui/hooks/use-alt-keys';
import { Hint } from '@/common/ui/overlays/tooltip';
import { isNotYetSynced } from '@/features/finance/cash-register/public/cash-sessions';
import { EmployeeBadge } from '@/features/people/picker/public/user-autocomplete';
import { type CartItem, withQuantity } from '@/features/sales/cart/public/cart-item';
import { usePosCartStore } from '@/features/sales/cart/public/cart-store';
import { useDesglosaImpuestos } from '@/features/sales/taxes/public/use-tax-regime';
import { useSyncStatus } from '@/features/system/sync-status/public/use-sync-status';
import { soldDurations } from '../after-sale';
import { CartLineList } from '../cart-line-list';
import { CartTotalsBlock, TaxBreakdownPanel } from '../cart-totals';
import { needsLockerClient, needsMember, pendingBlockedReason } from '../charge-guards';
import { ClientField } from '../client-field';
import { PaidSummary, PaymentEntry } from '../payment-entry';
import { PendingSaleDialog } from '../pending-sale-dialog';
import { SaleCompletedDialog } from '../sale-completed-dialog';
import { UnconfirmedSessionNotice } from '../unconfirmed-session-notice';
import { type CartPanelProps, type Checkout, useCheckout } from '../use-checkout';

/**
 * Whoever strikes Alt+C while the first product is still on its way into the cart goes on with Enter, which must not sell
 * another one.
 * @returns true until how the sale is paid has taken the focus
 */
function useEarlyPayment(isEmpty: boolean) {
  const isWanted = useRef(false);
  useAltKeys(
    isEmpty
      ? {
          C() {
            if (!usePosCartStore.getState().isLoading) return;
            isWanted.current = true;
            if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
          },
        }
      : {},
  );
  return isWanted;
}

export function CartPanel(props: CartPanelProps) {
  const { currentSession, onRemoveItem, setCartItems } = props;
  const sale = useCheckout(props);
  const { items, totals, payments, discount, isBusy } = sale;
  const desglosaImpuestos = useDesglosaImpuestos(useGymContext().branchId);
  const { connected } = useSyncStatus();
  const chargeButton = useRef<HTMLButtonElement>(null);
  const isEmpty = items.length === 0;
  const paysNext = useEarlyPayment(isEmpty);
  return (
    // Behind the summary nothing has to be kept free of notices, and beside it there is room for them.
    <Card
      aria-label="Carrito"
      data-side-panel={sale.dialog.open ? undefined : true}
      className="min-h-0 flex-1 overflow-hidden max-lg:min-h-152"
    >
      <header className="flex items-baseline justify-between px-4 pt-3.5 pb-1.5">
        <h2 className="text-base font-semibold">Carrito</h2>
        <p className="text-sm text-secondary">
          {isEmpty ? 'Sin productos' : items.length === 1 ? '1 producto' : `${items.length} productos`}
        </p>
      </header>
      {isEmpty ? (
        <EmptyNotice
          icon={<ShoppingCart aria-hidden />}
          title="Carrito vacío"
          description="Selecciona productos para comenzar una venta"
        />
      ) : (
        <>
          <ClientSection sale={sale} />
          <div className="flex min-h-0 flex-1 flex-col overflow-y-auto">
            {/* What is sold gives way to how it is paid, which must never have to be looked for. */}
            <div className="flex min-h-28 flex-1 flex-col gap-2 overflow-y-auto px-4 pb-2">
              <MembershipNotices items={items} />
              <CartLineList
                items={items}
                discount={discount.applied}
                disabled={isBusy}
                onRemove={onRemoveItem}
                onQuantityChange={(id, quantity) =>
                  setCartItems((lines) => lines.map((line) => (line.id === id ? withQuantity(line, quantity) : line)))
                }
              />
              <TaxBreakdownPanel totals={totals} desglosaImpuestos={desglosaImpuestos} />
              {/* The discount panel goes here, with the operations of `discount`. */}
            </div>
            <PaymentEntry
              payments={payments}
              disabled={isBusy}
              takesFocusRef={paysNext}
              onDone={() => chargeButton.current?.focus()}
            />
          </div>
          <footer className="flex flex-col gap-2 border-t border-line px-4 pt-2.5 pb-4">
            <CartTotalsBlock totals={totals} desglosaImpuestos={desglosaImpuestos} />
            <PaidSummary payments={payments} total={totals.total} />
            {currentSession && isNotYetSynced(currentSession) && (
              <UnconfirmedSessionNotice conectado={connected} isShort={payments.lines.length > 0} />
            )}
            <PermissionGuard access="sales.pos.checkout">
              <div className="flex gap-2">
                <ChargeButtons sale={sale} chargeButton={chargeButton} />
              </div>
            </PermissionGuard>
          </footer>
        </>
      )}
      <PendingSaleDialog sale={sale} desglosaImpuestos={desglosaImpuestos} />
      <SaleCompletedDialog {...sale.dialog} />
    </Card>
  );
}

function ClientSection({ sale: { items, client, isBusy, handleClientChange } }: { sale: Checkout }) {
  const [isMembership, isLocker] = [needsMember(items), needsLockerClient(items)];
  const isRequired = isMembership || isLocker;
  const missing = isLocker
    ? `Cliente requerido para ${isMembership ? 'membresía y casillero' : 'renta de casillero'}`
    : 'Socio requerido para membresía';
  const placeholder = isLocker
    ? 'Selecciona cliente para casillero...'
    : isMembership
      ? 'Selecciona socio para membresía...'
      : 'Buscar cliente...';
  return (
    <section className="flex flex-col gap-1.5 border-b border-line px-4 pb-3">
      <h3 className="flex items-center gap-1.5 text-sm font-medium">
        Cliente
        {isRequired ? (
          <span className="text-danger">*</span>
        ) : (
          <span className="font-normal text-secondary">(opcional)</span>
        )}
        {client?.isEmployee && <EmployeeBadge />}
        {isMembership && <Badge color="purple">Membresía</Badge>}
      </h3>
      <ClientField
        value={client}
        onChange={handleClientChange}
        disabled={isBusy}
        placeholder={placeholder}
        mustBeMember={isMembership}
      />
      {isRequired && !client && <p className="text-sm text-danger">{missing}</p>}
    </section>
  );
}

function MembershipNotices({ items }: { items: readonly CartItem[] }) {
  const durations = soldDurations(items);
  if (durations.length === 0) return null;
  return (
    <>
      <Alert title="Control de Acceso">
        {isDesktopApp()
          ? 'Datos del socio se registrarán automáticamente en el dispositivo.'
          : 'Desde la web no se registra en el terminal de acceso. Al cobrar, sincroniza al socio desde el escritorio del mostrador (Socios → menú → «Sincronizar Control Acceso»).'}
      </Alert>
      {durations.length > 1 && (
        <Alert kind="warning">
          {durations.length} membresías en el carrito: al cobrar se suman al socio, una detrás de otra (
          {durations.reduce((sum, days) => sum + days, 0)} días). Verifica que sea lo que se quiere cobrar.
        </Alert>
      )}
    </>
  );
}

interface ChargeButtonsProps {
  sale: Checkout;
  chargeButton: Ref<HTMLButtonElement>;
}

function ChargeButtons({ sale, chargeButton }: ChargeButtonsProps) {
  const { items, totals, paid, payments, isComplete, isBusy } = sale;
  const blocked = pendingBlockedReason(items, paid, totals.total);
  const isPayable = isComplete && (totals.total === 0 || payments.lines.length > 0) && sale.isInscriptionKnown;
  const isBlocked = blocked !== null || isBusy;
  const pendingButton = (
    <Button
      variant="neutral"
      outline
      aria-disabled={isBlocked}
      icon={<Clock aria-hidden />}
      onClick={() => isBlocked || sale.setIsPendingOpen(true)}
      className="h-11 shrink-0 px-3 aria-disabled:pointer-events-auto"
    >
      Guardar Pendiente
    </Button>
  );
  return (
    <>
      {blocked ? <Hint text={blocked}>{pendingButton}</Hint> : pendingButton}
      <Button
        ref={chargeButton}
        size="large"
        disabled={!isPayable}
        isLoading={isBusy}
        // Enter held down on the way through the payment is no decision to charge.
        onKeyDown={(event) => event.repeat && event.preventDefault()}
        onClick={() => void sale.checkoutSale()}
        className="h-11 flex-1 px-2"
      >
        {isBusy ? 'Procesando...' : isComplete ? 'Completar Venta' : 'Pagar'}
      </Button>
    </>
  );
}
