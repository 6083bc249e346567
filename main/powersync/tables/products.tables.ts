/** The catalogue and its stock, which is held per gym: a branch only says where something happened. */

import {
  boolean,
  day,
  gymReference,
  idOf,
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
  uniqueConstraint,
  uniqueIndex,
} from './define-table';
import { BATCH_RESOLUTIONS, INVENTORY_ADJUSTMENT_TYPES } from './enums';

export const products = syncedTable({
  name: 'products',
  writtenBy: 'desk',
  columns: {
    gym_id: gymReference,
    category_id: reference('product_categories', 'restrict', { notNull: true }),
    name: text({ notNull: true, maxLength: 100 }),
    sku: text({ notNull: true, maxLength: 50 }),
    barcode: text({ maxLength: 50, clearable: true }),
    description: text({ clearable: true }),
    unit_id: reference('unit_of_measures', 'set null'),
    // Written here only when the product is created.
    current_stock: integer({ notNull: true, default: 0, uploaded: 'when new' }),
    minimum_stock: integer({ notNull: true, default: 0 }),
    // Days a customer takes to use it up; NULL: the branch's expiry margin holds.
    consumption_days: integer({ clearable: true }),
    // Without VAT; `sale_price` includes it.
    base_price: real(),
    // Fraction; NULL: the branch's rate.
    tax_rate: real({ default: 0.16, nullIsValue: true, clearable: true }),
    // Only INHERIT follows the branch; an older row, which has neither value, keeps its own rate.
    tax_mode: text({ default: 'CUSTOM', values: ['INHERIT', 'CUSTOM'] }),
    sale_price: real({ notNull: true }),
    supplier_id: reference('suppliers', 'set null', { clearable: true }),
    is_active: boolean({ notNull: true, default: true }),
    // A key in the object storage, not an address.
    image_url: text({ maxLength: 255 }),
    is_service: boolean({ notNull: true, default: false }),
    taxable: boolean({ notNull: true, default: true }),
    is_discountable: boolean({ notNull: true, default: true }),
    variant_group_id: reference('product_variant_groups', 'no action', { clearable: true }),
    variant_name: text({ clearable: true }),
    // Variants without one sort first, by name.
    variant_position: integer({ clearable: true }),
  },
  indexes: [
    index('products_gym_idx', 'gym_id'),
    index('products_category_idx', 'category_id'),
    index('products_supplier_idx', 'supplier_id'),
    index('products_unit_idx', 'unit_id'),
    index('products_name_idx', 'name'),
    index('products_sku_idx', 'sku'),
    index('products_is_active_idx', 'is_active'),
    index('products_variant_group_idx', 'variant_group_id'),
    index('products_deleted_at_idx', 'deleted_at'),
    // A deleted product gives its codes free, so that a catalogue can be entered anew.
    { ...uniqueConstraint('products_live_sku_unique', 'sku'), where: 'deleted_at IS NULL' },
    { ...uniqueConstraint('products_live_barcode_unique', 'barcode'), where: 'deleted_at IS NULL' },
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    category: one('product_categories', 'category_id'),
    unit: one('unit_of_measures', 'unit_id'),
    supplier: one('suppliers', 'supplier_id'),
    variantGroup: one('product_variant_groups', 'variant_group_id'),
    saleDetails: many('sale_details'),
    inventoryAdjustments: many('inventory_adjustments'),
  },
});

/** Written here in the same batch as its product. */
export const productCosts = stampedTable({
  name: 'product_costs',
  writtenBy: 'desk',
  mirrorOf: { table: 'products', key: 'id', permission: 'inventory_costs:read' },
  columns: {
    id: idOf('products'),
    gym_id: text(),
    cost: real({ clearable: true }),
  },
  indexes: [index('product_costs_deleted_at_idx', 'deleted_at')],
});

/** The base product of a group of variants. A product whose group isn't live counts as standalone. */
export const productVariantGroups = syncedTable({
  name: 'product_variant_groups',
  writtenBy: 'desk',
  columns: {
    gym_id: gymReference,
    name: text({ notNull: true }),
    option_name: text({ clearable: true }),
  },
  indexes: [
    index('product_variant_groups_gym_idx', 'gym_id'),
    index('product_variant_groups_deleted_at_idx', 'deleted_at'),
  ],
});

export const productCategories = syncedTable({
  name: 'product_categories',
  writtenBy: 'desk',
  columns: {
    gym_id: gymReference,
    name: text({ notNull: true, maxLength: 50 }),
    description: text({ clearable: true }),
    // Name of an icon, not an address.
    icon_url: text({ maxLength: 255, clearable: true }),
    color: text({ maxLength: 7, clearable: true }),
    color_dark: text({ maxLength: 7, clearable: true }),
    is_active: boolean({ notNull: true, default: true }),
    is_discountable: boolean({ notNull: true, default: true }),
  },
  indexes: [
    index('product_categories_gym_idx', 'gym_id'),
    index('product_categories_name_idx', 'name'),
    index('product_categories_is_active_idx', 'is_active'),
    index('product_categories_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    products: many('products'),
  },
});

export const unitOfMeasures = syncedTable({
  name: 'unit_of_measures',
  writtenBy: 'desk',
  columns: {
    name: text({ notNull: true, maxLength: 50 }),
    abbreviation: text({ notNull: true, maxLength: 10 }),
    description: text({ clearable: true }),
    is_active: boolean({ notNull: true, default: true }),
  },
  indexes: [
    index('unit_of_measures_name_idx', 'name'),
    index('unit_of_measures_abbreviation_idx', 'abbreviation'),
    index('unit_of_measures_is_active_idx', 'is_active'),
    index('unit_of_measures_deleted_at_idx', 'deleted_at'),
    { ...uniqueIndex('unit_of_measures_abbreviation_active_unique', 'abbreviation'), where: 'deleted_at IS NULL' },
  ],
  relations: {
    products: many('products'),
  },
});

export const suppliers = syncedTable({
  name: 'suppliers',
  writtenBy: 'desk',
  columns: {
    gym_id: gymReference,
    name: text({ notNull: true, maxLength: 100 }),
    contact_person: text({ maxLength: 100, clearable: true }),
    phone: text({ maxLength: 20, clearable: true }),
    email: text({ maxLength: 100, clearable: true }),
    address: text({ clearable: true }),
    notes: text({ clearable: true }),
    is_active: boolean({ notNull: true, default: true }),
    // Access to the supplier portal.
    user_id: text({ serverOwned: true }),
    directory_id: text({ serverOwned: true }),
  },
  indexes: [
    index('suppliers_gym_idx', 'gym_id'),
    index('suppliers_name_idx', 'name'),
    index('suppliers_is_active_idx', 'is_active'),
    index('suppliers_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    products: many('products'),
  },
});

export const productBatches = syncedTable({
  name: 'product_batches',
  writtenBy: 'desk',
  columns: {
    gym_id: gymReference,
    product_id: reference('products', 'cascade', { notNull: true }),
    quantity: integer({ notNull: true }),
    expiration_date: day({ notNull: true }),
    status: text({ notNull: true, default: 'ACTIVE', values: ['ACTIVE', 'RESOLVED'] }),
    // REMOVED_EXPIRED took the stock out; ACKNOWLEDGED left it alone.
    resolution_type: text({ values: BATCH_RESOLUTIONS }),
    resolved_at: instant(),
    resolved_by: reference('USERS', 'set null'),
    notes: text(),
  },
  indexes: [
    index('product_batches_gym_idx', 'gym_id'),
    index('product_batches_product_idx', 'product_id'),
    index('product_batches_status_idx', 'status'),
    index('product_batches_expiration_date_idx', 'expiration_date'),
    index('product_batches_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    product: one('products', 'product_id'),
    resolvedByUser: one('USERS', 'resolved_by'),
  },
});

/** The stock book: the server writes a row for every movement. */
export const inventoryAdjustments = syncedTable({
  name: 'inventory_adjustments',
  writtenBy: 'server',
  columns: {
    gym_id: gymReference,
    product_id: reference('products', 'cascade', { notNull: true }),
    branch_id: reference('BRANCHES', 'cascade', { notNull: true }),
    user_id: reference('USERS', 'set null', { notNull: true }),
    adjustment_type: text({ notNull: true, values: INVENTORY_ADJUSTMENT_TYPES }),
    quantity_before: integer({ notNull: true }),
    // Negative for what left.
    quantity_adjustment: integer({ notNull: true }),
    quantity_after: integer({ notNull: true }),
    reason: text({ notNull: true }),
    notes: text(),
    date_time: instant({ notNull: true }),
  },
  indexes: [
    index('inventory_adjustments_gym_created_idx', 'gym_id', 'created_at'),
    index('inventory_adjustments_product_idx', 'product_id'),
    index('inventory_adjustments_branch_idx', 'branch_id'),
    index('inventory_adjustments_user_idx', 'user_id'),
    index('inventory_adjustments_type_idx', 'adjustment_type'),
    index('inventory_adjustments_date_time_idx', 'date_time'),
    // Holds all that the stock projections read, so that SQLite answers them without parsing the rows.
    index(
      'inventory_adjustments_gym_product_date_idx',
      'gym_id',
      'product_id',
      'date_time',
      'quantity_before',
      'quantity_after',
      'deleted_at',
    ),
    index('inventory_adjustments_rotation_idx', 'adjustment_type', 'date_time'),
    index('inventory_adjustments_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    product: one('products', 'product_id'),
    branch: one('BRANCHES', 'branch_id'),
    user: one('USERS', 'user_id'),
  },
});
