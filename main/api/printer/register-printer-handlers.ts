/** Answers the `printer` namespace: the printers of this computer and every ticket on paper. */
import path from 'node:path';
import process from 'node:process';
import { errorMessageOr, errorResult, okResult } from '@main/bridge/envelope';
import type { PrintOutcome, PrintSettings, SystemPrinter } from '@main/bridge/types/printer.types';
import { buildCashCutTicket } from '@main/services/printing/cash-cut-ticket';
import { buildPayrollReceipt } from '@main/services/printing/payroll-receipt';
import { createPrintOutlet, DEMO_PRINTER } from '@main/services/printing/print-outlet';
import { cleanupOldPrintFiles, createPrintQueue, type PrintRaw } from '@main/services/printing/raw-printing';
import { buildSaleTicket } from '@main/services/printing/sale-ticket';
import { buildTestTicket } from '@main/services/printing/test-ticket';
import { convertInThread, imageUrlToESCPOSBitmap, type LogoSource } from '@main/services/printing/ticket-logo';
import type { TicketFrame } from '@main/services/printing/ticket-parts';
import type { RequestHandlers } from '@main/shell/handle';
import type { DesktopShell, SystemPrinterInfo } from '../../../platform/port';

/** Printers with a small buffer lose what is longer. */
const LARGE_TICKET_BYTES = 32_000;

export interface PrinterHandlerOptions {
  gymTimeZone(): Promise<string>;
  /** Leads to the storage, also where its addresses are not the internet's. */
  fetchLogo?: LogoSource['fetch'];
  printRaw?: PrintRaw;
}

type Layout = (frame: TicketFrame) => Uint8Array;

/**
 * A status that the system does not give counts as idle, like 0; 1 is printing, and every other
 * number is an error, so 3 becomes 'error'.
 */
const toSystemPrinter = ({ name, displayName, isDefault, status }: SystemPrinterInfo): SystemPrinter => ({
  name,
  displayName: displayName || name,
  isDefault,
  status: status === 0 || status === undefined ? 'idle' : status === 1 ? 'printing' : 'error',
});

/**
 * The time is taken when this is called, so the call must come after the awaited print.
 */
const printed = (message: string): PrintOutcome => ({ success: true, message, printedAt: new Date().toISOString() });

export function registerPrinterHandlers(
  requests: RequestHandlers,
  shell: Pick<DesktopShell, 'app' | 'windows' | 'printers'>,
  options: PrinterHandlerOptions,
): void {
  console.log('[Printer] Initializing thermal printer IPC handlers...');
  // Undefined in a packaged app whatever the environment says. The same value decides whether the
  // outlet gets a demo folder and whether the demo printer is listed, so the two agree.
  const demoFolder = shell.app.isPackaged ? undefined : process.env.KORVANE_PRINTER_FOLDER;
  // Created once per registration and shared by every print channel below, so their tickets all
  // pass through the same queue.
  const printWithRetries = createPrintQueue(options.printRaw ?? createPrintOutlet(process.platform, demoFolder));
  // The suffixes come as a comma-separated list and are trimmed: `a, b` gives `a` and `b`. The
  // conversion script is looked up beside the running module, so `logo-thread.js` must lie in the
  // same folder as the built code.
  const logos: LogoSource = {
    fetch: options.fetchLogo ?? fetch,
    hostSuffixes: (process.env.LOGO_HOST_SUFFIXES ?? '').split(',').map((suffix) => suffix.trim()),
    convert: convertInThread(path.join(import.meta.dirname, 'logo-thread.js')),
  };
  void cleanupOldPrintFiles();

  // Common path of all tickets: fetch the logo, lay out the bytes, queue them. The logo is awaited
  // first because a `Layout` is synchronous and needs it in its frame. A failed print rejects, so
  // the calling channel does not reach its success message.
  async function print(
    printerName: string,
    { branchInfo, printerConfig }: PrintSettings,
    build: Layout,
  ): Promise<void> {
    const { ticketLogoUrl } = printerConfig;
    const logo = ticketLogoUrl ? await imageUrlToESCPOSBitmap(ticketLogoUrl, logos) : null;
    const ticket = build({ branchInfo, printerConfig, logo });
    const hex = (bytes: Uint8Array) => Buffer.from(bytes).toString('hex');
    console.log(
      `[ESC/POS] Ticket: ${ticket.length} bytes, ${hex(ticket.subarray(0, 20))}…${hex(ticket.subarray(-20))}`,
    );
    // Only a warning: a ticket of 32,001 bytes is logged and still sent whole, one of 32,000
    // passes without it.
    if (ticket.length > LARGE_TICKET_BYTES) {
      console.warn(
        `[ESC/POS] WARNING: Ticket buffer (${ticket.length} bytes) is large. Consider reducing logo size or content if print fails.`,
      );
    }
    await printWithRetries(printerName, ticket);
  }

  async function printConfigured(input: PrintSettings, build: Layout): Promise<void> {
    // Checked before any logo or layout work; null and an empty name both end here.
    const printerName = input.printerConfig?.printerName;
    if (!printerName) throw new Error('No hay impresora configurada');
    await print(printerName, input, build);
  }

  requests.handle('printer:get-available-printers', async () => {
    if (shell.windows().length === 0) return errorResult('NO_WINDOW', 'No active window found');
    try {
      const printers = (await shell.printers()).map(toSystemPrinter);
      if (demoFolder) {
        // Worked out before the push, so the demo printer does not count itself. With no system
        // printers `every` is true and the demo becomes the default.
        const isDefault = printers.every((printer) => !printer.isDefault);
        printers.push({ name: DEMO_PRINTER, displayName: DEMO_PRINTER, isDefault, status: 'idle' });
      }
      console.log(`[Printer] Found ${printers.length} system printers:`, printers.map(({ name }) => name).join(', '));
      return okResult(printers);
    } catch (error) {
      return errorResult('PRINTER_ERROR', errorMessageOr(error, 'Failed to get printers'));
    }
  });

  // The printer comes from the request itself, not from `printerConfig`, so a printer can be tried
  // before it is configured.
  requests.handleSafely('printer:test-print', 'PRINT_ERROR', 'Error al imprimir ticket de prueba', async (input) => {
    const zone = await options.gymTimeZone();
    await print(input.printerName, input, (frame) => buildTestTicket(frame, zone, new Date()));
    return printed('Ticket de prueba impreso correctamente');
  });

  requests.handleSafely('printer:print-sale-ticket', 'PRINT_ERROR', 'Error desconocido al imprimir', async (input) => {
    await printConfigured(input, (frame) => buildSaleTicket(input.saleData, frame));
    return printed(`Ticket ${input.saleData.folio} impreso correctamente`);
  });

  requests.handleSafely('printer:print-preview', 'PRINT_ERROR', 'Error al imprimir', async (input) => {
    // This prints on paper too, with the same layout as the sale ticket; the answer differs in its
    // text and carries no `printedAt`.
    await printConfigured(input, (frame) => buildSaleTicket(input.saleData, frame));
    return { message: 'Ticket impreso correctamente' };
  });

  requests.handleSafely(
    'printer:print-cash-cut-ticket',
    'PRINT_ERROR',
    'Error al imprimir corte de caja',
    async (input) => {
      await printConfigured(input, (frame) => buildCashCutTicket(input.cashCutData, frame));
      return printed('Corte de caja impreso correctamente');
    },
  );

  requests.handleSafely(
    'printer:print-payroll-receipt',
    'PRINT_ERROR',
    'Error al imprimir el comprobante',
    async (input) => {
      // The layout runs inside `print`, so an exception from it also surfaces as `PRINT_ERROR`,
      // before anything is queued.
      await printConfigured(input, (frame) => buildPayrollReceipt(input.receiptData, frame));
      return printed('Comprobante impreso correctamente');
    },
  );
  console.log('[Printer] Thermal printer IPC handlers initialized');
}
