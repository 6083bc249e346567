/** A maintenance order's status, and the finer state between the gym and its technician. */
import { TONOS_DE_ORDEN } from '@/common/orders/order-tones';
import { Badge, type BadgeColor } from '@/common/ui/display/badge';
import type { MaintenanceOrderView } from '../../public/orders';
import { type SubestadoDeOrden, subestadoDeOrden, textoDeSubestado } from '../records/order-states';

const STATUSES: Readonly<Record<string, { label: string; color: BadgeColor }>> = {
  REQUESTED: { label: 'Solicitado', color: 'orange' },
  IN_PROGRESS: { label: 'En proceso', color: 'blue' },
  COMPLETED: { label: 'Completado', color: 'green' },
  CANCELLED: { label: 'Cancelado', color: 'default' },
};

export const ORDER_STATUS_OPTIONS = Object.entries(STATUSES).map(([value, { label }]) => ({ value, label }));

export function MaintenanceOrderStatusBadge({ status, className }: { status: string | null; className?: string }) {
  const { label, color } = STATUSES[status ?? ''] ?? STATUSES.CANCELLED!;
  return (
    <Badge color={color} className={className}>
      {label}
    </Badge>
  );
}

/** The status already says these. */
const PLAIN: readonly SubestadoDeOrden[] = ['terminada', 'cancelada', 'en-proceso'];
/** Only a technician with a portal can have seen the order there. */
const OF_PORTAL: readonly SubestadoDeOrden[] = ['enviada', 'vista'];

interface ChipDeSubestadoProps {
  order: MaintenanceOrderView;
  conPortal?: boolean;
  className?: string;
}

export function ChipDeSubestado({ order, conPortal = true, className }: ChipDeSubestadoProps) {
  const state = subestadoDeOrden(order);
  if (PLAIN.includes(state) || (!conPortal && OF_PORTAL.includes(state))) return null;
  const { texto, tono } = textoDeSubestado(order);
  return (
    <Badge color={TONOS_DE_ORDEN[tono]} className={className}>
      {texto}
    </Badge>
  );
}
