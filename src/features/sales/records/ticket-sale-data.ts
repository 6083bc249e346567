/** What a sale's ticket says, from the cart just charged or from the stored sale. */
import { dayStringInZone } from '@/common/days/calendar-days';
import { timeOfDayInZone } from '@/common/days/clock-times';
import { parseDateTime } from '@/common/days/date-texts';
import { fromCents, subtractCents, sumMoney, toCents } from '@/common/money/cents';
import { amountOrUndefined } from '@/common/money/money-display';
import { personFullName } from '@/common/people/person-name';
import { cashReceivedAndChange } from '@/common/rules/sales/sale-payments';
import type { TicketItem, TicketPayment, TicketSaleData } from '@main/bridge/types/printer.types';
import type { SaleRecord } from '@main/powersync/tables/row-types';
import type { ChargedCart } from './public/sale-request';
import { notedBuyer, saleLineName, saleReference } from './public/sale-texts';
import type { SaleWithDetails } from './sale-reads';

export interface CartTicketInput extends ChargedCart {
  /** As recorded; with the server's folio when it came in time. */
  sale: Pick<SaleRecord, 'id' | 'folio' | 'createdAt'>;
  discountName?: string | null;
  customerName?: string | null;
  notes?: string | null;
  loyaltyLine?: string | null;
}

interface TicketFrame {
  zone: string;
  employeeName: string;
  desglosaImpuestos: boolean;
}

function headOf(sale: CartTicketInput['sale'], { zone, ...frame }: TicketFrame) {
  const chargedAt = parseDateTime(sale.createdAt) ?? new Date();
  return {
    ...frame,
    saleId: sale.id,
    folio: saleReference(sale),
    isProvisional: !sale.folio,
    date: dayStringInZone(chargedAt, zone),
    time: timeOfDayInZone(chargedAt, zone),
  };
}

const kindOf = (itemType: string): Pick<TicketItem, 'isService' | 'isMembership'> => ({
  isService: itemType === 'SERVICE' || itemType === 'APPOINTMENT',
  isMembership: itemType === 'MEMBERSHIP',
});

const totalPaidOf = (payments: readonly TicketPayment[]) => sumMoney(payments.map(({ amount }) => amount));

/** Each line shows its price before the discount, which prints below it. */
export function cartTicketOf(input: CartTicketInput, frame: TicketFrame): TicketSaleData {
  const { items, totals, payments } = input;
  return {
    ...headOf(input.sale, frame),
    customerName: input.customerName ?? null,
    items: items.map((item, position) => ({
      name: item.name || 'Producto',
      quantity: item.quantity,
      unitPrice: item.price,
      discount: totals.lineDiscounts[position] ?? 0,
      total: item.total,
      ...kindOf(item.itemType),
    })),
    subtotal: totals.subtotal,
    discount: totals.discount,
    discountName: input.discountName ?? null,
    tax: totals.vat,
    total: totals.total,
    payments: [...payments],
    totalPaid: totalPaidOf(payments),
    change: cashReceivedAndChange(payments, totals.total).change ?? 0,
    notes: input.notes ?? null,
    loyaltyLine: input.loyaltyLine ?? null,
  };
}

/** Without a line under its payments the ticket of an unpaid sale would look like a receipt. */
const NOTHING_PAID: TicketPayment = { method: 'CASH', amount: 0 };

/**
 * The payments as they were handed over: the stored cash is without its change, which the printer takes off. Change
 * belongs to the cash taken with the sale, and goes with it when that payment was cancelled.
 */
function handedOver({ paymentHistory, ...sale }: SaleWithDetails): Pick<TicketSaleData, 'payments' | 'change'> {
  const live = paymentHistory.filter(({ cancelled }) => !cancelled);
  if (live.length === 0 && sale.paymentStatus === 'pending') return { payments: [NOTHING_PAID], change: 0 };
  const cash = live.find(({ atCheckout, paymentMethod }) => atCheckout && paymentMethod === 'CASH');
  const change = (cash && amountOrUndefined(sale.change)) ?? 0;
  const received = change > 0 ? amountOrUndefined(sale.cashReceived) : undefined;
  return {
    payments: live.map((payment) => ({
      method: payment.paymentMethod,
      amount: (payment === cash ? received : undefined) ?? payment.amount,
      reference: payment.reference,
    })),
    change,
  };
}

/** Null when the viewer may not see what the sale cost. Each line shows its price after the discount. */
export function saleTicketOf(sale: SaleWithDetails, frame: TicketFrame): TicketSaleData | null {
  const [subtotal, discount, tax, total] = [sale.subtotal, sale.discount, sale.vat, sale.total].map(amountOrUndefined);
  if (subtotal === undefined || discount === undefined || tax === undefined || total === undefined) return null;
  const { payments, change } = handedOver(sale);
  return {
    ...headOf(sale, { ...frame, employeeName: sale.vendedor || frame.employeeName }),
    customerName: personFullName(sale.user ?? {}) || notedBuyer(sale),
    items: sale.saleDetails.map((line) => ({
      name: saleLineName(line),
      quantity: line.quantity,
      unitPrice: line.unitPrice,
      discount: line.discount,
      total: fromCents(subtractCents(toCents(line.subtotal), toCents(line.discount))),
      ...kindOf(line.itemType),
    })),
    subtotal,
    discount,
    discountName: null,
    tax,
    total,
    payments,
    totalPaid: totalPaidOf(payments),
    change,
    notes: sale.notes,
  };
}
