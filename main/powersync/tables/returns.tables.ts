/** Returned sales and their refunds. */

import {
  boolean,
  gymReference,
  index,
  instant,
  integer,
  many,
  one,
  real,
  reference,
  stampedTable,
  syncedTable,
  text,
} from './define-table';

/**
 * A return carries no money of its own: its refund figures sit in `return_amounts`, joined by
 * `return_id`, so a read of this table alone can't say how much was paid back. A NULL `status`
 * reads as PENDING through `recordOf`, which keeps such a return out of the returned quantities
 * until it is APPROVED or COMPLETED.
 */
export const returns = syncedTable({
  name: 'returns',
  writtenBy: 'server',
  columns: {
    gym_id: gymReference,
    sale_id: reference('sales', 'cascade', { notNull: true }),
    branch_id: reference('BRANCHES', 'cascade', { notNull: true }),
    processed_by_user_id: reference('USERS', 'set null', { notNull: true }),
    return_type: text({ notNull: true, values: ['FULL', 'PARTIAL'] }),
    status: text({ notNull: true, default: 'PENDING', values: ['PENDING', 'APPROVED', 'REJECTED', 'COMPLETED'] }),
    reason: text({ notNull: true }),
    refund_method: text({ notNull: true, values: ['CASH', 'CARD', 'TRANSFER', 'ACCOUNT_CREDIT', 'EXCHANGE'] }),
    date_time: instant({ notNull: true }),
    approved_at: instant(),
    completed_at: instant(),
    notes: text(),
  },
  indexes: [
    index('returns_gym_idx', 'gym_id'),
    index('returns_sale_idx', 'sale_id'),
    index('returns_branch_idx', 'branch_id'),
    index('returns_processed_by_idx', 'processed_by_user_id'),
    index('returns_status_idx', 'status'),
    index('returns_date_time_idx', 'date_time'),
    index('returns_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    sale: one('sales', 'sale_id'),
    branch: one('BRANCHES', 'branch_id'),
    processedBy: one('USERS', 'processed_by_user_id'),
    returnItems: many('return_items'),
  },
});

/**
 * An item has no status, so whoever adds up `quantity_returned` has to join `returns` on
 * `return_id` and filter there. For example, an item with 2 returned of 5 sold adds nothing while
 * its return is PENDING, and 2 once it is APPROVED. `restocked` is stored as 0 or 1; `recordOf`
 * turns it into a boolean, and NULL into false.
 */
export const returnItems = syncedTable({
  name: 'return_items',
  writtenBy: 'server',
  columns: {
    gym_id: gymReference,
    return_id: reference('returns', 'cascade', { notNull: true }),
    sale_detail_id: reference('sale_details', 'cascade', { notNull: true }),
    product_id: reference('products', 'cascade', { notNull: true }),
    // Only items of APPROVED and COMPLETED returns count as returned.
    quantity_returned: integer({ notNull: true }),
    quantity_sold: integer({ notNull: true }),
    reason: text(),
    condition: text(),
    restocked: boolean({ notNull: true, default: false }),
  },
  indexes: [
    index('return_items_gym_idx', 'gym_id'),
    index('return_items_return_idx', 'return_id'),
    index('return_items_sale_detail_idx', 'sale_detail_id'),
    index('return_items_product_idx', 'product_id'),
    index('return_items_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    return: one('returns', 'return_id'),
    saleDetail: one('sale_details', 'sale_detail_id'),
    product: one('products', 'product_id'),
  },
});

/**
 * Holds the money of a return apart from the return itself, tied to it by `return_id` and to the
 * permission named in `mirrorOf`. No amount has a default, so `recordOf` gives null rather than 0
 * for a missing one. A reader must therefore keep "no figure here" distinct from "nothing
 * refunded", above all before summing.
 */
export const returnAmounts = stampedTable({
  name: 'return_amounts',
  writtenBy: 'server',
  mirrorOf: { table: 'returns', key: 'return_id', permission: 'cash_cut:read' },
  columns: {
    gym_id: text(),
    return_id: text({ notNull: true }),
    owner_user_id: text(),
    refund_amount: real(),
    restock_fee: real(),
    total_refund: real(),
  },
  indexes: [index('return_amounts_fk_idx', 'return_id'), index('return_amounts_deleted_at_idx', 'deleted_at')],
});

/**
 * The same split for single items, with `return_item_id` as the key of the mirrored row.
 * `return_id` is repeated here so that the amounts of one return can be gathered without passing
 * through `return_items`. `price_per_unit` and `subtotal` may be null, just as the amounts of the
 * whole return may.
 */
export const returnItemAmounts = stampedTable({
  name: 'return_item_amounts',
  writtenBy: 'server',
  mirrorOf: { table: 'return_items', key: 'return_item_id', permission: 'cash_cut:read' },
  columns: {
    gym_id: text(),
    return_item_id: text({ notNull: true }),
    return_id: text({ notNull: true }),
    owner_user_id: text(),
    price_per_unit: real(),
    subtotal: real(),
  },
  indexes: [
    index('return_item_amounts_fk_idx', 'return_item_id'),
    index('return_item_amounts_deleted_at_idx', 'deleted_at'),
  ],
});
