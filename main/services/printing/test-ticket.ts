/** The ticket that shows whether a printer is set up well. */
import { timeOfDayInZone } from '@/common/days/clock-times';
import { formatDayShort } from '@/common/days/date-texts';
import { beginTicket, endTicket, printFooter, type TicketFrame } from './ticket-parts';

/**
 * Sample products and amounts are fixed; the head, the date line and the footer vary with `frame`,
 * `zone` and `now`. Both day and hour are read in `zone`, so they can't disagree near midnight.
 */
export function buildTestTicket(frame: TicketFrame, zone: string, now: Date): Uint8Array {
  const date = formatDayShort(now, zone);
  const ticket = beginTicket(frame).separator().alignCenter().bold(true).doubleHeight().println('PRUEBA');
  ticket
    .normalSize()
    .bold(false)
    .println(`${date} - ${timeOfDayInZone(now, zone)}`)
    .separator();

  // The samples add up as a sale does: 599 + 90 + 150 = 839, and 1,000 - 839 = 161. They are plain
  // texts, so a changed price needs a new total and change by hand.
  ticket.title('PRODUCTOS EJEMPLO').feed(1);
  ticket.println('Membresía Mensual').pair('  1 x $599.00', '$599.00');
  ticket.println('Bebida Energética').pair('  2 x $45.00', '$90.00');
  ticket.println('Toalla Gym').pair('  1 x $150.00', '$150.00');
  ticket.separator().bold(true).doubleHeight().pair('TOTAL', '$839.00').normalSize().bold(false).separator();
  ticket.pair('Efectivo', '$1,000.00').bold(true).pair('Cambio', '$161.00').bold(false).separator();

  // title() put the text back on the left. Centring set here lasts through the footer, since
  // printFooter sets no alignment.
  ticket.alignCenter();
  ticket.lines(['[OK] Texto legible', '[OK] Alineación correcta', '[OK] Precios visibles']);
  ticket.separator().bold(true).println('Impresora OK').bold(false);
  if (frame.printerConfig.ticketFooterMessage) printFooter(ticket, frame.printerConfig.ticketFooterMessage);
  return endTicket(ticket);
}
