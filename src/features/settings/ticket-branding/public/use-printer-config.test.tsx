/*
 * Checks what `usePrinterConfig` hands to a print callback when everything answers, and what is
 * left when the network, the replica, the printer or the station fails. Before each test the
 * bridge and the callback are set to succeed, and a test then breaks just the part it is about.
 * The hook is rendered over fixed rows and a session, and its returned functions are called
 * directly. Tests about a deadline render first and switch to fake timers afterwards, so that
 * rendering itself runs on real ones.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { renderScreenHook } from '@/common/testing/render-screen';
import type { TestRows, TestTable } from '@/common/testing/test-rows';
import { errorResult, okResult } from '@main/bridge/envelope';
import { usePrinterConfig } from './use-printer-config';

/**
 * The branch is inactive and has neither a filled phone nor an email, so one ticket shows both
 * that inactive branches are read and that blanks arrive as null.
 */
const ROWS: TestRows = {
  branches: [{ id: 'b1', name: 'Ánimo Centro', address: 'Corregidora 214', phone: '', is_active: false }],
  branchTicketBranding: [{ branch_id: 'b1', ticket_logo_r2_key: 'logo', ticket_footer_message: 'Vuelve\npronto' }],
};

const getConfig = vi.fn();
const print = vi.fn();

beforeEach(() => {
  vi.clearAllMocks();
  for (const level of ['debug', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  getConfig.mockResolvedValue(okResult({ printerName: 'POS-58', autoPrintTicket: true }));
  print.mockResolvedValue(okResult({ success: true }));
  Object.assign(window, { api: { workstation: { getConfig } } });
  // Vitest runs a function returned from `beforeEach` as the cleanup after the test.
  return () => {
    delete window.api;
  };
});

/**
 * The session calls the branch 'Centro' and the row 'Ánimo Centro', so the name on a ticket tells
 * which of the two it came from.
 */
async function printing(unreadable: TestTable[] = []) {
  const session = { currentGymContext: { gymId: 'g1', branchId: 'b1', role: null, branchName: 'Centro' } };
  return (await renderScreenHook(() => usePrinterConfig(), { rows: ROWS, unreadable, session })).result.current;
}

/**
 * The same Response is given to every call and its body can be read once, so this suits tests with
 * a single request.
 */
const answerFetch = (answer: Promise<Response>) => vi.spyOn(window, 'fetch').mockReturnValue(answer);

test('a ticket carries the header, logo and footer of its branch, also of an inactive one', async () => {
  answerFetch(Promise.resolve(Response.json({ url: 'https://signed' })));
  const { printTicket } = await printing();
  await printTicket(print, '');
  expect(print).toHaveBeenCalledExactlyOnceWith({
    branchInfo: { name: 'Ánimo Centro', address: 'Corregidora 214', phone: null, email: null },
    printerConfig: {
      printerName: 'POS-58',
      autoPrintTicket: true,
      ticketLogoUrl: 'https://signed',
      ticketFooterMessage: 'Vuelve\npronto',
    },
  });
});

test('on a dead network a ticket waits three seconds for its logo and prints without', async () => {
  const { printTicket } = await printing();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  // Resolves as soon as the logo's URL is requested, while the request itself never settles.
  const logoRequested = new Promise<void>((resolve) =>
    vi.spyOn(window, 'fetch').mockImplementation(() => new Promise(() => resolve())),
  );
  const printed = printTicket(print, '');
  // The branding row is read before the wait for the logo begins; advancing the clock earlier
  // would use up time before that timer exists.
  await logoRequested;
  await vi.advanceTimersByTimeAsync(2900);
  expect(print).not.toHaveBeenCalled();
  // 2900 + 100 reaches the limit of 3000 ms exactly, so the ticket goes out now and not before.
  await vi.advanceTimersByTimeAsync(100);
  await printed;
  expect(print.mock.lastCall![0].printerConfig).toMatchObject({ printerName: 'POS-58', ticketLogoUrl: null });
});

test('nothing that can not be read keeps a ticket from printing, but a printer there must be', async () => {
  const unreadable = await printing(['branches', 'branchTicketBranding']);
  await unreadable.printTicket(print, '');
  expect(print.mock.lastCall![0]).toMatchObject({
    branchInfo: { name: 'Centro' },
    printerConfig: { ticketLogoUrl: null, ticketFooterMessage: null },
  });
  // The settings are fine here and the printer refuses: `printTicket` then rejects with the
  // caller's text if the answer brings none.
  print.mockResolvedValue(errorResult('PRINT_ERROR', ''));
  await expect(unreadable.printTicket(print, 'Error al imprimir el ticket')).rejects.toThrow(
    'Error al imprimir el ticket',
  );

  // A failed station answer leaves the printer name null, which stops the ticket before the
  // callback. The earlier calls are cleared so that the last check counts this attempt alone.
  getConfig.mockResolvedValue(errorResult('WORKSTATION_ERROR', 'EIO'));
  print.mockClear();
  await expect(unreadable.printTicket(print, '')).rejects.toThrow('No hay impresora configurada. Elige una');
  expect(print).not.toHaveBeenCalled();
});

test('a station that does not answer in time prints nothing by itself', async () => {
  const { checkAutoPrintEnabled } = await printing();
  expect(await checkAutoPrintEnabled()).toBe(true);
  // A promise that never settles leaves the timeout as the only way out, and a timeout counts as
  // switched off.
  getConfig.mockReturnValue(new Promise(() => {}));
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const late = checkAutoPrintEnabled();
  await vi.advanceTimersByTimeAsync(3000);
  expect(await late).toBe(false);
});
