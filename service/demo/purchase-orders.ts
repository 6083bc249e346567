/** Orders to suppliers in every state, and the expenses that paid those that arrived. */
import { sumMoney } from '@/common/money/cents';
import { expenses } from '@main/powersync/tables/cash.tables';
import {
  purchaseOrderCosts,
  purchaseOrderEvents,
  purchaseOrderLineCosts,
  purchaseOrderLines,
  purchaseOrders,
} from '@main/powersync/tables/purchases.tables';
import type { DemoBuilder } from './builder';
import type { Catalogue } from './catalogue';
import type { Essentials } from './essentials';
import type { BranchKey } from './opening-hours';

/** Oldest first. */
const ORDERS: readonly [branch: BranchKey, daysAgo: number, status: string][] = [
  ['centro', 75, 'RECEIVED'],
  ['centro', 52, 'RECEIVED'],
  ['juriquilla', 45, 'RECEIVED'],
  ['centro', 31, 'RECEIVED'],
  ['juriquilla', 24, 'CANCELLED'],
  ['centro', 16, 'RECEIVED'],
  ['centro', 5, 'SHIPPED'],
  ['juriquilla', 3, 'PREPARING'],
  ['centro', 2, 'REQUESTED'],
  ['centro', 0, 'PENDING_APPROVAL'],
];

export function addPurchaseOrders(
  demo: DemoBuilder,
  { branchIds, accounts }: Essentials,
  { products, supplierIds }: Catalogue,
): void {
  const { random } = demo;
  const manager = accounts['gerencia@animo.example']!;
  ORDERS.forEach(([branch, ago, status], at) => {
    const supplier_id = supplierIds[at % (supplierIds.length - 1)]!;
    const requested_at = demo.atOrNow(demo.daysAgo(ago), '11:30');
    const stepAt = (days: number) => demo.atOrNow(demo.daysAgo(Math.max(0, ago - days)), '13:10');
    const isAtLeast = (...steps: string[]) => steps.includes(status);
    const isReceived = status === 'RECEIVED';
    const offered = random.shuffled(
      products.filter((product) => product.supplierId === supplier_id && product.hasStock),
    );
    const lines = offered.slice(0, random.int(3, 8)).map((product) => ({
      product,
      quantity: Math.max(6, Math.round(product.weekly * 4)),
    }));
    const total = sumMoney(lines.map(({ product, quantity }) => product.cost * quantity));
    const order_id = demo.add(purchaseOrders, {
      branch_id: branchIds[branch],
      supplier_id,
      folio: at + 1,
      status,
      channel: 'WHATSAPP',
      requested_by_user_id: manager,
      requested_at,
      sent_at: status === 'PENDING_APPROVAL' ? null : requested_at,
      accepted_at: isAtLeast('PREPARING', 'SHIPPED', 'RECEIVED') ? stepAt(1) : null,
      shipped_at: isAtLeast('SHIPPED', 'RECEIVED') ? stepAt(2) : null,
      expected_delivery_date: isAtLeast('PREPARING', 'SHIPPED') ? demo.daysAgo(-2) : null,
      received_at: isReceived ? stepAt(4) : null,
      received_by_user_id: isReceived ? manager : null,
      cancelled_at: status === 'CANCELLED' ? stepAt(2) : null,
      cancel_reason: status === 'CANCELLED' ? 'El proveedor no tenía existencias' : null,
      created_at: requested_at,
    });
    demo.add(purchaseOrderCosts, { id: order_id, approved_total: total, created_at: requested_at });
    lines.forEach(({ product, quantity }, position) => {
      const line = demo.add(purchaseOrderLines, {
        order_id,
        product_id: product.id,
        position,
        product_name: product.name,
        product_sku: product.sku,
        product_barcode: product.barcode,
        qty_requested: quantity,
        qty_received: isReceived ? quantity : null,
        created_at: requested_at,
      });
      demo.add(purchaseOrderLineCosts, { id: line, unit_cost: product.cost, created_at: requested_at });
    });
    const log = (kind: string, created_at: string) =>
      demo.add(purchaseOrderEvents, { order_id, kind, actor_kind: 'STAFF', actor_user_id: manager, created_at });
    log('CREATED', requested_at);
    if (isReceived) log('RECEIVED', stepAt(4));
    if (status === 'CANCELLED') log('CANCELLED', stepAt(2));
    if (!isReceived) return;
    const paid_at = stepAt(4);
    demo.add(expenses, {
      branch_id: branchIds[branch],
      concept: `Pedido P-${String(at + 1).padStart(4, '0')}`,
      amount: total,
      category: 'INVENTORY',
      status: 'PAID',
      date: demo.daysAgo(Math.max(0, ago - 4)),
      payment_method: 'TRANSFER',
      payment_reference: String(random.int(10_000_000, 99_999_999)),
      paid_at,
      created_by: manager,
      purchase_order_id: order_id,
      created_at: paid_at,
    });
  });
}
