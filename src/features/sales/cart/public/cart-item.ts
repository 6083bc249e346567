/** A line of the point of sale's cart. Other screens build lines too: for lockers, class places and appointments. */
import { fromCents, multiplyCents, type Pesos, toCents } from '@/common/money/cents';
import type { DiscountCartLine } from '@/common/rules/sales/discount-rules';
import { TOPUP_LINE_NAME } from '@/common/rules/sales/phone-topups';
import type { CartItemType } from '@main/powersync/tables/enums';

export interface MembershipLineData {
  membershipId: string;
  membershipName: string;
  durationDays: number;
  description?: string | null;
}

interface LockerLineData {
  lockerId: string;
  lockerNumber?: string | null;
  rentalId?: string | null;
  productName?: string | null;
  price?: Pesos;
  period?: string | null;
  /** The client's user. */
  clientId?: string | null;
  clientMemberId?: string | null;
  clientName?: string | null;
  startDate?: string | null;
  endDate?: string | null;
}

interface ClassEnrollmentLineData {
  sessionId: string;
  sessionDate: string;
  sessionTime: string;
  templateId: string;
  templateName: string;
  instructorId?: string | null;
  instructorName?: string | null;
  enrollmentId?: string | null;
  memberId?: string | null;
  userId?: string | null;
  memberName?: string | null;
}

interface AppointmentLineData {
  appointmentId: string;
  specialistId?: string | null;
  specialistName?: string | null;
  serviceName?: string | null;
  duration?: number | null;
  appointmentDate: string;
  appointmentTime: string;
  clientId?: string | null;
  clientName?: string | null;
  memberId?: string | null;
  gymId?: string | null;
  branchId?: string | null;
}

interface FeeLineData {
  branchId: string;
  branchName: string;
  linkedMembershipId: string;
}

/** At most one of them, by the line's type. */
interface LineData {
  membershipData?: MembershipLineData;
  lockerData?: LockerLineData;
  classEnrollmentData?: ClassEnrollmentLineData;
  appointmentData?: AppointmentLineData;
}

export interface CartItem extends LineData {
  /**
   * A product's own id. Every other line has one made of its kind, the id of what it sells and its creation time, joined
   * by hyphens: "visit-1741540000000".
   */
  id: string;
  name: string;
  quantity: number;
  /** Of one unit, with VAT. */
  price: Pesos;
  /** Of one unit, without VAT; no total is computed from it. */
  basePrice: Pesos;
  taxRate: number;
  /** False for an exempt line. */
  taxable: boolean;
  /** Before any discount. */
  total: Pesos;
  itemType: CartItemType;
  categoryId?: string | null;
  isService?: boolean;
  /** These two count as true when absent. */
  isDiscountable?: boolean;
  categoryIsDiscountable?: boolean;
  /** A membership and its inscription or maintenance point at each other. */
  linkedItemId?: string | null;
  inscriptionData?: FeeLineData;
  maintenanceData?: FeeLineData;
  /** On a membership: its recent sales, to anybody, that this computer knew of when the line was added. */
  knownSales?: readonly string[];
  /** Where a class or an appointment takes place; only in a gym with several branches. */
  branchName?: string | null;
  /** On a class place that its owner had before the line was made, and keeps when the line leaves unpaid. */
  isKept?: boolean;
}

const SINGLE_TYPES: readonly CartItemType[] = [
  'LOCKER_RENTAL',
  'MEMBERSHIP',
  'INSCRIPTION',
  'MAINTENANCE',
  'CLASS_ENROLLMENT',
  'APPOINTMENT',
];

/** Whether the line stands for one locker, membership, fee, place or appointment, so that its quantity is always 1. */
export const isSingle = ({ itemType }: Pick<CartItem, 'itemType'>): boolean => SINGLE_TYPES.includes(itemType);

/** The server frees a locker that isn't paid, but not a class place. */
export const holdsPlace = ({ classEnrollmentData, isKept }: CartItem) =>
  Boolean(classEnrollmentData?.enrollmentId) && !isKept;

/** As a line that nobody charged in time: it is hidden, and its class place is given back when the till is next open. */
export const expired = (line: CartItem): CartItem => ({ ...line, id: line.id.replace(/\d{13}$/, '0'.repeat(13)) });

const lineTotal = (price: Pesos, quantity: number): Pesos => fromCents(multiplyCents(toCents(price), quantity));

export const withQuantity = (item: CartItem, quantity: number): CartItem => ({
  ...item,
  quantity,
  total: lineTotal(item.price, quantity),
});

export const discountLineOf = (item: CartItem): DiscountCartLine => ({
  itemType: item.itemType,
  name: item.name,
  quantity: item.quantity,
  unitPrice: item.price,
  productId: item.id,
  categoryId: item.categoryId ?? null,
  membershipId: item.membershipData?.membershipId ?? null,
  subtotal: item.total,
  isDiscountable: item.isDiscountable ?? true,
  categoryIsDiscountable: item.categoryIsDiscountable ?? true,
});

export const topupCartItem = (amount: Pesos, now = Date.now()): CartItem => ({
  id: `topup-${now}`,
  name: TOPUP_LINE_NAME,
  itemType: 'TOPUP',
  quantity: 1,
  price: amount,
  basePrice: amount,
  total: amount,
  taxRate: 0,
  taxable: false,
  isService: true,
  isDiscountable: false,
});
