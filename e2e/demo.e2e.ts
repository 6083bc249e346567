/** The demo as `npm start` opens it, with the verbs of `npm run demo`. */
import { expect, onTestFinished, test } from 'vitest';
import { temporaryFolder } from '../main/shell/files/testing/temporary-folder';
import { sendVerb } from '../scripts/demo/control.mjs';
import { openDemo } from '../scripts/demo/open-demo.mjs';
import { hasDisplay, startVirtualDisplay } from '../scripts/display.mjs';
import { interfacePage, joinWindow, waitInPage } from '../scripts/open-desk.mjs';
import { DEMO_PASSWORD } from '../service/demo/essentials';

async function startDemo(home: string) {
  const display = hasDisplay() ? null : await startVirtualDisplay();
  const demo = await openDemo(home, { members: 20 });
  onTestFinished(async () => {
    await demo.close();
    display?.stop();
  });
  async function openWindow() {
    const env = { KORVANE_E2E: '1', KORVANE_ONBOARDING_E2E: '1', ...(display && { DISPLAY: display.name }) };
    const desk = demo.startDesk({ env, silent: true });
    return { desk, page: interfacePage(await joinWindow(demo.userData)) };
  }
  return { demo, openWindow };
}

test("the wizard has the demo's printer, the window notices offline and online, and the manager cancels a cash sale", async () => {
  const home = temporaryFolder();
  expect(await sendVerb(home, ['offline'])).toEqual({
    ok: false,
    message: expect.stringContaining('No demo is running'),
  });
  const { demo, openWindow } = await startDemo(home);
  expect(demo.introduction).toMatch(/animo2024[^]*gerencia@animo\.example +manager/);
  await expect(openDemo(home, { members: 20, fresh: true })).rejects.toThrow('already running');
  expect(await sendVerb(home, ['dance'])).toEqual({
    ok: false,
    message: expect.stringMatching(/Unknown verb "dance"[^]*offline[^]*online/),
  });

  const first = await openWindow();
  await first.page.locator('#onboarding-email').fill('gerencia@animo.example');
  await first.page.locator('#onboarding-password').fill(DEMO_PASSWORD);
  await first.page.keyboard.press('Enter');
  await first.page.getByRole('button', { name: 'Continuar' }).click();
  await first.page.getByRole('combobox').filter({ hasText: 'Impresora de demostración' }).waitFor();
  await first.page.evaluate('api.onboarding.complete()');
  await first.page.reload();
  await first.page.getByText('Sincronizado').first().waitFor();

  expect((await sendVerb(home, ['offline'])).ok).toBe(true);
  await first.page.getByText('Sin conexión').first().waitFor();
  await waitInPage(first.page, '!navigator.onLine');
  await first.page.reload();
  await waitInPage(first.page, '!navigator.onLine');

  // As when `npm run dev` restarts it.
  await first.desk.stop();
  const { page } = await openWindow();
  await waitInPage(page, '!navigator.onLine');
  await page.getByText('Sin conexión').first().waitFor();

  expect((await sendVerb(home, ['online'])).ok).toBe(true);
  await waitInPage(page, 'navigator.onLine');
  await page.getByText('Sincronizado').first().waitFor();

  await page.evaluate("location.hash = '#/day-sales'");
  const cashSale = page.getByRole('row').filter({ hasText: 'Efectivo' }).first();
  await cashSale.getByRole('button', { name: /^Acciones de la venta/ }).click();
  await page.getByRole('menuitem', { name: 'Anular' }).click();
  await page.getByLabel('Motivo de la anulación').fill('Cobro repetido');
  await page.getByRole('button', { name: 'Anular venta' }).click();
  await page.getByText('Venta anulada').first().waitFor();
}, 180_000);
