/** Rows for component tests, above all of the purchase order "o": 10 "Agua" at $100, and $50 of shipping. */
import type { Pesos } from '@/common/money/cents';
import type { TestRow, TestRows } from '@/common/testing/test-rows';

const AT = '2026-03-09T16:00:00Z';

export interface OrderRowsOptions {
  order?: TestRow<'purchaseOrders'>;
  costs?: TestRow<'purchaseOrderCosts'>;
  /** In place of the water. Each id is the product's name, with its cost. */
  lines?: readonly { name: string; quantity: number; cost: number | null }[];
  /** Without the right to see costs none of them arrive. */
  withCosts?: boolean;
}

export function orderRows({
  order,
  costs,
  lines = [{ name: 'Agua', quantity: 10, cost: 100 }],
  withCosts = true,
}: OrderRowsOptions = {}): TestRows {
  return {
    suppliers: [{ id: 'aqua', name: 'Aqua', user_id: 'portal' }],
    purchaseOrders: [
      {
        id: 'o',
        branch_id: 'b1',
        supplier_id: 'aqua',
        folio: 7,
        status: 'REQUESTED',
        requested_at: AT,
        sent_at: AT,
        ...order,
      },
    ],
    purchaseOrderLines: lines.map(({ name, quantity, cost }, position) => ({
      id: name,
      order_id: 'o',
      product_id: name,
      product_name: name,
      position,
      qty_requested: quantity,
      sin_precio: cost === null,
    })),
    ...(withCosts && {
      purchaseOrderCosts: [{ id: 'o', shipping_cost: 50, ...costs }],
      purchaseOrderLineCosts: lines.map(({ name, cost }) => ({ id: name, unit_cost: cost })),
    }),
  };
}

export const paymentRow = (changes: TestRow<'purchaseOrderPayments'>): TestRow<'purchaseOrderPayments'> => ({
  purchase_order_id: 'o',
  status: 'PAID',
  payment_method: 'TRANSFER',
  created_at: AT,
  ...changes,
});

/** The signed-in user's open session "s". */
export const drawerWith = (cash: Pesos): TestRows => ({
  cashRegisterSessions: [{ id: 's', user_id: 'u1', branch_id: 'b1', status: 'OPEN', opening_balance: cash }],
});
