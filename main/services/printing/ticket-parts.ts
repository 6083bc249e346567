/** What several tickets share: amounts, the head with the branch's name, the footer's lines. */
import { toCents } from '@/common/money/cents';
import type { BranchInfo, PrinterConfig } from '@main/bridge/types/printer.types';
import type { MonochromeBitmap } from './logo-image';
import { TicketBuilder } from './ticket-builder';
import { bitmapToRasterCommand } from './ticket-logo';

/** What surrounds the content of every ticket. */
export interface TicketFrame {
  branchInfo: BranchInfo;
  printerConfig: PrinterConfig;
  logo: MonochromeBitmap | null;
}

/** Rounds as the number's exact binary value does: 1.005 lies below its half and prints 1.00. */
export function ticketAmount(amount: unknown): string {
  return `$${(typeof amount === 'number' && Number.isFinite(amount) ? amount : 0).toFixed(2)}`;
}

/** At least a cent: the rests of decimal sums are no amount. */
export const isCharged = (amount: unknown): amount is number => typeof amount === 'number' && toCents(amount) > 0;

export function requireTicketData(value: unknown, what: string): void {
  if (value === undefined || value === null) throw new Error(`No se puede armar el ticket: falta ${what}.`);
}

/** A ticket begun: logo, name, address and phone. What follows stands in the middle until told otherwise. */
export function beginTicket({ branchInfo, logo }: TicketFrame): TicketBuilder {
  requireTicketData(branchInfo?.name, 'el nombre de la sucursal');
  const ticket = new TicketBuilder().init();
  if (logo) ticket.alignCenter().bitmap(bitmapToRasterCommand(logo)).feed(1);
  ticket.alignCenter().bold(true).printlnPartido(branchInfo.name).bold(false);
  if (branchInfo.address) ticket.printlnPartido(branchInfo.address);
  if (branchInfo.phone) ticket.printlnPartido(`Tel: ${branchInfo.phone}`);
  return ticket;
}

/** An empty line of the message leaves an empty line on the paper. */
export function printFooter(ticket: TicketBuilder, message: string): void {
  for (const line of message.split('\n')) ticket.printlnPartido(line.trim());
}

export const endTicket = (ticket: TicketBuilder): Uint8Array => ticket.feed(3).cut().finalize();
