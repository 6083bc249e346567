/** The gym, its branches, their settings, and the sequences and rates the server keeps for them. */

import {
  boolean,
  day,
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
  uniqueIndex,
} from './define-table';
import { GYM_DOCUMENT_TYPES, TAX_FACTORS } from './enums';

/**
 * Declares the server-written tables that describe a gym: the gym itself, its branches, branding,
 * settings, documents, tax rates and number counters. `GYMS` is the root and `BRANCHES` hangs from
 * it; the other tables point at one or both through `gym_id` and `branch_id`, except `COLONIES`,
 * which belongs to no gym. Tables refer to each other by their name as a string, so `USERS` can be
 * named here without an import, and renaming a table means changing each of those strings. The
 * `deleted_at` that the indexes use is not among the declared columns; it comes with
 * `syncedTable`.
 */
export const gyms = syncedTable({
  name: 'GYMS',
  writtenBy: 'server',
  columns: {
    name: text({ notNull: true, maxLength: 100 }),
    address: text(),
    phone: text({ maxLength: 20 }),
    email: text({ maxLength: 100 }),
    logo_url: text({ maxLength: 255 }),
    schedule: text(),
    timezone: text({ notNull: true, default: 'America/Mexico_City' }),
    is_active: boolean({ notNull: true, default: true }),
  },
  indexes: [
    index('gyms_name_idx', 'name'),
    index('gyms_is_active_idx', 'is_active'),
    index('gyms_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    branches: many('BRANCHES'),
    configurations: many('GYM_CONFIGURATIONS'),
    users: many('USERS'),
  },
});

/**
 * The paired thresholds run in opposite directions. For the response times the warning comes first
 * and the critical limit is larger (30 and 240 minutes for high priority, 1440 and 4320, or one
 * and three days, for low), while for maintenance the critical number of days, 7, is smaller than
 * the warning, 15. Nothing in the declaration enforces either order. The commission rates are
 * percentages: 3.2 on a charge of 500 is 16 before VAT, unlike `tax_rates.rate`, which is a
 * fraction. In `topup_commission_rate` NULL and 0 mean different things.
 */
export const branches = syncedTable({
  name: 'BRANCHES',
  writtenBy: 'server',
  columns: {
    gym_id: gymReference,
    name: text({ notNull: true, maxLength: 100 }),
    address: text(),
    phone: text({ maxLength: 20 }),
    email: text({ maxLength: 100 }),
    schedule: text(),
    is_active: boolean({ notNull: true, default: true }),
    inscription_amount: real({ notNull: true, default: 0 }),
    annual_maintenance_amount: real({ notNull: true, default: 0 }),
    expiration_warning_days: integer({ notNull: true, default: 3 }),
    loyalty_grace_period_days: integer({ notNull: true, default: 15 }),
    maintenance_critical_days: integer({ notNull: true, default: 7 }),
    maintenance_warning_days: integer({ notNull: true, default: 15 }),
    response_high_warning_minutes: integer({ notNull: true, default: 30 }),
    response_high_critical_minutes: integer({ notNull: true, default: 240 }),
    response_normal_warning_minutes: integer({ notNull: true, default: 120 }),
    response_normal_critical_minutes: integer({ notNull: true, default: 1440 }),
    response_low_warning_minutes: integer({ notNull: true, default: 1440 }),
    response_low_critical_minutes: integer({ notNull: true, default: 4320 }),
    // NULL: not configured.
    max_occupancy: integer(),
    // Percent, before VAT.
    card_commission_rate: real({ notNull: true, default: 3.2 }),
    // Percent that the top-up provider pays back; NULL: the branch sells no top-ups.
    topup_commission_rate: real(),
    visit_price: real({ notNull: true, default: 0 }),
    visit_credits_per_purchase: integer({ notNull: true, default: 1 }),
  },
  indexes: [
    index('branches_gym_idx', 'gym_id'),
    index('branches_name_idx', 'name'),
    index('branches_is_active_idx', 'is_active'),
    index('branches_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    users: many('USERS'),
  },
});

/**
 * `branch_id` is unique, so a branch has at most one row and new branding has to update it instead
 * of adding another. The logo and footer columns are all nullable: a row may carry only a footer
 * message, or only a logo, and readers have to cope with either being absent. `gym_id` repeats
 * what could be reached through the branch, which lets rows be looked up by gym without a join.
 * Removing the branch or the gym removes the row.
 */
export const branchTicketBranding = syncedTable({
  name: 'BRANCH_TICKET_BRANDING',
  writtenBy: 'server',
  columns: {
    branch_id: reference('BRANCHES', 'cascade', { notNull: true, unique: true }),
    gym_id: reference('GYMS', 'cascade', { notNull: true }),
    ticket_logo_public_url: text(),
    ticket_logo_mime_type: text(),
    ticket_logo_r2_key: text(),
    ticket_logo_uploaded_at: instant(),
    ticket_footer_message: text(),
  },
  indexes: [
    index('branch_ticket_branding_branch_idx', 'branch_id'),
    index('branch_ticket_branding_gym_idx', 'gym_id'),
    index('branch_ticket_branding_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    branch: one('BRANCHES', 'branch_id'),
    gym: one('GYMS', 'gym_id'),
  },
});

/** Postal neighbourhoods, shared by all gyms. */
export const colonies = syncedTable({
  name: 'COLONIES',
  writtenBy: 'server',
  columns: {
    name: text({ notNull: true, maxLength: 100 }),
    postal_code: text({ notNull: true, maxLength: 10 }),
    // "Urbano" or "Rural".
    zone: text({ maxLength: 20 }),
    sepomex_id: text({ maxLength: 20 }),
  },
  indexes: [
    index('colonies_name_idx', 'name'),
    index('colonies_postal_code_idx', 'postal_code'),
    index('colonies_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    users: many('USERS'),
  },
});

/**
 * One row a gym at most, because `gym_id` is unique; this differs from `GYM_CONFIGURATIONS`, where
 * several live rows can exist and the latest wins. The logo columns are nullable, so the presence
 * of a row does not mean that there is a logo. They are also separate from `GYMS.logo_url`, and
 * nothing here keeps the two in step.
 */
export const gymBranding = syncedTable({
  name: 'GYM_BRANDING',
  writtenBy: 'server',
  columns: {
    gym_id: reference('GYMS', 'cascade', { notNull: true, unique: true }),
    logo_public_url: text(),
    logo_mime_type: text(),
    // Key in the object storage.
    logo_r2_key: text(),
    logo_uploaded_at: instant(),
  },
  indexes: [index('gym_branding_gym_idx', 'gym_id'), index('gym_branding_deleted_at_idx', 'deleted_at')],
  relations: {
    gym: one('GYMS', 'gym_id'),
  },
});

/** With several live rows, the latest `updated_at` holds. */
export const gymConfigurations = syncedTable({
  name: 'GYM_CONFIGURATIONS',
  writtenBy: 'server',
  columns: {
    gym_id: gymReference,
    grace_days_after_expiration: integer({ notNull: true, default: 5 }),
    cancellation_policy: text(),
    currency: text({ notNull: true, default: 'MXN', maxLength: 10 }),
    requires_class_booking: boolean({ notNull: true, default: true }),
    allows_streaming: boolean({ notNull: true, default: false }),
    // Local hours between which notices may go out; the end is exclusive.
    announcement_window_start: integer({ notNull: true, default: 8 }),
    announcement_window_end: integer({ notNull: true, default: 21 }),
    membership_reminder_enabled: boolean({ notNull: true, default: true }),
    birthday_greeting_enabled: boolean({ notNull: true, default: true }),
    // How long an expired member stays on a terminal before making room for others.
    terminal_retention_days: integer({ notNull: true, default: 90 }),
    member_email_reply_enabled: boolean({ notNull: true, default: false }),
    member_email_reply_to: text(),
    loyalty_program_enabled: boolean({ notNull: true, default: false }),
    loyalty_grace_period_days: integer({ notNull: true, default: 15 }),
  },
  indexes: [index('gym_configurations_gym_idx', 'gym_id'), index('gym_configurations_deleted_at_idx', 'deleted_at')],
  relations: {
    gym: one('GYMS', 'gym_id'),
  },
});

/**
 * Older versions can stay beside the current one: `gym_documents_gym_type_idx` is an ordinary
 * index, so the rule of one active document of each type rests on the code that writes the rows.
 * Replacing a document therefore means clearing `is_active` on the old row as well as adding the
 * new one. `uploaded_by` is nullable because deleting the user sets it to NULL and leaves the
 * document in place, whereas deleting the gym takes its documents along.
 */
export const gymDocuments = syncedTable({
  name: 'GYM_DOCUMENTS',
  writtenBy: 'server',
  columns: {
    gym_id: reference('GYMS', 'cascade', { notNull: true }),
    document_type: text({ notNull: true, values: GYM_DOCUMENT_TYPES }),
    file_name: text({ notNull: true, maxLength: 255 }),
    mime_type: text({ notNull: true, maxLength: 100 }),
    file_size: integer(),
    r2_key: text({ notNull: true, maxLength: 500 }),
    public_url: text({ notNull: true, maxLength: 500 }),
    // SHA-256.
    file_hash: text(),
    uploaded_by: reference('USERS', 'set null'),
    uploaded_at: instant({ notNull: true, generated: 'now' }),
    description: text(),
    // At most one active document of each type.
    is_active: boolean({ notNull: true, default: true }),
  },
  indexes: [
    index('gym_documents_gym_idx', 'gym_id'),
    index('gym_documents_deleted_at_idx', 'deleted_at'),
    index('gym_documents_gym_type_idx', 'gym_id', 'document_type'),
    index('gym_documents_active_idx', 'is_active'),
    index('gym_documents_uploaded_by_idx', 'uploaded_by'),
  ],
});

/**
 * The row belongs to its branch and goes when the branch is deleted. `gym_id` is plain nullable
 * text without a reference, so it neither guarantees that the gym exists nor cascades from it.
 * `report_types` is required, but its content is not checked here: an address that should get both
 * reports holds both names in one array, not two rows. No index is unique, so the same email can
 * occur twice for a branch, and code that sends to this list must allow for that.
 */
export const branchNotificationRecipients = syncedTable({
  name: 'BRANCH_NOTIFICATION_RECIPIENTS',
  writtenBy: 'server',
  columns: {
    branch_id: reference('BRANCHES', 'cascade', { notNull: true }),
    gym_id: text(),
    email: text({ notNull: true, maxLength: 255 }),
    name: text({ maxLength: 100 }),
    // Array of CASH_CUT and ACCESS_ALERT.
    report_types: json({ notNull: true }),
    is_active: boolean({ notNull: true, default: true }),
  },
  indexes: [
    index('branch_notif_recipients_branch_idx', 'branch_id'),
    index('branch_notif_recipients_active_idx', 'is_active'),
    index('branch_notif_recipients_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    branch: one('BRANCHES', 'branch_id'),
  },
});

/**
 * `rate` is a fraction, so a price of 200 at 0.16 carries 32 of tax; the commission rates in
 * `BRANCHES` are percentages and can't be used in the same formula. `is_default` has only an
 * ordinary index, so the table itself accepts more than one default rate in a gym. `valid_from`
 * and `valid_until` may each be NULL, and `factor_type` has a default but is not required, so
 * readers must handle NULL there too.
 */
export const taxRates = syncedTable({
  name: 'tax_rates',
  writtenBy: 'server',
  columns: {
    gym_id: gymReference,
    name: text({ notNull: true }),
    tax_type: text({ notNull: true, values: ['VAT', 'SALES_TAX', 'SERVICE_TAX', 'EXCISE_TAX', 'OTHER'] }),
    // Fraction: 0.16 is 16 %.
    rate: real({ notNull: true }),
    description: text(),
    is_default: boolean({ notNull: true, default: false }),
    is_active: boolean({ notNull: true, default: true }),
    // NULL: the whole gym.
    branch_id: reference('BRANCHES', 'set null'),
    valid_from: day(),
    valid_until: day(),
    // SIN_DESGLOSE: the gym doesn't charge tax yet; the rate stays and the tax is left out of what is shown.
    factor_type: text({ default: 'TASA', values: TAX_FACTORS }),
    // NULL: the rate was seeded, nobody chose it.
    confirmed_at: instant(),
  },
  indexes: [
    index('tax_rates_gym_idx', 'gym_id'),
    index('tax_rates_name_idx', 'name'),
    index('tax_rates_type_idx', 'tax_type'),
    index('tax_rates_is_default_idx', 'is_default'),
    index('tax_rates_is_active_idx', 'is_active'),
    index('tax_rates_branch_idx', 'branch_id'),
    index('tax_rates_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    branch: one('BRANCHES', 'branch_id'),
  },
});

/**
 * One counter for each branch, since `branch_id` is unique and there is no year column: the row is
 * carried on from one year to the next. `member_folios` differs in being unique on branch and year
 * together, so a branch active for two years can have two rows there but just one here.
 * `last_number` starts at 0 and is required, so it can be incremented without a NULL check;
 * `prefix` may be NULL.
 */
export const salesFolios = syncedTable({
  name: 'sales_folios',
  writtenBy: 'server',
  columns: {
    gym_id: gymReference,
    branch_id: reference('BRANCHES', 'cascade', { notNull: true, unique: true }),
    prefix: text(),
    last_number: integer({ notNull: true, default: 0 }),
  },
  indexes: [
    index('sales_folios_gym_idx', 'gym_id'),
    index('sales_folios_branch_idx', 'branch_id'),
    index('sales_folios_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    branch: one('BRANCHES', 'branch_id'),
  },
});

/** One counter per branch and year. */
export const memberFolios = syncedTable({
  name: 'member_folios',
  writtenBy: 'server',
  columns: {
    gym_id: gymReference,
    branch_id: reference('BRANCHES', 'cascade', { notNull: true }),
    year: integer({ notNull: true }),
    prefix: text(),
    last_number: integer({ notNull: true, default: 0 }),
  },
  indexes: [
    uniqueIndex('member_folios_branch_year_idx', 'branch_id', 'year'),
    index('member_folios_gym_idx', 'gym_id'),
    index('member_folios_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    branch: one('BRANCHES', 'branch_id'),
  },
});
