/*
 * Binds the shared order log to purchase orders: it hands over the events and files, supplies the
 * functions that word an event and name its author, and draws attachments with the order's id.
 * Payment references show unless the caller passes conReferencias as false.
 */
import { OrderLog } from '@/common/orders/order-log';
import { autorDelEvento, textoDelEvento } from '../../records/order-event-texts';
import type { ArchivoDelPedido, EventoDelPedido } from '../../records/order-rows';
import { AdjuntosDelEvento } from './order-attachment';

interface BitacoraDelPedidoProps {
  orderId: string;
  eventos: readonly EventoDelPedido[];
  archivos: readonly ArchivoDelPedido[];
  /** Whether payment references show. */
  conReferencias?: boolean;
}

export const BitacoraDelPedido = ({ orderId, eventos, archivos, conReferencias = true }: BitacoraDelPedidoProps) => (
  <OrderLog
    label="Bitácora del pedido"
    empty="Aún no hay movimientos en este pedido."
    events={eventos}
    textOf={(event) => textoDelEvento(event, { conReferencias })}
    authorOf={autorDelEvento}
    files={archivos}
    renderFiles={(adjuntos) => <AdjuntosDelEvento orderId={orderId} adjuntos={adjuntos} />}
  />
);
