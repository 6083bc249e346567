/** What in an order waits for somebody at the gym, with the steps that settle it. */
import { BadgeAlert, Coins, PackageX, ShieldCheck, TrendingUp } from 'lucide-react';
import { useState } from 'react';
import { formatMoney, isMaskedAmount } from '@/common/money/money-display';
import { PanelDeAccion } from '@/common/orders/action-panel';
import { etiquetaDeMotivo } from '@/common/rules/purchase-orders/order-actions';
import { useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { Button } from '@/common/ui/controls/button';
import { useExpensePolicy } from '@/features/finance/expenses/public/use-expense-policy';
import { datosDelEvento } from '../records/order-event-texts';
import type { EventoDelPedido } from '../records/order-rows';
import type { PurchaseOrderView } from '../records/order-view';
import { useAceptarNuevoTotal, useAprobarPedido, useMarcarCambiosRevisados } from '../records/use-order-changes';
import { reportChange } from './actions/report-change';
import type { OrderRights } from './use-order-rights';

interface OrderNoticesProps {
  pedido: PurchaseOrderView;
  /** The latest event of each kind. */
  lastEvents: ReadonlyMap<string, EventoDelPedido>;
  rights: OrderRights;
  onlyChanged: boolean;
  onToggleOnlyChanged: () => void;
  /**
   * These steps need more from the person, so the sheet opens a dialog for them. The others are
   * taken directly from the notice.
   */
  onOpen: (dialog: 'rechazar' | 'cancelar' | 'reasignar') => void;
}

/**
 * Missing or blank text gives null instead of empty quotes. The callers depend on it: null lets ??
 * move on to another text and lets filter(Boolean) drop the piece.
 */
const quoted = (text: string | null | undefined) => (text?.trim() ? `«${text.trim()}»` : null);

/** The texts in which the supplier's latest changes are listed. They may name prices. */
function changesOf(adjustment: EventoDelPedido | undefined): string[] {
  // The event's data isn't assumed to have a shape. No event, or a cambios that isn't a list,
  // gives an empty list, and entries that aren't strings are dropped, so that the rest can be
  // joined into a sentence.
  const changes = adjustment && datosDelEvento(adjustment).cambios;
  return Array.isArray(changes) ? changes.filter((change) => typeof change === 'string') : [];
}

/**
 * The reasons in pedido.motivos decide which notices show, and several can show at once.
 * Approving, marking as reviewed and accepting a total run here through settle; rejecting,
 * cancelling and reassigning go to the sheet through onOpen.
 */
export function OrderNotices(props: OrderNoticesProps) {
  const { pedido, lastEvents, rights, onlyChanged, onToggleOnlyChanged, onOpen } = props;
  const { id, folioLabel, motivos, totales, conCostos, aPagar, approvedTotal, resumen } = pedido;
  const { blocked, reason } = useOnlineOnlyAction();
  // Null means that no threshold is set: the approval notice then leaves the amount out, and
  // accepting a higher total doesn't call for an approver.
  const threshold = useExpensePolicy().policy.purchaseApprovalThreshold;
  const approving = useAprobarPedido();
  const reviewing = useMarcarCambiosRevisados();
  const accepting = useAceptarNuevoTotal();
  // Its outcome comes back by sync. Until then a double click would take the step a second time, and be refused.
  const [settled, setSettled] = useState<PurchaseOrderView | null>(null);
  // Compares by identity. The buttons stay off while the sheet still passes the very object on
  // which the step was taken, and come back by themselves when a new one arrives, with nothing to
  // reset. This relies on the view keeping its identity between renders. The three steps share the
  // flag, so one can't start while another is pending.
  const isBusy = approving.isPending || reviewing.isPending || accepting.isPending || settled === pedido;
  const supplier = pedido.supplierName || 'El proveedor';

  // The mutation has already started when this is called: its promise comes in with the texts for
  // the outcome. pedido is the view at the time of the click, so if a newer one arrives during the
  // wait, the buttons aren't locked on it. A falsy outcome locks nothing, and the step can be
  // tried again.
  async function settle(...change: Parameters<typeof reportChange>) {
    if (await reportChange(...change)) setSettled(pedido);
  }

  // The amount in the title is the one asked for, totales.pedido. Whether the supplier has a
  // portal changes only the message after approving: without one, the person is told to send the
  // order by WhatsApp.
  function pendingApproval() {
    const passes = threshold === null ? '' : ` pasa de ${formatMoney(threshold)}`;
    const destination = pedido.conPortal ? 'le llega a su portal' : 'mándaselo por WhatsApp';
    return (
      <PanelDeAccion
        tono="brand"
        icono={<ShieldCheck aria-hidden />}
        titulo={`Espera aprobación: ${formatMoney(totales.pedido)}${passes}`}
        acciones={
          rights.approves && (
            <>
              <Button
                size="small"
                disabledReason={reason}
                disabled={isBusy}
                isLoading={approving.isPending}
                onClick={() =>
                  void settle(approving.mutateAsync(id), {
                    done: `Pedido ${folioLabel} aprobado: ${destination}`,
                    mayHaveHappened: 'el pedido sí se haya aprobado',
                    failure: 'No se pudo aprobar',
                  })
                }
              >
                Aprobar y enviar
              </Button>
              <Button variant="neutral" size="small" disabled={isBusy || blocked} onClick={() => onOpen('rechazar')}>
                Rechazar
              </Button>
            </>
          )
        }
      >
        No le llega a {supplier} hasta que se apruebe.{!rights.approves && ' Lo aprueba quien administra gastos.'}
      </PanelDeAccion>
    );
  }

  // The reason kept on the order comes first, and the body of the latest DECLINED event stands in
  // when that is missing or blank. With neither, the panel has only its title.
  const declined = () => (
    <PanelDeAccion
      tono="warning"
      icono={<PackageX aria-hidden />}
      titulo={`${supplier} no puede surtirlo`}
      acciones={
        rights.manages && (
          <>
            <Button variant="neutral" size="small" disabled={blocked} onClick={() => onOpen('reasignar')}>
              Cambiar de proveedor
            </Button>
            <Button variant="danger" outline size="small" disabled={blocked} onClick={() => onOpen('cancelar')}>
              Cancelar pedido
            </Button>
          </>
        )
      }
    >
      {quoted(pedido.declineReason) ?? quoted(lastEvents.get('DECLINED')?.body)}
    </PanelDeAccion>
  );

  function adjusted() {
    const adjustment = lastEvents.get('ADJUSTED');
    const changes = changesOf(adjustment);
    // Finishes the sentence about the total, so each case brings its own punctuation. The masked
    // case must come first: a masked amount isn't null and would otherwise land in the last
    // branch. With 1200 to pay and 1000 approved, the text says that the total ended at 1200 and
    // that 1000 was approved.
    const before = isMaskedAmount(approvedTotal)
      ? '.'
      : approvedTotal === null
        ? `; se pidió por ${formatMoney(totales.pedido)}.`
        : `; se aprobaron ${formatMoney(approvedTotal)}.`;
    // The list of changes and the supplier's note are optional and drop out when empty; the
    // sentence about the total is always there.
    const parts = [
      changes.length > 0 && `${changes.join(', ')}.`,
      `El total quedó en ${formatMoney(aPagar)}${before}`,
      quoted(adjustment?.body),
    ];
    // Switching the filter is open to everybody and works without a connection, since it only
    // changes what the table shows. Marking the changes as reviewed is for those who manage.
    return (
      <PanelDeAccion
        tono="warning"
        icono={<BadgeAlert aria-hidden />}
        titulo={`${supplier} ${etiquetaDeMotivo('AJUSTE_SIN_REVISAR', totales).toLowerCase()}:`}
        acciones={
          <>
            <Button variant="neutral" size="small" onClick={onToggleOnlyChanged}>
              {onlyChanged ? 'Ver todo' : 'Ver cambios'}
            </Button>
            {rights.manages && (
              <Button
                variant="neutral"
                size="small"
                disabledReason={reason}
                disabled={isBusy}
                isLoading={reviewing.isPending}
                onClick={() =>
                  void settle(reviewing.mutateAsync(id), {
                    done: 'Cambios revisados',
                    mayHaveHappened: 'sí se hayan marcado como revisados',
                    failure: 'No se pudo marcar como revisado',
                  })
                }
              >
                Enterado
              </Button>
            )}
          </>
        }
      >
        {parts.filter(Boolean).join(' ')}
      </PanelDeAccion>
    );
  }

  function totalRose() {
    // The threshold itself is included: with 1000, a total of 1000 needs an approver and 999.99
    // doesn't.
    const needsApprover = conCostos && threshold !== null && !isMaskedAmount(aPagar) && aPagar >= threshold;
    // An approver may accept whatever the amount; somebody who only manages may do so when no
    // approver is needed. Everyone else reads who has to accept it.
    const mayAccept = rights.approves || (!needsApprover && rights.manages);
    const whoAccepts = needsApprover
      ? 'Lo acepta quien administra gastos: mientras, se paga hasta lo aprobado.'
      : 'Lo acepta quien gestiona el inventario.';
    return (
      <PanelDeAccion
        tono="warning"
        icono={<TrendingUp aria-hidden />}
        titulo={`Lo que se debe (${formatMoney(aPagar)}) pasa de lo aprobado (${formatMoney(approvedTotal)})`}
        acciones={
          mayAccept && (
            <Button
              variant="neutral"
              size="small"
              disabled={isBusy || blocked}
              isLoading={accepting.isPending}
              onClick={() =>
                void settle(accepting.mutateAsync(id), {
                  done: 'Nuevo total aceptado',
                  mayHaveHappened: 'el nuevo total sí se haya aceptado',
                  failure: 'No se pudo aceptar el nuevo total',
                })
              }
            >
              Aceptar el nuevo total
            </Button>
          )
        }
      >
        {mayAccept ? 'Revisa los cambios; al aceptarlo se puede pagar todo.' : whoAccepts}
      </PanelDeAccion>
    );
  }

  // This is also the order on screen when several reasons apply. The notice of a higher total
  // needs an approvedTotal to compare with, and the one of overpayment needs a resumen that isn't
  // masked, because it reads the excess from it.
  return (
    <>
      {motivos.includes('POR_APROBAR') && pendingApproval()}
      {motivos.includes('NO_LO_PUEDE_SURTIR') && declined()}
      {motivos.includes('AJUSTE_SIN_REVISAR') && adjusted()}
      {motivos.includes('SUBIO_EL_TOTAL') && approvedTotal !== null && totalRose()}
      {motivos.includes('PAGADO_DE_MAS') && !isMaskedAmount(resumen) && (
        <PanelDeAccion
          tono="warning"
          icono={<Coins aria-hidden />}
          titulo={`Se registraron ${formatMoney(resumen.pagadoDeMas)} de más`}
        >
          Cancela un pago en Gastos o pídele la diferencia a {supplier}.
        </PanelDeAccion>
      )}
    </>
  );
}
