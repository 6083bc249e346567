/** A charged cart as the rows of the replica: the sale, its lines and its payments. */
import { fromCents, maxCents, multiplyCents, sumMoney, toCents } from '@/common/money/cents';
import { vatIn } from '@/common/rules/sales/cart-totals';
import { TOPUP_LINE_NAME, topupCost } from '@/common/rules/sales/phone-topups';
import {
  aggregatePaymentMethod,
  cashReceivedAndChange,
  paymentStateOf,
  withoutChange,
} from '@/common/rules/sales/sale-payments';
import { isUuid } from '@/common/text/uuid';
import type { CartItem } from '@/features/sales/cart/public/cart-item';
import type { CartItemType } from '@main/powersync/tables/enums';
import type { SaleDetailRecord, SalePaymentRecord, SaleRecord } from '@main/powersync/tables/row-types';
import type { SaleRequest } from './public/sale-request';

/**
 * Seconds and their fraction may be missing, the zone may not: 2025-03-09T18:00Z passes,
 * 2025-03-09T18:00:00 does not. This checks the shape only, so a month 13 gets through here.
 */
const ISO_INSTANT = /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}(:\d{2}(\.\d+)?)?(Z|[+-]\d{2}:?\d{2})$/;

/** Null for a text that is no instant: without its zone a time would be read on this computer's clock. */
function normalizeChargedAt(text: string | undefined): string | null {
  const instant = text && ISO_INSTANT.test(text) ? new Date(text) : null;
  // An impossible date has to be caught first, since toISOString throws on it. The result is in
  // UTC with milliseconds: 2025-03-09T12:00-06:00 becomes 2025-03-09T18:00:00.000Z.
  return instant && !Number.isNaN(instant.getTime()) ? instant.toISOString() : null;
}

interface SoldThing {
  name?: (item: CartItem) => string | null | undefined;
  /** Where it has no name of its own. */
  kind: string;
  /**
   * What the line refers to. Kinds without this function are stored with a null reference.
   */
  id?: (item: CartItem) => string | null | undefined;
}

/**
 * Being a Record over the item types, this table stops compiling when a new type has no entry.
 * Names are trimmed so that a blank one turns into an empty text and the line falls back to its
 * kind.
 */
const SOLD: Record<CartItemType, SoldThing> = {
  PRODUCT: { kind: 'Producto', name: (item) => item.name.trim(), id: (item) => item.id },
  SERVICE: { kind: 'Servicio', name: (item) => item.name.trim(), id: (item) => item.id },
  MEMBERSHIP: {
    kind: 'Membresía',
    name: (item) => item.membershipData?.membershipName,
    // The id comes from the membership's data, not from the cart item, whose own id need not be a
    // UUID.
    id: (item) => item.membershipData?.membershipId,
  },
  LOCKER_RENTAL: {
    kind: 'Renta de casillero',
    // Without a number this gives an empty value rather than "Casillero undefined", and the kind
    // is used instead.
    name: ({ lockerData }) => lockerData?.lockerNumber && `Casillero ${lockerData.lockerNumber}`,
    id: (item) => item.lockerData?.lockerId,
  },
  CLASS_ENROLLMENT: {
    kind: 'Inscripción a clase',
    name: (item) => item.classEnrollmentData?.templateName,
    id: (item) => item.classEnrollmentData?.enrollmentId,
  },
  APPOINTMENT: {
    kind: 'Cita',
    name: (item) => item.appointmentData?.serviceName,
    id: (item) => item.appointmentData?.appointmentId,
  },
  INSCRIPTION: { kind: 'Inscripción' },
  MAINTENANCE: { kind: 'Mantenimiento' },
  VISIT: { kind: 'Visita' },
  TOPUP: { kind: TOPUP_LINE_NAME },
};

/** What the line sold; an id that the server can't take is left out rather than lose the sale. */
function saleLineReference(item: CartItem): string | null {
  const id = SOLD[item.itemType].id?.(item);
  if (!id) return null;
  if (isUuid(id)) return id;
  // The stored null looks the same as that of a line which never had an id, so only this warning
  // tells what was dropped.
  console.warn(
    `[sales] itemReferenceId descartado por no ser UUID (itemType=${item.itemType}, valor="${id}"). Se registra la venta con referencia nula para no perderla.`,
  );
  return null;
}

/** What the server needs to carry out the line, beyond its price. */
function saleLineMetadata(item: CartItem, position: number, opensOn: string | undefined, buyerId?: string | null) {
  const { membershipData, lockerData, classEnrollmentData, appointmentData } = item;
  // The first data present wins. A locker without a client of its own gets the sale's buyer, and
  // an enrollment that has no id yet is passed over.
  const data =
    membershipData ??
    (lockerData && { ...lockerData, clientId: lockerData.clientId ?? buyerId }) ??
    (classEnrollmentData?.enrollmentId ? classEnrollmentData : appointmentData);
  if (item.itemType !== 'MEMBERSHIP') return data ?? null;
  // A membership gets an object even when it has no data, because its position is always noted.
  // The position counts from zero: the second line of the cart has 1. The day of provisional
  // access is added only if there is one.
  return { ...data, ...(opensOn && { accesoProvisional: opensOn }), posicionEnTicket: position };
}

export interface SaleRows {
  sale: SaleRecord;
  details: SaleDetailRecord[];
  payments: SalePaymentRecord[];
}

/** `topupRate`: the branch's commission on phone top-ups, in percent. */
export function saleRowsOf(request: SaleRequest, gymId: string | null, topupRate: number | null): SaleRows {
  const { items, totals, status = 'COMPLETED', discountInfo } = request;
  // Takes the change out of what was handed over: 100 in cash and 50 by card for a total of 120
  // become 70 and 50. The state below must be worked out from these amounts, or the sale would
  // count as paid with 150.
  const payments = withoutChange(request.payments, totals.total);
  const state = paymentStateOf(totals.total, sumMoney(payments.map(({ amount }) => amount)));
  // Needs the payments as requested, since the change is already gone from the others. In the same
  // example it gives 100 received and 30 of change. A pending sale records neither.
  const handedOver = status === 'PENDING' ? {} : cashReceivedAndChange(request.payments, totals.total);
  // One instant for the sale, its lines and its payments. The reader of a sale recognises a
  // payment made at checkout by its createdAt being equal to the sale's, so they must not take the
  // clock separately.
  const chargedAt = normalizeChargedAt(request.cobradaEl) ?? new Date().toISOString();
  // A sale that is not fully paid passes no day on, so its memberships carry no provisional
  // access.
  const opensOn = state.paymentStatus === 'paid' ? request.abreLaPuertaEl : undefined;
  const common = { gymId, isSynced: false, createdAt: chargedAt, updatedAt: chargedAt, deletedAt: null };
  // The id is made here because lines and payments refer to it before any server has seen the
  // sale.
  const sale: SaleRecord = {
    ...common,
    ...state,
    id: crypto.randomUUID(),
    folio: null,
    userId: request.userId ?? null,
    employeeId: request.employeeId ?? null,
    cashierUserId: request.cashierUserId ?? null,
    branchId: request.branchId,
    sessionId: request.sessionId ?? null,
    subtotal: totals.subtotal,
    subtotalExempt: 0,
    subtotalTaxed: 0,
    discount: totals.discount,
    vat: totals.vat,
    vatBreakdown: null,
    total: totals.total,
    paymentMethod: aggregatePaymentMethod(payments),
    cashReceived: handedOver.cashReceived ?? null,
    change: handedOver.change ?? null,
    status,
    notes: request.notes ?? null,
    discountSourceType: discountInfo?.discountType ?? null,
    discountId: discountInfo?.discountId ?? null,
    loyaltyConfigId: discountInfo?.loyaltyConfigId ?? null,
    couponCode: discountInfo?.couponCode ?? null,
    corporateAgreementId: discountInfo?.corporateAgreementId ?? null,
    corporateTierId: discountInfo?.corporateTierId ?? null,
    corporateSnapshot: discountInfo?.corporateSnapshot ? JSON.stringify(discountInfo.corporateSnapshot) : null,
  };
  return {
    sale,
    details: items.map((item, position): SaleDetailRecord => {
      // Worked out in cents, so that fractions of a peso do not pick up floating point errors
      // before they are stored.
      const subtotal = multiplyCents(toCents(item.price), item.quantity);
      // Matched by position: the line discounts must be in the same order as the items. A missing
      // one counts as 0.
      const discount = toCents(totals.lineDiscounts[position] ?? 0);
      // A discount above the subtotal brings the line to 0, never below, while the discount itself
      // is stored in full.
      const total = maxCents(0, subtotal - discount);
      const taxRate = item.taxable ? item.taxRate : 0;
      const metadata = saleLineMetadata(item, position, opensOn, request.userId);
      // Prices already contain the tax: it is taken out of the total after the discount and not
      // added to it. The name falls back to the kind with || so that an empty text counts as
      // missing too.
      return {
        ...common,
        id: crypto.randomUUID(),
        saleId: sale.id,
        cashierUserId: null,
        itemType: item.itemType,
        itemReferenceId: saleLineReference(item),
        description: SOLD[item.itemType].name?.(item) || SOLD[item.itemType].kind,
        quantity: item.quantity,
        unitPrice: item.price,
        subtotal: fromCents(subtotal),
        discount: fromCents(discount),
        taxRate,
        taxAmount: fromCents(vatIn(total, taxRate)),
        taxFactor: 'DESCONOCIDO',
        total: fromCents(total),
        costAmount: item.itemType === 'TOPUP' ? topupCost(item.price, item.quantity, topupRate).costo : null,
        metadata: metadata && JSON.stringify(metadata),
      };
    }),
    payments: payments.map(({ method, amount, reference = null }) => ({
      ...common,
      id: crypto.randomUUID(),
      saleId: sale.id,
      paymentMethod: method,
      amount,
      reference,
      notes: null,
      sessionId: sale.sessionId,
      receivedById: sale.cashierUserId,
      paymentDateTime: chargedAt,
      isReversal: false,
      commissionRate: null,
      commissionAmount: null,
      netAmount: null,
    })),
  };
}
