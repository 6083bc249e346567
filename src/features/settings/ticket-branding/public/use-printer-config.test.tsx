import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { clearReplicaAdapter, registerReplicaAdapter } from '@/common/replica/adapter';
import { createFakeReplica } from '@/common/testing/fake-replica';
import { signInWith } from '@/common/testing/fake-session';
import { errorResult, okResult } from '@main/bridge/envelope';
import type { SqlRow } from '@main/bridge/types/db.types';
import { usePrinterConfig } from './use-printer-config';

const BRANCH = { id: 'b1', name: 'Ánimo Centro', address: 'Corregidora 214', phone: '', is_active: 0 };
const BRANDING = { branch_id: 'b1', ticket_logo_r2_key: 'logo', ticket_footer_message: 'Vuelve\npronto' };

const getConfig = vi.fn();
const print = vi.fn();

beforeEach(() => {
  vi.clearAllMocks();
  for (const level of ['debug', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  getConfig.mockResolvedValue(okResult({ printerName: 'POS-58', autoPrintTicket: true }));
  print.mockResolvedValue(okResult({ success: true }));
  Object.assign(window, { api: { workstation: { getConfig } } });
  return () => {
    delete window.api;
    clearReplicaAdapter();
  };
});

async function printing(rows: Record<string, SqlRow>, branchId: string | null = 'b1') {
  signInWith('all', { currentGymContext: { gymId: 'g1', branchId, role: null, branchName: 'Centro' } });
  const { adapter } = createFakeReplica((sql) => {
    const row = rows[/FROM "(\w+)"/.exec(sql)![1]!];
    return row ? okResult([row]) : errorResult('DB_ERROR', 'no such table');
  });
  registerReplicaAdapter(adapter);
  return (await renderHook(() => usePrinterConfig())).result.current;
}

const answerFetch = (answer: Promise<Response>) => vi.spyOn(window, 'fetch').mockReturnValue(answer);

test('a ticket carries the header, logo and footer of its branch, also of an inactive one', async () => {
  answerFetch(Promise.resolve(Response.json({ url: 'https://signed' })));
  const { printTicket } = await printing({ BRANCHES: BRANCH, BRANCH_TICKET_BRANDING: BRANDING });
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
  answerFetch(new Promise(() => {}));
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const { printTicket } = await printing({ BRANCHES: BRANCH, BRANCH_TICKET_BRANDING: BRANDING });
  const printed = printTicket(print, '');
  await vi.advanceTimersByTimeAsync(2900);
  expect(print).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(100);
  await printed;
  expect(print.mock.lastCall![0].printerConfig).toMatchObject({ printerName: 'POS-58', ticketLogoUrl: null });
});

test('nothing that can not be read keeps a ticket from printing, but a printer there must be', async () => {
  const unreadable = await printing({});
  await unreadable.printTicket(print, '');
  expect(print.mock.lastCall![0]).toMatchObject({
    branchInfo: { name: 'Centro' },
    printerConfig: { ticketLogoUrl: null, ticketFooterMessage: null },
  });
  print.mockResolvedValue(errorResult('PRINT_ERROR', ''));
  await expect(unreadable.printTicket(print, 'Error al imprimir el ticket')).rejects.toThrow(
    'Error al imprimir el ticket',
  );

  getConfig.mockResolvedValue(errorResult('WORKSTATION_ERROR', 'EIO'));
  print.mockClear();
  await expect(unreadable.printTicket(print, '')).rejects.toThrow('No hay impresora configurada. Elige una');
  expect(print).not.toHaveBeenCalled();
});

test('a station that does not answer in time prints nothing by itself', async () => {
  const { checkAutoPrintEnabled } = await printing({});
  expect(await checkAutoPrintEnabled()).toBe(true);
  getConfig.mockReturnValue(new Promise(() => {}));
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const late = checkAutoPrintEnabled();
  await vi.advanceTimersByTimeAsync(3000);
  expect(await late).toBe(false);
});
