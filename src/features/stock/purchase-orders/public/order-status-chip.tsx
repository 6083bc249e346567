/** The status of a purchase order. */
import {
  ETIQUETAS_DE_ESTADO_DE_PEDIDO,
  subestadoDelPedido,
  TONOS_DE_ESTADO_DE_PEDIDO,
} from '@/common/rules/purchase-orders/order-states';
import type { EventTone } from '@/common/ui/display/event-log';
import { Status, type StatusTone } from '@/common/ui/display/status';

const STATUS_TONES: Record<EventTone, StatusTone> = {
  neutral: 'off',
  info: 'accent',
  brand: 'accent',
  success: 'ok',
  warning: 'warning',
};

interface EstadoDelPedidoProps {
  pedido: Parameters<typeof subestadoDelPedido>[0];
  /** While the order waits for the supplier, also says what the supplier has done with it. */
  conSubestado?: boolean;
  /** Tinted also in its normal state, as at the head of a sheet. */
  tinted?: boolean;
}

/** A status that this version doesn't know shows as it is stored. */
export function EstadoDelPedido({ pedido, conSubestado = true, tinted }: EstadoDelPedidoProps) {
  const labels: Partial<Record<string, string>> = ETIQUETAS_DE_ESTADO_DE_PEDIDO;
  const tones: Partial<Record<string, EventTone>> = TONOS_DE_ESTADO_DE_PEDIDO;
  const detail = conSubestado && subestadoDelPedido(pedido);
  return (
    <span className="inline-flex items-center gap-1.5">
      <Status tone={STATUS_TONES[tones[pedido.status] ?? 'neutral']} tinted={tinted}>
        {labels[pedido.status] ?? pedido.status}
      </Status>
      {detail && <span className="text-xs text-secondary">{detail}</span>}
    </span>
  );
}
