/** What an order costs, what has been paid of it, and the steps that move money or stock. */
import { ArrowUpRight, PackageCheck, Wallet } from 'lucide-react';
import type { ReactNode } from 'react';
import { formatMoney, hasAmountToShow } from '@/common/money/money-display';
import { ROUTES } from '@/common/routing/routes';
import { puedeHacerAccion } from '@/common/rules/purchase-orders/order-actions';
import { estadoDelPago } from '@/common/rules/purchase-orders/order-payments';
import { useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { PageLink } from '@/common/ui/controls/page-link';
import { autorDelEvento } from '../records/order-event-texts';
import type { EventoDelPedido } from '../records/order-rows';
import {
  envioVisible,
  estadoDelCobro,
  importeDelPago,
  puedeRegistrarPago,
  type PurchaseOrderView,
  totalDelPedido,
} from '../records/order-view';
import type { OrderRights } from './use-order-rights';

interface OrderChargesProps {
  pedido: PurchaseOrderView;
  /** The latest approval. */
  approval: EventoDelPedido | undefined;
  rights: OrderRights;
  /**
   * Takes only a dialog's name. Which dialog is open is state of the sheet, whose own list of
   * names includes these three, so its setter can be passed here directly.
   */
  onOpen: (dialog: 'pago' | 'recibir' | 'envio') => void;
}

/**
 * Draws the amounts, then the payments, then the buttons. A step is offered only when the person's
 * rights and the order's present state both allow it, the latter asked of puedeHacerAccion. The
 * buttons write nothing themselves: they ask the sheet for a dialog through onOpen.
 */
export function OrderCharges({ pedido, approval, rights, onOpen }: OrderChargesProps) {
  const { blocked, reason } = useOnlineOnlyAction();
  const { status, totales, conCostos, pagos } = pedido;
  // Once received, the row «Llegó por» takes the place of «Confirmado por el proveedor», so the
  // two never show together. The confirmed row also waits for acceptedAt or adjustedAt, as there
  // is no answer from the supplier before that.
  const isReceived = status === 'RECEIVED';
  // A cancelled order loses the shipping and «Falta» rows but keeps «Pagado» and the list of
  // payments, because money may have gone out before it was cancelled.
  const isCancelled = status === 'CANCELLED';
  // One reading of the money serves the rows for paid, registered and missing amounts and also the
  // decision to offer a payment. Keep them on the same value, or the button could contradict the
  // figures next to it.
  const cobro = estadoDelCobro(pedido);
  // Null means that there is no shipping to show. The row still appears for somebody who may
  // change it, reading «Sin envío» with a button to add the cost.
  const shipping = envioVisible(pedido);
  // Needs visible costs as well as the right and the state, so a person from whom costs are hidden
  // isn't offered a change to one of them.
  const changesShipping = rights.manages && conCostos && puedeHacerAccion('shipping', pedido).ok;
  // Gives undefined without an approval, false when approvedTotal is null, and the text otherwise.
  // React draws nothing for the first two, so the label is then just «Estimado».
  const approvedBy = approval && pedido.approvedTotal !== null && ` · aprobado por ${autorDelEvento(approval)}`;
  // Paying depends on the money too, so cobro goes in with the right and the state; receiving
  // below asks only for the last two.
  const paysHere = puedeRegistrarPago({
    paga: rights.pays,
    puedePagarse: puedeHacerAccion('pay', pedido).ok,
    cobro,
  });
  const receivesHere = rights.receives && puedeHacerAccion('receive', pedido).ok;
  return (
    <section aria-label="Cobro" className="flex flex-col gap-2">
      <h3 className="font-semibold">Cobro</h3>
      <dl className="flex flex-col">
        <Charge name={<>Estimado{approvedBy}</>}>{formatMoney(totalDelPedido(pedido))}</Charge>
        {!isReceived && (pedido.acceptedAt || pedido.adjustedAt) && (
          <Charge name="Confirmado por el proveedor">{formatMoney(totales.confirmado)}</Charge>
        )}
        {isReceived && <Charge name="Llegó por">{formatMoney(totales.recibido)}</Charge>}
        {!isCancelled && (shipping !== null || changesShipping) && (
          <Charge
            name={
              <>Envío{conCostos && pedido.envioCambiado && ` · lo cambió ${pedido.supplierName || 'El proveedor'}`}</>
            }
            testId="envio-del-pedido"
            action={
              changesShipping && (
                <Button
                  variant="neutral"
                  size="small"
                  text
                  className="h-6 px-1.5 text-xs"
                  disabledReason={reason}
                  onClick={() => onOpen('envio')}
                >
                  {hasAmountToShow(pedido.envio) ? 'Cambiar' : 'Agregar'}
                </Button>
              )
            }
          >
            {shipping ?? 'Sin envío'}
          </Charge>
        )}
        <Charge name="Pagado" testId="pagado-del-pedido">
          {formatMoney(cobro.pagado)}
        </Charge>
        {cobro.pendiente !== null && <Charge name="Registrado, por pagar">{formatMoney(cobro.pendiente)}</Charge>}
        {!isCancelled && (
          <Charge name="Falta" testId="falta-del-pedido" strong>
            {formatMoney(cobro.falta)}
          </Charge>
        )}
      </dl>
      {pagos.length > 0 && (
        <ul aria-label="Pagos" className="flex flex-col gap-1 border-t border-line pt-2 text-sm">
          {pagos.map((payment) => {
            // Cancelled and rejected payments stay in the list, struck through, instead of being
            // filtered out.
            const isVoid = payment.status === 'CANCELLED' || payment.status === 'REJECTED';
            return (
              <li
                key={payment.id}
                className={mergeClassNames('flex justify-between gap-3', isVoid && 'text-secondary line-through')}
              >
                {rights.seesExpenses ? (
                  <PageLink
                    href={ROUTES.EXPENSES.DETAIL(payment.id)}
                    className="inline-flex min-w-0 items-center gap-1 rounded-sm text-accent-tone hover:underline"
                  >
                    <span className="wrap-anywhere">{estadoDelPago(payment)}</span>
                    <ArrowUpRight aria-hidden className="size-3.5 shrink-0" />
                  </PageLink>
                ) : (
                  estadoDelPago(payment, false)
                )}
                <span className="tabular-nums">{formatMoney(importeDelPago(pedido, payment))}</span>
              </li>
            );
          })}
        </ul>
      )}
      {(paysHere || receivesHere) && (
        <div className="flex gap-2 *:flex-1">
          {paysHere && (
            <Button variant="neutral" icon={<Wallet aria-hidden />} disabled={blocked} onClick={() => onOpen('pago')}>
              Registrar pago
            </Button>
          )}
          {receivesHere && (
            <Button icon={<PackageCheck aria-hidden />} disabledReason={reason} onClick={() => onOpen('recibir')}>
              Recibir
            </Button>
          )}
        </div>
      )}
    </section>
  );
}

interface ChargeProps {
  /**
   * A node and not a string, because the estimate and shipping rows build their name from fixed
   * text plus an optional note on who approved or changed it.
   */
  name: ReactNode;
  testId?: string;
  /** A button before the amount. */
  action?: ReactNode;
  /**
   * Makes the row bold and takes the muted tone off its name.
   */
  strong?: boolean;
  children: ReactNode;
}

/**
 * One dt and dd pair, so it has to sit inside the dl of OrderCharges. The amount arrives as
 * children already formatted, which lets a text such as «Sin envío» stand in its place.
 */
const Charge = ({ name, testId, action, strong, children }: ChargeProps) => (
  <div className={mergeClassNames('flex min-h-7 items-center justify-between gap-3', strong && 'font-semibold')}>
    <dt className={strong ? undefined : 'text-secondary'}>{name}</dt>
    <dd data-testid={testId} className="flex shrink-0 items-center gap-1 tabular-nums">
      {action}
      {children}
    </dd>
  </div>
);
