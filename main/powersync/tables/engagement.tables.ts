/** Corporate agreements, loyalty levels, challenges and notices. */

import {
  boolean,
  day,
  gymReference,
  index,
  instant,
  integer,
  json,
  one,
  real,
  reference,
  syncedTable,
  text,
} from './define-table';
import {
  ACCREDITATION_STATUSES,
  CHALLENGE_KINDS,
  CHALLENGE_METRICS,
  CHALLENGE_STATUSES,
  CHALLENGE_VALIDATIONS,
} from './enums';

/** An agreement with a company; what it gives is in its tiers. */
export const corporateAgreements = syncedTable({
  name: 'corporate_agreements',
  writtenBy: 'desk',
  columns: {
    gym_id: gymReference,
    // NULL: every branch.
    branch_id: reference('BRANCHES', 'set null', { clearable: true }),
    name: text({ notNull: true }),
    legal_name: text({ clearable: true }),
    tax_id: text({ clearable: true }),
    code: text({ notNull: true }),
    contact_name: text({ clearable: true }),
    contact_email: text({ clearable: true }),
    contact_phone: text({ clearable: true }),
    benefit_type: text({ notNull: true, default: 'PERCENTAGE', values: ['PERCENTAGE', 'FIXED_PRICE'] }),
    applies_to_memberships: boolean({ notNull: true, default: true }),
    applies_to_inscriptions: boolean({ notNull: true, default: false }),
    applies_to_maintenance: boolean({ notNull: true, default: false }),
    // NULL or empty: every plan.
    allowed_membership_ids: json({ clearable: true }),
    inscription_benefit: text({ notNull: true, default: 'NONE', values: ['NONE', 'FREE', 'PERCENTAGE'] }),
    inscription_percentage: real({ clearable: true }),
    verification_valid_days: integer({ notNull: true, default: 365 }),
    requires_evidence: boolean({ notNull: true, default: false }),
    // Days during which a new accreditation counts without a membership in force.
    counting_grace_days: integer({ notNull: true, default: 7 }),
    valid_from: day({ clearable: true }),
    valid_until: day({ clearable: true }),
    is_active: boolean({ notNull: true, default: true }),
    // A tier fixed by hand. An id that matches no tier counts as none.
    manual_tier_id: text({ clearable: true }),
    manual_tier_reason: text({ clearable: true }),
    manual_tier_set_by_id: reference('USERS', 'set null', { serverOwned: 'provisional' }),
    manual_tier_set_at: instant({ serverOwned: 'provisional' }),
  },
  indexes: [
    index('corporate_agreements_gym_idx', 'gym_id'),
    index('corporate_agreements_branch_idx', 'branch_id'),
    index('corporate_agreements_code_idx', 'code'),
    index('corporate_agreements_is_active_idx', 'is_active'),
    index('corporate_agreements_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    branch: one('BRANCHES', 'branch_id'),
    manualTierSetBy: one('USERS', 'manual_tier_set_by_id'),
  },
});

/**
 * Which benefit column matters depends on the parent agreement's benefit_type: percentage for
 * PERCENTAGE, fixed_prices for FIXED_PRICE. Both are nullable, so a tier can lack the one its
 * agreement calls for. A price object such as { "plan-1": 450 } says nothing about other plans.
 * The index on agreement_id then min_members lets SQLite read one agreement's tiers in threshold
 * order, which the reverse column order would not. Tiers go with their agreement, but
 * manual_tier_id there is plain text, so removing a tier leaves that id in place. No uniqueness is
 * declared on min_members, so two tiers of one agreement can share a threshold.
 */
export const corporateAgreementTiers = syncedTable({
  name: 'corporate_agreement_tiers',
  writtenBy: 'desk',
  columns: {
    gym_id: gymReference,
    agreement_id: reference('corporate_agreements', 'cascade', { notNull: true }),
    min_members: integer({ notNull: true, default: 1 }),
    label: text({ clearable: true }),
    // Percent.
    percentage: real({ clearable: true }),
    // Object from plan id to price.
    fixed_prices: json({ clearable: true }),
    max_discount_amount: real({ clearable: true }),
    sort_order: integer({ notNull: true, default: 0 }),
    is_active: boolean({ notNull: true, default: true }),
  },
  indexes: [
    index('corporate_agreement_tiers_gym_idx', 'gym_id'),
    index('corporate_agreement_tiers_agreement_idx', 'agreement_id'),
    index('corporate_agreement_tiers_agreement_min_idx', 'agreement_id', 'min_members'),
    index('corporate_agreement_tiers_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    agreement: one('corporate_agreements', 'agreement_id'),
  },
});

/** A member's accreditation as an employee of the company. */
export const corporateAgreementMembers = syncedTable({
  name: 'corporate_agreement_members',
  writtenBy: 'desk',
  columns: {
    gym_id: gymReference,
    agreement_id: reference('corporate_agreements', 'cascade', { notNull: true }),
    member_id: reference('members', 'cascade', { notNull: true }),
    employee_number: text(),
    status: text({ notNull: true, default: 'ACTIVE', values: ACCREDITATION_STATUSES }),
    verified_by_id: reference('USERS', 'set null', { serverOwned: 'provisional' }),
    verified_at: instant(),
    verification_evidence: text({
      values: ['ID_BADGE', 'PAYROLL_RECEIPT', 'HR_LETTER', 'EMAIL_DOMAIN', 'OTHER'],
      clearable: true,
    }),
    verification_notes: text({ clearable: true }),
    // Still valid on that day.
    verification_expires_at: day({ clearable: true }),
    revoked_at: instant({ clearable: true }),
    revoked_reason: text({ clearable: true }),
  },
  indexes: [
    index('corporate_agreement_members_gym_idx', 'gym_id'),
    index('corporate_agreement_members_agreement_idx', 'agreement_id'),
    index('corporate_agreement_members_member_idx', 'member_id'),
    index('corporate_agreement_members_expires_idx', 'verification_expires_at'),
    index('corporate_agreement_members_status_idx', 'status'),
    index('corporate_agreement_members_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    agreement: one('corporate_agreements', 'agreement_id'),
    member: one('members', 'member_id'),
    verifiedBy: one('USERS', 'verified_by_id'),
  },
});

/** One loyalty level. */
export const loyaltyDiscountConfig = syncedTable({
  name: 'loyalty_discount_config',
  writtenBy: 'server',
  columns: {
    gym_id: gymReference,
    name: text({ notNull: true }),
    description: text(),
    min_consecutive_months: integer({ notNull: true }),
    discount_type: text({ notNull: true, default: 'PERCENTAGE', values: ['PERCENTAGE', 'FIXED_AMOUNT'] }),
    // Percent; 0 on a FIXED_AMOUNT level.
    discount_percentage: real({ notNull: true }),
    discount_amount: real(),
    max_discount_amount: real(),
    // NULL: every branch, every plan.
    branch_id: reference('BRANCHES', 'set null'),
    membership_id: reference('MEMBERSHIPS', 'set null'),
    is_active: boolean({ notNull: true, default: true }),
    // The higher wins.
    priority: integer({ notNull: true, default: 0 }),
    applies_to_products: boolean({ notNull: true, default: false }),
    applies_to_services: boolean({ notNull: true, default: false }),
    applies_to_memberships: boolean({ notNull: true, default: true }),
    applies_to_locker_rentals: boolean({ notNull: true, default: false }),
    applies_to_inscriptions: boolean({ notNull: true, default: false }),
    applies_to_maintenance: boolean({ notNull: true, default: false }),
    applies_to_class_enrollments: boolean({ notNull: true, default: false }),
    applies_to_appointments: boolean({ notNull: true, default: false }),
    applies_to_visits: boolean({ notNull: true, default: false }),
  },
  indexes: [
    index('loyalty_config_gym_idx', 'gym_id'),
    index('loyalty_config_active_idx', 'is_active'),
    index('loyalty_config_months_idx', 'min_consecutive_months'),
    index('loyalty_config_branch_idx', 'branch_id'),
    index('loyalty_config_membership_idx', 'membership_id'),
    index('loyalty_config_priority_idx', 'priority'),
    index('loyalty_config_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    branch: one('BRANCHES', 'branch_id'),
    membership: one('MEMBERSHIPS', 'membership_id'),
  },
});

/**
 * The unit of goal comes from metric: 5000 is kilograms under volumen_kg but attendances under
 * asistencias, so changing the metric of an existing row changes what its goal means. No status
 * says that a challenge has ended; a PUBLISHED row past its ends_at keeps that status unless
 * something writes another, so compare the time as well. Both bounds are instants rather than
 * days, and the time of day counts. The desk writes the row except for the serverOwned columns at
 * the end. Winners reference it with cascade, so deleting a challenge takes its winners along.
 */
export const gymChallenges = syncedTable({
  name: 'gym_challenges',
  writtenBy: 'desk',
  columns: {
    gym_id: gymReference,
    title: text({ notNull: true }),
    description: text({ clearable: true }),
    metric: text({ notNull: true, values: CHALLENGE_METRICS }),
    goal: integer({ notNull: true }),
    kind: text({ notNull: true, default: 'individual', values: CHALLENGE_KINDS }),
    starts_at: instant({ notNull: true }),
    ends_at: instant({ notNull: true }),
    requires_validation: text({ notNull: true, default: 'none', values: CHALLENGE_VALIDATIONS }),
    // Array of { rank, label }.
    prizes: json(),
    status: text({ notNull: true, default: 'DRAFT', values: CHALLENGE_STATUSES }),
    nubo_challenge_id: text({ serverOwned: true }),
    // pending, delivered, rejected, failed or no_partner.
    nubo_delivery_status: text({ serverOwned: true }),
  },
  indexes: [
    index('gym_challenges_gym_idx', 'gym_id'),
    index('gym_challenges_status_idx', 'status'),
    index('gym_challenges_ends_at_idx', 'ends_at'),
    index('gym_challenges_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
  },
});

/** Created by the server; the desk records only that the prize was handed over. */
export const gymChallengeWinners = syncedTable({
  name: 'gym_challenge_winners',
  writtenBy: 'desk',
  columns: {
    gym_id: gymReference,
    challenge_id: reference('gym_challenges', 'cascade', { notNull: true, serverOwned: true }),
    rank: integer({ notNull: true, serverOwned: true }),
    // `members` id, when the winner is a member here.
    external_member_id: text({ serverOwned: true }),
    display_name: text({ notNull: true, serverOwned: true }),
    prize: text({ notNull: true, serverOwned: true }),
    redemption_code: text({ notNull: true, serverOwned: true }),
    settled_at: instant({ serverOwned: true }),
    redeemed_at: instant(),
    redeemed_by_user_id: text(),
    // A voided prize can no longer be handed over.
    voided_at: instant({ serverOwned: true }),
    voided_by_user_id: text({ serverOwned: true }),
    void_reason: text({ serverOwned: true }),
  },
  indexes: [
    index('gym_challenge_winners_gym_idx', 'gym_id'),
    index('gym_challenge_winners_challenge_idx', 'challenge_id'),
    index('gym_challenge_winners_member_idx', 'external_member_id'),
    index('gym_challenge_winners_redeemed_idx', 'redeemed_at'),
    index('gym_challenge_winners_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    challenge: one('gym_challenges', 'challenge_id'),
  },
});

/**
 * Texts the desk keeps for reuse. In target_role_keys it is NULL that stands for every role, so
 * clear the column to lift a restriction rather than storing an empty array, which is a different
 * value. The category column declares no list of values, so a reader may meet a code outside the
 * four noted below. The author is set by the server and the reference is set to null on deletion,
 * so a template outlives its author's user row and createdBy may find nobody.
 */
export const announcementTemplates = syncedTable({
  name: 'announcement_templates',
  writtenBy: 'desk',
  columns: {
    gym_id: gymReference,
    title: text({ notNull: true }),
    body: text({ notNull: true }),
    // recepcion, equipo, convivencia or operativo.
    category: text({ clearable: true }),
    // NULL: shows under every role.
    target_role_keys: json({ clearable: true }),
    created_by_user_id: reference('USERS', 'set null', { serverOwned: true }),
  },
  indexes: [
    index('announcement_templates_gym_idx', 'gym_id'),
    index('announcement_templates_created_by_idx', 'created_by_user_id'),
    index('announcement_templates_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    createdBy: one('USERS', 'created_by_user_id'),
  },
});
