/** All that happened to a purchase or maintenance order, with the conversation with its supplier in between. */
import { type ReactNode, useMemo } from 'react';
import { useGymTimeZone } from '../clock/use-gym-time-zone';
import { formatInZone } from '../days/date-texts';
import { leerMarcaDeTiempo } from '../days/timestamps';
import { groupBy } from '../group-by';
import type { MaybeMasked } from '../money/money-display';
import { EventEntry, EventLog, EventMessage, type EventTone } from '../ui/display/event-log';

/**
 * What `textOf` makes of one event. A message uses only `detalle`; the title, the amount and the
 * tone are for entries.
 */
export interface OrderEventText {
  titulo: string;
  /** One or more lines. */
  detalle: string | null;
  importe: { leyenda: string; monto: MaybeMasked } | null;
  /** A comment shows as a message, not as an entry. */
  esMensaje: boolean;
  tono: EventTone;
}

/**
 * Has no year, so events a year apart read alike.
 */
const EVENT_TIME: Intl.DateTimeFormatOptions = { day: 'numeric', month: 'short', hour: 'numeric', minute: '2-digit' };

interface OrderLogProps<Event, File> {
  label: string;
  /** Said of an order without events. */
  empty: string;
  /** The oldest first. */
  events: readonly Event[];
  textOf: (event: Event) => OrderEventText;
  authorOf: (event: Event) => string;
  files: readonly File[];
  /** Those of one event, at least one. */
  renderFiles: (files: readonly File[]) => ReactNode;
}

/**
 * The type parameters ask only for the fields read here, so purchase and maintenance orders can
 * pass their own records. Inside, `Event` and `File` mean these and not the browser's types.
 */
export function OrderLog<
  Event extends { id: string; createdAt: string; actorKind: string },
  File extends { eventId: string | null },
>({ label, empty, events, textOf, authorOf, files, renderFiles }: OrderLogProps<Event, File>) {
  const zone = useGymTimeZone();
  // Grouped once per `files` array, so that each event finds its files by id instead of searching
  // the whole list.
  const filesByEvent = useMemo(() => groupBy(files, ({ eventId }) => eventId ?? ''), [files]);
  // Must stay below the hooks, which have to run on every render, with or without events.
  if (events.length === 0) return <p className="text-secondary">{empty}</p>;
  return (
    <EventLog label={label}>
      {events.map((event) => {
        const { titulo, detalle, importe, esMensaje, tono } = textOf(event);
        const at = leerMarcaDeTiempo(event.createdAt);
        // A timestamp that cannot be read leaves the time blank; the event itself still shows.
        const entry = { author: authorOf(event), time: at === null ? '' : formatInZone(at, EVENT_TIME, zone) };
        // Undefined for an event without files, and then `renderFiles` is not called.
        const own = filesByEvent.get(event.id);
        // A message counts as incoming when the provider wrote it; one by any other kind of actor
        // is shown as outgoing.
        return esMensaje ? (
          <EventMessage key={event.id} {...entry} incoming={event.actorKind === 'PROVIDER'} text={detalle}>
            {own && renderFiles(own)}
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
            {own && renderFiles(own)}
          </EventEntry>
        );
      })}
    </EventLog>
  );
}
