/** Sends an order to its supplier's WhatsApp, or to a chat that the user picks. */
import { ActionError } from '@/common/async/action-error';
import { openWhatsApp, shareOnWhatsApp } from '@/common/links/outside-links';
import { readRows } from '@/common/replica/read-rows';
import { cantidadVigenteDelRenglon } from '@/common/rules/purchase-orders/order-money';
import { isTooLongForWhatsApp } from '@/common/text/whatsapp';
import { copyText } from '@/common/ui/controls/copy-text';
import type { PurchaseOrderView } from '../records/order-view';
import { mensajeDePedidoWhatsApp } from '../records/whatsapp-order';

const COPIED = {
  title: 'Pedido largo para un enlace de WhatsApp: se copió',
  description: 'Pégalo en el chat del proveedor.',
};

const UNITS_SQL = `
  SELECT p.id, u.abbreviation FROM products p JOIN unit_of_measures u ON u.id = p.unit_id
  WHERE p.id IN (SELECT product_id FROM purchase_order_lines WHERE order_id = ?)`;

/** By product. Ten boxes must not go out as ten pieces, so nothing is sent while they can't be read. */
async function readUnits(orderId: string): Promise<Map<unknown, string>> {
  try {
    const rows = await readRows(UNITS_SQL, [orderId]);
    return new Map(rows.map(({ id, abbreviation }) => [id, String(abbreviation ?? '')]));
  } catch (cause) {
    console.error('[Orders] The units of an order could not be read:', cause);
    throw new ActionError('No se pudieron leer las unidades de los productos');
  }
}

export async function sendByWhatsApp(pedido: PurchaseOrderView, gymName: string | null | undefined): Promise<void> {
  const units = await readUnits(pedido.id);
  const text = mensajeDePedidoWhatsApp({
    gimnasio: gymName ?? null,
    folio: pedido.folioLabel,
    sucursal: pedido.branchName,
    renglones: pedido.renglones.map((line) => ({
      nombre: line.productName,
      cantidad: cantidadVigenteDelRenglon(line),
      unidad: units.get(line.productId) ?? null,
    })),
    nota: pedido.notes,
  });
  if (isTooLongForWhatsApp(text)) await copyText(text, { success: COPIED });
  else if (pedido.supplierPhone) openWhatsApp(pedido.supplierPhone, text);
  else shareOnWhatsApp(text);
}
