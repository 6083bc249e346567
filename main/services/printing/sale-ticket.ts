/** The ticket of a sale. */
import { SHORT_MONTHS } from '@/common/days/date-texts';
import { fromCents, sumCents, toCents } from '@/common/money/cents';
import { paymentMethodLabel } from '@/common/money/payment-methods';
import { capitalized } from '@/common/text/words';
import type { TicketItem, TicketPayment, TicketSaleData } from '@main/bridge/types/printer.types';
import { wrapWords } from './printer-text';
import type { TicketBuilder } from './ticket-builder';
import {
  beginTicket,
  endTicket,
  isCharged,
  printFooter,
  requireTicketData,
  ticketAmount,
  type TicketFrame,
} from './ticket-parts';

const DEFAULT_FOOTER = '¡Gracias por tu compra!';

/** 2025-03-07 prints 07/Mar/2025; text that is no day prints as it stands. */
export function formatTicketDate(text: string): string {
  // Without a match the parts are undefined, the month's index becomes NaN and no name is found,
  // so the text comes back unchanged. A month of 00 looks up index -1 and ends the same way.
  const [, year, month, day] = /^(\d{4})-(\d{2})-(\d{2})$/.exec(text) ?? [];
  const name = SHORT_MONTHS[Number(month) - 1];
  return name ? `${day}/${capitalized(name)}/${year}` : text;
}

/**
 * Takes the amounts as the sale gives them and calculates nothing. A blank name prints as
 * Producto, and a quantity that is 0 or missing prints as 1.
 */
function printItem(ticket: TicketBuilder, item: TicketItem): void {
  ticket.printlnPartido(item.name?.trim() ? item.name : 'Producto');
  ticket.pair(`  ${item.quantity || 1} x ${ticketAmount(item.unitPrice)}`, ticketAmount(item.total));
  if (isCharged(item.discount)) ticket.pair('    Descuento', `-${ticketAmount(item.discount)}`);
}

/** Taxes only where the branch itemises them. */
function saleTotalsLines(sale: TicketSaleData): [label: string, amount: string][] {
  // A sale that lacks the flag counts as itemised; an explicit `false` is needed to leave out
  // Subtotal and IVA.
  const itemised = sale.desglosaImpuestos !== false;
  const lines: [string, string][] = [];
  if (itemised) lines.push(['Subtotal', ticketAmount(sale.subtotal)]);
  if (isCharged(sale.discount)) {
    lines.push([sale.discountName ? `Desc (${sale.discountName})` : 'Descuento', `-${ticketAmount(sale.discount)}`]);
  }
  if (itemised) lines.push(['IVA', ticketAmount(sale.tax)]);
  return lines;
}

/**
 * The change came out of the drawer once: out of the first cash payment that covers it, or out of all cash together.
 * @returns the payments as they print, and the one that gave the change
 */
function withChange(payments: readonly TicketPayment[], change: number): [readonly TicketPayment[], TicketPayment?] {
  if (!isCharged(change)) return [payments];
  // Compared in cents, so that fractions in the amounts can't tip the comparison.
  const covers = ({ amount }: TicketPayment) => toCents(amount) >= toCents(change);
  const cash = payments.filter(({ method }) => method === 'CASH');
  const payer = cash.find(covers);
  if (payer) return [payments, payer];
  // With cash of 50 and 40 and a change of 60 neither payment covers it, but together they are 90:
  // the ticket then shows 30 in cash, 90 received and 60 given back.
  const together = { method: 'CASH', amount: fromCents(sumCents(cash.map(({ amount }) => toCents(amount)))) };
  // When not even all the cash covers the change, the payments print as they are, without lines
  // for received and change.
  if (!covers(together)) return [payments];
  // The sum takes the place of the first cash payment and the other cash payments drop out; the
  // rest keep their order.
  return [
    payments.flatMap((payment) => (payment === cash[0] ? together : cash.includes(payment) ? [] : payment)),
    together,
  ];
}

function printPayments(ticket: TicketBuilder, { payments, change }: TicketSaleData): void {
  const [printed, payer] = withChange(payments, change);
  for (const payment of printed) {
    const label = paymentMethodLabel(payment.method);
    // Compared by identity, so `withChange` must return the very object that stands in its list.
    // Two equal cash payments thus don't both show the change.
    if (payment === payer) {
      // What stayed in the drawer: 200 received with 50 in change prints 150, then the 200 and the
      // -50 below it.
      ticket.pair(label, ticketAmount(fromCents(toCents(payment.amount) - toCents(change))));
      ticket.pair('  Recibido', ticketAmount(payment.amount)).pair('  Cambio', `-${ticketAmount(change)}`);
    } else {
      ticket.pair(label, ticketAmount(payment.amount));
    }
  }
}

/**
 * The builder keeps its alignment, size and weight between calls, so each section sets what it
 * needs and switches it off again before the next. The order of the calls is the order on paper.
 */
export function buildSaleTicket(sale: TicketSaleData, frame: TicketFrame): Uint8Array {
  // The `?.` lets a missing sale reach this check as a missing list instead of failing on the
  // property access.
  requireTicketData(sale?.items, 'la lista de artículos');
  requireTicketData(sale.payments, 'la lista de pagos');
  const ticket = beginTicket(frame).separator().alignCenter().bold(true);
  // Bold is already on here, and each branch has to switch it off after its heading.
  if (sale.isProvisional) {
    ticket.println('** TICKET PROVISIONAL **').bold(false);
    // A provisional sale prints its folio as a reference, since the final one is still pending.
    ticket.lines([`Ref: # ${sale.folio}`, 'Folio: pendiente', '(se asigna al sincronizar)']);
  } else {
    ticket.doubleHeight().println(`# ${sale.folio}`).normalSize().bold(false);
  }
  ticket.separator().alignLeft();
  ticket.pair(formatTicketDate(sale.date), sale.time).pair('Atendió:', sale.employeeName);
  if (sale.customerName) ticket.pair('Cliente:', sale.customerName);

  ticket.separator().title('DETALLE DE VENTA').feed(1);
  for (const item of sale.items) printItem(ticket, item);
  const totals = saleTotalsLines(sale);
  // Without itemised taxes or a discount there are no lines, and a separator here would stand
  // directly above the one before TOTAL.
  if (totals.length > 0) ticket.separator();
  for (const [label, amount] of totals) ticket.pair(label, amount);
  ticket.separator().bold(true).doubleHeight().pair('TOTAL', ticketAmount(sale.total));
  ticket.normalSize().bold(false).separator();

  ticket.title('PAGO');
  printPayments(ticket, sale);
  // Wrapped at words first, because the line may be longer than the paper's 32 columns.
  if (sale.loyaltyLine?.trim()) ticket.separator().alignCenter().lines(wrapWords(sale.loyaltyLine)).alignLeft();
  ticket.separator().alignCenter().bold(true);
  // An empty message gets the default too, not just a missing one.
  printFooter(ticket, frame.printerConfig.ticketFooterMessage || DEFAULT_FOOTER);
  return endTicket(ticket.bold(false));
}
