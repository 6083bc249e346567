/** Orders to the supplier: made, received, and paid in cash, by transfer or later. */
import { randomUUID } from 'node:crypto';
import { expect } from 'vitest';
import { addDaysToDay, todayInZone } from '@/common/days/calendar-days';
import { fromCents, toCents } from '@/common/money/cents';
import { isMaskedAmount } from '@/common/money/money-display';
import {
  renglonesRecibidos,
  validarRecepcion,
  valoresDeRecepcion,
} from '@/features/stock/purchase-orders/receipt/receipt-lines';
import {
  coincideConLoEnviado,
  idDeCreacion,
  idDePagoDelPedido,
  olvidarIdDeCreacion,
  olvidarIdDePago,
} from '@/features/stock/purchase-orders/records/attempt-ids';
import {
  DETAIL_QUERIES,
  leerFilaDePago,
  leerFilaDePedido,
  leerFilaDeRenglon,
} from '@/features/stock/purchase-orders/records/order-rows';
import {
  aplicarModoDeCifras,
  armarVistaDelPedido,
  type PurchaseOrderView,
} from '@/features/stock/purchase-orders/records/order-view';
import { pedidosRemoteService } from '@/features/stock/purchase-orders/records/orders-client';
import { type Turn, ZONE } from '../gym';
import { openDrawer } from './drawer';
import { followCash } from './expenses';
import { press } from './press';

/**
 * Orders one to three different products, each in a quantity from 1 to 12. The id is looked up by
 * user and supplier, so a turn that ends without an answer leaves it in place and a later order to
 * the same supplier goes out under it.
 */
export async function orderGoods({ gym, desk, random }: Turn): Promise<void> {
  const { userId } = desk.person;
  const { supplierId, branchId } = gym;
  const products = random.shuffled(gym.shelf).slice(0, random.int(1, 3));
  const order = {
    id: idDeCreacion(userId, supplierId),
    supplierId,
    branchId,
    priority: 'NORMAL' as const,
    channel: 'WHATSAPP' as const,
    lines: products.map(({ id: productId }) => ({ productId, qty: random.int(1, 12) })),
  };
  // The order's id makes it safe to press again, each time as a new request.
  const made = await press(() => pedidosRemoteService.crear(order, randomUUID()));
  // A null means refused or still uncertain after the last press. The kept id must survive this,
  // or a later attempt could create a second order.
  if (!made) return;
  // Only a confirmed answer frees the id, so that the next order to this supplier counts as a new
  // one.
  olvidarIdDeCreacion(userId, supplierId);
  // Else an earlier attempt, whose answer was lost, made the order that is shown now.
  if (coincideConLoEnviado(order, made)) expect(made.lines).toHaveLength(order.lines.length);
}

/**
 * Builds the order's view from the rows on the person's own desk, which can lag behind the
 * backend. The condition is pasted into the SQL as it stands, so callers pass fixed text. Null
 * means that no order fits.
 */
async function pickOrder({ desk, random }: Turn, condition: string): Promise<PurchaseOrderView | null> {
  const ids = await desk.rows<{ id: string }>(
    `SELECT id FROM purchase_orders WHERE ${condition} AND deleted_at IS NULL ORDER BY folio`,
  );
  if (ids.length === 0) return null;
  const { id } = random.pick(ids);
  const [[order], lines, payments] = await Promise.all([
    desk.rows(DETAIL_QUERIES.order, id),
    desk.rows(DETAIL_QUERIES.lines, id),
    desk.rows(DETAIL_QUERIES.payments, id),
  ]);
  const parts = {
    pedido: leerFilaDePedido(order!),
    renglones: lines.map(leerFilaDeRenglon),
    pagos: payments.map(leerFilaDePago),
  };
  return armarVistaDelPedido(aplicarModoDeCifras('show', parts), Date.now(), todayInZone(ZONE));
}

/**
 * Types in a receipt as the form would hold it, lets the form's own rules judge it, and adds the
 * goods to the shelf once the backend shows the order as received.
 */
export async function receiveGoods(turn: Turn): Promise<void> {
  const { gym, random } = turn;
  const order = await pickOrder(turn, `status NOT IN ('RECEIVED', 'CANCELLED')`);
  if (!order) return;
  const today = todayInZone(ZONE);
  // Fields are strings, as typed. The quantity is drawn without regard to what was ordered, so
  // lines arrive short, complete or in excess, and an expiry day may be left blank.
  const typed = Object.fromEntries(
    order.renglones.map(({ id }) => [
      id,
      {
        llego: String(random.int(0, 12)),
        costo: '9.99',
        caducidad: random.chance(0.5) ? addDaysToDay(today, random.int(0, 60)) : '',
      },
    ]),
  );
  const values = valoresDeRecepcion(order.renglones, typed, 'diferencias');
  // Random entries may break the rules of the form. Such a receipt is dropped before anything is
  // sent.
  if (validarRecepcion(order.renglones, values, today).length > 0) return;
  const lines = renglonesRecibidos(order.renglones, values);
  // Asks the backend's store and not the desk, whose copy may still show an earlier status.
  const wasReceived = () =>
    gym.store.get('SELECT status FROM purchase_orders WHERE id = ?', order.id)!.status === 'RECEIVED';
  // Without this check, an order received earlier but still open on the desk would have its goods
  // added to the shelf twice.
  if (wasReceived()) return;
  await press((key) => pedidosRemoteService.recibir(order.id, { lines }, key));
  // The result of the press is ignored on purpose: a receipt can be booked although its answer
  // never came.
  if (!wasReceived()) return;
  for (const { lineId, qtyReceived } of lines) {
    const { productId } = order.renglones.find(({ id }) => id === lineId)!;
    gym.shelf.find(({ id }) => id === productId)!.left += qtyReceived;
  }
}

export async function payOrder(turn: Turn): Promise<void> {
  const { gym, desk, random } = turn;
  const order = await pickOrder(turn, `status <> 'CANCELLED'`);
  // The cashier may see no costs.
  if (!order || isMaskedAmount(order.resumen)) return;
  const owed = toCents(order.resumen.falta);
  if (owed === 0) return;
  const { userId } = desk.person;
  const { id: sessionId, drawer } = await openDrawer(turn);
  // Half the time the whole debt is paid, otherwise from one cent up to all of it.
  const cents = random.chance(0.5) ? owed : random.int(1, owed);
  // Cash is possible only if the drawer covers it. With 5,000 cents in the drawer, a payment of
  // 12,000 goes by transfer, while one of 3,000 may use any of the three methods.
  const method = cents <= drawer.cash ? random.pick(['CASH', 'TRANSFER', 'PENDING'] as const) : 'TRANSFER';
  const { id: expenseId, yaQuedo } = idDePagoDelPedido(userId, order.id, order.pagos);
  // The screen says that the earlier attempt was recorded, and the user looks at the payments first.
  if (yaQuedo) return;
  // Only a cash payment names the drawer's session; spreading false adds no field.
  const payment = { expenseId, method, amount: fromCents(cents), ...(method === 'CASH' && { sessionId }) };
  const answer = await press(() => pedidosRemoteService.pagar(order.id, payment, randomUUID()));
  // Without an answer the id is kept, so that the next attempt can find out whether this payment
  // was recorded.
  if (answer) olvidarIdDePago(userId, order.id);
  followCash(gym, expenseId, cents);
}

export async function cancelOrder(turn: Turn): Promise<void> {
  const order = await pickOrder(turn, `status NOT IN ('RECEIVED', 'CANCELLED')`);
  // The key comes from press, so repeated presses share it, unlike the creation and the payment,
  // which rely on an id of their own.
  if (order) await press((key) => pedidosRemoteService.cancelar(order.id, {}, key));
}
