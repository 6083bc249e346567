/*
 * Checks that the ticket printed at the charge and the one rebuilt from the stored sale agree. The
 * `charge` helper computes one cart's totals, turns it into database rows, and returns both the
 * first ticket and a stored sale made from those rows. `printedPayments` then runs a ticket
 * through the real ticket builder and reads its payment lines back out of the bytes. Tests alter
 * single fields of the stored sale to reach the cases of reprinting: buyer names, unpaid sales,
 * cancelled payments and masked amounts.
 */
import { expect, test } from 'vitest';
import { MASKED_AMOUNT } from '@/common/money/money-display';
import { computeCartTotals } from '@/common/rules/sales/cart-totals';
import { type CartItem, topupCartItem } from '@/features/sales/cart/public/cart-item';
import type { TicketSaleData } from '@main/bridge/types/printer.types';
import { buildSaleTicket } from '@main/services/printing/sale-ticket';
import { notedBuyer } from './public/sale-texts';
import type { SaleWithDetails } from './sale-reads';
import { saleRowsOf } from './sale-rows';
import { cartTicketOf, type CartTicketInput, saleTicketOf } from './ticket-sale-data';

const frame = { zone: 'America/Mexico_City', employeeName: 'Laura', desglosaImpuestos: true };

/**
 * The top-up item supplies the remaining cart fields; the properties after the spread replace its
 * own, so their order matters.
 */
const line = (name: string, itemType: CartItem['itemType'], price: number): CartItem => ({
  ...topupCartItem(price),
  id: crypto.randomUUID(),
  name,
  itemType,
  taxRate: 0.16,
  taxable: true,
});

/** The same cart as it is printed at the charge, and as it is read back from the replica. */
function charge(payments: CartTicketInput['payments']) {
  // 40 + 90 = 130. The discount of 10 is open to the second line alone, so the total is 120 and
  // the lines keep discounts of 0 and 10.
  const items = [line('Agua', 'PRODUCT', 40), line('Visita', 'VISIT', 90)];
  const cart = { items, totals: computeCartTotals(items, 10, [false, true]), payments };
  const rows = saleRowsOf({ ...cart, branchId: 'b', cobradaEl: '2025-03-10T05:30:00Z' }, 'g', null);
  const stored: SaleWithDetails = {
    ...rows.sale,
    user: { name: 'Ana', lastName: 'Núñez' },
    vendedor: 'Luis Soto',
    branchName: null,
    saleDetails: rows.details.map((detail) => ({ ...detail, sku: null })),
    paymentHistory: rows.payments.map((payment) => ({ ...payment, atCheckout: true, cancelled: false })),
  };
  // The ticket takes its id and creation time from the same row as the stored sale, so reference,
  // date and time can be compared between the two.
  return { ticket: cartTicketOf({ ...cart, sale: rows.sale }, frame), stored };
}

/** The lines below "PAGO", as the printer writes them. */
function printedPayments(sale: TicketSaleData) {
  const printerConfig = { printerName: 'p', autoPrintTicket: false, ticketLogoUrl: null, ticketFooterMessage: null };
  const bytes = buildSaleTicket(sale, { branchInfo: { name: 'Ánimo' }, printerConfig, logo: null });
  // A single-byte decoding gives text for every byte, printer control codes included, so the words
  // can be searched. Index 1 skips the heading and the sale's lines.
  const text = new TextDecoder('latin1').decode(bytes).split('PAGO')[1]!;
  // Column padding is squeezed to one space so that the expected texts don't depend on the paper's
  // width.
  return text.match(/(Efectivo|Recibido|Cambio|Tarjeta) .*/g)!.map((line) => line.replace(/ +/g, ' '));
}

// 05:30 UTC on 10 March is 23:30 on 9 March in Mexico City, so the date must come from the gym's
// zone and not from UTC.
test('the first ticket shows each line before its discount, on the gym day of the charge', () => {
  const { ticket, stored } = charge([{ method: 'CASH', amount: 500 }]);
  expect(ticket).toMatchObject({
    folio: stored.id.slice(-8).toUpperCase(),
    isProvisional: true,
    date: '2025-03-09',
    time: '23:30',
    employeeName: 'Laura',
    items: [
      { name: 'Agua', total: 40, discount: 0 },
      { name: 'Visita', total: 90, discount: 10 },
    ],
    total: 120,
    change: 380,
  });
  // On a reprint the line total is already net, 90 - 10 = 80, where the first ticket shows 90. The
  // stored seller replaces the employee of the frame, and a folio ends the provisional state.
  expect(saleTicketOf({ ...stored, folio: 'V-000012' }, frame)).toMatchObject({
    folio: 'V-000012',
    isProvisional: false,
    employeeName: 'Luis Soto',
    customerName: 'Ana Núñez',
    items: [{ total: 40 }, { name: 'Visita', total: 80, discount: 10 }],
  });
});

test("an unknown buyer is named by the sale's notes, but not by its discount or by the reason of its cancellation", () => {
  // Without a user there is no full name, so the customer's name falls through to the notes.
  const anonymous = { ...charge([{ method: 'CARD', amount: 120 }]).stored, user: null };
  expect(saleTicketOf({ ...anonymous, notes: 'Don Beto' }, frame)!.customerName).toBe('Don Beto');
  expect(saleTicketOf({ ...anonymous, notes: 'Verano', discountSourceType: 'COUPON' }, frame)!.customerName).toBeNull();
  // A buyer id whose user could not be read still means a known buyer, so the notes are not taken
  // for a name.
  expect(saleTicketOf({ ...anonymous, notes: 'Paga el viernes', userId: 'staff' }, frame)!.customerName).toBeNull();
  expect(notedBuyer({ ...anonymous, notes: 'Cobro repetido', status: 'CANCELLED' })).toBeNull();
});

// The printed cash is what was handed over less the change: 500 - 380 = 120, or 100 - 30 = 70
// beside a card payment of 50. An excess by card yields no change, so 130 prints whole.
test.each<[string, CartTicketInput['payments'], string[]]>([
  ['cash', [{ method: 'CASH', amount: 500 }], ['Efectivo $120.00', 'Recibido $500.00', 'Cambio -$380.00']],
  [
    'cash and card',
    [
      { method: 'CASH', amount: 100 },
      { method: 'CARD', amount: 50 },
    ],
    ['Efectivo $70.00', 'Recibido $100.00', 'Cambio -$30.00', 'Tarjeta $50.00'],
  ],
  ['an excess by card', [{ method: 'CARD', amount: 130 }], ['Tarjeta $130.00']],
])('first ticket and reprint show the same payment: %s', (_, payments, lines) => {
  const { ticket, stored } = charge(payments);
  expect(printedPayments(ticket)).toEqual(lines);
  expect(printedPayments(saleTicketOf(stored, frame)!)).toEqual(lines);
});

test('the reprint of an unpaid sale says that nothing was paid', () => {
  // The rows come from a payment of zero; emptying the history below then reaches the branch that
  // puts a zero cash payment on the ticket.
  const { stored } = charge([{ method: 'CASH', amount: 0 }]);
  const unpaid = saleTicketOf({ ...stored, paymentHistory: [] }, frame)!;
  expect(printedPayments(unpaid)).toEqual(['Efectivo $0.00']);
});

test('a reprint leaves out cancelled payments with their change, and reads sales stored with the change inside', () => {
  const { stored } = charge([{ method: 'CASH', amount: 500 }]);
  const [cash] = stored.paymentHistory;
  const reprint = (...paymentHistory: SaleWithDetails['paymentHistory']) =>
    saleTicketOf({ ...stored, paymentHistory }, frame);
  // The amount here is the full 500 rather than the net 120. The cash received replaces the amount
  // instead of adding the change to it, so the result stays 500 and not 880.
  expect(reprint({ ...cash!, amount: 500 })).toMatchObject({ payments: [{ amount: 500 }], change: 380 });
  // The checkout cash is cancelled and the other payment was taken later, so the sale's stored
  // change of 380 belongs to neither and must drop to 0.
  expect(reprint({ ...cash!, cancelled: true }, { ...cash!, atCheckout: false })).toMatchObject({
    payments: [{ amount: 120 }],
    change: 0,
  });
  // One masked amount is enough to refuse the whole ticket.
  expect(saleTicketOf({ ...stored, total: MASKED_AMOUNT }, frame)).toBeNull();
});
