/** What figures of several areas have in common. */

/** Who settles or decides expenses sees the scheduled ones, on reception and on the day's sales page alike. */
export const SCHEDULED_EXPENSES = ['reception.expenses.scheduled', 'sales.day_sales.scheduled_expenses'];

export const ORDER_COST_COLUMNS = [
  'purchase_order_costs.approved_total',
  'purchase_order_costs.shipping_cost',
  'purchase_order_costs.shipping_cost_confirmed',
  'purchase_order_line_costs.unit_cost',
  'purchase_order_line_costs.unit_cost_confirmed',
  'purchase_order_line_costs.unit_cost_received',
  'purchase_order_payments.amount',
];
