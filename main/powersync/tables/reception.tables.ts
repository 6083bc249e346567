/** What happens at reception: entries, lockers, loans and staff tasks. */

import {
  boolean,
  day,
  dayOrInstant,
  gymReference,
  index,
  instant,
  integer,
  json,
  many,
  one,
  real,
  reference,
  stampedTable,
  syncedTable,
  text,
} from './define-table';
import {
  ACCESS_TYPES,
  LOAN_CONDITIONS,
  LOAN_ITEM_TYPES,
  LOCKER_SIZES,
  MEMBER_LOAN_STATUSES,
  TASK_COLORS,
  TASK_PRIORITIES,
} from './enums';

/** Inserted once for each entry, never changed here. Names who entered, not who opened. */
export const gymAccessLogs = stampedTable({
  name: 'GYM_ACCESS_LOGS',
  writtenBy: 'desk',
  columns: {
    // Left empty here; the server fills it.
    gym_id: gymReference,
    // NULL for a visitor, who has a `visitor_name`.
    user_id: reference('USERS', 'cascade'),
    visitor_name: text(),
    branch_id: reference('BRANCHES', 'cascade', { notNull: true }),
    entry_time: instant({ notNull: true }),
    // NULL: still inside, as far as anyone knows.
    exit_time: instant({ serverOwned: true }),
    access_type: text({ notNull: true, values: ACCESS_TYPES }),
    // Who opened by hand; NULL when the terminal verified the person.
    verified_by: reference('USERS', 'set null'),
    notes: text(),
  },
  indexes: [
    index('gym_access_logs_gym_created_idx', 'gym_id', 'created_at'),
    index('gym_access_logs_user_idx', 'user_id'),
    index('gym_access_logs_branch_idx', 'branch_id'),
    index('gym_access_logs_entry_time_idx', 'entry_time'),
    index('gym_access_logs_access_type_idx', 'access_type'),
    index('gym_access_logs_deleted_at_idx', 'deleted_at'),
  ],
});

/** After creation the status changes only through the server. */
export const lockers = syncedTable({
  name: 'LOCKERS',
  writtenBy: 'desk',
  columns: {
    gym_id: gymReference,
    branch_id: reference('BRANCHES', 'cascade'),
    number: text({ notNull: true, maxLength: 20 }),
    size: text({ notNull: true, values: LOCKER_SIZES }),
    status: text({
      notNull: true,
      default: 'AVAILABLE',
      values: ['AVAILABLE', 'RESERVED', 'OCCUPIED', 'MAINTENANCE'],
      uploaded: 'when new',
    }),
    // NULL or 0: not rented for that period.
    daily_rental_price: real({ clearable: true }),
    weekly_rental_price: real({ clearable: true }),
    monthly_rental_price: real({ clearable: true }),
    yearly_rental_price: real({ clearable: true }),
    reserved_until: instant({ serverOwned: true }),
    reserved_by: text({ serverOwned: true }),
  },
  indexes: [
    index('lockers_gym_idx', 'gym_id'),
    index('lockers_branch_idx', 'branch_id'),
    index('lockers_number_idx', 'number'),
    index('lockers_status_idx', 'status'),
    index('lockers_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    branch: one('BRANCHES', 'branch_id'),
    rentals: many('LOCKER_RENTALS'),
  },
});

/**
 * One rental of a locker by a user. A locker collects many of these, so its present renter is
 * found by `status` and not by taking any row with its `locker_id`. The locker has a status of its
 * own with other values: OCCUPIED belongs to `LOCKERS`, ACTIVE to the rental, and the two must not
 * be compared as if they were one list. `period` matches one price column of the locker, so
 * MONTHLY goes with `monthly_rental_price`. The renter is a row of `USERS`, not of `members`.
 * `end_date` may be null, so a test for expiry must handle a rental without one.
 */
export const lockerRentals = syncedTable({
  name: 'LOCKER_RENTALS',
  writtenBy: 'server',
  columns: {
    gym_id: gymReference,
    locker_id: reference('LOCKERS', 'cascade'),
    // The renter.
    user_id: reference('USERS', 'cascade'),
    start_date: dayOrInstant({ notNull: true }),
    end_date: dayOrInstant(),
    period: text({ notNull: true, values: ['DAILY', 'WEEKLY', 'MONTHLY', 'YEARLY'] }),
    status: text({ notNull: true, values: ['PENDING', 'ACTIVE', 'EXPIRED', 'CANCELLED'] }),
    reserved_at: instant(),
  },
  indexes: [
    index('locker_rentals_gym_idx', 'gym_id'),
    index('locker_rentals_locker_idx', 'locker_id'),
    index('locker_rentals_user_idx', 'user_id'),
    index('locker_rentals_start_date_idx', 'start_date'),
    index('locker_rentals_status_idx', 'status'),
    index('locker_rentals_reserved_at_idx', 'reserved_at'),
    index('locker_rentals_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    locker: one('LOCKERS', 'locker_id'),
    user: one('USERS', 'user_id'),
  },
});

/**
 * What was charged for a rental, under the cash permission instead of in the rental itself. The
 * locker's prices can't stand in for it, since they can be changed or cleared after the rental was
 * made. The link is `locker_rental_id`, with an index for the join; the row's own id is a
 * different one, unlike in the cost tables of purchase orders, so joining id to id finds nothing.
 * `owner_user_id` is plain text without a relation, and may be null. `amount` may be null as well:
 * SQL's SUM skips such a row, so a total can leave out a rental without any sign.
 */
export const lockerRentalAmounts = stampedTable({
  name: 'locker_rental_amounts',
  writtenBy: 'server',
  mirrorOf: { table: 'LOCKER_RENTALS', key: 'locker_rental_id', permission: 'cash_cut:read' },
  columns: {
    gym_id: text(),
    locker_rental_id: text({ notNull: true }),
    owner_user_id: text(),
    amount: real(),
  },
  indexes: [
    index('locker_rental_amounts_fk_idx', 'locker_rental_id'),
    index('locker_rental_amounts_deleted_at_idx', 'deleted_at'),
  ],
});

/** Default prices of one locker size in one branch. */
export const lockerPricingConfig = syncedTable({
  name: 'locker_pricing_config',
  writtenBy: 'server',
  columns: {
    gym_id: reference('GYMS', 'cascade', { notNull: true }),
    branch_id: reference('BRANCHES', 'cascade', { notNull: true }),
    size: text({ notNull: true, values: LOCKER_SIZES }),
    daily_price: real(),
    weekly_price: real(),
    monthly_price: real(),
    yearly_price: real(),
  },
  indexes: [
    index('locker_pricing_config_gym_idx', 'gym_id'),
    index('locker_pricing_config_branch_idx', 'branch_id'),
    index('locker_pricing_config_size_idx', 'size'),
    index('locker_pricing_config_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    branch: one('BRANCHES', 'branch_id'),
    gym: one('GYMS', 'gym_id'),
  },
});

/**
 * A kind of thing to lend at one branch, held as counts and not as single pieces. The same thing
 * at two branches is two rows, because `branch_id` is required. `available_quantity` is stored
 * beside `total_quantity` and not worked out on reading: 10 in total with 7 available means that 3
 * can't be lent now. The server writes both, so a screen should wait for its figures and not
 * subtract by itself. `current_condition` speaks for the whole row; the state of a lent piece is
 * in its loan. The barcode index isn't unique, so a scan can match more than one row.
 */
export const loanItems = syncedTable({
  name: 'loan_items',
  writtenBy: 'server',
  columns: {
    gym_id: gymReference,
    branch_id: reference('BRANCHES', 'cascade', { notNull: true }),
    name: text({ notNull: true, maxLength: 100 }),
    description: text(),
    item_type: text({ notNull: true, values: LOAN_ITEM_TYPES }),
    barcode: text({ maxLength: 50 }),
    total_quantity: integer({ notNull: true, default: 0 }),
    available_quantity: integer({ notNull: true, default: 0 }),
    current_condition: text({ notNull: true, default: 'GOOD', values: LOAN_CONDITIONS }),
    total_loans: integer({ notNull: true, default: 0 }),
    total_lost: integer({ notNull: true, default: 0 }),
  },
  indexes: [
    index('loan_items_gym_idx', 'gym_id'),
    index('loan_items_branch_idx', 'branch_id'),
    index('loan_items_type_idx', 'item_type'),
    index('loan_items_barcode_idx', 'barcode'),
    index('loan_items_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    branch: one('BRANCHES', 'branch_id'),
    loans: many('member_loans'),
  },
});

/**
 * One loan from handing out to return. There is no quantity, so two pieces lent together can't be
 * told from one by a single row. While the thing is out, `returned_at` and
 * `condition_when_returned` may be null; the state at the start is required, so the two can be
 * compared afterwards. Three columns point to `USERS`: the borrower and the two staff users, whose
 * relations get names of their own to keep them apart. The borrower's reference cascades, but
 * those of the staff declare no action, so a loan isn't deleted along with the user who handled
 * it.
 */
export const memberLoans = syncedTable({
  name: 'member_loans',
  writtenBy: 'server',
  columns: {
    gym_id: gymReference,
    branch_id: reference('BRANCHES', 'cascade', { notNull: true }),
    loan_item_id: reference('loan_items', 'cascade', { notNull: true }),
    // The borrower.
    user_id: reference('USERS', 'cascade', { notNull: true }),
    loaned_at: instant({ notNull: true }),
    returned_at: instant(),
    expected_return_date: dayOrInstant({ notNull: true }),
    status: text({ notNull: true, default: 'ACTIVE', values: MEMBER_LOAN_STATUSES }),
    condition_when_loaned: text({ notNull: true, values: LOAN_CONDITIONS }),
    condition_when_returned: text({ values: LOAN_CONDITIONS }),
    loan_notes: text(),
    return_notes: text(),
    loaned_by_user_id: reference('USERS', 'no action'),
    returned_by_user_id: reference('USERS', 'no action'),
  },
  indexes: [
    index('member_loans_gym_idx', 'gym_id'),
    index('member_loans_branch_idx', 'branch_id'),
    index('member_loans_item_idx', 'loan_item_id'),
    index('member_loans_user_idx', 'user_id'),
    index('member_loans_status_idx', 'status'),
    index('member_loans_loaned_at_idx', 'loaned_at'),
    index('member_loans_expected_return_idx', 'expected_return_date'),
    index('member_loans_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    branch: one('BRANCHES', 'branch_id'),
    loanItem: one('loan_items', 'loan_item_id'),
    member: one('USERS', 'user_id'),
    loanedBy: { ...one('USERS', 'loaned_by_user_id'), name: 'loanedBy' },
    returnedBy: { ...one('USERS', 'returned_by_user_id'), name: 'returnedBy' },
  },
});

/**
 * The pattern from which dated tasks are made. `recurrence_type` decides how `recurrence_days` is
 * read: [1, 3] is Monday and Wednesday under WEEKLY, but the 1st and the 3rd under MONTHLY, so a
 * change of type needs new days. Sunday is 0, which a test for a falsy value would drop.
 * `assignment_type` says which of the two assignee columns counts; the columns don't enforce it,
 * and both are set to null when their target is deleted, so USER can stand without a user.
 * Instances carry copies, so editing a template leaves the text of existing tasks as it was.
 */
export const taskTemplates = syncedTable({
  name: 'task_templates',
  writtenBy: 'desk',
  columns: {
    gym_id: gymReference,
    title: text({ notNull: true, maxLength: 200 }),
    description: text({ clearable: true }),
    priority: text({ notNull: true, default: 'MEDIUM', values: TASK_PRIORITIES }),
    color: text({ default: 'default', values: TASK_COLORS }),
    recurrence_type: text({ notNull: true, default: 'NONE', values: ['NONE', 'DAILY', 'WEEKLY', 'MONTHLY'] }),
    // WEEKLY: 0 (Sunday) to 6. MONTHLY: 1 to 31.
    recurrence_days: json({ clearable: true, sentAsText: true }),
    assignment_type: text({ notNull: true, values: ['USER', 'ROLE'] }),
    assigned_user_id: reference('USERS', 'set null', { clearable: true }),
    assigned_role_id: reference('ROLES', 'set null', { clearable: true }),
    start_date: day({ notNull: true }),
    end_date: day({ clearable: true }),
    is_active: boolean({ notNull: true, default: true }),
  },
  indexes: [
    index('task_templates_gym_idx', 'gym_id'),
    index('task_templates_assignment_type_idx', 'assignment_type'),
    index('task_templates_assigned_user_idx', 'assigned_user_id'),
    index('task_templates_assigned_role_idx', 'assigned_role_id'),
    index('task_templates_is_active_idx', 'is_active'),
    index('task_templates_recurrence_type_idx', 'recurrence_type'),
    index('task_templates_start_date_idx', 'start_date'),
    index('task_templates_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    assignedUser: one('USERS', 'assigned_user_id'),
    assignedRole: one('ROLES', 'assigned_role_id'),
    instances: many('task_instances'),
  },
});

/** Title, description, priority and colour are copied from the template. */
export const taskInstances = syncedTable({
  name: 'task_instances',
  writtenBy: 'desk',
  columns: {
    gym_id: gymReference,
    // NULL: a task made on its own.
    template_id: reference('task_templates', 'set null'),
    title: text({ notNull: true, maxLength: 200 }),
    description: text({ clearable: true }),
    priority: text({ notNull: true, default: 'MEDIUM', values: TASK_PRIORITIES }),
    color: text({ default: 'default', values: TASK_COLORS }),
    scheduled_date: day({ notNull: true }),
    assigned_user_id: reference('USERS', 'set null'),
    status: text({ notNull: true, default: 'PENDING', values: ['PENDING', 'COMPLETED'] }),
    completed_at: instant({ clearable: true }),
    completed_by_user_id: reference('USERS', 'set null', { clearable: true }),
    completion_notes: text({ clearable: true }),
  },
  indexes: [
    index('task_instances_gym_idx', 'gym_id'),
    index('task_instances_template_idx', 'template_id'),
    index('task_instances_scheduled_date_idx', 'scheduled_date'),
    index('task_instances_assigned_user_idx', 'assigned_user_id'),
    index('task_instances_status_idx', 'status'),
    index('task_instances_deleted_at_idx', 'deleted_at'),
    index('task_instances_date_user_status_idx', 'scheduled_date', 'assigned_user_id', 'status'),
    index('task_instances_template_date_user_idx', 'template_id', 'scheduled_date', 'assigned_user_id'),
  ],
  relations: {
    template: one('task_templates', 'template_id'),
    assignedUser: { ...one('USERS', 'assigned_user_id'), name: 'assignedTasks' },
    completedByUser: { ...one('USERS', 'completed_by_user_id'), name: 'completedTasks' },
  },
});
