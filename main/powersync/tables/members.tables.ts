/** Members, membership plans and the periods members bought. */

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
  ACCESS_CONTROL_STATUSES,
  CLASS_TYPES,
  GYM_DOCUMENT_TYPES,
  MEMBERSHIP_STATUSES,
  PAYMENT_METHODS,
  SPECIALTY_TYPES,
} from './enums';

/**
 * A plan the gym sells, with its price and its length in days. The flags only say yes or no; how
 * many classes or appointments a month allows is in `MEMBERSHIP_CLASS_ACCESS` and
 * `MEMBERSHIP_APPOINTMENT_ACCESS`, so a plan is only fully described by all three tables. The
 * references decide what outlives a plan: its access rows cascade, while
 * `members.current_membership_id` and `MEMBERSHIP_HISTORY.membership_id` are set to null, so a
 * sold period stays but no longer names its plan. Code that reads either column must cope with
 * null. `is_active` and `deleted_at` are separate marks, each with its own index.
 */
export const memberships = syncedTable({
  name: 'MEMBERSHIPS',
  writtenBy: 'desk',
  columns: {
    gym_id: gymReference,
    name: text({ notNull: true, maxLength: 50 }),
    description: text({ clearable: true }),
    price: real({ notNull: true }),
    duration_days: integer({ notNull: true }),
    has_class_access: boolean({ notNull: true, default: true }),
    has_trainer_access: boolean({ notNull: true, default: true }),
    has_mobile_app_access: boolean({ notNull: true, default: true }),
    is_active: boolean({ notNull: true, default: true }),
  },
  indexes: [
    index('memberships_gym_idx', 'gym_id'),
    index('memberships_name_idx', 'name'),
    index('memberships_is_active_idx', 'is_active'),
    index('memberships_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    membershipHistory: many('MEMBERSHIP_HISTORY'),
    members: many('members'),
    classAccessConfigs: many('MEMBERSHIP_CLASS_ACCESS'),
    appointmentAccessConfigs: many('MEMBERSHIP_APPOINTMENT_ACCESS'),
  },
});

/** The writer keeps one live row per plan and class type. */
export const membershipClassAccess = syncedTable({
  name: 'MEMBERSHIP_CLASS_ACCESS',
  writtenBy: 'desk',
  columns: {
    membership_id: reference('MEMBERSHIPS', 'cascade', { notNull: true }),
    class_type: text({ notNull: true, values: CLASS_TYPES }),
    // NULL: unlimited.
    monthly_limit: integer({ clearable: true }),
  },
  indexes: [
    index('membership_class_access_membership_id_idx', 'membership_id'),
    index('membership_class_access_deleted_at_idx', 'deleted_at'),
    index('membership_class_access_unique_idx', 'membership_id', 'class_type'),
  ],
  relations: {
    membership: one('MEMBERSHIPS', 'membership_id'),
  },
});

/** The writer keeps one live row per plan and specialty. */
export const membershipAppointmentAccess = syncedTable({
  name: 'MEMBERSHIP_APPOINTMENT_ACCESS',
  writtenBy: 'desk',
  columns: {
    membership_id: reference('MEMBERSHIPS', 'cascade', { notNull: true }),
    specialty_type: text({ notNull: true, values: SPECIALTY_TYPES }),
    // NULL: unlimited.
    monthly_limit: integer({ clearable: true }),
  },
  indexes: [
    index('membership_appointment_access_membership_id_idx', 'membership_id'),
    index('membership_appointment_access_deleted_at_idx', 'deleted_at'),
    index('membership_appointment_access_unique_idx', 'membership_id', 'specialty_type'),
  ],
  relations: {
    membership: one('MEMBERSHIPS', 'membership_id'),
  },
});

/** The person's name, contact data and photo are in `USERS`. */
export const members = syncedTable({
  name: 'members',
  writtenBy: 'desk',
  columns: {
    gym_id: gymReference,
    user_id: reference('USERS', 'cascade', { notNull: true }),
    member_number: text({ notNull: true, serverOwned: true }),
    join_date: dayOrInstant({ notNull: true }),
    status: text({ notNull: true, default: 'ACTIVE', values: ['ACTIVE', 'SUSPENDED', 'CANCELLED'] }),
    health_conditions: json({ sentAsText: true }),
    health_notes: text({ clearable: true }),
    fitness_goals: json({ sentAsText: true }),
    previous_gym_experience: text(),
    medical_clearance: boolean({ notNull: true, default: false }),
    // The two acceptance dates stay here: the upload sends the document ids instead.
    regulations_accepted_at: instant({ uploaded: 'never' }),
    contract_accepted_at: instant({ uploaded: 'never' }),
    regulations_document_id: reference('GYM_DOCUMENTS', 'set null'),
    contract_document_id: reference('GYM_DOCUMENTS', 'set null'),
    inscription_paid_at: instant({ serverOwned: true }),
    last_maintenance_paid_at: instant({ serverOwned: true }),
    emergency_contact_name: text({ clearable: true }),
    emergency_contact_phone: text({ clearable: true }),
    emergency_contact_relation: text({ clearable: true }),
    // Centimetres and kilograms.
    height: real({ clearable: true }),
    weight: real({ clearable: true }),
    level: integer({ notNull: true, default: 1, serverOwned: true }),
    total_xp_points: integer({ notNull: true, default: 0, serverOwned: true }),
    achievements: json({ serverOwned: true }),
    // The branch whose terminals let the member in.
    preferred_branch_id: reference('BRANCHES', 'set null'),
    notifications: boolean({ notNull: true, default: true }),
    current_membership_id: reference('MEMBERSHIPS', 'set null', { serverOwned: true }),
    membership_start_date: dayOrInstant({ serverOwned: true }),
    // First day of the unbroken chain of periods, from which the terminals let the member in.
    membership_coverage_start_date: dayOrInstant({ serverOwned: true }),
    membership_expiration_date: dayOrInstant({ serverOwned: true }),
    membership_status: text({ default: 'EXPIRED', values: MEMBERSHIP_STATUSES, serverOwned: true }),
    last_payment_date: dayOrInstant({ serverOwned: true }),
    last_payment_method: text({ values: PAYMENT_METHODS, serverOwned: true }),
    next_payment_due: dayOrInstant({ serverOwned: true }),
    last_check_in: instant({ serverOwned: true }),
    total_check_ins: integer({ notNull: true, default: 0, serverOwned: true }),
    check_in_streak: integer({ notNull: true, default: 0, serverOwned: true }),
    max_check_in_streak: integer({ notNull: true, default: 0, serverOwned: true }),
    average_weekly_check_ins: real({ default: 0, serverOwned: true }),
    // NULL: unknown, which is not zero.
    loyalty_months: integer({ serverOwned: true }),
    loyalty_renew_by: day({ serverOwned: true }),
    loyalty_computed_at: instant({ serverOwned: true }),
    // From here on, all but `last_access_at` is written by the member access sync alone.
    device_person_id: text({ clearable: true }),
    device_employee_no: text({ clearable: true }),
    last_synced_at: instant({ clearable: true }),
    last_access_at: instant({ serverOwned: true }),
    access_control_status: text({ default: 'NOT_SYNCED', values: ACCESS_CONTROL_STATUSES }),
    access_control_reason_code: text({ clearable: true }),
    access_control_reason_message: text({ clearable: true }),
    access_control_reason_at: instant({ clearable: true }),
  },
  indexes: [
    index('members_gym_idx', 'gym_id'),
    index('members_user_id_idx', 'user_id'),
    index('members_member_number_idx', 'member_number'),
    index('members_status_idx', 'status'),
    index('members_join_date_idx', 'join_date'),
    index('members_preferred_branch_idx', 'preferred_branch_id'),
    index('members_current_membership_idx', 'current_membership_id'),
    index('members_membership_status_idx', 'membership_status'),
    index('members_membership_expiration_idx', 'membership_expiration_date'),
    index('members_next_payment_due_idx', 'next_payment_due'),
    index('members_last_check_in_idx', 'last_check_in'),
    index('members_total_check_ins_idx', 'total_check_ins'),
    index('members_check_in_streak_idx', 'check_in_streak'),
    index('members_regulations_document_idx', 'regulations_document_id'),
    index('members_contract_document_idx', 'contract_document_id'),
    index('members_inscription_paid_at_idx', 'inscription_paid_at'),
    index('members_last_maintenance_paid_at_idx', 'last_maintenance_paid_at'),
    index('members_device_person_id_idx', 'device_person_id'),
    index('members_device_employee_no_idx', 'device_employee_no'),
    index('members_access_control_status_idx', 'access_control_status'),
    index('members_last_synced_at_idx', 'last_synced_at'),
    index('members_last_access_at_idx', 'last_access_at'),
    index('members_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    user: one('USERS', 'user_id'),
    preferredBranch: one('BRANCHES', 'preferred_branch_id'),
    currentMembership: one('MEMBERSHIPS', 'current_membership_id'),
    membershipHistory: many('MEMBERSHIP_HISTORY'),
  },
});

/**
 * The member row holds when a fee was paid, as in `inscription_paid_at`,
 * `last_maintenance_paid_at` and `last_payment_date`; what was paid is kept here, under a
 * permission of its own. The link is `member_id` and not the row's id, because one member can have
 * a row for each kind of fee. A member with an inscription of 500 and a maintenance of 300 has two
 * rows with the same `member_id`, so a join without a condition on `fee` returns that member
 * twice. `amount` may be null, and neither a null nor an absent row means a fee of zero.
 */
export const memberFeeAmounts = stampedTable({
  name: 'member_fee_amounts',
  writtenBy: 'server',
  mirrorOf: { table: 'members', key: 'member_id', permission: 'cash_cut:read' },
  columns: {
    gym_id: text(),
    member_id: text({ notNull: true }),
    fee: text({ notNull: true, values: ['inscription', 'maintenance', 'last_payment'] }),
    // Who charged the fee.
    owner_user_id: text(),
    amount: real(),
  },
  indexes: [index('member_fee_amounts_fk_idx', 'member_id'), index('member_fee_amounts_deleted_at_idx', 'deleted_at')],
});

/** A document counts as signed when a live row names its id. */
export const memberDocumentSignatures = stampedTable({
  name: 'member_document_signatures',
  writtenBy: 'server',
  columns: {
    gym_id: text({ notNull: true }),
    member_id: text({ notNull: true }),
    gym_document_id: text({ notNull: true }),
    // A copy, so that it still shows once the document is deleted.
    document_type: text({ notNull: true, values: GYM_DOCUMENT_TYPES }),
    document_file_hash: text({ notNull: true }),
    signer_name: text({ notNull: true }),
    signer_role: text({ notNull: true, values: ['MEMBER', 'GUARDIAN'] }),
    channel: text({ notNull: true, values: ['DESK_QR', 'DESK_SCREEN', 'LINK', 'NUBO'] }),
    signing_request_id: text({ notNull: true }),
    signed_at: instant({ notNull: true }),
    signed_pdf_r2_key: text({ notNull: true }),
    signed_pdf_hash: text({ notNull: true }),
    requested_by: text(),
  },
  indexes: [
    index('member_document_signatures_member_idx', 'member_id'),
    index('member_document_signatures_deleted_at_idx', 'deleted_at'),
  ],
});

/** The periods of a member are found by `user_id`. */
export const membershipHistory = syncedTable({
  name: 'MEMBERSHIP_HISTORY',
  writtenBy: 'server',
  columns: {
    gym_id: gymReference,
    // NULL on every row from the server.
    member_id: reference('members', 'cascade'),
    // The member's user.
    user_id: text(),
    membership_id: reference('MEMBERSHIPS', 'set null'),
    branch_id: reference('BRANCHES', 'set null'),
    sale_id: reference('sales', 'set null'),
    start_date: dayOrInstant({ notNull: true }),
    expiration_date: dayOrInstant({ notNull: true }),
    payment_method: text({ notNull: true, values: PAYMENT_METHODS }),
    status: text({ notNull: true, values: MEMBERSHIP_STATUSES }),
    frozen_until: dayOrInstant(),
    frozen_at: instant(),
    freeze_reason: text(),
    cancellation_reason: text(),
  },
  indexes: [
    index('membership_history_gym_idx', 'gym_id'),
    index('membership_history_member_idx', 'member_id'),
    index('membership_history_user_idx', 'user_id'),
    index('membership_history_membership_idx', 'membership_id'),
    index('membership_history_branch_idx', 'branch_id'),
    index('membership_history_sale_idx', 'sale_id'),
    index('membership_history_start_date_idx', 'start_date'),
    index('membership_history_expiration_date_idx', 'expiration_date'),
    index('membership_history_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    member: one('members', 'member_id'),
    membership: one('MEMBERSHIPS', 'membership_id'),
    branch: one('BRANCHES', 'branch_id'),
  },
});

/**
 * What a period cost, kept out of `MEMBERSHIP_HISTORY` so that the period can be read without its
 * money. Join on `membership_history_id`; the row's own id is not that of the period.
 * `plan_list_price` sits beside `price_paid` so that the two can be compared without
 * `MEMBERSHIPS.price`, which can be changed after the sale. With a list price of 600 and 450 paid,
 * the difference is 150. Either column may be null, and SQL then gives null for the difference,
 * not 0. No relation is declared on either side, so queries must write the join themselves.
 */
export const membershipHistoryAmounts = stampedTable({
  name: 'membership_history_amounts',
  writtenBy: 'server',
  mirrorOf: { table: 'MEMBERSHIP_HISTORY', key: 'membership_history_id', permission: 'cash_cut:read' },
  columns: {
    gym_id: text(),
    membership_history_id: text({ notNull: true }),
    owner_user_id: text(),
    price_paid: real(),
    plan_list_price: real(),
  },
  indexes: [
    index('membership_history_amounts_fk_idx', 'membership_history_id'),
    index('membership_history_amounts_deleted_at_idx', 'deleted_at'),
  ],
});

/** Days added to or taken from a period. The rows of one batch are undone together. */
export const membershipAdjustments = syncedTable({
  name: 'membership_adjustments',
  writtenBy: 'server',
  columns: {
    gym_id: gymReference,
    branch_id: reference('BRANCHES', 'set null'),
    user_id: reference('USERS', 'cascade'),
    member_id: reference('members', 'cascade'),
    subscription_id: reference('MEMBERSHIP_HISTORY', 'set null'),
    batch_id: text(),
    operation_id: text(),
    dedupe_key: text(),
    // Negative to take days away.
    days: integer({ notNull: true }),
    // Last days of the period before and after.
    previous_expiration_date: dayOrInstant(),
    new_expiration_date: dayOrInstant(),
    previous_status: text(),
    // Also reinstated a membership that had expired during the closure.
    status_restored: boolean({ default: false }),
    reason_code: text(),
    reason_note: text(),
    closure_start_date: dayOrInstant(),
    closure_end_date: dayOrInstant(),
    performed_by: reference('USERS', 'set null'),
    reverted_at: instant(),
    reverted_by: reference('USERS', 'set null'),
  },
  indexes: [
    index('membership_adjustments_gym_idx', 'gym_id'),
    index('membership_adjustments_member_idx', 'member_id'),
    index('membership_adjustments_batch_idx', 'batch_id'),
    index('membership_adjustments_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    branch: one('BRANCHES', 'branch_id'),
    member: one('members', 'member_id'),
    subscription: one('MEMBERSHIP_HISTORY', 'subscription_id'),
  },
});
