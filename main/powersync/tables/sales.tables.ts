/**
 * Sales with their lines and payments. Each index of more than two columns holds all that one read of the period
 * reports uses, so that SQLite answers it without parsing the rows.
 */

import {
  boolean,
  gymReference,
  index,
  instant,
  integer,
  json,
  many,
  one,
  real,
  reference,
  syncedTable,
  text,
} from './define-table';
import { CART_ITEM_TYPES, DISCOUNT_SOURCE_TYPES, PAYMENT_STATUSES, SALE_PAYMENT_METHODS, SALE_STATUSES } from './enums';

/** `subtotal` is without VAT; `total` includes it. */
export const sales = syncedTable({
  name: 'sales',
  writtenBy: 'desk',
  columns: {
    folio: text({ serverOwned: true }),
    gym_id: gymReference,
    // The buyer.
    user_id: reference('USERS', 'set null'),
    // Not the seller: that is `cashier_user_id`.
    employee_id: reference('EMPLOYEES', 'set null'),
    cashier_user_id: reference('USERS', 'set null'),
    branch_id: reference('BRANCHES', 'cascade'),
    session_id: reference('cash_register_sessions', 'set null'),
    subtotal: real({ notNull: true }),
    subtotal_exempt: real({ notNull: true, default: 0, serverOwned: true }),
    subtotal_taxed: real({ notNull: true, default: 0, serverOwned: true }),
    discount: real({ notNull: true, default: 0 }),
    vat: real({ notNull: true, default: 0 }),
    vat_breakdown: json({ serverOwned: true }),
    total: real({ notNull: true }),
    // MIXED when several methods were used.
    payment_method: text({ notNull: true, values: SALE_PAYMENT_METHODS }),
    cash_received: real(),
    change: real(),
    status: text({ notNull: true, values: SALE_STATUSES }),
    notes: text(),
    payment_status: text({
      notNull: true,
      default: 'pending',
      values: PAYMENT_STATUSES,
      serverOwned: 'provisional',
    }),
    paid_amount: real({ notNull: true, default: 0, serverOwned: 'provisional' }),
    remaining_amount: real({ notNull: true, default: 0, serverOwned: 'provisional' }),
    discount_source_type: text({ values: DISCOUNT_SOURCE_TYPES }),
    discount_id: reference('discounts', 'set null'),
    loyalty_config_id: text(),
    coupon_code: text(),
    corporate_agreement_id: reference('corporate_agreements', 'set null'),
    corporate_tier_id: reference('corporate_agreement_tiers', 'set null'),
    // The benefit as it was when charged, never repriced.
    corporate_snapshot: json(),
  },
  indexes: [
    index('sales_gym_created_idx', 'gym_id', 'created_at'),
    index('sales_user_idx', 'user_id'),
    index('sales_employee_idx', 'employee_id'),
    index('sales_cashier_user_idx', 'cashier_user_id'),
    index('sales_branch_idx', 'branch_id'),
    index('sales_session_idx', 'session_id', 'status', 'payment_status', 'deleted_at'),
    index('sales_created_at_idx', 'created_at', 'status', 'payment_status', 'total', 'paid_amount', 'deleted_at'),
    index('sales_status_idx', 'status'),
    index('sales_payment_status_idx', 'payment_status'),
    index('sales_discount_id_idx', 'discount_id'),
    index('sales_coupon_code_idx', 'coupon_code'),
    index('sales_corporate_agreement_idx', 'corporate_agreement_id'),
    index('sales_folio_idx', 'folio'),
    index('sales_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    user: one('USERS', 'user_id'),
    employee: one('EMPLOYEES', 'employee_id'),
    branch: one('BRANCHES', 'branch_id'),
    session: one('cash_register_sessions', 'session_id'),
    discount: one('discounts', 'discount_id'),
    saleDetails: many('sale_details'),
    payments: many('sale_payments'),
    returns: many('returns'),
  },
});

/** Prices, subtotal and total include VAT. Uploaded inside their sale. */
export const saleDetails = syncedTable({
  name: 'sale_details',
  writtenBy: 'desk',
  columns: {
    gym_id: gymReference,
    sale_id: reference('sales', 'cascade', { uploaded: 'never' }),
    // Copied from the sale, so that the sync service can tell whose line it is.
    cashier_user_id: text({ serverOwned: true }),
    item_type: text({ notNull: true, default: 'PRODUCT', values: CART_ITEM_TYPES }),
    // Id in the table that `item_type` implies, or NULL.
    item_reference_id: text(),
    description: text({ notNull: true, default: '' }),
    quantity: integer({ notNull: true }),
    unit_price: real({ notNull: true }),
    // Before the discount.
    subtotal: real({ notNull: true }),
    discount: real({ notNull: true, default: 0 }),
    // Fraction.
    tax_rate: real({ notNull: true, default: 0.16 }),
    // Contained in `total`.
    tax_amount: real({ notNull: true, default: 0 }),
    // The only way to tell an exempt line from one taxed at 0 %.
    tax_factor: text({
      default: 'DESCONOCIDO',
      values: ['TASA', 'EXENTO', 'SIN_DESGLOSE', 'DESCONOCIDO'],
      serverOwned: true,
    }),
    total: real({ notNull: true }),
    // Only top-ups carry it.
    cost_amount: real({ serverOwned: 'provisional' }),
    metadata: json(),
  },
  indexes: [
    index('sale_details_gym_created_idx', 'gym_id', 'created_at'),
    index('sale_details_sale_idx', 'sale_id'),
    index('sale_details_cashier_user_idx', 'cashier_user_id'),
    index('sale_details_item_type_idx', 'item_type'),
    index('sale_details_item_ref_idx', 'item_reference_id'),
    index('sale_details_deleted_at_idx', 'deleted_at'),
    index('sale_details_type_created_idx', 'item_type', 'created_at'),
    index(
      'sale_details_report_idx',
      'sale_id',
      'total',
      'item_type',
      'item_reference_id',
      'description',
      'quantity',
      'cost_amount',
      'deleted_at',
    ),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    sale: one('sales', 'sale_id'),
  },
});

/**
 * Unlike a line, a payment uploads its `sale_id`. A local write leaves out the commission columns
 * and `net_amount`, so a payment just taken has none of them: 100 paid reads as 100 net until the
 * server's figures arrive. `is_reversal` never goes up either, and reads as false when NULL. The
 * order of columns in the long indexes matters: the first one narrows the search (`session_id`,
 * `payment_date_time` or `sale_id`), and the rest spare SQLite the visit to the row. A report that
 * starts to use another column needs it added to its index, or that gain is lost.
 */
export const salePayments = syncedTable({
  name: 'sale_payments',
  writtenBy: 'desk',
  columns: {
    gym_id: gymReference,
    sale_id: reference('sales', 'cascade', { notNull: true }),
    payment_method: text({ notNull: true, values: SALE_PAYMENT_METHODS }),
    amount: real({ notNull: true }),
    reference: text(),
    notes: text(),
    session_id: reference('cash_register_sessions', 'set null'),
    received_by_id: reference('USERS', 'set null'),
    payment_date_time: instant(),
    is_reversal: boolean({ notNull: true, default: false, uploaded: 'never' }),
    commission_rate: real({ serverOwned: true }),
    commission_amount: real({ serverOwned: true }),
    // NULL: the whole `amount`.
    net_amount: real({ serverOwned: true }),
  },
  indexes: [
    index('sale_payments_gym_created_idx', 'gym_id', 'created_at'),
    index('sale_payments_sale_idx', 'sale_id'),
    index('sale_payments_method_idx', 'payment_method'),
    index(
      'sale_payments_session_idx',
      'session_id',
      'amount',
      'payment_method',
      'sale_id',
      'is_reversal',
      'deleted_at',
    ),
    index('sale_payments_received_by_idx', 'received_by_id'),
    index('sale_payments_deleted_at_idx', 'deleted_at'),
    index('sale_payments_commission_idx', 'commission_amount'),
    index(
      'sale_payments_report_idx',
      'payment_date_time',
      'created_at',
      'payment_method',
      'amount',
      'commission_amount',
      'net_amount',
      'session_id',
      'sale_id',
      'is_reversal',
      'deleted_at',
    ),
    index('sale_payments_method_report_idx', 'sale_id', 'payment_method', 'amount', 'is_reversal', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    sale: one('sales', 'sale_id'),
    session: one('cash_register_sessions', 'session_id'),
    receivedBy: one('USERS', 'received_by_id'),
  },
});
