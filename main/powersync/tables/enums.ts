/**
 * The codes that text columns hold, in declared order. The replica accepts any text, so that a reader may meet a
 * value that isn't listed. A new one must be known to the server before a desk writes it.
 */

export const GYM_DOCUMENT_TYPES = ['REGULATIONS', 'CONTRACT', 'WAIVER', 'PRIVACY_NOTICE'] as const;
/**
 * Derived from the array, so a code added above joins the type by itself. The `as const` is what
 * keeps the literals: 'WAIVER' is accepted and 'waiver' is a compile error. Without it the type
 * would widen to string and misspelled codes would compile. The other pairs below work the same
 * way.
 */
export type GymDocumentType = (typeof GYM_DOCUMENT_TYPES)[number];

export const TAX_FACTORS = ['TASA', 'EXENTO', 'SIN_DESGLOSE'] as const;
export type TaxFactor = (typeof TAX_FACTORS)[number];

/**
 * The allowed_gender column of discounts takes its values from this list, so a code added here
 * also becomes one that a discount can be limited to.
 */
export const GENDERS = ['MALE', 'FEMALE', 'OTHER'] as const;
export type Gender = (typeof GENDERS)[number];

/**
 * The order isn't a ranking, and nothing in the list makes 'admin' include the other four.
 */
export const PERMISSION_LEVELS = ['create', 'read', 'update', 'delete', 'admin'] as const;
export type PermissionLevel = (typeof PERMISSION_LEVELS)[number];

/**
 * Monday comes first, so the index isn't the number that Date.getDay() or allowed_days_of_week
 * uses. Convert with (index + 1) % 7: MONDAY goes from 0 to 1 and SUNDAY from 6 to 0.
 */
export const WEEKDAYS = ['MONDAY', 'TUESDAY', 'WEDNESDAY', 'THURSDAY', 'FRIDAY', 'SATURDAY', 'SUNDAY'] as const;
export type Weekday = (typeof WEEKDAYS)[number];

export const EMPLOYEE_PAYMENT_STATUSES = ['PENDING', 'PARTIALLY_PAID', 'PAID', 'CANCELLED'] as const;
export type EmployeePaymentStatus = (typeof EMPLOYEE_PAYMENT_STATUSES)[number];

/**
 * Has CHECK but no CARD, the reverse of PAYMENT_METHODS, so the two lists can't stand in for each
 * other.
 */
export const EMPLOYEE_PAYMENT_METHODS = ['CASH', 'TRANSFER', 'CHECK'] as const;
export type EmployeePaymentMethod = (typeof EMPLOYEE_PAYMENT_METHODS)[number];

export const CLASS_TYPES = [
  'yoga',
  'spinning',
  'funcional',
  'crossfit',
  'pilates',
  'zumba',
  'boxeo',
  'hiit',
  'other',
] as const;
export type ClassType = (typeof CLASS_TYPES)[number];

/**
 * Unlike CLASS_TYPES there is no 'other', so a specialty outside these seven has no code. The
 * codes are unaccented and hyphenated; compare them exactly and keep display names elsewhere.
 */
export const SPECIALTY_TYPES = [
  'nutriologo',
  'fisioterapeuta',
  'medico-deportivo',
  'psicologo-deportivo',
  'traumatologo',
  'cardiologo',
  'endocrinologo',
] as const;
export type SpecialtyType = (typeof SPECIALTY_TYPES)[number];

/**
 * A test for EXPIRED alone misses four more codes that aren't ACTIVE: CANCELLED, SUSPENDED,
 * PENDING and FROZEN.
 */
export const MEMBERSHIP_STATUSES = ['ACTIVE', 'EXPIRED', 'CANCELLED', 'SUSPENDED', 'PENDING', 'FROZEN'] as const;
export type MembershipStatus = (typeof MEMBERSHIP_STATUSES)[number];

export const PAYMENT_METHODS = ['CASH', 'CARD', 'TRANSFER'] as const;
export type PaymentMethod = (typeof PAYMENT_METHODS)[number];

/**
 * ACTIVE is a membership status too. The types are plain string unions, so the compiler won't
 * notice if that value is passed from one to the other.
 */
export const ACCESS_CONTROL_STATUSES = ['NOT_SYNCED', 'REGISTERED', 'ACTIVE', 'INACTIVE', 'ERROR'] as const;
export type AccessControlStatus = (typeof ACCESS_CONTROL_STATUSES)[number];

export const ACCESS_TYPES = ['MEMBERSHIP', 'DAY_PASS', 'GUEST', 'EMPLOYEE'] as const;
export type AccessType = (typeof ACCESS_TYPES)[number];

/**
 * Runs from small to large. Sort by position in this array, since sorting the codes as text gives
 * LARGE, MEDIUM, SMALL.
 */
export const LOCKER_SIZES = ['SMALL', 'MEDIUM', 'LARGE'] as const;
export type LockerSize = (typeof LOCKER_SIZES)[number];

export const LOAN_ITEM_TYPES = ['EQUIPMENT', 'TOWEL', 'OTHER'] as const;
export type LoanItemType = (typeof LOAN_ITEM_TYPES)[number];

export const LOAN_CONDITIONS = ['NEW', 'GOOD', 'FAIR', 'DAMAGED', 'LOST'] as const;
export type LoanCondition = (typeof LOAN_CONDITIONS)[number];

/**
 * A loan can leave ACTIVE as LOST or DAMAGED, so "not ACTIVE" doesn't mean RETURNED. Those two
 * codes also occur in LOAN_CONDITIONS, which describes the item and not the loan.
 */
export const MEMBER_LOAN_STATUSES = ['ACTIVE', 'RETURNED', 'LOST', 'DAMAGED'] as const;
export type MemberLoanStatus = (typeof MEMBER_LOAN_STATUSES)[number];

/**
 * Highest first, whereas PURCHASE_ORDER_PRIORITIES runs from LOW to HIGH and has NORMAL in place
 * of MEDIUM. HIGH is at 0 here and at 2 there, so one sort by index can't serve both.
 */
export const TASK_PRIORITIES = ['HIGH', 'MEDIUM', 'LOW'] as const;
export type TaskPriority = (typeof TASK_PRIORITIES)[number];

export const TASK_COLORS = ['red', 'orange', 'yellow', 'green', 'blue', 'purple', 'default'] as const;
export type TaskColor = (typeof TASK_COLORS)[number];

/**
 * No code stands for an expired verification. An ACTIVE accreditation may be past its
 * verification_expires_at, so check the date as well as the status.
 */
export const ACCREDITATION_STATUSES = ['ACTIVE', 'SUSPENDED', 'REVOKED'] as const;
export type AccreditationStatus = (typeof ACCREDITATION_STATUSES)[number];

export const CHALLENGE_METRICS = ['entrenamientos', 'volumen_kg', 'series', 'minutos', 'asistencias'] as const;
export type ChallengeMetric = (typeof CHALLENGE_METRICS)[number];

export const CHALLENGE_KINDS = ['individual', 'collective'] as const;
export type ChallengeKind = (typeof CHALLENGE_KINDS)[number];

/**
 * To learn whether any validation is required, compare with 'none'; a test for 'start' alone
 * misses 'start_and_finish'.
 */
export const CHALLENGE_VALIDATIONS = ['none', 'start', 'start_and_finish'] as const;
export type ChallengeValidation = (typeof CHALLENGE_VALIDATIONS)[number];

export const CHALLENGE_STATUSES = ['DRAFT', 'PUBLISHED', 'CANCELLED'] as const;
export type ChallengeStatus = (typeof CHALLENGE_STATUSES)[number];

/**
 * PAYMENT_METHODS plus MIXED. A sale's method is assignable to PaymentMethod only once MIXED has
 * been ruled out.
 */
export const SALE_PAYMENT_METHODS = ['CASH', 'CARD', 'TRANSFER', 'MIXED'] as const;
export type SalePaymentMethod = (typeof SALE_PAYMENT_METHODS)[number];

export const SALE_STATUSES = ['COMPLETED', 'CANCELLED', 'PENDING'] as const;
export type SaleStatus = (typeof SALE_STATUSES)[number];

/**
 * Lower case, unlike the payment statuses of employees, where the middle code is also
 * PARTIALLY_PAID instead of 'partial'. Comparing 'paid' with 'PAID' fails, so map between the two
 * explicitly.
 */
export const PAYMENT_STATUSES = ['pending', 'partial', 'paid'] as const;
export type PaymentStatus = (typeof PAYMENT_STATUSES)[number];

/**
 * Tells where a discount came from, while discount_type tells its form. Only LOYALTY occurs in
 * both; a CORPORATE discount carries a form such as PERCENTAGE in its discount_type.
 */
export const DISCOUNT_SOURCE_TYPES = ['MANUAL', 'COUPON', 'AUTOMATIC', 'LOYALTY', 'CORPORATE', 'EMPLOYEE'] as const;
export type DiscountSourceType = (typeof DISCOUNT_SOURCE_TYPES)[number];

/**
 * The first nine codes each have an applies_to_ flag in the discounts table; TOPUP has none, so a
 * lookup from item type to flag must handle it separately.
 */
export const CART_ITEM_TYPES = [
  'PRODUCT',
  'MEMBERSHIP',
  'SERVICE',
  'LOCKER_RENTAL',
  'INSCRIPTION',
  'MAINTENANCE',
  'CLASS_ENROLLMENT',
  'APPOINTMENT',
  'VISIT',
  'TOPUP',
] as const;
export type CartItemType = (typeof CART_ITEM_TYPES)[number];

/**
 * PAUSED is neither OPEN nor CLOSED, and a RECONCILED session no longer matches CLOSED, so a query
 * for finished sessions has to name both end codes.
 */
export const CASH_SESSION_STATUSES = ['OPEN', 'PAUSED', 'CLOSED', 'RECONCILED'] as const;
export type CashSessionStatus = (typeof CASH_SESSION_STATUSES)[number];

export const CASH_TRANSACTION_TYPES = ['SALE_PAYMENT', 'RETURN', 'CASH_IN', 'CASH_OUT'] as const;
export type CashTransactionType = (typeof CASH_TRANSACTION_TYPES)[number];

export const EXPENSE_CATEGORIES = ['MAINTENANCE', 'SERVICES', 'INVENTORY', 'PAYROLL', 'MARKETING', 'OTHERS'] as const;
export type ExpenseCategory = (typeof EXPENSE_CATEGORIES)[number];

export const EXPENSE_STATUSES = ['PENDING', 'APPROVED', 'PAID', 'REJECTED', 'CANCELLED'] as const;
export type ExpenseStatus = (typeof EXPENSE_STATUSES)[number];

export const EXPENSE_PAYMENT_METHODS = ['CASH', 'CARD', 'TRANSFER', 'CHECK'] as const;
export type ExpensePaymentMethod = (typeof EXPENSE_PAYMENT_METHODS)[number];

export const EXPENSE_TYPES = ['PETTY_CASH', 'GENERAL'] as const;
export type ExpenseType = (typeof EXPENSE_TYPES)[number];

/**
 * PAYROLL also occurs in EXPENSE_CATEGORIES, so the code alone doesn't tell which list a category
 * belongs to; look at the expense type too.
 */
export const PETTY_CASH_CATEGORIES = [
  'SUPPLIES',
  'MINOR_MAINTENANCE',
  'TRAVEL',
  'LOCAL_PROMOTION',
  'STATIONERY',
  'PAYROLL',
  'CLEANING',
  'SUPPLIERS',
  'OTHER_PETTY',
] as const;
export type PettyCashCategory = (typeof PETTY_CASH_CATEGORIES)[number];

export const BATCH_RESOLUTIONS = ['REMOVED_EXPIRED', 'ACKNOWLEDGED'] as const;
export type BatchResolution = (typeof BATCH_RESOLUTIONS)[number];

/**
 * Includes SALE and PURCHASE, so filter by type when only hand-made corrections are wanted.
 * CORRECTION and TRANSFER don't say whether stock went up or down.
 */
export const INVENTORY_ADJUSTMENT_TYPES = [
  'SHRINKAGE',
  'CORRECTION',
  'DAMAGE',
  'EXPIRATION',
  'THEFT',
  'GAIN',
  'TRANSFER',
  'SALE',
  'PURCHASE',
  'OTHER',
] as const;
export type InventoryAdjustmentType = (typeof INVENTORY_ADJUSTMENT_TYPES)[number];

export const INVENTORY_COUNT_SCOPES = ['CYCLE_ABC', 'FULL', 'CATEGORY', 'SPOT', 'FOLLOW_UP'] as const;
export type InventoryCountScope = (typeof INVENTORY_COUNT_SCOPES)[number];

export const INVENTORY_COUNT_STATUSES = ['SUBMITTED', 'APPLIED', 'PENDING_REVIEW'] as const;
export type InventoryCountStatus = (typeof INVENTORY_COUNT_STATUSES)[number];

export const COUNT_SELECTION_REASONS = [
  'CYCLE',
  'WATCH',
  'NEVER_COUNTED',
  'NEGATIVE_STOCK',
  'STARVATION',
  'BOOTSTRAP',
  'MANUAL_ADD',
] as const;
export type CountSelectionReason = (typeof COUNT_SELECTION_REASONS)[number];

/**
 * These belong to single lines. The code for waiting is PENDING_APPROVAL here but PENDING_REVIEW
 * for a whole count.
 */
export const COUNT_LINE_STATUSES = [
  'NOT_FOUND',
  'MATCHED',
  'AUTO_ADJUSTED',
  'PENDING_APPROVAL',
  'VOIDED',
  'APPROVED',
  'REJECTED',
  'RECOUNT_REQUESTED',
] as const;
export type CountLineStatus = (typeof COUNT_LINE_STATUSES)[number];

export const COUNT_LINE_REASONS = [
  'BREAKAGE',
  'EXPIRED',
  'UNREGISTERED_SALE',
  'THEFT_SUSPECTED',
  'RECEIVING_ERROR',
  'MISCOUNT_PREVIOUS',
  'TRANSFER',
  'UNREGISTERED_PURCHASE',
  'UNKNOWN',
] as const;
/**
 * The type's name doesn't follow the array's, so search for both when changing these codes.
 */
export type CountDifferenceReason = (typeof COUNT_LINE_REASONS)[number];

export const INSTRUCTOR_STATUSES = ['active', 'inactive', 'vacation'] as const;
export type InstructorStatus = (typeof INSTRUCTOR_STATUSES)[number];

export const CLASS_DIFFICULTIES = ['principiante', 'intermedio', 'avanzado', 'todos'] as const;
export type ClassDifficulty = (typeof CLASS_DIFFICULTIES)[number];

export const CLASS_FREQUENCIES = ['once', 'daily', 'weekly', 'biweekly', 'monthly'] as const;
export type ClassFrequency = (typeof CLASS_FREQUENCIES)[number];

export const CLASS_TEMPLATE_STATUSES = ['active', 'paused', 'archived'] as const;
export type ClassTemplateStatus = (typeof CLASS_TEMPLATE_STATUSES)[number];

export const CLASS_SESSION_STATUSES = ['scheduled', 'cancelled', 'completed'] as const;
export type ClassSessionStatus = (typeof CLASS_SESSION_STATUSES)[number];

/**
 * A filter that only drops 'cancelled' keeps 'pending' and 'waitlisted' along with 'confirmed';
 * ask for 'confirmed' when counting places taken.
 */
export const CLASS_ENROLLMENT_STATUSES = ['confirmed', 'pending', 'cancelled', 'waitlisted'] as const;
export type ClassEnrollmentStatus = (typeof CLASS_ENROLLMENT_STATUSES)[number];

/**
 * 'no-show' has a hyphen, so as an object key it needs quotes.
 */
export const APPOINTMENT_STATUSES = ['pending', 'confirmed', 'completed', 'cancelled', 'no-show'] as const;
export type AppointmentStatus = (typeof APPOINTMENT_STATUSES)[number];

// Columns with these codes declare no list: the server may add to them.

export const ABC_CLASSES = ['A', 'B', 'C', 'Z'] as const;
/**
 * Describes the known codes only. As the server may send others, a switch over this type or those
 * that follow needs a default branch even when the compiler finds it exhaustive.
 */
export type AbcClass = (typeof ABC_CLASSES)[number];

export const PURCHASE_ORDER_STATUSES = [
  'PENDING_APPROVAL',
  'REQUESTED',
  'PREPARING',
  'SHIPPED',
  'RECEIVED',
  'CANCELLED',
] as const;
export type PurchaseOrderStatus = (typeof PURCHASE_ORDER_STATUSES)[number];

export const PURCHASE_ORDER_PRIORITIES = ['LOW', 'NORMAL', 'HIGH'] as const;
export type PurchaseOrderPriority = (typeof PURCHASE_ORDER_PRIORITIES)[number];

export const PURCHASE_ORDER_CHANNELS = ['PORTAL', 'WHATSAPP'] as const;
export type PurchaseOrderChannel = (typeof PURCHASE_ORDER_CHANNELS)[number];

/**
 * Only SHIPPED, RECEIVED and CANCELLED are order statuses as well. The other kinds, such as
 * APPROVED or SENT, can't be copied into an order's status.
 */
export const PURCHASE_ORDER_EVENT_KINDS = [
  'CREATED',
  'SHIPPING_CHANGED',
  'SUBMITTED_FOR_APPROVAL',
  'APPROVED',
  'REJECTED',
  'SENT',
  'SEEN',
  'ACCEPTED',
  'ADJUSTED',
  'CHANGES_REVIEWED',
  'SHIPPED',
  'DECLINED',
  'MANUAL_STATUS',
  'PRIORITY_CHANGED',
  'REASSIGNED',
  'PAYMENT',
  'RECEIVED',
  'CANCELLED',
  'COMMENT',
] as const;
export type PurchaseOrderEventKind = (typeof PURCHASE_ORDER_EVENT_KINDS)[number];

/**
 * There is no status for an order on hold; holding and resuming appear only as event kinds.
 */
export const MAINTENANCE_ORDER_STATUSES = ['REQUESTED', 'IN_PROGRESS', 'COMPLETED', 'CANCELLED'] as const;
export type MaintenanceOrderStatus = (typeof MAINTENANCE_ORDER_STATUSES)[number];

/**
 * COMPLETED need not be the last event, since CONFIRMED and REOPENED are kinds of their own. Take
 * the current state from the order's status and not from the presence of an event.
 */
export const MAINTENANCE_ORDER_EVENT_KINDS = [
  'CREATED',
  'ASSIGNED',
  'UNASSIGNED',
  'ESTIMATE',
  'SEEN',
  'ACCEPTED',
  'SCHEDULED',
  'DECLINED',
  'STARTED',
  'ON_HOLD',
  'HOLD_APPROVED',
  'HOLD_REJECTED',
  'RESUMED',
  'COMPLETED',
  'CONFIRMED',
  'REOPENED',
  'CANCELLED',
  'PRIORITY_CHANGED',
  'COMMENT',
] as const;
export type MaintenanceOrderEventKind = (typeof MAINTENANCE_ORDER_EVENT_KINDS)[number];
