/*
 * Walks through the setup wizard with simulated terminals on a direct cable. The page is used as
 * an administrator would, while each terminal's `state` shows what the desk has really written to
 * it. One test prepares a terminal without an address; the other reaches one that keeps its
 * address from elsewhere and then puts a second one in its place. Each step waits for a text or a
 * focused element, because clicks and keys sent too early would miss it.
 */
import { expect, test } from 'vitest';
import { HOUR_MS } from '@/common/days/time-zones';
import { SPARE_ADAPTER } from '../service/devices/adapters';
import { factorySettings, TERMINAL_PASSWORD } from '../service/devices/terminal/terminal-state';
import { openGym } from './gym';

test('the wizard finds a new terminal on a direct cable, gives it its address and passes the live test', async () => {
  const { page, network } = await openGym({ as: 'direccion' });
  // With `dhcp` on and only a cable to the desk, nobody hands the terminal an address, so the
  // wizard has to find it without one. Its clock starts an hour behind.
  const terminal = await network.addTerminal({
    ...factorySettings(),
    dhcp: true,
    pluggedInto: SPARE_ADAPTER,
    clockOffsetMs: -HOUR_MS,
  });
  const wizard = page.locator('#onboarding-wizard');
  // Searches only inside the wizard, so buttons of the page around it with a similar name don't
  // match.
  const press = (name: string) => wizard.getByRole('button', { name }).click();
  // Test mode starts no background service.
  await page.evaluate(() => window.api!.accessControl.startEventServer());
  await page.evaluate("location.hash = '#/admin/setup-wizard'");
  await wizard.locator('#station-name:focus').waitFor();
  await press('Continuar');

  await press('Con un cable directo');
  await wizard.getByText('Falta preparar Ethernet 2').waitFor();
  await press('Preparar y buscar el terminal');
  await wizard.getByText('Encontramos el terminal, pero no tiene dirección de red').waitFor();
  await wizard.locator('#prov-pass').fill(TERMINAL_PASSWORD);
  await press('Darle dirección al terminal');
  await wizard.locator('#term-pass').fill(TERMINAL_PASSWORD);
  await page.keyboard.press('Enter');
  // Not "Configurar después" beside it, which would leave the terminal unfinished.
  await wizard.locator('button:focus', { hasText: 'Continuar' }).waitFor();
  await page.keyboard.press('Enter');
  // Read from the terminal, not the page: it now has a fixed address and sends its events to the
  // desk's address on the same cable.
  expect(terminal.state).toMatchObject({
    dhcp: false,
    ipAddress: '192.0.0.64',
    eventHost: { ipAddress: '192.0.0.10', portNo: 8081 },
  });

  // Nobody is enrolled yet: a refused finger proves the path too, and only with the clock that the wizard has set.
  await wizard.getByText('Esperando un acceso en el terminal').waitFor();
  await terminal.presentFinger('unknown finger');
  await wizard.getByText('¡Evento recibido al instante!').waitFor();
  await press('Finalizar terminal');
  await wizard.getByRole('heading', { name: 'Lector de huellas USB' }).waitFor();

  await page.getByRole('link', { name: 'Salir del asistente' }).click();
  await page.getByRole('link', { name: 'Control de Acceso' }).click();
  await page.getByRole('row', { name: '192.0.0.64:80' }).getByRole('button', { name: 'Probar' }).click();
  await page.getByText('Conexión exitosa').first().waitFor();
});

test('a terminal that was used elsewhere is reached on its cable, and an exchanged one takes its place', async () => {
  const { page, network } = await openGym({ as: 'direccion' });
  const onCable = { ...factorySettings(), pluggedInto: SPARE_ADAPTER };
  // This address lies outside the network that the wizard prepares for a new terminal, so the
  // search finds it but has to explain the mismatch.
  const used = await network.addTerminal({ ...onCable, ipAddress: '192.168.10.20' });
  const wizard = page.locator('#onboarding-wizard');
  const press = (name: string) => wizard.getByRole('button', { name }).click();
  await page.evaluate("location.hash = '#/admin/setup-wizard'");
  await wizard.locator('#station-name:focus').waitFor();
  await press('Continuar');
  await press('Con un cable directo');
  await press('Preparar y buscar el terminal');
  await wizard.getByText('responde en 192.168.10.20, no en 192.0.0.64').waitFor();
  await press('Buscar terminal en ese cable');
  await wizard.locator('#term-pass').fill(TERMINAL_PASSWORD);
  await wizard.getByRole('combobox', { name: 'Sucursal' }).click();
  // Looked up in the whole page, since the open list need not lie inside the wizard.
  await page.getByRole('option', { name: 'Juriquilla' }).click();
  await press('Conectar y guardar');
  await wizard.getByText('Reloj sincronizado: listo').waitFor();
  expect(used.state.eventHost).toMatchObject({ ipAddress: '192.168.10.10' });

  // The old terminal leaves the adapter before the next one is plugged into it.
  used.set({ on: false, pluggedInto: null });
  // Its password differs from the one saved for the old terminal, so it has to be entered for the
  // exchange.
  await network.addTerminal({ ...onCable, password: 'Otra-2026' });
  await page.getByRole('link', { name: 'Salir del asistente' }).click();
  await page.getByRole('link', { name: 'Control de Acceso' }).click();
  const row = page.getByRole('row', { name: 'Puerta principal' });
  await row.getByText('Ánimo Juriquilla').waitFor();
  // Asks for a status check now, so that the row can offer to give the new terminal an address.
  await page.evaluate(() => window.api!.accessControl.refreshTerminalStatus());
  await row.getByRole('button', { name: 'Dar dirección' }).click();
  await page.getByLabel('Contraseña del terminal').fill('Otra-2026');
  await page.getByRole('button', { name: 'Usar como reemplazo' }).click();
  // It is still the row named "Puerta principal", so the new terminal has taken over the entry
  // instead of adding one.
  await row.getByText('192.0.0.64:80').waitFor();
  await row.getByRole('button', { name: 'Probar' }).click();
  await page.getByText('Conexión exitosa').first().waitFor();
});
