/*
 * Drives signing in, signing out and renewing a session on a running desk, with its service
 * reachable, cut off or ahead in time. The page shows what the user is told, and the service's
 * `sales` table shows what really arrived there. A sale needs `openDrawer` during preparation,
 * then `fillCart`, then `charge`; the tests leave a cart between the last two to see that renewing
 * a session doesn't disturb it.
 */
import { cpSync, renameSync } from 'node:fs';
import path from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { HOUR_MS } from '@/common/days/time-zones';
import { temporaryFolder } from '../main/shell/files/testing/temporary-folder';
import { removeFolder } from '../scripts/open-desk.mjs';
import { DEMO_PASSWORD } from '../service/demo/essentials';
import type { RunningService } from '../service/start';
import { drawerBody } from '../service/testing/request-bodies';
import { signInAs } from '../service/testing/test-desk';
import { readSummary } from './desk';
import { openGym, openGymDesk } from './gym';

const tillInMenu = (page: Page) => page.getByRole('navigation').getByText('Ventas / Rentas');

test('offline, only a user who has signed in on this computer before can sign in', async () => {
  const { service, page, signIn } = await openGym({ members: 20 });
  await signIn('caja');
  await tillInMenu(page).waitFor();

  service.set({ restUp: false, syncUp: false });
  await page.getByRole('button', { name: 'Mariana' }).click();
  await page.getByText('Cerrar sesión').click();
  // This user hasn't signed in on this desk, so the answer is about the connection. The cashier
  // has, so even offline a wrong password is told apart from a right one.
  await signIn('gerencia');
  await page.getByText('No hay conexión con el servidor').waitFor();
  await signIn('caja', 'not the password');
  await page.getByText('Email o contraseña incorrectos').waitFor();
  await signIn('caja');
  await tillInMenu(page).waitFor();
  // The offline session has to outlive a reload, not just the page that opened it.
  await page.reload();
  await tillInMenu(page).waitFor();
  expect(await page.getByText('Sesión local sin conexión con el servidor').isVisible()).toBe(true);
});

test('whoever signed out right before a power cut is asked for the password again, also without internet', async () => {
  const userData = temporaryFolder();
  const [profile, stored] = [path.join(userData, 'window'), path.join(userData, 'stored')];
  const { desk, goOffline, service } = await openGym({ members: 20, as: 'gerencia', userData });
  // The profile is copied with the desk closed and the manager still signed in: this is the state
  // that the power cut will bring back.
  await desk.close();
  cpSync(profile, stored, { recursive: true });

  // `desk` stays inside `next`, because the first desk already has that name here.
  const { page, ...next } = await openGymDesk(service, { userData });
  await tillInMenu(page).waitFor();
  goOffline();
  await page.getByRole('button', { name: 'Héctor' }).click();
  await page.getByText('Cerrar sesión').click();
  await page.getByLabel('Email').waitFor();
  await next.desk.close();
  // The browser hadn't written any of that.
  await removeFolder(profile);
  // The rename needs the old folder gone. Afterwards the profile again holds the session from
  // before the sign-out, yet the next desk must ask for the password.
  renameSync(stored, profile);

  const last = await openGymDesk(service, { userData });
  await last.see('Inicie sesión para acceder al sistema');
  // Counted only once the sign-in screen is up, so zero doesn't just mean that the page was still
  // loading.
  expect(await last.page.getByText('Tu sesión se cerró').count()).toBe(0);
  await last.signIn('gerencia');
  await tillInMenu(last.page).waitFor();
}, 180_000);

/** The cashier has an open drawer. */
async function openDrawer(service: RunningService) {
  const cashier = await signInAs(service, 'cashier');
  await cashier.call('POST /cash-register-sessions/open', drawerBody(cashier));
}

/** A visit, paid in cash. */
async function fillCart(page: Page) {
  await page.keyboard.press('Alt+v');
  await page.getByRole('button', { name: 'Efectivo' }).click();
  await page.keyboard.type('90');
}

async function charge(page: Page) {
  await page.getByRole('button', { name: 'Completar Venta' }).click();
  // A toast with the same words comes first; the dialog waits a moment for the folio.
  await readSummary(page).press('Escape');
  // Without this wait, the next keys could still land in the closing dialog instead of the till.
  await readSummary(page).waitFor({ state: 'detached' });
}

/**
 * Counts in the service's database, so a sale that still waits on the desk isn't included.
 */
const salesAt = ({ store }: RunningService) =>
  store.get<{ count: number }>('SELECT count(*) AS count FROM sales')!.count;

test('a session opened offline is renewed beside a cart once the line is back, and its sales go up once', async () => {
  const { goOffline, goOnline, goTo, page, press, see, service, signIn, type, unsent } = await openGym({
    members: 20,
    as: 'caja',
    prepare: openDrawer,
  });
  const canEnterOffline = () =>
    page.evaluate((password) => window.api!.user.authenticate('caja@animo.example', password), DEMO_PASSWORD);
  // The desk may need a moment after signing in before it accepts the password by itself. Going
  // offline earlier could lock the cashier out.
  await expect.poll(canEnterOffline).toMatchObject({ success: true });
  goOffline();
  await page.getByRole('button', { name: 'Mariana' }).click();
  await page.getByText('Cerrar sesión').click();
  await signIn('caja');
  await tillInMenu(page).waitFor();

  const before = salesAt(service);
  await goTo('#/sales');
  await see('Corte Activo');
  await fillCart(page);
  await charge(page);
  // This second cart stays uncharged through the whole renewal and is charged at the end.
  await fillCart(page);

  await page.getByRole('button', { name: 'Volver a entrar' }).click();
  await page.locator('input[type=password]:focus').waitFor();
  await type(DEMO_PASSWORD);
  await press('Enter');
  await see('No hay conexión con el servidor. Tu sesión sigue como estaba');
  goOnline();
  // The password isn't typed again: the failed attempt leaves the form ready, and Enter sends it
  // once more.
  await press('Enter');
  await see('Listo: tu sesión se renovó.');
  await expect.poll(unsent, { timeout: 20_000 }).toEqual({ waiting: 0, refused: 0 });
  // Read after nothing is waiting or refused, so exactly one more means that the offline sale was
  // neither lost nor sent twice.
  expect(salesAt(service)).toBe(before + 1);

  await charge(page);
  await expect.poll(() => salesAt(service)).toBe(before + 2);
  expect(await page.getByText('Sesión local sin conexión').count()).toBe(0);
});

test('a session that expires during a sale is renewed in place, and sales charged meanwhile are uploaded', async () => {
  const { service, page, goTo, see } = await openGym({ members: 20, as: 'caja', prepare: openDrawer });
  await goTo('#/sales');
  await see('Corte Activo');
  await fillCart(page);

  // Sets the end of renewal far in the past, so that once the clock has moved on, only the
  // password helps.
  service.store.run('UPDATE _sessions SET renewable_until = 1');
  service.set({ clockOffsetMs: 13 * HOUR_MS, syncUp: false });
  // Sync goes down together with the clock change and comes back at once, so the desk has to
  // connect again with a session that is now too old.
  service.set({ syncUp: true });
  const openRenewal = async () => {
    await page.getByRole('button', { name: 'Volver a entrar' }).click();
    await page.locator('input[type=password]:focus').waitFor();
  };
  await openRenewal();
  await page.keyboard.type('not the password');
  await page.keyboard.press('Enter');
  await page.getByText('No se pudo entrar: la contraseña no es correcta').first().waitFor();
  await page.keyboard.press('Escape');

  const sales = () => salesAt(service);
  const before = sales();
  await charge(page);
  // The sale is complete on the screen but hasn't reached the service. It goes up only after the
  // renewal below, without being charged again.
  expect(sales()).toBe(before);
  await openRenewal();
  await page.keyboard.type(DEMO_PASSWORD);
  await page.keyboard.press('Enter');
  await page.getByText('Listo: tu sesión se renovó.').waitFor();
  await expect.poll(sales).toBe(before + 1);
});
