import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ResultEnvelope } from '@main/bridge/envelope';
import type { PrintSettings } from '@main/bridge/types/printer.types';
import { DEMO_PRINTER } from '@main/services/printing/print-outlet';
import { readTicket } from '@main/services/printing/ticket-picture';
import { createRequestHandlers } from '@main/shell/handle';
import type { AppWindow, SystemPrinterInfo } from '../../../platform/port';
import { registerPrinterHandlers } from './register-printer-handlers';

let folder: string;
const printer: SystemPrinterInfo = { name: 'POS-58', displayName: '', isDefault: true, status: 3 };
const settings: PrintSettings = {
  branchInfo: { name: 'Centro' },
  printerConfig: { printerName: null, autoPrintTicket: false, ticketLogoUrl: null, ticketFooterMessage: null },
};

/** The window's side of the channels. */
function openPrinterChannels({ isPackaged = false, windows = 1, printers = [printer] } = {}) {
  const channels = new Map<string, (event: unknown, input?: unknown) => Promise<ResultEnvelope<unknown>>>();
  const messages = { handle: (name: string, handler: any) => void channels.set(name, handler), on: () => () => {} };
  const shell = {
    app: { isPackaged } as never,
    windows: () => Array<AppWindow>(windows).fill({} as AppWindow),
    printers: async () => printers,
  };
  registerPrinterHandlers(shell, createRequestHandlers(messages), { gymTimeZone: async () => 'America/Mexico_City' });
  return (channel: string, input?: unknown) => channels.get(`printer:${channel}`)!({}, input);
}

beforeEach(() => {
  folder = mkdtempSync(path.join(os.tmpdir(), 'demo-printer-'));
  vi.stubEnv('KORVANE_PRINTER_FOLDER', path.join(folder, 'jobs'));
  for (const method of ['log', 'error'] as const) vi.spyOn(console, method).mockImplementation(() => {});
});
afterEach(() => {
  vi.unstubAllEnvs();
  rmSync(folder, { recursive: true, force: true });
});

test("lists the computer's printers, and the demo's one in development only", async () => {
  const mine = { name: 'POS-58', displayName: 'POS-58', isDefault: true, status: 'error' };
  const demo = { name: DEMO_PRINTER, displayName: DEMO_PRINTER, isDefault: false, status: 'idle' };
  expect(await openPrinterChannels()('get-available-printers')).toEqual({ success: true, data: [mine, demo] });
  expect(await openPrinterChannels({ isPackaged: true })('get-available-printers')).toMatchObject({ data: [mine] });
  expect(await openPrinterChannels({ windows: 0 })('get-available-printers')).toEqual({
    success: false,
    error: { code: 'NO_WINDOW', message: 'No active window found' },
  });
});

test("a ticket for the demo's printer lands whole in its folder", async () => {
  const answer = await openPrinterChannels()('test-print', { ...settings, printerName: DEMO_PRINTER });
  expect(answer).toMatchObject({ success: true, data: { message: 'Ticket de prueba impreso correctamente' } });
  const [job, ...others] = readdirSync(path.join(folder, 'jobs'));
  expect(others).toEqual([]);
  const paper = readTicket(readFileSync(path.join(folder, 'jobs', job!)));
  expect(paper).toContainEqual(expect.objectContaining({ text: 'PRUEBA', large: true }));
});

test('nothing claims to have printed where no ticket came out', async () => {
  const ask = openPrinterChannels();
  const failure = (message: RegExp) => ({
    success: false,
    error: { code: 'PRINT_ERROR', message: expect.stringMatching(message) as string },
  });
  for (const channel of ['print-sale-ticket', 'print-preview', 'print-cash-cut-ticket', 'print-payroll-receipt']) {
    expect(await ask(channel, settings)).toEqual(failure(/^No hay impresora configurada$/));
  }
  const configured = { ...settings, printerConfig: { ...settings.printerConfig, printerName: 'POS-58' } };
  expect(await ask('print-sale-ticket', { ...configured, saleData: { folio: '1' } })).toEqual(
    failure(/falta la lista de artículos/),
  );
  expect(await ask('test-print', { ...settings, printerName: 'POS-58' })).toEqual(failure(/necesita Windows/));
  const inProduct = openPrinterChannels({ isPackaged: true });
  expect(await inProduct('test-print', { ...settings, printerName: DEMO_PRINTER })).toEqual(
    failure(/necesita Windows/),
  );
});
