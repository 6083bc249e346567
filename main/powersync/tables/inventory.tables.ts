/** Inventory counts and the settings of stock projections. */

import {
  boolean,
  gymReference,
  idOf,
  index,
  instant,
  integer,
  one,
  real,
  reference,
  stampedTable,
  syncedTable,
  text,
} from './define-table';
import {
  COUNT_LINE_REASONS,
  COUNT_LINE_STATUSES,
  COUNT_SELECTION_REASONS,
  INVENTORY_COUNT_SCOPES,
  INVENTORY_COUNT_STATUSES,
} from './enums';

/** Written once when the count is submitted, with all its lines; never deleted. */
export const inventoryCounts = syncedTable({
  name: 'inventory_counts',
  writtenBy: 'desk',
  columns: {
    gym_id: gymReference,
    branch_id: reference('BRANCHES', 'cascade', { notNull: true }),
    counted_by_user_id: reference('USERS', 'restrict', { notNull: true, serverOwned: 'provisional' }),
    scope: text({ notNull: true, values: INVENTORY_COUNT_SCOPES }),
    // The category, for CATEGORY.
    scope_ref_id: text(),
    status: text({ notNull: true, values: INVENTORY_COUNT_STATUSES, serverOwned: 'provisional' }),
    started_at: instant({ notNull: true }),
    submitted_at: instant({ notNull: true }),
    applied_at: instant({ serverOwned: true }),
    resolved_at: instant({ serverOwned: true }),
    resolved_by_user_id: reference('USERS', 'set null', { serverOwned: true }),
    cash_session_id: reference('cash_register_sessions', 'set null'),
    planned_count: integer({ notNull: true, default: 0 }),
    tolerance_units: integer({ notNull: true, default: 0, serverOwned: 'provisional' }),
    tolerance_value: real({ notNull: true, default: 0, serverOwned: 'provisional' }),
    lines_total: integer({ notNull: true, default: 0, serverOwned: 'provisional' }),
    lines_matched: integer({ notNull: true, default: 0, serverOwned: 'provisional' }),
    lines_adjusted: integer({ notNull: true, default: 0, serverOwned: 'provisional' }),
    lines_pending: integer({ notNull: true, default: 0, serverOwned: 'provisional' }),
    lines_rejected: integer({ notNull: true, default: 0, serverOwned: 'provisional' }),
    lines_not_found: integer({ notNull: true, default: 0, serverOwned: 'provisional' }),
    shrink_units: integer({ notNull: true, default: 0, serverOwned: 'provisional' }),
    surplus_units: integer({ notNull: true, default: 0, serverOwned: 'provisional' }),
    notes: text({ clearable: true }),
  },
  indexes: [
    index('inventory_counts_gym_submitted_idx', 'gym_id', 'submitted_at'),
    index('inventory_counts_user_idx', 'counted_by_user_id'),
    index('inventory_counts_status_idx', 'status'),
    index('inventory_counts_branch_idx', 'branch_id', 'submitted_at'),
    index('inventory_counts_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    branch: one('BRANCHES', 'branch_id'),
    countedByUser: { ...one('USERS', 'counted_by_user_id'), name: 'inventoryCountCountedBy' },
    resolvedByUser: { ...one('USERS', 'resolved_by_user_id'), name: 'inventoryCountResolvedBy' },
    cashSession: one('cash_register_sessions', 'cash_session_id'),
  },
});

/** Not counted: no row. None there: `counted_qty` 0. Not found: `counted_qty` NULL and `not_found` 1. */
export const inventoryCountLines = syncedTable({
  name: 'inventory_count_lines',
  writtenBy: 'desk',
  columns: {
    gym_id: gymReference,
    count_id: reference('inventory_counts', 'cascade', { notNull: true, uploaded: 'never' }),
    branch_id: reference('BRANCHES', 'cascade', { notNull: true, uploaded: 'never' }),
    product_id: reference('products', 'cascade', { notNull: true }),
    // As on the day of the plan.
    abc_class: text({ values: ['A', 'B', 'C'] }),
    selection_reason: text({ values: COUNT_SELECTION_REASONS }),
    counted_qty: integer(),
    // The first, blind number, when the product was counted again.
    first_counted_qty: integer(),
    not_found: boolean({ notNull: true, default: false }),
    // What this computer believed; the server works out its own.
    expected_qty: integer(),
    counted_at: instant({ notNull: true }),
    expected_qty_server: integer({ serverOwned: true }),
    movements_since_count: integer({ serverOwned: true }),
    difference_qty: integer({ serverOwned: true }),
    // NULL: the server hasn't judged the line yet.
    status: text({ notNull: true, nullIsValue: true, values: COUNT_LINE_STATUSES, serverOwned: 'provisional' }),
    reason: text({ values: COUNT_LINE_REASONS }),
    reason_note: text(),
    adjustment_id: reference('inventory_adjustments', 'set null', { serverOwned: true }),
    resolved_by_user_id: reference('USERS', 'set null', { serverOwned: true }),
    resolved_at: instant({ serverOwned: true }),
    resolution_note: text({ serverOwned: true }),
  },
  indexes: [
    index('inventory_count_lines_gym_product_idx', 'gym_id', 'product_id', 'counted_at'),
    index('inventory_count_lines_count_idx', 'count_id'),
    index('inventory_count_lines_gym_status_idx', 'gym_id', 'status'),
    index('inventory_count_lines_adjustment_idx', 'adjustment_id'),
    index('inventory_count_lines_branch_idx', 'branch_id', 'counted_at'),
    index('inventory_count_lines_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    count: one('inventory_counts', 'count_id'),
    branch: one('BRANCHES', 'branch_id'),
    product: one('products', 'product_id'),
    adjustment: one('inventory_adjustments', 'adjustment_id'),
    resolvedByUser: one('USERS', 'resolved_by_user_id'),
  },
});

/**
 * Money side of `inventory_counts`, kept apart so that it can have its own permission,
 * `inventory_costs:read`. The count row holds `shrink_units` and `surplus_units`; the matching
 * values are here, under the same `id`. That shared id is the only link, as no relations are
 * declared, and it allows at most one cost row for a count. The count is written by the desk but
 * this row by the server, so a count can exist before its costs do: readers must accept a missing
 * row as well as NULL values, and not show either as zero. Adding a money column to the count
 * itself would bypass the permission.
 */
export const inventoryCountCosts = stampedTable({
  name: 'inventory_count_costs',
  writtenBy: 'server',
  mirrorOf: { table: 'inventory_counts', key: 'id', permission: 'inventory_costs:read' },
  columns: {
    id: idOf('inventory_counts'),
    gym_id: text(),
    shrink_value: real(),
    surplus_value: real(),
  },
  indexes: [index('inventory_count_costs_deleted_at_idx', 'deleted_at')],
});

/**
 * Does for a single line what `inventory_count_costs` does for the whole count: `id` is the id of
 * the line in `inventory_count_lines`, and the same permission applies. The line carries the
 * difference in units, `difference_qty`, which the server owns; its unit cost and the value of the
 * difference are here. To go from a cost row to its product or count, look up the line first,
 * because neither id is repeated here. Both amounts are nullable, and someone without the
 * permission should be expected to have the line but no cost row, so a screen has to work without
 * it.
 */
export const inventoryCountLineCosts = stampedTable({
  name: 'inventory_count_line_costs',
  writtenBy: 'server',
  mirrorOf: { table: 'inventory_count_lines', key: 'id', permission: 'inventory_costs:read' },
  columns: {
    id: idOf('inventory_count_lines'),
    gym_id: text(),
    cost_per_unit: real(),
    difference_value: real(),
  },
  indexes: [index('inventory_count_line_costs_deleted_at_idx', 'deleted_at')],
});

/** How often each product is due to be counted. */
export const inventoryCountClasses = stampedTable({
  name: 'inventory_count_classes',
  writtenBy: 'server',
  columns: {
    id: idOf('products'),
    gym_id: text(),
    // A, B, C, or Z: out of rotation.
    abc_class: text(),
    reason: text(),
    computed_at: instant(),
  },
  indexes: [index('inventory_count_classes_deleted_at_idx', 'deleted_at')],
});

/**
 * Settings fall into two groups: those the desk edits, and those marked `serverOwned`, which tune
 * the server's classification. The intervals belong to classes A, B and C, 7, 30 and 90 days by
 * default; class Z is out of rotation and has none. `pareto_cut_a` and `pareto_cut_b` are
 * cumulative fractions, so A should stay below B. With the default tolerances, a difference of 1
 * unit worth 40 is adjusted directly, while 1 unit worth 60 or 2 units worth 10 needs approval.
 * `inventory_counts` has its own tolerance columns, defaulting to 0 instead of 1 and 50.
 */
export const inventoryCountPolicies = syncedTable({
  name: 'inventory_count_policies',
  writtenBy: 'desk',
  columns: {
    gym_id: gymReference,
    cadence_days: integer({ notNull: true, default: 7 }),
    grace_days: integer({ notNull: true, default: 2 }),
    interval_days_a: integer({ notNull: true, default: 7 }),
    interval_days_b: integer({ notNull: true, default: 30 }),
    interval_days_c: integer({ notNull: true, default: 90 }),
    max_skus_per_session: integer({ notNull: true, default: 25 }),
    // How the server classifies products and watches shortages.
    pareto_cut_a: real({ notNull: true, default: 0.8, serverOwned: true }),
    pareto_cut_b: real({ notNull: true, default: 0.95, serverOwned: true }),
    rotation_window_days: integer({ notNull: true, default: 60, serverOwned: true }),
    held_value_floor_b: real({ notNull: true, default: 1000, serverOwned: true }),
    small_catalog_threshold: integer({ notNull: true, default: 40, serverOwned: true }),
    starvation_days: integer({ notNull: true, default: 120, serverOwned: true }),
    starvation_quota: real({ notNull: true, default: 0.15, serverOwned: true }),
    watch_days: integer({ notNull: true, default: 45, serverOwned: true }),
    watch_interval_days: integer({ notNull: true, default: 7, serverOwned: true }),
    watch_clean_streak: integer({ notNull: true, default: 3, serverOwned: true }),
    watch_lookback_days: integer({ notNull: true, default: 120, serverOwned: true }),
    // Adjusted without approval only when within both.
    tolerance_units: integer({ notNull: true, default: 1 }),
    tolerance_value: real({ notNull: true, default: 50 }),
    is_enabled: boolean({ notNull: true, default: true }),
  },
  indexes: [
    index('inventory_count_policies_gym_idx', 'gym_id'),
    index('inventory_count_policies_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
  },
});

/** One row a branch. */
export const inventoryProjectionConfig = syncedTable({
  name: 'inventory_projection_config',
  writtenBy: 'server',
  columns: {
    gym_id: reference('GYMS', 'cascade', { notNull: true }),
    branch_id: reference('BRANCHES', 'cascade', { notNull: true }),
    historical_days: integer({ notNull: true, default: 90 }),
    safety_buffer_days: integer({ notNull: true, default: 3 }),
    reorder_coverage_days: integer({ notNull: true, default: 30 }),
    critical_threshold: integer({ notNull: true, default: 10 }),
    warning_threshold: integer({ notNull: true, default: 15 }),
    dead_stock_threshold_days: integer({ notNull: true, default: 60 }),
    // No longer used, but the server still requires it.
    expiry_alert_days: integer({ notNull: true, default: 30 }),
    // Readers take 3 when it is NULL.
    expiry_margin_days: integer(),
  },
  indexes: [
    index('inv_projection_config_deleted_at_idx', 'deleted_at'),
    index('inv_projection_config_branch_idx', 'branch_id'),
    index('inv_projection_config_gym_idx', 'gym_id'),
  ],
  relations: {
    branch: one('BRANCHES', 'branch_id'),
    gym: one('GYMS', 'gym_id'),
  },
});
