/** Urgency, priority and the event log of an order or an expense. */
import { CircleCheck, Hand } from 'lucide-react';
import { useState } from 'react';
import { MASKED_AMOUNT } from '@/common/money/money-display';
import { PanelDeAccion } from '@/common/orders/action-panel';
import { MessageComposer } from '@/common/orders/message-composer';
import { InsigniaDePrioridad } from '@/common/orders/priority-badge';
import { PrioridadDeLaOrden } from '@/common/orders/priority-chip';
import { ChipDeUrgencia } from '@/common/orders/urgency-chip';
import { type PrioridadDeOrden, PRIORIDADES_DE_ORDEN } from '@/common/rules/orders/priority';
import type { UrgenciaDeOrden } from '@/common/rules/orders/urgency';
import { Button } from '@/common/ui/controls/button';
import { Avatar } from '@/common/ui/display/avatar';
import { EventEntry, EventLog, EventMessage } from '@/common/ui/display/event-log';
import { type KitGroup, Row, Section } from '../section';

/**
 * The first three wait to be accepted and carry minutes: 150 is two and a half hours and 3,000 is
 * fifty hours. The rest depend on a delivery date or on the gym, so their minutes are null. The
 * order matters, because Urgency cuts the list by position.
 */
const URGENCIES: UrgenciaDeOrden[] = [
  { nivel: 'ok', motivo: 'sin-aceptar', minutosSinAtender: 12 },
  { nivel: 'warning', motivo: 'sin-aceptar', minutosSinAtender: 150 },
  { nivel: 'critical', motivo: 'sin-aceptar', minutosSinAtender: 3000 },
  { nivel: 'ok', motivo: 'a-tiempo', minutosSinAtender: null },
  { nivel: 'warning', motivo: 'entrega-hoy', minutosSinAtender: null },
  { nivel: 'critical', motivo: 'entrega-vencida', minutosSinAtender: null },
  { nivel: 'waiting', motivo: 'esperando-al-gimnasio', minutosSinAtender: null },
];

/**
 * The first row draws all seven urgencies as a «pedido». The second starts at index 3, which skips
 * the three «sin-aceptar» entries and leaves four for maintenance. An entry inserted near the top
 * would shift that cut. The index can serve as key because the list never changes.
 */
const Urgency = () => (
  <Section title="Urgencia" note="de un pedido y de una orden de mantenimiento">
    <Row>
      {URGENCIES.map((urgencia, index) => (
        <ChipDeUrgencia key={index} urgencia={urgencia} tipo="pedido" fechaPrometida="2026-12-24" />
      ))}
    </Row>
    <Row>
      {URGENCIES.slice(3).map((urgencia, index) => (
        <ChipDeUrgencia key={index} urgencia={urgencia} tipo="mantenimiento" sinProveedor sinPortal />
      ))}
    </Row>
  </Section>
);

/**
 * Stands in for a server call: it resolves after 800 milliseconds with no value. It takes no
 * parameters and ignores what it is given, so it can be passed directly as a handler.
 */
const serverDelay = () => new Promise((resolve) => setTimeout(resolve, 800));

/**
 * The first menu is fed from state and the second has a fixed NORMAL, so a refused change has
 * nothing to undo here.
 */
function Priority() {
  const [stored, setStored] = useState<PrioridadDeOrden>('HIGH');
  // The stored priority changes only after the delay, so the chip keeps receiving the old one in
  // the meantime. Returning the promise lets the chip know when the saving ends.
  const save = (priority: PrioridadDeOrden) => serverDelay().then(() => setStored(priority));
  // Returning a rejected promise inside then makes the whole chain reject, so the menu sees a
  // failure that arrives late, as one from a server would.
  const refuse = () => serverDelay().then(() => Promise.reject(new Error('El pedido ya se recibió.')));
  return (
    <Section title="Prioridad" note="el segundo menú siempre falla">
      <Row>
        {PRIORIDADES_DE_ORDEN.map((priority) => (
          <InsigniaDePrioridad key={priority} prioridad={priority} conNormal />
        ))}
      </Row>
      <Row>
        <PrioridadDeLaOrden orderId="1" prioridad={stored} editable onCambiar={save} />
        <PrioridadDeLaOrden orderId="2" prioridad="NORMAL" editable onCambiar={refuse} deQue="del pedido" />
      </Row>
    </Section>
  );
}

/**
 * The entries run from oldest to newest, with times already written as text. Strings with a line
 * break sit in braces because a quoted JSX attribute would show the backslash and the n literally.
 * The repeated path gives 114 characters without a space, a hard case for wrapping. The two
 * amounts show a plain number and a masked one.
 */
const OrderLog = () => (
  <Section title="Bitácora y conversación">
    <EventLog label="Bitácora del pedido">
      <EventEntry
        author="Laura Mendoza"
        title="Creó el pedido"
        time="22 dic, 09:14"
        amount={{ label: 'Total', value: 4820 }}
      />
      <EventEntry author="Sistema" title="Enviado al proveedor" time="22 dic, 09:15" tone="brand" />
      <EventEntry author="El proveedor" title="Vio el pedido" time="22 dic, 11:02" tone="info" />
      <EventMessage
        incoming
        author="El proveedor"
        time="22 dic, 11:05"
        text={'No hay de vainilla.\n¿Mando de fresa?'}
      />
      <EventMessage
        author="Laura Mendoza"
        time="22 dic, 11:20"
        text={`Sí, como en ${'catalogo/proteinas/'.repeat(6)}`}
      />
      <EventEntry
        author="El proveedor"
        title="Ajustó el pedido"
        time="22 dic, 12:40"
        tone="warning"
        detail={'Proteína de vainilla: 0 de 6\nProteína de fresa: 12 de 6'}
        amount={{ label: 'Nuevo total', value: MASKED_AMOUNT }}
      />
      <EventEntry author="Óscar Núñez" title="Recibió el pedido" time="24 dic, 10:31" tone="success" />
    </EventLog>
  </Section>
);

/**
 * The icons are hidden from screen readers because the title already carries the message. The
 * second panel passes no actions, and its cost is plain text in the body rather than a formatted
 * amount.
 */
const ActionPanel = () => (
  <Section title="Lo que pide una orden" note="arriba en su hoja">
    <PanelDeAccion
      tono="brand"
      icono={<CircleCheck aria-hidden />}
      titulo="El técnico la terminó: revisa y confirma"
      acciones={<Button size="small">Confirmar</Button>}
    >
      «Se cambió la banda»
    </PanelDeAccion>
    <PanelDeAccion tono="warning" icono={<Hand aria-hidden />} titulo="Pide: refacción">
      Costo estimado: $2,450.00
    </PanelDeAccion>
  </Section>
);

/**
 * Uploading and sending both just wait on serverDelay, so nothing leaves the page. The caller
 * decides how chosen files look: here renderFiles joins their names, so two photos read «a.jpg,
 * b.jpg». The limit of 3 is the number of photos.
 */
const Composer = () => (
  <Section title="Mensaje al proveedor">
    <MessageComposer
      label="Mensaje para el técnico"
      placeholder="Escríbele al técnico…"
      attachLabel="Agregar fotos"
      accept="image/*"
      limit={3}
      what="fotos"
      renderFiles={({ files }) => <p className="text-sm">{files.map(({ name }) => name).join(', ')}</p>}
      upload={serverDelay}
      send={serverDelay}
    />
  </Section>
);

/**
 * Here the avatar is the marker and no author is passed, so the title itself has to name the
 * person. The entries run from newest to oldest, the reverse of OrderLog. The first detail is an
 * element, where OrderLog passes strings.
 */
const ExpenseHistory = () => (
  <Section title="Historial" note="con la foto de quien lo hizo">
    <EventLog label="Historial del gasto">
      <EventEntry
        marker={<Avatar initials="RC" />}
        title="Renata Cruz aprobó este gasto"
        time="23 dic 2026, 16:05"
        detail={<i>"Pagar antes del viernes"</i>}
      />
      <EventEntry marker={<Avatar initials="LM" />} title="Laura Mendoza creó este gasto" time="23 dic 2026, 12:48" />
    </EventLog>
  </Section>
);

export const group: KitGroup = {
  title: 'Órdenes',
  sections: [Urgency, Priority, ActionPanel, OrderLog, Composer, ExpenseHistory],
};
