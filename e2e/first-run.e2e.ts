/*
 * Sets up a new computer with the keyboard, from sign-in over the station and its printer to the
 * access terminal. The program is then closed and started again on the same user data, where it
 * must open at the step it had reached. After the last steps the wizard is opened once more over
 * the running program, left, and the initial setup is reset from the diagnosis page. Both starts
 * share one options object, which is what lets the second find the progress of the first.
 */
import { readdirSync } from 'node:fs';
import path from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { DEMO_PASSWORD } from '../service/demo/essentials';
import { startService } from '../service/start';
import { startDesk } from './desk';

test('a new computer is set up by keyboard, goes on after a restart where it stopped, and can be reset', async () => {
  const service = await startService();
  onTestFinished(() => service.close());
  const userData = temporaryFolder();
  // Printed tickets land here as files, so the test can count them.
  const tickets = path.join(userData, 'tickets');
  const options = {
    userData,
    env: {
      KORVANE_ONBOARDING_E2E: '1',
      KORVANE_PRINTER_FOLDER: tickets,
      VITE_API_URL: service.apiAddress,
      VITE_POWERSYNC_URL: service.address,
    },
  };

  const first = await startDesk(options);
  const { keyboard } = first.page;
  await first.page.locator('#onboarding-email:focus').waitFor();
  await keyboard.type('direccion@animo.example');
  await keyboard.press('Tab');
  await keyboard.type('not the password');
  await keyboard.press('Enter');
  await first.page.getByText('Email o contraseña incorrectos').waitFor();
  // Nothing is clicked or cleared after the refusal: the focus must be back in the password field,
  // and the new text must replace the wrong one.
  await keyboard.type(DEMO_PASSWORD);
  await keyboard.press('Enter');
  await first.page.locator('button:focus', { hasText: 'Continuar' }).waitFor();
  await keyboard.press('Enter');

  await first.page.locator('#station-name:focus').waitFor();
  await first.page.getByText('dentro de Gimnasio Ánimo').waitFor();
  await keyboard.press('Tab');
  await keyboard.press('Enter');
  // The list takes the focus a moment after it opens; an arrow key pressed earlier would not reach
  // an option.
  await first.page.locator('[role=option]:focus').waitFor();
  await keyboard.press('ArrowDown');
  await keyboard.press('Enter');
  // Tab has to start from the closed field, so the list must be gone first.
  await first.page.getByRole('listbox').waitFor({ state: 'detached' });
  await keyboard.press('Tab');
  await keyboard.press('Enter');
  await first.page.getByText('Ticket de prueba enviado').first().waitFor();
  // One test print leaves exactly one file.
  expect(readdirSync(tickets)).toHaveLength(1);
  await first.page.locator('#station-name').focus();
  await keyboard.press('Enter');
  await first.page.getByRole('heading', { name: 'Terminal de control de acceso' }).waitFor();
  // The first program has to end before another one opens the same user data folder.
  await first.close();

  const { page, network } = await startDesk(options);
  await page.getByRole('heading', { name: 'Terminal de control de acceso' }).waitFor();
  await page.getByRole('button', { name: 'Configurar después' }).press('Enter');
  // Test mode starts no reader service.
  await page.getByRole('button', { name: 'Reiniciar servicio' }).press('Enter');
  // With no delay the simulated reader is touched as soon as a capture starts, so the test capture
  // needs no further help.
  network.reader.set({ touchesAfterMs: 0 });
  // Each button must receive the focus by itself, since the loop presses Enter without moving to
  // it.
  for (const action of ['Captura de prueba', 'Continuar', 'Comenzar a usar Nubo Desk']) {
    await page.locator('#onboarding-wizard button:focus', { hasText: action }).waitFor();
    await page.keyboard.press('Enter');
  }
  await page.getByRole('navigation', { name: 'Menú principal' }).waitFor();

  await page.evaluate("location.hash = '#/admin/setup-wizard'");
  await page.locator('#station-name:focus').waitFor();
  // The program under the wizard takes no focus.
  for (let press = 0; press < 12; press++) {
    // Twelve presses are meant to go round the wizard's controls, so that a focus escaping at
    // either end would show up inside the root element.
    await page.keyboard.press('Tab');
    expect(await page.evaluate("document.getElementById('root').contains(document.activeElement)")).toBe(false);
  }
  await page.getByRole('link', { name: 'Salir del asistente' }).click();
  await page.getByRole('link', { name: 'Diagnóstico del Sistema' }).click();
  await page.getByText('Sincronizada').waitFor();
  await page.getByRole('button', { name: 'Reiniciar configuración inicial' }).click();
  await page.getByRole('button', { name: 'Sí, reiniciar' }).click();
  // Still signed in, with the gym's data.
  await page.getByText('Datos sincronizados. Todo listo.').waitFor();
});
