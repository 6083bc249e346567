/** Orders to suppliers. Each action on an order is a call that the server confirms. */

import {
  boolean,
  day,
  gymReference,
  idOf,
  index,
  instant,
  integer,
  json,
  real,
  reference,
  stampedTable,
  syncedTable,
  text,
} from './define-table';

/**
 * The head of an order; its products are in `purchase_order_lines` and its money in
 * `purchase_order_costs`. Each step leaves its own time, so several are filled at once and
 * `status` is what tells the present state. Changes adjusted at 10:00 and reviewed at 11:00 are
 * settled, and a new adjustment at 12:00 makes them unreviewed again. Before the first review
 * `changes_reviewed_at` is null, and a plain SQL comparison with null is never true, so that case
 * needs its own test. `status`, `priority` and `channel` declare no list of values, so readers
 * need a branch for a value they don't know.
 */
export const purchaseOrders = syncedTable({
  name: 'purchase_orders',
  writtenBy: 'server',
  columns: {
    gym_id: gymReference,
    branch_id: text({ notNull: true }),
    supplier_id: reference('suppliers', 'no action', { notNull: true }),
    // Consecutive within the gym.
    folio: integer({ notNull: true }),
    status: text({ notNull: true, default: 'REQUESTED' }),
    priority: text({ notNull: true, default: 'NORMAL' }),
    channel: text({ notNull: true, default: 'PORTAL' }),
    notes: text(),
    requested_by_user_id: text(),
    requested_at: instant({ notNull: true }),
    sent_at: instant(),
    approved_at: instant(),
    approved_by_user_id: text(),
    rejected_at: instant(),
    rejected_by_user_id: text(),
    rejection_reason: text(),
    seen_at: instant(),
    accepted_at: instant(),
    expected_delivery_date: day(),
    shipped_at: instant(),
    carrier: text(),
    tracking_number: text(),
    invoice_number: text(),
    declined_at: instant(),
    decline_reason: text(),
    adjusted_at: instant(),
    // The supplier's changes are unreviewed while `adjusted_at` is later.
    changes_reviewed_at: instant(),
    received_at: instant(),
    received_by_user_id: text(),
    cancelled_at: instant(),
    cancelled_by_user_id: text(),
    cancel_reason: text(),
    // The order whose delivery fell short.
    parent_order_id: text(),
  },
  indexes: [
    index('purchase_orders_gym_status_idx', 'gym_id', 'status'),
    index('purchase_orders_supplier_idx', 'supplier_id'),
    index('purchase_orders_branch_idx', 'branch_id'),
    index('purchase_orders_deleted_at_idx', 'deleted_at'),
  ],
});

/**
 * One product of an order, with a quantity for each stage. A line may read 10 requested, 8
 * confirmed and 6 received; the later figures sit beside the earlier ones instead of replacing
 * them, so a shortfall can still be worked out. `qty_confirmed` and `qty_received` may be null,
 * which means no figure yet, whereas 0 is a figure: test for null, not for a falsy value. The
 * copied name and codes keep an old line readable after its product is renamed. `position`
 * defaults to 0, so lines can tie, and a stable list needs a second sort key.
 */
export const purchaseOrderLines = syncedTable({
  name: 'purchase_order_lines',
  writtenBy: 'server',
  columns: {
    gym_id: gymReference,
    order_id: reference('purchase_orders', 'cascade', { notNull: true }),
    product_id: reference('products', 'no action', { notNull: true }),
    position: integer({ notNull: true, default: 0 }),
    // Copied from the product when the line was made.
    product_name: text({ notNull: true }),
    product_sku: text(),
    product_barcode: text(),
    qty_requested: integer({ notNull: true }),
    qty_confirmed: integer(),
    qty_received: integer(),
    // Has no known price: asks for a cost on receipt, also of users who cannot see costs.
    sin_precio: boolean({ notNull: true, default: false }),
    expiry_date: day(),
  },
  indexes: [
    index('purchase_order_lines_order_idx', 'order_id', 'position'),
    index('purchase_order_lines_product_idx', 'product_id'),
    index('purchase_order_lines_deleted_at_idx', 'deleted_at'),
  ],
});

/**
 * The history of an order, which its index returns in order of `created_at`. That column, like
 * `deleted_at`, isn't declared here but comes with the table helper. The second index serves the
 * same reading across a whole gym. `actor_kind` is required and `actor_user_id` is not, so an
 * event can have an actor without a user, and a display must not rely on finding a name. Whatever
 * is put into `data_public` reaches readers without the cost permission, so an amount must never
 * be added to it. `kind` has no list of values, so an unknown one must still be displayable.
 */
export const purchaseOrderEvents = syncedTable({
  name: 'purchase_order_events',
  writtenBy: 'server',
  columns: {
    gym_id: gymReference,
    order_id: reference('purchase_orders', 'cascade', { notNull: true }),
    kind: text({ notNull: true }),
    actor_kind: text({ notNull: true }),
    actor_user_id: text(),
    body: text(),
    // The event's data without money; the whole is in `purchase_order_event_amounts`.
    data_public: json(),
  },
  indexes: [
    index('purchase_order_events_order_created_idx', 'order_id', 'created_at'),
    index('purchase_order_events_gym_created_idx', 'gym_id', 'created_at'),
    index('purchase_order_events_deleted_at_idx', 'deleted_at'),
  ],
});

/**
 * Describes a file that belongs to an order; `r2_key` names the stored object, and the row holds
 * none of its content. `order_id` is required and cascades, while `event_id` is plain text that
 * may be null: a file can belong to the order as a whole, and a list built only from events would
 * leave it out. Since `event_id` is no reference, nothing here clears it when the event goes.
 * `kind` falls back to PHOTO, so an invoice or a receipt must be given its kind explicitly.
 * `size_bytes` may be null, which means unknown and not an empty file.
 */
export const purchaseOrderAttachments = syncedTable({
  name: 'purchase_order_attachments',
  writtenBy: 'server',
  columns: {
    gym_id: gymReference,
    order_id: reference('purchase_orders', 'cascade', { notNull: true }),
    event_id: text(),
    // PHOTO, INVOICE, SHIPPING or PAYMENT_RECEIPT.
    kind: text({ notNull: true, default: 'PHOTO' }),
    r2_key: text({ notNull: true }),
    mime_type: text({ notNull: true }),
    size_bytes: integer(),
    uploaded_by_kind: text({ notNull: true }),
    uploaded_by_user_id: text(),
  },
  indexes: [
    index('purchase_order_attachments_order_idx', 'order_id'),
    index('purchase_order_attachments_event_idx', 'event_id'),
    index('purchase_order_attachments_deleted_at_idx', 'deleted_at'),
  ],
});

/**
 * The order's money, apart from its head so that the head can be read without the permission for
 * costs. The id is the order's own, so there is at most one row for each order and the join is id
 * to id. For shipping, take `shipping_cost_confirmed` unless it is null, and else `shipping_cost`:
 * 120 estimated and 150 confirmed gives 150. A confirmed 0 is a figure too and means 0, so the
 * choice must test for null; a test for a falsy value would bring back the 120. An absent row
 * means the costs are unknown to this reader, not that there are none.
 */
export const purchaseOrderCosts = stampedTable({
  name: 'purchase_order_costs',
  writtenBy: 'server',
  mirrorOf: { table: 'purchase_orders', key: 'id', permission: 'inventory_costs:read' },
  columns: {
    id: idOf('purchase_orders'),
    gym_id: text(),
    approved_total: real(),
    shipping_cost: real(),
    // The supplier's figure, which takes precedence.
    shipping_cost_confirmed: real(),
  },
  indexes: [index('purchase_order_costs_deleted_at_idx', 'deleted_at')],
});

/**
 * Shares its id with the order line, which holds the quantities, so a line total needs both rows.
 * The three costs follow the stages of the order and the latest one present holds: received, then
 * confirmed, then `unit_cost`. With 10, 12 and 11.5 in the order of the columns, the cost is 11.5;
 * before receipt it was 12. Pair the cost with the quantity of the same stage: 6 received at 11.5
 * make 69, whereas the 10 requested would give 115. If all three are null the cost is unknown, and
 * counting it as 0 would make the order's sum too low.
 */
export const purchaseOrderLineCosts = stampedTable({
  name: 'purchase_order_line_costs',
  writtenBy: 'server',
  mirrorOf: { table: 'purchase_order_lines', key: 'id', permission: 'inventory_costs:read' },
  columns: {
    id: idOf('purchase_order_lines'),
    gym_id: text(),
    unit_cost: real(),
    // The supplier's figure, which takes precedence; on receipt, `unit_cost_received` does.
    unit_cost_confirmed: real(),
    unit_cost_received: real(),
  },
  indexes: [index('purchase_order_line_costs_deleted_at_idx', 'deleted_at')],
});

/**
 * The part of an event that only readers with the cost permission get, under the event's own id.
 * `data` is the whole of the event's data and not merely what `data_public` leaves out, so a
 * reader who has this row can use it alone, without merging the two. A reader who lacks it falls
 * back to `data_public` and must show the event all the same, without an amount. Both `amount` and
 * `data` may be null, so the presence of a row doesn't prove that the event has a figure. Copying
 * `data` back into the event would undo the separation.
 */
export const purchaseOrderEventAmounts = stampedTable({
  name: 'purchase_order_event_amounts',
  writtenBy: 'server',
  mirrorOf: { table: 'purchase_order_events', key: 'id', permission: 'inventory_costs:read' },
  columns: {
    id: idOf('purchase_order_events'),
    gym_id: text(),
    amount: real(),
    data: json(),
  },
  indexes: [index('purchase_order_event_amounts_deleted_at_idx', 'deleted_at')],
});
