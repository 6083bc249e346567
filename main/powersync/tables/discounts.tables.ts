/** Discount rules and the discounts given. */

import {
  boolean,
  dayOrInstant,
  gymReference,
  index,
  instant,
  integer,
  json,
  one,
  real,
  reference,
  stampedTable,
  syncedTable,
  text,
  timeOfDay,
} from './define-table';
import { GENDERS } from './enums';

/**
 * The server writes these rules, and discount_type decides which of the nullable value columns
 * count, so a reader must allow for NULL in the rest. Percentages are whole points: 10.5 on a
 * price of 200 takes off 21. By default a discount covers products, services, class enrollments,
 * appointments and visits, while memberships, locker rentals, inscriptions and maintenance must be
 * switched on. Weekday numbers start at Sunday, as Date.getDay() does, and don't match positions
 * in WEEKDAYS, which starts at Monday. The deleted_at index names a column that isn't listed here,
 * so syncedTable has to supply it.
 */
export const discounts = syncedTable({
  name: 'discounts',
  writtenBy: 'server',
  columns: {
    gym_id: gymReference,
    code: text({ notNull: true, unique: true }),
    name: text({ notNull: true }),
    description: text(),
    discount_type: text({ notNull: true, values: ['PERCENTAGE', 'FIXED_AMOUNT', 'BUY_X_GET_Y', 'BULK'] }),
    // Percent: 10.5 is 10.5 %.
    percentage_value: real(),
    fixed_amount_value: real(),
    max_discount_amount: real(),
    // BUY_X_GET_Y.
    buy_quantity: integer(),
    get_quantity: integer(),
    // BULK.
    minimum_quantity: integer(),
    minimum_purchase_amount: real(),
    maximum_purchase_amount: real(),
    product_id: reference('products', 'set null'),
    category_id: reference('product_categories', 'set null'),
    branch_id: reference('BRANCHES', 'set null'),
    valid_from: dayOrInstant({ notNull: true }),
    valid_until: dayOrInstant({ notNull: true }),
    max_usage_count: integer(),
    current_usage_count: integer({ notNull: true, default: 0 }),
    max_usage_per_customer: integer(),
    is_active: boolean({ notNull: true, default: true }),
    // Applies only when its code is typed; never suggested.
    requires_code: boolean({ notNull: true, default: false }),
    applies_to_products: boolean({ notNull: true, default: true }),
    applies_to_services: boolean({ notNull: true, default: true }),
    applies_to_memberships: boolean({ notNull: true, default: false }),
    applies_to_locker_rentals: boolean({ notNull: true, default: false }),
    applies_to_inscriptions: boolean({ notNull: true, default: false }),
    applies_to_maintenance: boolean({ notNull: true, default: false }),
    applies_to_class_enrollments: boolean({ notNull: true, default: true }),
    applies_to_appointments: boolean({ notNull: true, default: true }),
    applies_to_visits: boolean({ notNull: true, default: true }),
    minimum_age: integer(),
    maximum_age: integer(),
    allowed_gender: text({ values: GENDERS }),
    requires_membership: boolean({ notNull: true, default: false }),
    allowed_membership_ids: json(),
    // Array of 0 (Sunday) to 6; NULL: every day.
    allowed_days_of_week: json(),
    valid_from_time: timeOfDay(),
    valid_until_time: timeOfDay(),
    is_birthday_discount: boolean({ notNull: true, default: false }),
    // Days on either side of the birthday.
    birthday_window_days: integer(),
    minimum_membership_months: integer(),
  },
  indexes: [
    index('discounts_gym_idx', 'gym_id'),
    index('discounts_code_idx', 'code'),
    index('discounts_type_idx', 'discount_type'),
    index('discounts_product_idx', 'product_id'),
    index('discounts_category_idx', 'category_id'),
    index('discounts_branch_idx', 'branch_id'),
    index('discounts_is_active_idx', 'is_active'),
    index('discounts_valid_from_idx', 'valid_from'),
    index('discounts_valid_until_idx', 'valid_until'),
    index('discounts_deleted_at_idx', 'deleted_at'),
    index('discounts_requires_membership_idx', 'requires_membership'),
    index('discounts_is_birthday_discount_idx', 'is_birthday_discount'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    product: one('products', 'product_id'),
    category: one('product_categories', 'category_id'),
    branch: one('BRANCHES', 'branch_id'),
  },
});

/** Keeps the name and form that the discount had when it was applied. */
export const appliedDiscounts = syncedTable({
  name: 'applied_discounts',
  writtenBy: 'server',
  columns: {
    gym_id: text(),
    discount_id: reference('discounts', 'set null'),
    loyalty_config_id: reference('loyalty_discount_config', 'set null'),
    sale_id: reference('sales', 'cascade'),
    membership_history_id: reference('MEMBERSHIP_HISTORY', 'cascade'),
    discount_type: text({ notNull: true, values: ['PERCENTAGE', 'FIXED_AMOUNT', 'BUY_X_GET_Y', 'BULK', 'LOYALTY'] }),
    coupon_code: text(),
    discount_name: text(),
    discount_description: text(),
    // Set when the discount came from an agreement: `discount_type` only tells its form.
    corporate_agreement_id: reference('corporate_agreements', 'set null'),
    corporate_tier_id: reference('corporate_agreement_tiers', 'set null'),
    // Taken from the sale's snapshot by the sync rules; no columns of the server's table.
    corporate_tier_label: text(),
    corporate_active_member_count: integer(),
    applied_by_id: reference('USERS', 'set null'),
    applied_at: instant({ notNull: true, generated: 'now' }),
  },
  indexes: [
    index('applied_discounts_gym_idx', 'gym_id'),
    index('applied_discounts_discount_idx', 'discount_id'),
    index('applied_discounts_loyalty_idx', 'loyalty_config_id'),
    index('applied_discounts_sale_idx', 'sale_id'),
    index('applied_discounts_membership_history_idx', 'membership_history_id'),
    index('applied_discounts_type_idx', 'discount_type'),
    index('applied_discounts_corporate_agreement_idx', 'corporate_agreement_id'),
    index('applied_discounts_applied_by_idx', 'applied_by_id'),
    index('applied_discounts_applied_at_idx', 'applied_at'),
    index('applied_discounts_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    discount: one('discounts', 'discount_id'),
    loyaltyConfig: one('loyalty_discount_config', 'loyalty_config_id'),
    sale: one('sales', 'sale_id'),
    membershipHistory: one('MEMBERSHIP_HISTORY', 'membership_history_id'),
    appliedBy: one('USERS', 'applied_by_id'),
  },
});

/**
 * Holds the money of an applied discount apart from its applied_discounts row, which has no amount
 * columns, and ties the mirror to the cash_cut:read permission. Code that shows an applied
 * discount should therefore cope with finding no amounts row. The three amounts are nullable as
 * well, and NULL means unknown, not 0. Join through applied_discount_id: it is plain text with no
 * relation or delete action declared, unlike the references in the table it mirrors. Moving an
 * amount into applied_discounts would take it out from under the permission named here.
 */
export const appliedDiscountAmounts = stampedTable({
  name: 'applied_discount_amounts',
  writtenBy: 'server',
  mirrorOf: { table: 'applied_discounts', key: 'applied_discount_id', permission: 'cash_cut:read' },
  columns: {
    gym_id: text(),
    applied_discount_id: text({ notNull: true }),
    owner_user_id: text(),
    original_amount: real(),
    discount_amount: real(),
    final_amount: real(),
    corporate_snapshot: json(),
  },
  indexes: [
    index('applied_discount_amounts_fk_idx', 'applied_discount_id'),
    index('applied_discount_amounts_deleted_at_idx', 'deleted_at'),
  ],
});

/** The staff discount, one row a gym. */
export const employeeDiscountConfig = syncedTable({
  name: 'employee_discount_config',
  writtenBy: 'server',
  columns: {
    gym_id: text(),
    // Percent.
    discount_percentage: real({ notNull: true, default: 15 }),
    is_active: boolean({ default: true }),
    max_discount_amount: real(),
    min_purchase_amount: real(),
    applies_to_products: boolean({ default: true }),
    applies_to_services: boolean({ default: true }),
    applies_to_memberships: boolean({ default: false }),
    applies_to_locker_rentals: boolean({ default: false }),
    applies_to_inscriptions: boolean({ default: false }),
    applies_to_maintenance: boolean({ default: false }),
    applies_to_class_enrollments: boolean({ default: true }),
    applies_to_appointments: boolean({ default: true }),
    applies_to_visits: boolean({ default: true }),
    name: text({ default: 'Descuento Empleados' }),
    description: text({ default: 'Descuento especial para empleados del gimnasio', nullIsValue: true }),
    allowed_membership_ids: json(),
  },
  indexes: [
    index('employee_discount_config_gym_idx', 'gym_id'),
    index('employee_discount_config_active_idx', 'is_active'),
    index('employee_discount_config_deleted_at_idx', 'deleted_at'),
  ],
});
