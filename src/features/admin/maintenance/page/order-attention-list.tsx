/** The orders in which somebody waits for this user: they finished, declined, asked or wrote. */
import { ChevronRight } from 'lucide-react';
import { useMemo } from 'react';
import { combineReads, mapRead } from '@/common/async/read';
import { Badge, type BadgeColor } from '@/common/ui/display/badge';
import { Card, CardHeader, CardTitle } from '@/common/ui/display/card';
import { FailedNotice } from '@/common/ui/feedback/data-view';
import { useEquipmentList } from '../equipment/equipment';
import { type MotivoDeAtencionDeOrden, motivosDeAtencionDeOrden } from '../orders/records/order-states';
import { useVistos } from '../orders/records/order-visits';
import { useMaintenanceProviders } from '../providers/providers';
import { useAttentionEvents, useMaintenanceOrders } from '../public/orders';

/** The most pressing first. */
const REASONS: [MotivoDeAtencionDeOrden, string, BadgeColor][] = [
  ['respuesta-pendiente', 'Pide una respuesta', 'orange'],
  ['rechazada', 'Rechazada: reasígnala', 'orange'],
  ['por-revisar', 'Por revisar', 'purple'],
  ['mensaje-nuevo', 'Mensaje nuevo', 'blue'],
];

/**
 * The position in REASONS is the rank, 0 being the most pressing. A reason without a row there
 * would give -1, sort ahead of all the others and show no badge, so a new reason needs its row.
 */
const rankOf = (reason: MotivoDeAtencionDeOrden) => REASONS.findIndex(([known]) => known === reason);

/**
 * Joins orders, their events, machines and providers into one read, so the list below handles a
 * single error and a single retry. An entry keeps its order together with the reasons and the
 * names to show.
 */
function useAttentionEntries() {
  const orders = useMaintenanceOrders();
  const events = useAttentionEvents();
  const machines = useEquipmentList();
  const providers = useMaintenanceProviders();
  const seenAt = useVistos();
  // seenAt is among the dependencies because the reasons depend on when the user last looked at an
  // order.
  return useMemo(
    () =>
      mapRead(combineReads({ orders, events, machines, providers }), (read) => {
        // Maps by id, so that each order finds its names without searching the lists again.
        const machineNames = new Map(read.machines.map(({ id, name }) => [id, name]));
        const providerNames = new Map(read.providers.map(({ id, name }) => [id, name]));
        // Two sorts work together: the first puts an order's own reasons by rank, the second
        // compares orders by their first reason. An order with "mensaje-nuevo" (3) and
        // "por-revisar" (2) counts as 2 and goes below a declined one (1). The filter must come
        // before the second sort, which takes reasons[0] for granted. Equal ranks keep the order
        // in which they were read. A missing provider id and an id without a known provider both
        // end as "Sin proveedor".
        return read.orders
          .map((order) => ({
            order,
            reasons: motivosDeAtencionDeOrden(order, read.events.get(order.id) ?? [], seenAt(order.id)).sort(
              (first, second) => rankOf(first) - rankOf(second),
            ),
            equipmentName: machineNames.get(order.equipmentId) ?? 'Equipo',
            providerName: (order.providerId && providerNames.get(order.providerId)) || 'Sin proveedor',
          }))
          .filter(({ reasons }) => reasons.length > 0)
          .sort((first, second) => rankOf(first.reasons[0]!) - rankOf(second.reasons[0]!));
      }),
    [orders, events, machines, providers, seenAt],
  );
}

export function OrderAttentionList({ onOpenOrder }: { onOpenOrder: (orderId: string) => void }) {
  const read = useAttentionEntries();
  // Checked before the data, so a failure isn't mistaken for having nothing to attend to.
  if (read.error)
    return (
      <Card>
        <FailedNotice
          title="No se pudieron leer las órdenes que te esperan"
          message={read.error.message}
          retry={() => void read.refetch()}
          retrying={read.isFetching}
        />
      </Card>
    );
  // Still loading and nothing waiting look the same here: the card is absent in both cases and
  // appears once there is an entry.
  const entries = read.data ?? [];
  if (entries.length === 0) return null;
  // The badges of a row are picked by filtering REASONS rather than by walking the order's
  // reasons, which gives each its text and color and keeps them in order of urgency.
  return (
    <Card aria-label="Requieren tu atención">
      <CardHeader>
        <CardTitle>Requieren tu atención</CardTitle>
        <span className="text-sm text-secondary tabular-nums">{entries.length}</span>
      </CardHeader>
      <ul className="max-h-64 divide-y divide-line overflow-y-auto px-2 py-1.5">
        {entries.map(({ order, reasons, equipmentName, providerName }) => (
          <li key={order.id}>
            <button
              type="button"
              onClick={() => onOpenOrder(order.id)}
              className="flex w-full items-center gap-3 rounded-control px-2 py-2 text-left hover:bg-hovered"
            >
              <span className="min-w-0 flex-1">
                <span className="block truncate font-medium">{equipmentName}</span>
                <span className="block truncate text-sm text-secondary">
                  {[providerName, order.problemComment].filter(Boolean).join(' · ')}
                </span>
              </span>
              <span className="flex flex-wrap justify-end gap-1">
                {REASONS.filter(([reason]) => reasons.includes(reason)).map(([reason, text, color]) => (
                  <Badge key={reason} color={color}>
                    {text}
                  </Badge>
                ))}
              </span>
              <ChevronRight aria-hidden className="size-4 shrink-0 text-secondary" />
            </button>
          </li>
        ))}
      </ul>
    </Card>
  );
}
