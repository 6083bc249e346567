/** All that happened to an order, with the conversation with its supplier in between. */
import { useMemo } from 'react';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { formatInZone } from '@/common/days/date-texts';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { groupBy } from '@/common/group-by';
import { EventEntry, EventLog, EventMessage } from '@/common/ui/display/event-log';
import { autorDelEvento, textoDelEvento } from '../../records/order-event-texts';
import type { ArchivoDelPedido, EventoDelPedido } from '../../records/order-rows';
import { AdjuntosDelEvento } from './order-attachment';

const EVENT_TIME: Intl.DateTimeFormatOptions = { day: 'numeric', month: 'short', hour: 'numeric', minute: '2-digit' };

function fechaDeEvento(stored: string, zone: string): string {
  const instant = leerMarcaDeTiempo(stored);
  return instant === null ? '' : formatInZone(instant, EVENT_TIME, zone);
}

interface BitacoraDelPedidoProps {
  orderId: string;
  eventos: readonly EventoDelPedido[];
  archivos: readonly ArchivoDelPedido[];
  /** Whether payment references show. */
  conReferencias?: boolean;
}

export function BitacoraDelPedido({ orderId, eventos, archivos, conReferencias = true }: BitacoraDelPedidoProps) {
  const zone = useGymTimeZone();
  const filesByEvent = useMemo(() => groupBy(archivos, ({ eventId }) => eventId ?? ''), [archivos]);
  if (eventos.length === 0) return <p className="text-secondary">Aún no hay movimientos en este pedido.</p>;
  return (
    <EventLog label="Bitácora del pedido">
      {eventos.map((event) => {
        const { titulo, detalle, importe, esMensaje, tono } = textoDelEvento(event, { conReferencias });
        const entry = { author: autorDelEvento(event), time: fechaDeEvento(event.createdAt, zone) };
        const files = <AdjuntosDelEvento orderId={orderId} adjuntos={filesByEvent.get(event.id)} />;
        return esMensaje ? (
          <EventMessage key={event.id} {...entry} incoming={event.actorKind === 'PROVIDER'} text={detalle}>
            {files}
          </EventMessage>
        ) : (
          <EventEntry
            key={event.id}
            {...entry}
            title={titulo}
            tone={tono}
            detail={detalle}
            amount={importe && { label: importe.leyenda, value: importe.monto }}
          >
            {files}
          </EventEntry>
        );
      })}
    </EventLog>
  );
}
