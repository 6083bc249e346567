/** All that happened to an order, with the conversation with its technician in between. */
import { useMemo } from 'react';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { formatInZone } from '@/common/days/date-texts';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { groupBy } from '@/common/group-by';
import { EventEntry, EventLog, EventMessage } from '@/common/ui/display/event-log';
import type { MaintenanceEventView, OrderPhoto } from '../../public/orders';
import { FotosDeOrden } from '../photos/stored-photos';
import { nombreDelActor, presentarEvento } from '../records/order-event-texts';

const EVENT_TIME: Intl.DateTimeFormatOptions = { day: 'numeric', month: 'short', hour: '2-digit', minute: '2-digit' };

interface BitacoraDeOrdenProps {
  eventos: readonly MaintenanceEventView[];
  fotos: readonly OrderPhoto[];
}

export function BitacoraDeOrden({ eventos, fotos }: BitacoraDeOrdenProps) {
  const zone = useGymTimeZone();
  const photosOf = useMemo(() => groupBy(fotos, ({ eventId }) => eventId ?? ''), [fotos]);
  if (eventos.length === 0) return <p className="text-secondary">Aún no hay movimientos en esta orden.</p>;
  return (
    <EventLog label="Bitácora de la orden">
      {eventos.map((event) => {
        const { titulo, detalle, importe, esMensaje, tono } = presentarEvento(event);
        const at = leerMarcaDeTiempo(event.createdAt);
        const entry = { author: nombreDelActor(event), time: at === null ? '' : formatInZone(at, EVENT_TIME, zone) };
        const keys = photosOf.get(event.id)?.map(({ r2Key }) => r2Key) ?? [];
        const photos = <FotosDeOrden r2Keys={keys} className="mt-1 grid-cols-3" />;
        return esMensaje ? (
          <EventMessage key={event.id} {...entry} incoming={event.actorKind === 'PROVIDER'} text={detalle}>
            {photos}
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
            {photos}
          </EventEntry>
        );
      })}
    </EventLog>
  );
}
