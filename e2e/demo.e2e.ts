/** The demo as `npm start` opens it, with the verbs of `npm run demo`. */
import { ChildProcess } from 'node:child_process';
import { readFileSync } from 'node:fs';
import path from 'node:path';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { temporaryFolder } from '../main/shell/files/testing/temporary-folder';
import { sendVerb } from '../scripts/demo/control.mjs';
import { openDemo } from '../scripts/demo/open-demo.mjs';
import { hasDisplay, startVirtualDisplay } from '../scripts/display.mjs';
import { interfacePage, joinWindow, waitInPage } from '../scripts/open-desk.mjs';
import { DEMO_PASSWORD } from '../service/demo/essentials';
import { pause } from '../src/common/async/pause';
import { DOUBLE_PRESS_MS } from '../src/common/ui/held-enter';
import { clickWhenRead } from './desk';

/**
 * Runs the demo, its desk and its terminal verbs together, and checks that what a verb answers
 * agrees with what the window shows. startDemo opens a demo in a temporary folder and returns
 * openWindow, which starts a desk against it and can be called again after a stop. sendVerb finds
 * the running demo through that same folder, so each test passes one home to both. The member
 * count also names the subfolder where the demo keeps its files, which the second test reads at
 * the end.
 */
const MEMBERS = 60;
/**
 * Kept before the spy takes its place, so that the replacement can still reach the real method.
 */
const { kill } = ChildProcess.prototype;

// As on Windows, where no signal lets a process finish its work.
beforeEach(() => {
  // Set before each test starts its processes. Whatever signal is asked for, a child started from
  // Node's own executable is killed outright, so nothing may depend on its exit handlers; other
  // programs get the signal as given.
  vi.spyOn(ChildProcess.prototype, 'kill').mockImplementation(function (this: ChildProcess, signal) {
    return kill.call(this, this.spawnfile === process.execPath ? 'SIGKILL' : signal);
  });
});

async function startDemo(home: string) {
  // Started only where the machine has no display, and then handed to the desk through its
  // environment.
  const display = hasDisplay() ? null : await startVirtualDisplay();
  // Of fewer, all may owe something on some days, and then nobody passes the door without an alert.
  const demo = await openDemo(home, { members: MEMBERS });
  onTestFinished(async () => {
    // The demo goes first, because its window still draws on the display.
    await demo.close();
    display?.stop();
  });
  // Settings given by a test replace the default instead of adding to it, so the onboarding flag
  // is then absent.
  async function openWindow(settings: Record<string, string> = { KORVANE_ONBOARDING_E2E: '1' }) {
    const env = { KORVANE_E2E: '1', ...settings, ...(display && { DISPLAY: display.name }) };
    const desk = demo.startDesk({ env, silent: true });
    const page = interfacePage(await joinWindow(demo.userData));
    // Needed for each new window, as the styles that hold clicks back belong to one page.
    await clickWhenRead(page);
    return { desk, page };
  }
  return { demo, openWindow };
}

test('the demo opens on the sign-in and its wizard has a printer, the window notices offline and online, and the manager cancels a cash sale', async () => {
  const home = temporaryFolder();
  // The folder is still empty here, so the verb has to fail with a message and not hang.
  expect(await sendVerb(home, ['offline'])).toEqual({
    ok: false,
    message: expect.stringContaining('No demo is running'),
  });
  const { demo, openWindow } = await startDemo(home);
  expect(demo.introduction).toMatch(/animo2024[^]*gerencia@animo\.example +manager/);
  // Even a request for a fresh demo must not take over the folder of one that is running.
  await expect(openDemo(home, { members: MEMBERS, fresh: true })).rejects.toThrow('already running');
  expect(await sendVerb(home, ['dance'])).toEqual({
    ok: false,
    message: expect.stringMatching(/Unknown verb "dance"[^]*offline[^]*online/),
  });

  const first = await openWindow();
  await first.page.getByLabel('Email').fill('gerencia@animo.example');
  await first.page.getByLabel('Contraseña').first().fill(DEMO_PASSWORD);
  await first.page.keyboard.press('Enter');
  // Changing the page earlier could interrupt the sign-in.
  await first.page.getByText('Sincronizado').first().waitFor();
  await first.page.evaluate("location.hash = '#/admin/setup-wizard'");
  await first.page.getByRole('combobox').filter({ hasText: 'Impresora de demostración' }).waitFor();
  await first.page.evaluate("location.hash = '#/'");

  expect((await sendVerb(home, ['offline'])).ok).toBe(true);
  await first.page.getByText('Sin conexión').first().waitFor();
  await waitInPage(first.page, '!navigator.onLine');
  // The reload throws away what the page remembers, so being offline has to come from outside it.
  await first.page.reload();
  await waitInPage(first.page, '!navigator.onLine');

  // As when `npm run dev` restarts it.
  await first.desk.stop();
  const { page } = await openWindow();
  // No verb is sent again and nobody signs in again: the new desk must pick up both the outage and
  // the session.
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

test('each terminal verb shows in the window, and a changed address is put right from what the screens say', async () => {
  const home = temporaryFolder();
  const { demo, openWindow } = await startDemo(home);
  const { desk, page } = await openWindow({ KORVANE_SERVICES_E2E: '1' });
  // Stops at the verb that failed rather than later, at a text that never appears.
  const change = async (verb: string) => expect(await sendVerb(home, ['terminal', verb])).toMatchObject({ ok: true });
  const press = async (name: string) => {
    // Sooner it would be the second half of a double click.
    await pause(DOUBLE_PRESS_MS);
    // The last match is taken because the same name serves two purposes here: it refreshes the
    // list and, once the address is filled in, saves the form.
    await page.getByRole('button', { name, exact: true }).last().click();
  };
  const see = (text: string) => page.getByText(text).first().waitFor();
  await page.getByLabel('Email').fill('direccion@animo.example');
  await page.getByLabel('Contraseña').first().fill(DEMO_PASSWORD);
  await page.keyboard.press('Enter');
  // Nobody asks for this first pass.
  await page.getByRole('button', { name: 'Terminal en línea' }).waitFor();
  await page.evaluate("location.hash = '#/admin/settings'");
  await page.getByRole('link', { name: 'Control de Acceso' }).click();
  const row = page.getByRole('row', { name: 'Torniquete de entrada' });

  // The order matters: each state has to replace the one before it, and the last one leaves the
  // terminal at the new address for the steps that follow.
  for (const [verb, shown] of [
    ['full', 'Lleno'],
    ['off', 'Sin respuesta'],
    ['on', 'En línea'],
    ['moved', 'Ahora: 192.168.1.101'],
  ] as const) {
    await change(verb);
    await press('Actualizar');
    await row.getByText(shown, { exact: true }).waitFor();
  }
  // The row has already shown its newest state, so counting without waiting is enough to prove
  // that the first one is gone.
  expect(await row.getByText('Lleno', { exact: true }).count()).toBe(0);

  await press('Terminal cambió de dirección');
  await see('Ahora responde en 192.168.1.101 y está guardado con 192.168.1.201.');
  await page.keyboard.press('Escape');
  await row.getByRole('button', { name: 'Editar' }).click();
  await see('El terminal ahora responde en 192.168.1.101');
  // The saved address ends in 201 and the terminal answers at 101; storing the latter brings the
  // row back online.
  await page.getByLabel('Dirección IP').fill('192.168.1.101');
  await press('Actualizar');
  await row.getByText('En línea', { exact: true }).waitFor();

  await change('new');
  await page.evaluate("location.hash = '#/admin/setup-wizard'");
  await page.locator('#station-name:focus').waitFor();
  await press('Continuar');
  await page.getByRole('button', { name: 'Con un cable directo' }).click();
  await see('Falta preparar Ethernet 2');

  // Cleanup calls this again when the test finishes, so closing twice has to work.
  await demo.close();
  // A desk ended by a signal would have no exit code; zero means that it finished by itself.
  expect(await desk.ended).toBe(0);
  // The next start goes on with the terminal that was new.
  const devices = readFileSync(path.join(home, String(MEMBERS), 'gym/devices.json'), 'utf8');
  expect(JSON.parse(devices).terminals).toHaveLength(3);
}, 180_000);

test('each door verb shows in the window what its answer says', async () => {
  const home = temporaryFolder();
  const { openWindow } = await startDemo(home);
  const { page } = await openWindow({ KORVANE_SERVICES_E2E: '1' });
  await page.getByLabel('Email').fill('caja@animo.example');
  await page.getByLabel('Contraseña').first().fill(DEMO_PASSWORD);
  await page.keyboard.press('Enter');
  await page.getByText('Sincronizado').first().waitFor();
  // An event that comes before the desk listens is only delivered later.
  await page.getByRole('button', { name: 'Terminal en línea' }).waitFor();
  // Only the message is returned, so a verb that finds nobody can be checked by its text too.
  const door = async (who: string) => (await sendVerb(home, ['door', who])).message;
  async function present(who: string, outcome: string) {
    const message = await door(who);
    expect(message).toContain(outcome);
    // A message that starts with "Ana (12) at" gives the name "Ana" and the folio "12". Any other
    // shape makes the destructuring throw.
    const [, name, folio] = /^(.+) \((.+)\) at/.exec(message)!;
    return { name: name!, folio: folio! };
  }
  const alert = page.getByRole('dialog', { name: 'Alerta de Acceso' });
  async function closeAlert(name: string, text: string) {
    // Filtered by name, so that an alert left from the person before can't pass for this one.
    await alert.filter({ hasText: name }).getByText(text).waitFor();
    // The button is named differently when the alert offers to record attendance.
    await alert.getByRole('button', { name: /^(Cerrar|Omitir registro)$/ }).click();
    await alert.waitFor({ state: 'hidden' });
  }

  // An admitted member gets only a passing notice, so there is no dialog to close before the next
  // person.
  const member = await present('member', 'admitted');
  await page.locator('[data-toasts]').getByText(member.name).first().waitFor();
  const expired = await present('expired', 'refused');
  await closeAlert(expired.name, 'Membresía vencida');
  await closeAlert((await present('staff', 'admitted')).name, 'Checador de Asistencia');
  expect(await door('unknown')).toContain('The window shows nothing');
  // The same member again, now by folio and in lower case: the number must be found whatever its
  // case.
  await present(expired.folio.toLowerCase(), 'refused');
  await closeAlert(expired.name, 'Acceso denegado');
  expect(await door('12')).toContain('No member has the number "12"');
}, 180_000);
