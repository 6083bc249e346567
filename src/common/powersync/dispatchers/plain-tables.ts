/*
 * Builds one dispatcher for each table that needs no handler of its own, and exports them together
 * as one array. Each entry joins a table definition to its REST route, and optional lists name the
 * columns that need different treatment. All real work is left to createRestDispatcher, so an
 * entry holds settings only and the entries don't depend on each other. Costs, counts and prizes
 * have no entry here, since their uploads need logic that a list of columns can't express.
 */
import { expensePolicies, expenses } from '@main/powersync/tables/cash.tables';
/** The tables whose rows only have to arrive: one line for each table's road and what is special about its columns. */
import {
  announcementTemplates,
  corporateAgreementMembers,
  corporateAgreements,
  corporateAgreementTiers,
  gymChallenges,
} from '@main/powersync/tables/engagement.tables';
import { inventoryCountPolicies } from '@main/powersync/tables/inventory.tables';
import {
  equipment,
  maintenanceOrderAttachments,
  maintenanceProviders,
} from '@main/powersync/tables/maintenance.tables';
import { membershipAppointmentAccess, membershipClassAccess, memberships } from '@main/powersync/tables/members.tables';
import {
  productBatches,
  productCategories,
  productVariantGroups,
  suppliers,
  unitOfMeasures,
} from '@main/powersync/tables/products.tables';
import { lockers, taskInstances, taskTemplates } from '@main/powersync/tables/reception.tables';
import { classTemplates, instructors } from '@main/powersync/tables/schedule.tables';
import { createRestDispatcher } from '../base.dispatcher';

/**
 * Columns are listed by their database names, such as `contact_person`, not by the names used in
 * requests. Lists ending in `OnUpdate` concern updates alone: lockers name `status` there, whereas
 * expenses name `status` and `created_by` in the general list and `expense_type` and `session_id`
 * in the one for updates. A column may stand in two lists, as `target_role_keys` and
 * `fixed_prices` do, being both JSON and nullable on update. A new nullable column that people may
 * empty therefore has to be considered here as well as in its table.
 */
export const plainDispatchers = [
  createRestDispatcher(unitOfMeasures, '/unit-of-measures', { nullPassthroughKeysOnUpdate: ['description'] }),
  createRestDispatcher(suppliers, '/suppliers', {
    nullPassthroughKeysOnUpdate: ['contact_person', 'phone', 'email', 'address', 'notes'],
  }),
  createRestDispatcher(productCategories, '/product-categories', {
    nullPassthroughKeysOnUpdate: ['description', 'icon_url', 'color', 'color_dark'],
  }),
  createRestDispatcher(productVariantGroups, '/product-variant-groups', {
    nullPassthroughKeysOnUpdate: ['option_name'],
  }),
  createRestDispatcher(productBatches, '/product-batches'),
  createRestDispatcher(inventoryCountPolicies, '/inventory-count-policies'),
  createRestDispatcher(memberships, '/memberships', { nullPassthroughKeysOnUpdate: ['description'] }),
  // Without a limit, access is unlimited.
  createRestDispatcher(membershipClassAccess, '/membership-class-access', {
    nullPassthroughKeysOnUpdate: ['monthly_limit'],
  }),
  createRestDispatcher(membershipAppointmentAccess, '/membership-appointment-access', {
    nullPassthroughKeysOnUpdate: ['monthly_limit'],
  }),
  createRestDispatcher(lockers, '/lockers', {
    extraBlacklistOnUpdate: ['status'],
    nullPassthroughKeysOnUpdate: [
      'daily_rental_price',
      'weekly_rental_price',
      'monthly_rental_price',
      'yearly_rental_price',
    ],
  }),
  createRestDispatcher(expenses, '/expenses', {
    extraBlacklist: ['status', 'created_by'],
    extraBlacklistOnUpdate: ['expense_type', 'session_id'],
    nullPassthroughKeysOnUpdate: ['received_by', 'payment_method', 'payment_reference', 'invoice_number', 'comments'],
  }),
  // Without a threshold, purchases need no approval.
  createRestDispatcher(expensePolicies, '/expense-policies', {
    nullPassthroughKeysOnUpdate: ['purchase_approval_threshold'],
  }),
  createRestDispatcher(taskTemplates, '/task-templates', {
    nullPassthroughKeysOnUpdate: ['description', 'recurrence_days', 'end_date', 'assigned_user_id', 'assigned_role_id'],
  }),
  createRestDispatcher(taskInstances, '/task-instances', {
    nullPassthroughKeysOnUpdate: ['completed_at', 'completed_by_user_id', 'completion_notes', 'description'],
  }),
  createRestDispatcher(gymChallenges, '/gym-challenges', {
    jsonKeys: ['prizes'],
    nullPassthroughKeysOnUpdate: ['description'],
  }),
  createRestDispatcher(announcementTemplates, '/announcement-templates', {
    jsonKeys: ['target_role_keys'],
    nullPassthroughKeysOnUpdate: ['category', 'target_role_keys'],
  }),
  createRestDispatcher(maintenanceProviders, '/maintenance-providers', {
    nullPassthroughKeysOnUpdate: ['company', 'email', 'specialty', 'notes'],
  }),
  createRestDispatcher(equipment, '/equipment', {
    nullPassthroughKeysOnUpdate: [
      'baseline_maintenance_at',
      'brand',
      'model',
      'serial_number',
      'location',
      'notes',
      'maintenance_interval_days',
      'photo_r2_key',
      'photo_mime_type',
    ],
  }),
  createRestDispatcher(maintenanceOrderAttachments, '/maintenance-order-attachments', {
    extraBlacklist: ['event_id', 'size_bytes', 'uploaded_by_user_id'],
  }),
  createRestDispatcher(corporateAgreements, '/corporate-agreements', {
    jsonKeys: ['allowed_membership_ids'],
    nullPassthroughKeysOnUpdate: [
      'manual_tier_id',
      'manual_tier_reason',
      'branch_id',
      'valid_from',
      'valid_until',
      'allowed_membership_ids',
      'inscription_percentage',
      'legal_name',
      'tax_id',
      'contact_name',
      'contact_email',
      'contact_phone',
    ],
  }),
  createRestDispatcher(corporateAgreementTiers, '/corporate-agreement-tiers', {
    jsonKeys: ['fixed_prices'],
    nullPassthroughKeysOnUpdate: ['label', 'percentage', 'fixed_prices', 'max_discount_amount'],
  }),
  createRestDispatcher(corporateAgreementMembers, '/corporate-agreement-members', {
    nullPassthroughKeysOnUpdate: [
      'revoked_at',
      'revoked_reason',
      'verification_expires_at',
      'verification_notes',
      'verification_evidence',
    ],
  }),
  createRestDispatcher(classTemplates, '/class-templates', { jsonKeys: ['equipment', 'week_days'] }),
  createRestDispatcher(instructors, '/instructors', {
    jsonKeys: ['specialties', 'certifications', 'working_hours'],
    nullPassthroughKeysOnUpdate: ['bio', 'certifications'],
  }),
];
