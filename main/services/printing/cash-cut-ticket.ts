/** The ticket of a cash cut: what a session took in and paid out, and what lay in the drawer at its end. */
import { toCents } from '@/common/money/cents';
import type { CashCutTicketData } from '@main/bridge/types/printer.types';
import { displayWidth, TICKET_COLUMNS, wrapWords } from './printer-text';
import type { TicketBuilder } from './ticket-builder';
import { beginTicket, endTicket, isCharged, requireTicketData, ticketAmount, type TicketFrame } from './ticket-parts';

const paidOut = (amount: number | undefined) => `-${ticketAmount(amount)}`;
const expense = (amount: number) => (isCharged(amount) ? paidOut(amount) : ticketAmount(0));
/** Money put into the drawer counts as a negative outlay. */
const movement = (amount: number | undefined) => (amount && amount < 0 ? `+${ticketAmount(-amount)}` : paidOut(amount));

/** A long name takes lines of its own; the amount stands beside the last one. */
function printNamedAmount(ticket: TicketBuilder, name: string, amount: string): void {
  const lines = wrapWords(name, TICKET_COLUMNS - displayWidth(amount) - 1);
  ticket.lines(lines.slice(0, -1)).pair(lines.at(-1) ?? '', amount);
}

function printOutlays(
  ticket: TicketBuilder,
  title: string,
  outlays: readonly { name: string; amount: string }[],
  total: string,
): void {
  if (outlays.length === 0) return;
  ticket.separator().title(title);
  for (const { name, amount } of outlays) printNamedAmount(ticket, name, amount);
  ticket.bold(true).pair('Total:', total).bold(false);
}

function printPettyCash(ticket: TicketBuilder, { pettyCashExpenses = [], totalPettyCash }: CashCutTicketData): void {
  if (pettyCashExpenses.length === 0) return;
  ticket.separator().title('EGRESOS CAJA CHICA');
  for (const { concept, category, amount } of pettyCashExpenses) {
    ticket.printlnPartido(concept).pair(`  ${category || 'N/A'}`, paidOut(amount));
  }
  ticket.bold(true).pair('Total:', paidOut(totalPettyCash)).bold(false);
}

function printDrawer(ticket: TicketBuilder, { cashDrawer }: CashCutTicketData): void {
  const { initialAmount, expectedCash, countedCash, difference } = cashDrawer;
  ticket.separator().title('EFECTIVO EN CAJA');
  if (isCharged(initialAmount)) ticket.pair('Fondo Inicial:', ticketAmount(initialAmount));
  ticket.pair('Esperado:', ticketAmount(expectedCash)).pair('Contado:', ticketAmount(countedCash));
  if (toCents(difference) === 0) return;
  const label = difference > 0 ? 'Sobrante:' : 'Faltante:';
  ticket
    .bold(true)
    .pair(label, ticketAmount(Math.abs(difference)))
    .bold(false);
}

export function buildCashCutTicket(cut: CashCutTicketData, frame: TicketFrame): Uint8Array {
  requireTicketData(cut?.summary, 'el resumen del corte');
  requireTicketData(cut.salesStats, 'el resumen de ventas');
  requireTicketData(cut.cashDrawer, 'el efectivo en caja');
  const { summary, salesStats } = cut;
  const ticket = beginTicket(frame).separator().alignCenter().bold(true).doubleHeight().println('CORTE DE CAJA');
  ticket.normalSize().printlnPartido(cut.date).bold(false).separator();

  ticket.title('RESUMEN FINANCIERO');
  if (isCharged(summary.topupCost)) ticket.pair('Costo recargas:', paidOut(summary.topupCost));
  ticket.pair('Ingresos:', ticketAmount(summary.totalIncome)).pair('Egresos:', expense(summary.totalExpense));
  ticket.bold(true).pair('Balance:', ticketAmount(summary.balance)).bold(false);

  ticket.separator().title('DESGLOSE POR MÉTODO');
  ticket.pair('Efectivo Ing:', ticketAmount(summary.cashIncome)).pair('Efectivo Egr:', expense(summary.cashExpense));
  ticket.pair('Tarjeta Ing:', ticketAmount(summary.cardIncome)).pair('Tarjeta Egr:', expense(summary.cardExpense));
  ticket.pair('Transfer Ing:', ticketAmount(summary.transferIncome));
  ticket.pair('Transfer Egr:', expense(summary.transferExpense));

  ticket.separator().title('RESUMEN DE VENTAS');
  ticket.pair(`Completadas (${salesStats.completedCount})`, ticketAmount(salesStats.completedTotal));
  ticket.pair('Parciales:', String(salesStats.partialCount)).pair('Pendientes:', String(salesStats.pendingCount));

  printPettyCash(ticket, cut);
  const payouts = (cut.payrollPayouts ?? []).map(({ employeeName, amount }) => ({
    name: employeeName?.trim() || 'Sueldo',
    amount: paidOut(amount),
  }));
  printOutlays(ticket, 'SUELDOS PAGADOS', payouts, paidOut(cut.totalPayroll));
  const cashOuts = (cut.otherCashOuts ?? []).map(({ concept, amount }) => ({
    name: concept?.trim() || 'Salida de efectivo',
    amount: movement(amount),
  }));
  printOutlays(ticket, 'OTRAS SALIDAS', cashOuts, movement(cut.totalOtherCashOuts));
  printDrawer(ticket, cut);

  if (cut.notes) ticket.separator().println('Notas:').lines(wrapWords(cut.notes));
  ticket
    .separator()
    .alignCenter()
    .lines(wrapWords(`Cerrado por: ${cut.closedBy}`));
  ticket.println(cut.closedAtLabel ?? cut.closedAt).separator();
  ticket.feed(2).alignCenter().println('_'.repeat(24)).println('Firma de Responsable');
  return endTicket(ticket);
}
