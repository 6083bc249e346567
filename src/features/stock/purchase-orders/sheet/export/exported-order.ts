/** An order as its spreadsheet shows it, for the supplier or for the gym's own files. */
import type { Pesos } from '@/common/money/cents';
import { MASKED_AMOUNT, type MaybeMasked } from '@/common/money/money-display';
import { cantidadesDelRenglon, cantidadVigenteDelRenglon } from '@/common/rules/purchase-orders/order-money';
import { precioDelRenglon, type PurchaseOrderView } from '../../records/order-view';

/**
 * One product line. Null in a quantity means not known yet and differs from 0, which is a real
 * answer; the subtotals in the workbook rely on that.
 */
export interface RenglonParaExportar {
  nombre: string;
  sku: string | null;
  codigo: string | null;
  pedida: number;
  /** Null until the supplier has answered. */
  surtida: number | null;
  /** Null until the order is received. */
  llego: number | null;
  /**
   * Null is a product without a price, while a masked value is a price the viewer may not see.
   */
  precio: MaybeMasked | null;
}

export interface PedidoParaExportar {
  folio: string;
  proveedor: string;
  sucursal: string;
  fecha: string;
  renglones: RenglonParaExportar[];
  envio: MaybeMasked;
}

interface ExportContext {
  gimnasio: string | null | undefined;
  /** As it is to be written. */
  fecha: string;
}

export function pedidoParaExportar(pedido: PurchaseOrderView, { gimnasio, fecha }: ExportContext): PedidoParaExportar {
  const isReceived = pedido.status === 'RECEIVED';
  // SHIPPED and RECEIVED count as answered even if neither date is set.
  const isAnswered = Boolean(pedido.acceptedAt || pedido.adjustedAt) || pedido.status === 'SHIPPED' || isReceived;
  // A cancelled order is exported with no shipping, whatever amount it still holds. The mask
  // further down takes precedence over this 0 when costs are hidden.
  const shipping: MaybeMasked = pedido.status === 'CANCELLED' ? (0 as Pesos) : pedido.envio;
  return {
    folio: pedido.folioLabel,
    proveedor: pedido.supplierName || 'El proveedor',
    sucursal: [gimnasio, pedido.branchName].filter(Boolean).join(' · '),
    fecha,
    renglones: pedido.renglones.map((line) => {
      const quantities = cantidadesDelRenglon(line);
      // A line counts as supplied when the order is answered or the line itself has a confirmed
      // quantity. Once the order is received, a line without a received quantity becomes 0, not
      // null, so its subtotal is 0 too. The price in force also depends on isReceived.
      return {
        nombre: line.productName,
        sku: line.productSku,
        codigo: line.productBarcode,
        pedida: quantities.qtyRequested,
        surtida: isAnswered || quantities.qtyConfirmed !== null ? cantidadVigenteDelRenglon(quantities) : null,
        llego: isReceived ? (quantities.qtyReceived ?? 0) : null,
        precio: precioDelRenglon(line, isReceived).vigente,
      };
    }),
    envio: pedido.conCostos ? shipping : MASKED_AMOUNT,
  };
}
