/**
 * Which lines of a cart a discount may reduce, and by how much. The same for every source: promotion, coupon, loyalty,
 * employee and corporate agreement.
 */
import { type DayString, storedDay } from '@/common/days/calendar-days';
import type { TimeZone } from '@/common/days/time-zones';
import { compareCents, floorPesos, type Pesos, roundMoney, sumMoney, toCents } from '@/common/money/cents';
import type { CartItemType } from '@main/powersync/tables/enums';

const DEFAULT_FLAGS = {
  appliesToProducts: true,
  appliesToServices: true,
  appliesToMemberships: false,
  appliesToLockerRentals: false,
  appliesToInscriptions: false,
  appliesToMaintenance: false,
  appliesToClassEnrollments: true,
  appliesToAppointments: true,
  appliesToVisits: true,
};

export type AppliesToFlag = keyof typeof DEFAULT_FLAGS;
export type AppliesToFlags = Record<AppliesToFlag, boolean>;

/** The nine kinds of lines that a discount can be switched on for, in the order in which screens list them. */
export const APPLIES_TO_FLAGS = Object.keys(DEFAULT_FLAGS) as AppliesToFlag[];

/** The nine flags alone, out of any record that has them; a missing one takes its default. */
export const appliesToFlagsOf = (source: Partial<Record<AppliesToFlag, boolean | null>>): AppliesToFlags =>
  Object.fromEntries(APPLIES_TO_FLAGS.map((flag) => [flag, source[flag] ?? DEFAULT_FLAGS[flag]])) as AppliesToFlags;

/** These flags on, and the others off. */
export const onlyAppliesTo = (...flags: AppliesToFlag[]): AppliesToFlags =>
  Object.fromEntries(APPLIES_TO_FLAGS.map((flag) => [flag, flags.includes(flag)])) as AppliesToFlags;

export const FLAG_LABELS: Record<AppliesToFlag, string> = {
  appliesToProducts: 'Productos',
  appliesToServices: 'Servicios',
  appliesToMemberships: 'Membresías',
  appliesToLockerRentals: 'Lockers',
  appliesToInscriptions: 'Inscripciones',
  appliesToMaintenance: 'Mantenimiento',
  appliesToClassEnrollments: 'Clases',
  appliesToAppointments: 'Citas',
  appliesToVisits: 'Visitas',
};

/** "Productos · Visitas" */
export const appliesToSummary = (flags: Partial<AppliesToFlags>): string =>
  APPLIES_TO_FLAGS.flatMap((flag) => (flags[flag] ? FLAG_LABELS[flag] : [])).join(' · ') || 'Sin restricciones';

export interface DiscountAppliesTo extends AppliesToFlags {
  /** For this product only. */
  productId: string | null;
  /** For products of this category only. */
  categoryId: string | null;
  /** The plans whose memberships qualify; null for any, an empty list for none. */
  membershipIds: readonly string[] | null;
}

/** A cart line as discounts see it. */
export interface DiscountLine {
  itemType: CartItemType;
  /** The line's id, which for a product is the product's. */
  productId: string;
  categoryId: string | null;
  /** The plan of a membership. */
  membershipId: string | null;
  /** With VAT. */
  subtotal: Pesos;
  isDiscountable: boolean;
  categoryIsDiscountable: boolean;
}

export interface DiscountCartLine extends DiscountLine {
  name: string;
  quantity: number;
  /** With VAT. */
  unitPrice: Pesos;
}

/** A discount of any source, as far as its amount depends on it. */
export interface DiscountTerms extends Partial<DiscountAppliesTo> {
  discountType: 'FIXED_AMOUNT' | 'PERCENTAGE';
  /** Pesos or percent. */
  value: number;
  maxAmount?: Pesos | null;
  /** Bounds on what the eligible lines cost. */
  minimumPurchase?: Pesos | null;
  maximumPurchase?: Pesos | null;
  /** Down to whole pesos; otherwise to cents. */
  redondeo?: 'PESO_ABAJO';
}

/** A phone top-up is never discounted. */
const KINDS: Record<CartItemType, { flag?: AppliesToFlag; reason: string }> = {
  PRODUCT: { flag: 'appliesToProducts', reason: 'Productos no aplican' },
  SERVICE: { flag: 'appliesToServices', reason: 'Servicios no aplican' },
  MEMBERSHIP: { flag: 'appliesToMemberships', reason: 'Membresías no aplican' },
  LOCKER_RENTAL: { flag: 'appliesToLockerRentals', reason: 'Renta de lockers no aplica' },
  INSCRIPTION: { flag: 'appliesToInscriptions', reason: 'Inscripciones no aplican' },
  MAINTENANCE: { flag: 'appliesToMaintenance', reason: 'Mantenimiento no aplica' },
  CLASS_ENROLLMENT: { flag: 'appliesToClassEnrollments', reason: 'Clases no aplican' },
  APPOINTMENT: { flag: 'appliesToAppointments', reason: 'Citas no aplican' },
  VISIT: { flag: 'appliesToVisits', reason: 'Visitas no aplican' },
  TOPUP: { reason: 'Recargas no aplican' },
};

export function discountAppliesTo(discount: Partial<DiscountAppliesTo>): DiscountAppliesTo {
  const { productId = null, categoryId = null, membershipIds = null } = discount;
  return { ...appliesToFlagsOf(discount), productId, categoryId, membershipIds };
}

export type DiscountEligibility = { eligible: true } | { eligible: false; reason?: string };

/** Why the discount leaves the line out; undefined when it may reduce it. */
function exclusionReason(line: DiscountLine, appliesTo: DiscountAppliesTo): string | undefined {
  const { itemType, productId, categoryId, membershipId } = line;
  const { flag, reason } = KINDS[itemType];
  if (!line.isDiscountable) return itemType === 'TOPUP' ? reason : 'Producto excluido';
  if (!line.categoryIsDiscountable) return 'Categoría excluida';
  if (!flag || !appliesTo[flag]) return reason;
  const isProduct = itemType === 'PRODUCT';
  if (appliesTo.productId && !(isProduct && productId === appliesTo.productId))
    return 'El descuento es de otro producto';
  if (appliesTo.categoryId && !(isProduct && categoryId === appliesTo.categoryId))
    return 'El descuento es de otra categoría';
  const isOtherPlan = appliesTo.membershipIds && !appliesTo.membershipIds.includes(membershipId ?? '');
  if (itemType === 'MEMBERSHIP' && isOtherPlan) return 'Membresía no elegible para este descuento';
  return undefined;
}

function discountEligibility(line: DiscountLine, appliesTo: DiscountAppliesTo): DiscountEligibility {
  const reason = exclusionReason(line, appliesTo);
  return reason === undefined ? { eligible: true } : { eligible: false, reason };
}

export const isLineEligibleFor = (
  line: DiscountLine,
  discount: Partial<DiscountAppliesTo> | null | undefined,
): DiscountEligibility => (discount ? discountEligibility(line, discountAppliesTo(discount)) : { eligible: false });

export const subtotalOf = (lines: readonly Pick<DiscountLine, 'subtotal'>[]): Pesos =>
  sumMoney(lines.map(({ subtotal }) => subtotal));

export const eligibleSubtotal = (lines: readonly DiscountLine[], appliesTo: DiscountAppliesTo): Pesos =>
  subtotalOf(lines.filter((line) => discountEligibility(line, appliesTo).eligible));

export function discountAmount({ discountType, value, maxAmount, redondeo }: DiscountTerms, base: Pesos): Pesos {
  if (base <= 0) return 0;
  const full = discountType === 'FIXED_AMOUNT' ? Math.min(value, base) : (base * value) / 100;
  const capped = Math.min(full, maxAmount ?? Infinity);
  return redondeo === 'PESO_ABAJO' ? floorPesos(capped) : roundMoney(capped);
}

/** 0 when what the eligible lines cost lies outside the discount's bounds. */
export function cartDiscountAmount(discount: DiscountTerms, lines: readonly DiscountLine[]): Pesos {
  const base = eligibleSubtotal(lines, discountAppliesTo(discount));
  const { minimumPurchase, maximumPurchase } = discount;
  const isBelow = minimumPurchase != null && compareCents(toCents(base), toCents(minimumPurchase)) < 0;
  const isAbove = maximumPurchase != null && compareCents(toCents(base), toCents(maximumPurchase)) > 0;
  return isBelow || isAbove ? 0 : discountAmount(discount, base);
}

export function splitEligibleLines<Line extends DiscountLine>(
  lines: readonly Line[],
  discount: Partial<DiscountAppliesTo> | null | undefined,
) {
  if (!discount) return null;
  const appliesTo = discountAppliesTo(discount);
  const eligibleItems = lines.filter((line) => discountEligibility(line, appliesTo).eligible);
  const excludedItems = lines.flatMap((item) => {
    const reason = exclusionReason(item, appliesTo);
    return reason === undefined ? [] : { item, reason };
  });
  return {
    eligibleItems,
    excludedItems,
    eligibleSubtotal: subtotalOf(eligibleItems),
    excludedSubtotal: subtotalOf(excludedItems.map(({ item }) => item)),
    hasExcludedItems: excludedItems.length > 0,
  };
}

/** Each once, in the order of the lines. */
export const cartPlanIds = (lines: readonly DiscountLine[]): string[] => [
  ...new Set(lines.flatMap(({ itemType, membershipId }) => (itemType === 'MEMBERSHIP' && membershipId) || [])),
];

/** The plans in the cart: a discount that was priced for one set of them doesn't hold for another. */
export const cartMembershipKey = (lines: readonly DiscountLine[]): string => cartPlanIds(lines).toSorted().join(',');

/** Both days included. */
export function discountValidityDays(
  validFrom: string,
  validUntil: string,
  zone: TimeZone,
): { desde: DayString; hasta: DayString } {
  return { desde: validFrom.slice(0, 10), hasta: storedDay(validUntil, zone) };
}
