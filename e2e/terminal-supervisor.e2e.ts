/*
 * Takes a terminal from working to silent and back with wrong settings, and follows what reception
 * reads and what the supervisor repairs. The test changes the simulated terminal directly, asks
 * the desk for a pass, and then compares the page with the terminal's own state. Heartbeats show
 * whether its events reach the desk.
 */
import { expect, test } from 'vitest';
import { DAY_MS } from '@/common/days/time-zones';
import { DESK_ADDRESS } from '../service/devices/adapters';
import { openGym } from './gym';

test('a terminal disappears and reception is told why; it returns misconfigured and the supervisor repairs it', async () => {
  const { page, addTerminal, see, pressButton, goTo } = await openGym({ as: 'direccion' });
  await page.evaluate(() => window.api!.accessControl.startEventServer());
  const terminal = await addTerminal(null, { name: 'Entrada', heartbeatMs: 0 });
  // Test mode starts no supervisor, so each pass is asked for.
  await page.evaluate(() => window.api!.accessControl.refreshTerminalStatus());
  await page.getByRole('button', { name: 'Terminal en línea' }).waitFor();

  expect(await terminal.sendHeartbeat()).toBe(true);
  terminal.set({ on: false });
  await page.evaluate(() => window.api!.accessControl.refreshTerminalStatus());
  await goTo('#/admin/diagnostics');
  await see('Sin respuesta: Verifica que el terminal esté encendido y conectado.');
  await pressButton('Terminal sin respuesta');
  await see('Esta computadora no puede comunicarse con «Entrada».');
  await see('Mira la pantalla del terminal.');
  // Restarting the connection can't help a terminal that is switched off, so it must not be
  // offered.
  expect(await page.getByRole('button', { name: 'Reiniciar la conexión' }).count()).toBe(0);

  // Events now go to an address that isn't the desk's, which is why the next heartbeat fails
  // although the terminal is on.
  const eventHost = { ...terminal.state.eventHost, ipAddress: '192.168.1.20' };
  terminal.set({ on: true, clockOffsetMs: -400 * DAY_MS, eventHost });
  expect(await terminal.sendHeartbeat()).toBe(false);
  await pressButton('Revisar ahora');
  await see('¡Listo! El terminal volvió a funcionar.');

  expect(terminal.state.eventHost).toMatchObject({ ipAddress: DESK_ADDRESS, subscribed: true });
  // The clock was 400 days behind. Half a minute of tolerance leaves room for the time that
  // setting it takes.
  await expect.poll(() => Math.abs(terminal.state.clockOffsetMs)).toBeLessThan(30_000);
  expect(await terminal.sendHeartbeat()).toBe(true);
  await pressButton('Cerrar');
  await page.getByRole('main').getByText('Terminal en línea').waitFor();
  await page.locator('#terminal-capacity-section').getByText('Entrada').waitFor();
});
