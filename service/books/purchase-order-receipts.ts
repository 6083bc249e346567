/** The arrival of an order: stock, lots and costs move together, once. */
import { compareCents, type Pesos, toCents } from '@/common/money/cents';
import {
  cantidadesDelRenglon,
  cantidadVigenteDelRenglon,
  costoRecibidoDelRenglon,
} from '@/common/rules/purchase-orders/order-money';
import { usableUnitCost } from '@/common/rules/stock/unit-cost';
import { purchaseOrderFolio } from '@/common/text/folios';
import { productBatches, products } from '@main/powersync/tables/products.tables';
import {
  purchaseOrderCosts,
  purchaseOrderLineCosts,
  purchaseOrderLines,
  purchaseOrders,
} from '@main/powersync/tables/purchases.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import { Refusal } from '../core/errors';
import { accountOf, linesOf, logOrderEvent, markMissingPrices, type OrderRow, requireAction } from './purchase-orders';
import { moveStock, storeProductCost } from './stock';

export interface OrderReceipt {
  /**
   * An omitted cost means that nobody captured one, which differs from 0, a piece that came for
   * free.
   */
  lines: readonly { lineId: string; qtyReceived: number; unitCostReceived?: Pesos; expiryDate?: string }[];
  updateCatalogCost?: boolean;
  /**
   * When omitted the order keeps the invoice number it had.
   */
  invoiceNumber?: string;
  shippingCost?: Pesos;
}

export function receiveOrder(keeper: Bookkeeper, order: OrderRow, receipt: OrderReceipt): void {
  const { store, session, clock } = keeper;
  requireAction(keeper, order.id, 'receive');
  // Read before anything is written, because the shipping on the receipt may replace it. The end
  // of the method compares the two.
  const agreed = accountOf(keeper, order.id).shipping;
  const lines = linesOf(keeper, order.id);
  // A map keeps one entry for an id that comes twice, so its size shows duplicates. For an order
  // with lines A and B, a receipt with A twice gives size 1 against 2 lines. A receipt with A and
  // C has the right size, but B is missing from it and that refuses it too.
  const arrived = new Map(receipt.lines.map((line) => [line.lineId, line]));
  if (
    arrived.size !== receipt.lines.length ||
    arrived.size !== lines.length ||
    lines.some(({ id }) => !arrived.has(id))
  )
    throw new Refusal(400, 'lines must name each line of the order once');

  const shortfalls: object[] = [];
  const withoutProduct: string[] = [];
  for (const line of lines) {
    const { qtyReceived, unitCostReceived = null, expiryDate = null } = arrived.get(line.id)!;
    // The values of the receipt override those stored in the line, so the cost and the confirmed
    // quantity can be worked out before the line is written.
    const quantities = cantidadesDelRenglon({ ...line, qtyReceived, unitCostReceived });
    const cost = costoRecibidoDelRenglon(quantities);
    // A line flagged `sin_precio` needs a cost only if something of it arrived. The test is for
    // null, so a cost of 0 is accepted.
    if (qtyReceived > 0 && unitCostReceived === null && store.find(purchaseOrderLines, line.id)!.sin_precio)
      throw new Refusal(409, `«${line.productName}» llegó sin precio: captura cuánto costó cada pieza.`, {
        code: 'PEDIDO_SIN_PRECIOS',
      });
    // Recorded for every line, also when nothing came: 0 says that the line was received empty,
    // while null would say that it is still awaited.
    store.update(purchaseOrderLines, line.id, { qty_received: qtyReceived, expiry_date: expiryDate });
    store.update(purchaseOrderLineCosts, line.id, { unit_cost_received: unitCostReceived });
    const confirmed = cantidadVigenteDelRenglon(quantities);
    // With 10 confirmed and 7 arrived, the log gets both numbers. A surplus isn't listed.
    if (qtyReceived < confirmed)
      shortfalls.push({ producto: line.productName, confirmado: confirmed, llego: qtyReceived });
    // Without pieces there is no stock to move, no lot and no cost to learn. The shortfall is
    // already noted above.
    if (qtyReceived === 0) continue;

    const product = store.find(products, line.productId);
    // A product that was deleted or is a service takes no stock. The line keeps its quantity and
    // cost, and its name goes into the log under `sinCatalogo`.
    if (!product || product.deleted_at || product.is_service) {
      withoutProduct.push(line.productName);
      continue;
    }
    moveStock(keeper, {
      productId: product.id,
      branchId: order.branch_id!,
      userId: session.userId,
      quantity: qtyReceived,
      type: 'PURCHASE',
      reason: `Recepción del pedido ${purchaseOrderFolio(order.folio)}`,
    });
    // Only a line with an expiry date gets a lot; the stock moves either way.
    if (expiryDate)
      store.insert(productBatches, {
        gym_id: order.gym_id,
        product_id: product.id,
        quantity: qtyReceived,
        expiration_date: expiryDate,
      });
    // What came for free still has its cost.
    if (receipt.updateCatalogCost && usableUnitCost(cost) !== null) storeProductCost(keeper, product.id, cost);
  }

  store.update(purchaseOrders, order.id, {
    status: 'RECEIVED',
    received_at: clock.iso(),
    received_by_user_id: session.userId,
    invoice_number: receipt.invoiceNumber ?? order.invoice_number,
  });
  // Compared with undefined, so that a shipping of 0 is written too.
  if (receipt.shippingCost !== undefined)
    store.update(purchaseOrderCosts, order.id, { shipping_cost_confirmed: receipt.shippingCost });
  // Every line now has a received quantity, so the flag is decided by the cost on receipt and no
  // longer by the expected one.
  markMissingPrices(keeper, order.id);

  // Read again after all the writes, so the log tells the totals with what has just arrived.
  const { totals, shipping } = accountOf(keeper, order.id);
  // `envioAcordado` is logged only when the shipping changed on arrival: agreed 100 and received
  // 120 gives both figures, equal ones give just `envio`.
  const isAsAgreed = compareCents(toCents(shipping), toCents(agreed)) === 0;
  logOrderEvent(keeper, order, {
    kind: 'RECEIVED',
    amount: totals.recibido,
    data: { piezas: totals.piezasRecibidas, faltantes: shortfalls, sinCatalogo: withoutProduct },
    costData: { envio: shipping, ...(!isAsAgreed && { envioAcordado: agreed }) },
  });
}
