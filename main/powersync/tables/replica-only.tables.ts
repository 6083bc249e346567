/** Tables that the server doesn't hold: this computer's own, and the outputs of the sync rules. */

import { bareTable, idOf, index, instant, integer, json, real, text } from './define-table';

/** Local writes that the server or the desk refused, one row for each transaction. */
export const uploadDeadLetters = bareTable({
  name: 'upload_dead_letters',
  writtenBy: 'local',
  columns: {
    transaction_id: text(),
    table_name: text({ notNull: true }),
    op_type: text({ notNull: true, values: ['PUT', 'PATCH', 'DELETE'] }),
    row_id: text({ notNull: true }),
    // 0 when the desk itself refused.
    status_code: integer({ notNull: true }),
    error_message: text({ maxLength: 600 }),
    // Array of { table, op, id, opData }: the only copy of the data once the server's rows have replaced the local ones.
    ops_json: json({ notNull: true }),
    status: text({
      notNull: true,
      default: 'pending',
      values: ['pending', 'retried', 'discarded', 'orphaned', 'missing'],
    }),
    created_at: instant({ notNull: true }),
    retried_at: instant(),
    deleted_at: instant(),
  },
});

/** Whose data the replica holds: a single row with the id "singleton". */
export const replicaOwner = bareTable({
  name: 'replica_owner',
  writtenBy: 'local',
  columns: {
    id: text({ notNull: true, default: 'singleton' }),
    user_id: text({ notNull: true }),
    gym_id: text({ notNull: true }),
    updated_at: instant({ notNull: true }),
    // Whose rows this user found here, and when those were synced: until the next sync they are still that person's.
    found_user_id: text(),
    found_synced_at: instant(),
  },
});

/** Sales of other staff, without any amount. */
export const salesPublic = bareTable({
  name: 'sales_public',
  writtenBy: 'server',
  columns: {
    id: idOf('sales'),
    gym_id: text({ notNull: true }),
    folio: text(),
    user_id: text(),
    employee_id: text(),
    cashier_user_id: text(),
    branch_id: text(),
    session_id: text(),
    payment_method: text(),
    status: text(),
    payment_status: text(),
    notes: text(),
    discount_source_type: text(),
    discount_id: text(),
    coupon_code: text(),
    created_at: instant(),
    updated_at: instant(),
  },
  indexes: [
    index('sales_public_gym_created_idx', 'gym_id', 'created_at', 'status', 'payment_status'),
    index('sales_public_user_idx', 'user_id'),
    index('sales_public_session_idx', 'session_id'),
  ],
});

/** Lines of those sales. */
export const saleDetailsPublic = bareTable({
  name: 'sale_details_public',
  writtenBy: 'server',
  columns: {
    id: idOf('sale_details'),
    gym_id: text({ notNull: true }),
    sale_id: text(),
    item_type: text(),
    item_reference_id: text(),
    description: text(),
    quantity: integer(),
    created_at: instant(),
    updated_at: instant(),
  },
  indexes: [
    index('sale_details_public_sale_idx', 'sale_id', 'item_type', 'item_reference_id', 'quantity'),
    index('sale_details_public_item_idx', 'item_reference_id'),
    // Holds all that the till's ranking of the last days needs of a line.
    index(
      'sale_details_public_gym_idx',
      'gym_id',
      'created_at',
      'item_type',
      'sale_id',
      'item_reference_id',
      'quantity',
    ),
  ],
});

/** The expenses that pay a purchase order. Only PENDING, APPROVED and PAID ones count as paid or committed. */
export const purchaseOrderPayments = bareTable({
  name: 'purchase_order_payments',
  writtenBy: 'server',
  columns: {
    id: idOf('EXPENSES'),
    gym_id: text({ notNull: true }),
    purchase_order_id: text({ notNull: true }),
    amount: real({ notNull: true }),
    status: text({ notNull: true }),
    payment_method: text(),
    payment_reference: text(),
    paid_at: instant(),
    created_at: instant(),
    updated_at: instant(),
  },
  indexes: [index('purchase_order_payments_order_idx', 'purchase_order_id')],
});

/** The server's marks on a wage paid from the drawer, and the owner's review of it. */
export const cashPayrollPayoutReviews = bareTable({
  name: 'cash_payroll_payout_reviews',
  writtenBy: 'server',
  columns: {
    id: idOf('cash_payroll_payouts'),
    gym_id: text(),
    flags: json(),
    reviewed_at: instant(),
    reviewed_by_user_id: text(),
    review_note: text(),
    created_at: instant(),
    updated_at: instant(),
  },
});
