/** The rows that features pass around, under the names they go by. */

import type { cashRegisterSessions, cashRegisterTransactions, expensePolicies, expenses } from './cash.tables';
import type { RecordOf } from './define-table';
import type { appliedDiscounts, discounts, employeeDiscountConfig } from './discounts.tables';
import type {
  corporateAgreementMembers,
  corporateAgreements,
  corporateAgreementTiers,
  gymChallenges,
  gymChallengeWinners,
  loyaltyDiscountConfig,
} from './engagement.tables';
import type { branches, branchTicketBranding, gymBranding, gymDocuments } from './gym.tables';
import type {
  inventoryCountLines,
  inventoryCountPolicies,
  inventoryCounts,
  inventoryProjectionConfig,
} from './inventory.tables';
import type { equipment, maintenanceOrderEvents, maintenanceOrders, maintenanceProviders } from './maintenance.tables';
import type { members, membershipHistory, memberships } from './members.tables';
import type {
  inventoryAdjustments,
  productBatches,
  productCategories,
  productCosts,
  products,
  productVariantGroups,
  suppliers,
  unitOfMeasures,
} from './products.tables';
import type {
  purchaseOrderAttachments,
  purchaseOrderCosts,
  purchaseOrderEvents,
  purchaseOrderLineCosts,
  purchaseOrderLines,
  purchaseOrders,
} from './purchases.tables';
import type {
  loanItems,
  lockerPricingConfig,
  lockerRentals,
  lockers,
  memberLoans,
  taskInstances,
  taskTemplates,
} from './reception.tables';
import type { uploadDeadLetters } from './replica-only.tables';
import type { saleDetails, salePayments, sales } from './sales.tables';
import type {
  attendanceConfig,
  cashPayableEmployees,
  employeeAttendance,
  employeePaymentDisbursements,
  employeePayments,
  employeePositions,
  employeeSchedules,
} from './staff.tables';

/**
 * This is what `recordOf(branches, row)` returns. The type follows from the declaration, so a
 * column added, renamed or dropped there changes it here, and code that still uses the old
 * property stops compiling. Properties are in camel case: `maintenance_critical_days` is read as
 * `maintenanceCriticalDays`. The table is imported as a type only, so nothing of it is loaded at
 * run time.
 */
export type Branch = RecordOf<typeof branches>;
export type BranchTicketBranding = RecordOf<typeof branchTicketBranding>;
export type GymBranding = RecordOf<typeof gymBranding>;
export type GymDocument = RecordOf<typeof gymDocuments>;

export type AttendanceConfig = RecordOf<typeof attendanceConfig>;
/**
 * Comes from `employeeAttendance`; the settings for attendance are a separate record,
 * `AttendanceConfig`.
 */
export type AttendanceRecord = RecordOf<typeof employeeAttendance>;
export type CashPayableEmployee = RecordOf<typeof cashPayableEmployees>;
export type EmployeePayment = RecordOf<typeof employeePayments>;
export type EmployeePaymentDisbursement = RecordOf<typeof employeePaymentDisbursements>;
export type EmployeePosition = RecordOf<typeof employeePositions>;
export type EmployeeSchedule = RecordOf<typeof employeeSchedules>;

/** The member screens join the person to it. */
export type MemberRow = RecordOf<typeof members>;
/**
 * Narrowed to six properties, so a query that selects only those columns can fill it, and a full
 * history record fits it too. A screen that needs one more must add the key here and the column to
 * each query that builds a period. `Pick` accepts existing properties only, so renaming one of
 * these columns fails at compile time.
 */
export type MembershipPeriod = Pick<
  RecordOf<typeof membershipHistory>,
  'id' | 'startDate' | 'expirationDate' | 'status' | 'createdAt' | 'saleId'
>;
export type MembershipPlan = RecordOf<typeof memberships>;

export type LoanItem = RecordOf<typeof loanItems>;
export type Locker = RecordOf<typeof lockers>;
export type LockerPricingConfig = RecordOf<typeof lockerPricingConfig>;
export type LockerRental = RecordOf<typeof lockerRentals>;
export type MemberLoan = RecordOf<typeof memberLoans>;
export type TaskInstance = RecordOf<typeof taskInstances>;
export type TaskTemplate = RecordOf<typeof taskTemplates>;

export type Challenge = RecordOf<typeof gymChallenges>;
export type ChallengeWinner = RecordOf<typeof gymChallengeWinners>;
/**
 * A row of `corporateAgreementMembers`, not of the agreement, which is `CorporateAgreement`.
 */
export type CorporateAccreditation = RecordOf<typeof corporateAgreementMembers>;
export type CorporateAgreement = RecordOf<typeof corporateAgreements>;
export type CorporateAgreementTier = RecordOf<typeof corporateAgreementTiers>;
export type LoyaltyTier = RecordOf<typeof loyaltyDiscountConfig>;

/**
 * `metadata` arrives as JSON text, because `recordOf` doesn't parse it. A NULL `tax_rate` reads as
 * 0.16 and a NULL `tax_factor` as DESCONOCIDO, so a line without tax data still shows a rate;
 * check `taxFactor` before relying on it.
 */
export type SaleDetailRecord = RecordOf<typeof saleDetails>;
/**
 * When `netAmount` is null, use `amount`: a payment of 100 without a net amount counts as 100 net,
 * not as 0.
 */
export type SalePaymentRecord = RecordOf<typeof salePayments>;
/**
 * Includes the amounts, unlike a row of `sales_public`, so the two can't stand in for each other.
 * `paidAmount` and `remainingAmount` read as 0 when the row has NULL, and `vatBreakdown` and
 * `corporateSnapshot` are JSON text that the caller has to parse.
 */
export type SaleRecord = RecordOf<typeof sales>;

export type AppliedDiscountRecord = RecordOf<typeof appliedDiscounts>;
export type DiscountRecord = RecordOf<typeof discounts>;
export type EmployeeDiscountConfig = RecordOf<typeof employeeDiscountConfig>;

export type CashRegisterSession = RecordOf<typeof cashRegisterSessions>;
export type CashRegisterTransaction = RecordOf<typeof cashRegisterTransactions>;
export type Expense = RecordOf<typeof expenses>;
export type ExpensePolicy = RecordOf<typeof expensePolicies>;

export type Equipment = RecordOf<typeof equipment>;
export type MaintenanceOrder = RecordOf<typeof maintenanceOrders>;
export type MaintenanceOrderEvent = RecordOf<typeof maintenanceOrderEvents>;
export type MaintenanceProvider = RecordOf<typeof maintenanceProviders>;

export type InventoryAdjustment = RecordOf<typeof inventoryAdjustments>;
export type Product = RecordOf<typeof products>;
export type ProductBatch = RecordOf<typeof productBatches>;
export type ProductCategory = RecordOf<typeof productCategories>;
export type ProductCostMirror = RecordOf<typeof productCosts>;
export type ProductVariantGroup = RecordOf<typeof productVariantGroups>;
export type Supplier = RecordOf<typeof suppliers>;
export type UnitOfMeasure = RecordOf<typeof unitOfMeasures>;

export type CountPolicy = RecordOf<typeof inventoryCountPolicies>;
export type InventoryCount = RecordOf<typeof inventoryCounts>;
export type InventoryCountLine = RecordOf<typeof inventoryCountLines>;
export type ProjectionConfig = RecordOf<typeof inventoryProjectionConfig>;

export type PurchaseOrder = RecordOf<typeof purchaseOrders>;
export type PurchaseOrderAttachment = RecordOf<typeof purchaseOrderAttachments>;
/**
 * One record despite the plural. It is declared apart from `PurchaseOrder`, so code that needs
 * both has to read both tables.
 */
export type PurchaseOrderCosts = RecordOf<typeof purchaseOrderCosts>;
export type PurchaseOrderEvent = RecordOf<typeof purchaseOrderEvents>;
export type PurchaseOrderLine = RecordOf<typeof purchaseOrderLines>;
export type PurchaseOrderLineCosts = RecordOf<typeof purchaseOrderLineCosts>;

/**
 * `opsJson` is still text here and must be parsed before the operations can be tried again. A
 * `statusCode` of 0 is a refusal by the desk, not a server's answer, so a check for HTTP error
 * ranges misses it.
 */
export type DeadLetter = RecordOf<typeof uploadDeadLetters>;
