/*
 * Drives the printer channels from the window's side and checks the envelopes that come back and
 * the files that a print leaves. Each test registers the real handlers over a fake shell with one
 * system printer and gets back `ask`, which sends a request to a channel by name. The demo printer
 * writes into a temporary folder named by an environment variable, which must be stubbed before
 * the handlers are registered because they read it at that moment.
 */
import { readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { PrintSettings, TicketSaleData } from '@main/bridge/types/printer.types';
import { DEMO_PRINTER } from '@main/services/printing/print-outlet';
import { readTicket } from '@main/services/printing/ticket-picture';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { createWindowRequests } from '@main/shell/testing/window-requests';
import type { AppWindow, ShellApp, SystemPrinterInfo } from '../../../platform/port';
import { registerPrinterHandlers } from './register-printer-handlers';

let folder: string;
/**
 * Status 3 is neither idle (0) nor printing (1), and the empty display name forces the fallback to
 * `name`; the first test expects both results.
 */
const printer: SystemPrinterInfo = { name: 'POS-58', displayName: '', isDefault: true, status: 3 };
const settings: PrintSettings = {
  branchInfo: { name: 'Centro' },
  printerConfig: { printerName: null, autoPrintTicket: false, ticketLogoUrl: null, ticketFooterMessage: null },
};

function openPrinterChannels({ isPackaged = false, windows = 1 } = {}) {
  const { requests, ask } = createWindowRequests();
  const shell = {
    app: { isPackaged } as ShellApp,
    // Only the number of windows matters to the handlers, so the entries are empty objects.
    windows: () => Array<AppWindow>(windows).fill({} as AppWindow),
    printers: async () => [printer],
  };
  registerPrinterHandlers(requests, shell, { gymTimeZone: async () => 'America/Mexico_City' });
  return ask;
}

beforeEach(() => {
  folder = temporaryFolder();
  vi.stubEnv('KORVANE_PRINTER_FOLDER', path.join(folder, 'jobs'));
  for (const method of ['log', 'error'] as const) vi.spyOn(console, method).mockImplementation(() => {});
});
afterEach(() => {
  vi.unstubAllEnvs();
});

test("lists the computer's printers, and the demo's one in development only", async () => {
  const mine = { name: 'POS-58', displayName: 'POS-58', isDefault: true, status: 'error' };
  // Not the default, because POS-58 already is; the demo printer takes that role only when no
  // system printer has it.
  const demo = { name: DEMO_PRINTER, displayName: DEMO_PRINTER, isDefault: false, status: 'idle' };
  expect(await openPrinterChannels()('printer:get-available-printers')).toEqual({ success: true, data: [mine, demo] });
  expect(await openPrinterChannels({ isPackaged: true })('printer:get-available-printers')).toMatchObject({
    data: [mine],
  });
  expect(await openPrinterChannels({ windows: 0 })('printer:get-available-printers')).toEqual({
    success: false,
    error: { code: 'NO_WINDOW', message: 'No active window found' },
  });
});

test("a ticket for the demo's printer lands whole in its folder", async () => {
  const answer = await openPrinterChannels()('printer:test-print', { ...settings, printerName: DEMO_PRINTER });
  expect(answer).toMatchObject({ success: true, data: { message: 'Ticket de prueba impreso correctamente' } });
  const [job, ...others] = readdirSync(path.join(folder, 'jobs'));
  // One request must leave exactly one file: a second one would mean that the ticket was split or
  // printed twice.
  expect(others).toEqual([]);
  const paper = readTicket(readFileSync(path.join(folder, 'jobs', job!)));
  expect(paper).toContainEqual(expect.objectContaining({ text: 'PRUEBA', large: true }));
});

/**
 * The cast hides that the list of articles is absent, which makes the sale layout fail after a
 * printer has been found.
 */
const saleData = { folio: '1' } as TicketSaleData;

test('nothing claims to have printed where no ticket came out', async () => {
  const ask = openPrinterChannels();
  const failure = (message: RegExp) => ({
    success: false,
    error: { code: 'PRINT_ERROR', message: expect.stringMatching(message) as string },
  });
  const unconfigured = failure(/^No hay impresora configurada$/);
  expect(await ask('printer:print-sale-ticket', { ...settings, saleData })).toEqual(unconfigured);
  expect(await ask('printer:print-preview', { ...settings, saleData })).toEqual(unconfigured);
  const configured = { ...settings, printerConfig: { ...settings.printerConfig, printerName: 'POS-58' } };
  expect(await ask('printer:print-sale-ticket', { ...configured, saleData })).toEqual(
    failure(/falta la lista de artículos/),
  );
  expect(await ask('printer:test-print', { ...settings, printerName: 'POS-58' })).toEqual(failure(/necesita Windows/));
  // A packaged app ignores the folder variable, so the demo's name is treated like that of any
  // other printer.
  const inProduct = openPrinterChannels({ isPackaged: true });
  expect(await inProduct('printer:test-print', { ...settings, printerName: DEMO_PRINTER })).toEqual(
    failure(/necesita Windows/),
  );
});
