/** The start of an end-to-end test: a demo gym on the local backend, and the built program connected to it. */
import { readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { expect, onTestFinished } from 'vitest';
import { DEMO_PRINTER } from '@main/services/printing/print-outlet';
import { readTicket } from '@main/services/printing/ticket-picture';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import type { TerminalState } from '../service/devices/terminal/terminal-state';
import { type RunningService, startService } from '../service/start';
import { startDesk, userActions, type TestDeskOptions } from './desk';

interface GymDeskOptions extends TestDeskOptions {
  /** The account to sign in with ("caja"); the desk is then returned once it has synced. */
  as?: string;
  /** Chooses the demo printer and prints each sale's ticket. */
  prints?: boolean;
}

interface GymOptions extends GymDeskOptions {
  /** Without members the gym has no records of its own. */
  members?: number;
  /** Changes the gym before the desk starts. */
  prepare?: (service: RunningService) => unknown;
}

/** One more desk of a running gym, or the same one again when `userData` is given. */
export async function openGymDesk(
  service: RunningService,
  { as, prints, env, userData, network }: GymDeskOptions = {},
) {
  const tickets = temporaryFolder();
  const desk = await startDesk({
    userData,
    network,
    env: {
      VITE_API_URL: service.apiAddress,
      VITE_POWERSYNC_URL: service.address,
      KORVANE_PRINTER_FOLDER: tickets,
      OFFLINE_TOKEN_KEY: 'any key',
      ...env,
    },
  });
  const { page } = desk;
  const actions = userActions(page);

  /** Reads this desk's replica. */
  const rows = async (sql: string, ...params: (string | number | null)[]) => {
    const read = await page.evaluate(([text, values]) => window.api!.db.query(text, values), [sql, params] as const);
    if (!read.success) throw new Error(read.error.message);
    return read.data;
  };

  if (as) {
    await actions.signIn(as);
    const hasSynced = () =>
      page.evaluate(() => window.api!.db.getStatus().then((status) => status.success && status.data.hasSynced));
    await expect.poll(hasSynced).toBe(true);
    await actions.menu('').first().waitFor();
  }
  if (prints)
    await page.evaluate(
      (printerName) => window.api!.workstation.updatePrinterConfig({ printerName, autoPrintTicket: true }),
      DEMO_PRINTER,
    );

  return {
    ...actions,
    desk,
    page,
    rows,
    network: desk.network,
    /** Connects a simulated terminal and registers it for the branch, as the terminals page does. */
    async addTerminal(branchId: string | null, state: Partial<TerminalState> = {}) {
      const terminal = await desk.network.addTerminal(state);
      const { name, username, password } = terminal.state;
      const device = { name, username, password, branchId, ipAddress: terminal.address! };
      const added = await page.evaluate((data) => window.api!.accessControl.addDevice(data), device);
      if (!added.success) throw new Error(added.error.message);
      return Object.assign(terminal, { deviceId: (added.data as { id: string }).id });
    },
    /** How many changes wait for their upload, and how many transactions the backend refused for good. */
    unsent: async () =>
      (
        await rows(
          'SELECT (SELECT COUNT(*) FROM ps_crud) AS waiting, (SELECT COUNT(*) FROM upload_dead_letters) AS refused',
        )
      )[0],
    /** The text lines of each printed ticket, oldest ticket first. */
    printed: () =>
      readdirSync(tickets)
        .toSorted()
        .map((job) =>
          readTicket(readFileSync(path.join(tickets, job))).flatMap((piece) =>
            piece.kind === 'line' ? piece.text.replace(/ +/g, ' ').trim() : [],
          ),
        ),
  };
}

/** Both end with the test. */
export async function openGym({ members, prepare, ...deskOptions }: GymOptions = {}) {
  const service = await startService({ members });
  onTestFinished(() => service.close());
  await prepare?.(service);
  return {
    ...(await openGymDesk(service, deskOptions)),
    service,
    /** The backend's database. */
    store: service.store,
    goOffline: () => service.set({ restUp: false, syncUp: false }),
    goOnline: () => service.set({ restUp: true, syncUp: true }),
  };
}
