/** Equipment, the technicians who service it and their work orders. */

import {
  boolean,
  day,
  gymReference,
  idOf,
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
} from './define-table';

/**
 * Describes the upkeep of a gym's machines: an order ties a piece of equipment to the technician
 * who services it, and events and attachments collect under that order. The desk writes equipment,
 * providers, orders, attachments and order costs, while the server writes the events and their
 * amounts and owns single columns in some of the desk's tables. Money is kept out of the order and
 * event rows and sits in two mirror tables that share their ids and require
 * `maintenance_costs:read`. Deleting equipment cascades to its orders and from there to their
 * events and attachments, but deleting a provider only clears `provider_id` on the orders.
 */
export const equipment = syncedTable({
  name: 'equipment',
  writtenBy: 'desk',
  columns: {
    gym_id: gymReference,
    branch_id: reference('BRANCHES', 'set null'),
    name: text({ notNull: true, maxLength: 150 }),
    // CARDIO, STRENGTH, FREE_WEIGHTS, FUNCTIONAL or OTHER.
    category: text({ notNull: true, maxLength: 30 }),
    brand: text({ maxLength: 100, clearable: true }),
    model: text({ maxLength: 100, clearable: true }),
    serial_number: text({ maxLength: 100, clearable: true }),
    location: text({ maxLength: 150, clearable: true }),
    // NULL or 0: no programme, so never overdue.
    maintenance_interval_days: integer({ clearable: true }),
    baseline_maintenance_at: instant({ clearable: true }),
    // The bucket is private: a signed address is requested for each showing.
    photo_r2_key: text({ clearable: true }),
    photo_mime_type: text({ maxLength: 50, clearable: true }),
    // OPERATIONAL, OUT_OF_SERVICE or RETIRED.
    status: text({ notNull: true, default: 'OPERATIONAL', maxLength: 20 }),
    notes: text({ clearable: true }),
    is_active: boolean({ notNull: true, default: true }),
  },
  indexes: [
    index('equipment_gym_idx', 'gym_id'),
    index('equipment_branch_idx', 'branch_id'),
    index('equipment_name_idx', 'name'),
    index('equipment_category_idx', 'category'),
    index('equipment_status_idx', 'status'),
    index('equipment_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    branch: one('BRANCHES', 'branch_id'),
  },
});

/**
 * `phone` is required because the notice of an order goes there; `email` is optional and can't be
 * relied on as a substitute. `user_id` and `directory_id` are owned by the server and are plain
 * text without a reference, so a value there does not prove that the row it names exists on this
 * computer. Clearing `is_active` keeps the provider's name on past orders, whereas deleting the
 * row sets `provider_id` to NULL on them. Neither name nor phone is unique.
 */
export const maintenanceProviders = syncedTable({
  name: 'maintenance_providers',
  writtenBy: 'desk',
  columns: {
    gym_id: gymReference,
    name: text({ notNull: true, maxLength: 150 }),
    company: text({ maxLength: 150, clearable: true }),
    // Where the WhatsApp notice goes.
    phone: text({ notNull: true, maxLength: 30 }),
    email: text({ maxLength: 150, clearable: true }),
    specialty: text({ maxLength: 100, clearable: true }),
    notes: text({ clearable: true }),
    is_active: boolean({ notNull: true, default: true }),
    // Access to the provider portal.
    user_id: text({ serverOwned: true }),
    directory_id: text({ serverOwned: true }),
  },
  indexes: [
    index('maintenance_providers_gym_idx', 'gym_id'),
    index('maintenance_providers_name_idx', 'name'),
    index('maintenance_providers_is_active_idx', 'is_active'),
    index('maintenance_providers_user_idx', 'user_id'),
    index('maintenance_providers_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
  },
});

/** The cost is in `maintenance_order_costs`. */
export const maintenanceOrders = syncedTable({
  name: 'maintenance_orders',
  writtenBy: 'desk',
  columns: {
    gym_id: gymReference,
    equipment_id: reference('equipment', 'cascade', { notNull: true }),
    provider_id: reference('maintenance_providers', 'set null'),
    // PREVENTIVE or CORRECTIVE.
    type: text({ notNull: true, maxLength: 20 }),
    status: text({ notNull: true, default: 'REQUESTED', maxLength: 20 }),
    priority: text({ notNull: true, default: 'NORMAL', maxLength: 10, uploaded: 'when new' }),
    // Goes unchanged into the WhatsApp notice.
    problem_comment: text(),
    requested_by_user_id: reference('USERS', 'set null', { serverOwned: true }),
    requested_at: instant({ notNull: true }),
    // When the notice was opened for sending.
    notified_at: instant(),
    started_at: instant(),
    completed_at: instant(),
    cancelled_at: instant(),
    resolution_notes: text({ clearable: true }),
    expense_id: reference('EXPENSES', 'set null'),
    // From here to `completed_by`: what the technician did in the portal.
    seen_at: instant({ serverOwned: true }),
    accepted_at: instant({ serverOwned: true }),
    scheduled_for: day({ serverOwned: true }),
    on_hold_at: instant({ serverOwned: true }),
    // PARTS, APPROVAL, ACCESS or OTHER.
    on_hold_reason: text({ serverOwned: true }),
    reported_note: text({ serverOwned: true }),
    reported_at: instant({ serverOwned: true }),
    // STAFF, or PROVIDER: then the gym still has to review it.
    completed_by: text({ serverOwned: true }),
    reviewed_at: instant(),
    reviewed_by_user_id: text({ serverOwned: true }),
  },
  indexes: [
    index('maintenance_orders_gym_idx', 'gym_id'),
    index('maintenance_orders_equipment_idx', 'equipment_id'),
    index('maintenance_orders_provider_idx', 'provider_id'),
    index('maintenance_orders_status_idx', 'status'),
    index('maintenance_orders_equipment_completed_idx', 'equipment_id', 'completed_at'),
    index('maintenance_orders_expense_idx', 'expense_id'),
    index('maintenance_orders_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    equipment: one('equipment', 'equipment_id'),
    provider: one('maintenance_providers', 'provider_id'),
    requestedBy: one('USERS', 'requested_by_user_id'),
    expense: one('EXPENSES', 'expense_id'),
  },
});

/**
 * History of an order, one row for each event, read in order through the index on `order_id` and
 * `created_at`; that timestamp comes with `syncedTable` and is not declared here. This table names
 * no permission, so whatever is put into `data_public` reaches readers who may not see costs, and
 * a new kind of event that carries money has to leave it out. `kind` and `actor_kind` have no list
 * of allowed values, so readers need a fallback for ones they don't know. `actor_user_id` may be
 * NULL.
 */
export const maintenanceOrderEvents = syncedTable({
  name: 'maintenance_order_events',
  writtenBy: 'server',
  columns: {
    gym_id: gymReference,
    order_id: reference('maintenance_orders', 'cascade', { notNull: true }),
    kind: text({ notNull: true }),
    actor_kind: text({ notNull: true }),
    actor_user_id: text(),
    body: text(),
    // The event's data without money; the whole is in `maintenance_order_event_amounts`.
    data_public: json(),
  },
  indexes: [
    index('maintenance_order_events_order_created_idx', 'order_id', 'created_at'),
    index('maintenance_order_events_gym_created_idx', 'gym_id', 'created_at'),
    index('maintenance_order_events_deleted_at_idx', 'deleted_at'),
  ],
});

/**
 * `r2_key` and `mime_type` are required, so both must be known before the row is written;
 * `size_bytes` belongs to the server and may still be NULL. The desk does not own `event_id`
 * either, which is why a photo it adds to a request counts as part of the request and not of an
 * event. `event_id` has no reference, so attachments are removed through their order and not
 * through the event. `uploaded_by_kind` is always present and tells who added the file even when
 * the user id is NULL.
 */
export const maintenanceOrderAttachments = syncedTable({
  name: 'maintenance_order_attachments',
  writtenBy: 'desk',
  columns: {
    gym_id: gymReference,
    order_id: reference('maintenance_orders', 'cascade', { notNull: true }),
    // NULL: a photo of the request.
    event_id: text({ serverOwned: true }),
    r2_key: text({ notNull: true }),
    mime_type: text({ notNull: true }),
    size_bytes: integer({ serverOwned: true }),
    uploaded_by_kind: text({ notNull: true }),
    uploaded_by_user_id: text({ serverOwned: true }),
  },
  indexes: [
    index('maintenance_order_attachments_order_idx', 'order_id'),
    index('maintenance_order_attachments_event_idx', 'event_id'),
    index('maintenance_order_attachments_deleted_at_idx', 'deleted_at'),
  ],
});

/** `cost` is written here in the same batch as the order. */
export const maintenanceOrderCosts = stampedTable({
  name: 'maintenance_order_costs',
  writtenBy: 'desk',
  mirrorOf: { table: 'maintenance_orders', key: 'id', permission: 'maintenance_costs:read' },
  columns: {
    id: idOf('maintenance_orders'),
    gym_id: text(),
    cost: real({ clearable: true }),
    reported_amount: real({ serverOwned: true }),
  },
  indexes: [index('maintenance_order_costs_deleted_at_idx', 'deleted_at')],
});

/**
 * Holds the full `data` of an event, of which `data_public` in `maintenance_order_events` is the
 * part without money, and the `amount` as a column of its own. `id` is the event's id, so there is
 * at most one row for each event and the two are matched by id alone. Both columns are nullable,
 * and a reader without `maintenance_costs:read` has to manage with the public part. Unlike
 * `maintenance_order_costs`, which the desk writes together with the order, this table is written
 * by the server.
 */
export const maintenanceOrderEventAmounts = stampedTable({
  name: 'maintenance_order_event_amounts',
  writtenBy: 'server',
  mirrorOf: { table: 'maintenance_order_events', key: 'id', permission: 'maintenance_costs:read' },
  columns: {
    id: idOf('maintenance_order_events'),
    gym_id: text(),
    amount: real(),
    data: json(),
  },
  indexes: [index('maintenance_order_event_amounts_deleted_at_idx', 'deleted_at')],
});
