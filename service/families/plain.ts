/*
 * Builds the routes of tables whose rows need little more than storing, from a list of
 * descriptions. plainFamily turns one description into handlers that read the body against a field
 * list and pass the row to the shared create, change and delete helpers. Two optional hooks add
 * behaviour: `stamp` supplies columns on creation, and `keep` can stop a deletion by throwing. The
 * descriptions are expanded once, when the module loads, and merged into plainRoutes; other
 * families can call plainFamily for a table of their own.
 */
import { expensePolicies, expenses } from '@main/powersync/tables/cash.tables';
/** Families whose rows are only stored: one line names a family's path, its table and what a body may carry. */
import type { TableDefinition } from '@main/powersync/tables/define-table';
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
import { classSessions, classTemplates, instructors } from '@main/powersync/tables/schedule.tables';
import { Refusal } from '../core/errors';
import { fieldsOf, readFields, requireColumns } from '../core/fields';
import { gymDay } from '../core/gym-days';
import { changeRow, createRow, deleteRow } from '../core/resources';
import type { Call, Routes } from '../core/routes';
import type { Row } from '../core/rows';

interface PlainFamily {
  /**
   * Starts with a slash and ends without one, because '/:id' is appended to it for changes and
   * deletions.
   */
  path: string;
  /**
   * The names in `fields` and `onlyNew` are resolved against this table, and the handlers write to
   * it.
   */
  table: TableDefinition;
  /** What a body may carry. */
  fields: string;
  /** What only the body of a creation may carry. */
  onlyNew?: string;
  /** The server makes and ends these rows; a desk only changes them. */
  changesOnly?: true;
  /** What the server notes on creation. */
  stamp?: (call: Call) => Row;
  /** Refuses the deletion of a row that is still needed. */
  keep?: (call: Call, id: string) => void;
}

/**
 * Returns a function instead of a value, because the list below is built before any call exists;
 * the user is read from the session of the call being served. The column is given by its name in
 * the table, unlike the camel-case names in `fields`.
 */
const byCaller =
  (column: string) =>
  ({ session }: Call) => ({ [column]: session.userId });

/**
 * A plan counts as held while an active or frozen period of it hasn't run out. The comparison is
 * inclusive, so a period that expires today still blocks the deletion, while one that expired
 * yesterday doesn't.
 */
function keepHeldPlan(call: Call, id: string): void {
  const held = call.store.get(
    `SELECT 1 FROM "MEMBERSHIP_HISTORY"
     WHERE membership_id = ? AND status IN ('ACTIVE', 'FROZEN') AND expiration_date >= ? AND deleted_at IS NULL`,
    id,
    gymDay(call),
  );
  // The message points to the way out: `isActive` is among the plan's changeable fields, so a
  // PATCH can switch it off while its periods run on.
  if (held) throw new Refusal(409, 'Hay socios con este plan: desactívalo en vez de borrarlo', { code: 'PLAN_EN_USO' });
}

/**
 * Field names are separated by spaces, so a list that is split over several literals needs a space
 * at the end of each piece but the last; without it two names would fuse into one. Paths must
 * differ from each other, since a repeated one would replace the earlier handlers.
 */
const families: PlainFamily[] = [
  { path: '/unit-of-measures', table: unitOfMeasures, fields: 'name abbreviation description isActive' },
  { path: '/suppliers', table: suppliers, fields: 'name contactPerson phone email address notes isActive' },
  {
    path: '/product-categories',
    table: productCategories,
    fields: 'name description iconUrl color colorDark isActive isDiscountable',
  },
  { path: '/product-variant-groups', table: productVariantGroups, fields: 'name optionName' },
  {
    path: '/product-batches',
    table: productBatches,
    fields: 'productId quantity expirationDate status resolutionType resolvedAt resolvedBy notes',
  },
  {
    path: '/inventory-count-policies',
    table: inventoryCountPolicies,
    fields:
      'cadenceDays graceDays intervalDaysA intervalDaysB intervalDaysC maxSkusPerSession paretoCutA paretoCutB ' +
      'rotationWindowDays heldValueFloorB smallCatalogThreshold starvationDays starvationQuota watchDays ' +
      'watchIntervalDays watchCleanStreak watchLookbackDays toleranceUnits toleranceValue isEnabled',
  },
  {
    path: '/memberships',
    table: memberships,
    fields: 'name description price durationDays hasClassAccess hasTrainerAccess hasMobileAppAccess isActive',
    keep: keepHeldPlan,
  },
  { path: '/membership-class-access', table: membershipClassAccess, fields: 'membershipId classType monthlyLimit' },
  {
    path: '/membership-appointment-access',
    table: membershipAppointmentAccess,
    fields: 'membershipId specialtyType monthlyLimit',
  },
  {
    path: '/lockers',
    table: lockers,
    fields:
      'branchId number size dailyRentalPrice weeklyRentalPrice monthlyRentalPrice yearlyRentalPrice ' +
      'reservedUntil reservedBy',
    onlyNew: 'status',
  },
  {
    path: '/expenses',
    table: expenses,
    fields:
      'branchId authorizedBy receivedBy concept amount category date comments paymentMethod invoiceNumber receiptUrl ' +
      'paidAt paymentReference dueDate paidBy approvedBy approvedAt pettyCashCategory transactionId',
    onlyNew: 'expenseType sessionId',
    stamp: byCaller('created_by'),
  },
  {
    path: '/expense-policies',
    table: expensePolicies,
    fields: 'receptionLookbackDays receptionLookaheadDays purchaseApprovalThreshold',
  },
  {
    path: '/task-templates',
    table: taskTemplates,
    fields:
      'title description priority color recurrenceType recurrenceDays assignmentType assignedUserId assignedRoleId ' +
      'startDate endDate isActive',
  },
  {
    path: '/task-instances',
    table: taskInstances,
    fields:
      'templateId title description priority color scheduledDate assignedUserId status completedAt completedByUserId ' +
      'completionNotes',
  },
  {
    path: '/announcement-templates',
    table: announcementTemplates,
    fields: 'title body category targetRoleKeys',
    stamp: byCaller('created_by_user_id'),
  },
  {
    path: '/maintenance-providers',
    table: maintenanceProviders,
    fields: 'name company phone email specialty notes isActive',
  },
  {
    path: '/equipment',
    table: equipment,
    fields:
      'branchId name category brand model serialNumber location maintenanceIntervalDays baselineMaintenanceAt ' +
      'photoR2Key photoMimeType status notes isActive',
  },
  {
    path: '/maintenance-order-attachments',
    table: maintenanceOrderAttachments,
    fields: 'orderId r2Key mimeType uploadedByKind',
    stamp: byCaller('uploaded_by_user_id'),
  },
  {
    path: '/corporate-agreements',
    table: corporateAgreements,
    fields:
      'branchId name legalName taxId code contactName contactEmail contactPhone benefitType appliesToMemberships ' +
      'appliesToInscriptions appliesToMaintenance allowedMembershipIds inscriptionBenefit inscriptionPercentage ' +
      'verificationValidDays requiresEvidence countingGraceDays validFrom validUntil isActive manualTierId ' +
      'manualTierReason',
  },
  {
    path: '/corporate-agreement-tiers',
    table: corporateAgreementTiers,
    fields: 'agreementId minMembers label percentage fixedPrices maxDiscountAmount sortOrder isActive',
  },
  {
    path: '/corporate-agreement-members',
    table: corporateAgreementMembers,
    fields:
      'agreementId memberId employeeNumber status verifiedAt verificationEvidence verificationNotes ' +
      'verificationExpiresAt revokedAt revokedReason',
    stamp: byCaller('verified_by_id'),
  },
  {
    path: '/class-templates',
    table: classTemplates,
    fields:
      'branchId name type description instructorId difficulty duration location maxCapacity equipment frequency ' +
      'weekDays startDate endDate startTime endTime lastGeneratedDate classPrice classTaxRate status',
  },
  {
    path: '/class-sessions',
    table: classSessions,
    fields: 'date startTime endTime maxCapacity notes substituteInstructorId branchId',
    changesOnly: true,
  },
  {
    path: '/instructors',
    table: instructors,
    fields: 'branchId userId photo bio specialties certifications workingHours rating status',
  },
  {
    path: '/gym-challenges',
    table: gymChallenges,
    fields:
      'title description metric goal kind startsAt endsAt requiresValidation prizes status nuboChallengeId ' +
      'nuboDeliveryStatus',
  },
];

/**
 * For '/lockers' this gives 'PATCH /lockers/:id', 'POST /lockers' and 'DELETE /lockers/:id'. The
 * field lists are resolved here once, and each handler keeps using them for its calls.
 */
export function plainFamily({ path, table, fields, onlyNew, changesOnly, stamp, keep }: PlainFamily): Routes {
  // Leaves out `id` and the `onlyNew` names: a locker's status, for instance, can be given when it
  // is created but isn't in the list for a PATCH.
  const changeable = fieldsOf(table, fields);
  // A creation may also carry the row's id. The filter drops a missing `onlyNew`, so that joining
  // doesn't leave a stray space at the end of the names.
  const initial = fieldsOf(table, ['id', fields, onlyNew].filter(Boolean).join(' '));
  const change: Routes = {
    [`PATCH ${path}/:id` as const]: (call: Call) =>
      changeRow(call, table, call.params.id!, readFields(call.body, changeable)),
  };
  // Returning here leaves the family without POST and DELETE, so `onlyNew`, `stamp` and `keep`
  // have no effect together with `changesOnly`.
  if (changesOnly) return change;
  return {
    ...change,
    [`POST ${path}` as const]: (call: Call) => {
      const row = readFields(call.body, initial);
      // Runs before the stamp is added, and only on creation: a PATCH has no such check and may
      // carry just the fields that change.
      requireColumns(row, initial);
      // The body's row is spread last and would win over the stamp. The stamped columns therefore
      // have to stay out of `fields` and `onlyNew`, as they do in the four families that use
      // byCaller; otherwise a desk could name another user.
      return createRow(call, table, { ...stamp?.(call), ...row }).record;
    },
    [`DELETE ${path}/:id` as const]: (call: Call) => {
      // Has to come before the deletion, because `keep` refuses by throwing and its result is
      // ignored.
      keep?.(call, call.params.id!);
      return deleteRow(call, table, call.params.id!);
    },
  };
}

/**
 * The families are merged in list order into a single table of handlers.
 */
export const plainRoutes: Routes = Object.assign({}, ...families.map(plainFamily));
