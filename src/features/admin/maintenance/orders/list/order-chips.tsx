/** A maintenance order's status, and the finer state between the gym and its technician. */
import { TONOS_DE_ORDEN } from '@/common/orders/order-tones';
import { Badge } from '@/common/ui/display/badge';
import { Status, type StatusTone } from '@/common/ui/display/status';
import type { MaintenanceOrderView } from '../../public/orders';
import { type SubestadoDeOrden, subestadoDeOrden, textoDeSubestado } from '../records/order-states';

/**
 * Keyed by the code stored in the order. The order of the entries is also the order of the options
 * in the table's filter.
 */
const STATUSES: Readonly<Record<string, { label: string; tone: StatusTone }>> = {
  REQUESTED: { label: 'Solicitado', tone: 'warning' },
  IN_PROGRESS: { label: 'En proceso', tone: 'accent' },
  COMPLETED: { label: 'Completado', tone: 'ok' },
  CANCELLED: { label: 'Cancelado', tone: 'off' },
};

/**
 * Derived from the same entries as the badge, so the filter and the cells always show the same
 * label for a status.
 */
export const ORDER_STATUS_OPTIONS = Object.entries(STATUSES).map(([value, { label }]) => ({ value, label }));

export function MaintenanceOrderStatusBadge({ status }: { status: string | null }) {
  // Null, or a code without an entry, takes the label and tone of CANCELLED.
  const { label, tone } = STATUSES[status ?? ''] ?? STATUSES.CANCELLED!;
  return <Status tone={tone}>{label}</Status>;
}

/** The status already says these. */
const PLAIN: readonly SubestadoDeOrden[] = ['terminada', 'cancelada', 'en-proceso'];
/** Only a technician with a portal can have seen the order there. */
const OF_PORTAL: readonly SubestadoDeOrden[] = ['enviada', 'vista'];

interface ChipDeSubestadoProps {
  order: MaintenanceOrderView;
  /**
   * When it is false, «enviada» and «vista» give no chip, because they speak of a portal that the
   * technician doesn't have.
   */
  conPortal?: boolean;
  className?: string;
}

export function ChipDeSubestado({ order, conPortal = true, className }: ChipDeSubestadoProps) {
  const state = subestadoDeOrden(order);
  // Shows nothing when the status badge already says as much. For example, an order in
  // «en-proceso» gets only its badge, with or without a portal.
  if (PLAIN.includes(state) || (!conPortal && OF_PORTAL.includes(state))) return null;
  const { texto, tono } = textoDeSubestado(order);
  return (
    <Badge color={TONOS_DE_ORDEN[tono]} className={className}>
      {texto}
    </Badge>
  );
}
