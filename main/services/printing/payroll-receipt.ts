/** The receipt that an employee signs for a wage paid from the cash drawer. */
import type { PayrollReceiptData } from '@main/bridge/types/printer.types';
import { wrapWords } from './printer-text';
import { beginTicket, endTicket, isCharged, requireTicketData, ticketAmount, type TicketFrame } from './ticket-parts';

const indented = (text: string) => wrapWords(text, 30).map((line) => `  ${line}`);

export function buildPayrollReceipt(receipt: PayrollReceiptData, frame: TicketFrame): Uint8Array {
  requireTicketData(receipt?.employeeName, 'el nombre del empleado');
  requireTicketData(receipt.deliveredBy, 'quién entregó el pago');
  const ticket = beginTicket(frame).separator().alignCenter().bold(true);
  ticket.lines(['COMPROBANTE DE PAGO', 'DE SUELDO']).bold(false).separator().alignLeft();

  ticket.pair('Folio:', receipt.folio).pair('Fecha:', receipt.paidAtLabel);
  ticket.println('Empleado:').lines(indented(receipt.employeeName));
  if (receipt.positionName) ticket.pair('Puesto:', receipt.positionName);
  ticket.println('Periodo:').println(`  ${receipt.periodLabel}`);
  if (receipt.hoursLabel) ticket.pair('Horas pagadas:', receipt.hoursLabel);

  ticket.separator().bold(true).pair('PAGADO:', ticketAmount(receipt.cashAmount)).bold(false);
  ticket.println('Forma: Efectivo');
  if (isCharged(receipt.pendingAmount)) {
    ticket.pair('Acordado:', ticketAmount(receipt.totalAmount));
    ticket.pair('Pendiente:', ticketAmount(receipt.pendingAmount)).println('El pendiente lo cubre el dueño.');
  }
  ticket.println('Entregó:').lines(indented(receipt.deliveredBy));

  ticket.feed(3).alignCenter().println('_'.repeat(24)).println('Firma de recibido');
  return endTicket(ticket.lines(wrapWords(receipt.employeeName)));
}
