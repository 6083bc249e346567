import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { cashRegisterSessions } from '@main/powersync/tables/cash.tables';
import { DEMO_PASSWORD } from '../service/demo/essentials';
import { openGym } from './gym';

const tillInMenu = (page: Page) => page.getByRole('navigation').getByText('Ventas / Rentas');

test('offline, only a user who has signed in on this computer before can sign in', async () => {
  const { service, page, signIn } = await openGym({ members: 20 });
  await signIn('caja');
  await tillInMenu(page).waitFor();

  service.set({ restUp: false, syncUp: false });
  await page.getByRole('button', { name: 'Mariana' }).click();
  await page.getByText('Cerrar sesión').click();
  await signIn('gerencia');
  await page.getByText('No hay conexión con el servidor').waitFor();
  await signIn('caja', 'not the password');
  await page.getByText('Email o contraseña incorrectos').waitFor();
  await signIn('caja');
  await tillInMenu(page).waitFor();
  await page.reload();
  await tillInMenu(page).waitFor();
  expect(await page.getByText('Sesión local sin conexión con el servidor').isVisible()).toBe(true);
});

test('a session that expires during a sale is renewed in place, and sales charged meanwhile are uploaded', async () => {
  const { service, page, signIn } = await openGym({ members: 20 });
  const { store } = service;
  store.transaction(() => {
    const { id: user_id, ...of } = store.get<{ id: string; gym_id: string; branch_id: string }>(
      `SELECT id, gym_id, branch_id FROM "USERS" WHERE email = 'caja@animo.example'`,
    )!;
    const drawer = { register_id: 'MAIN-REGISTER', opening_balance: 500, opened_at: new Date().toISOString() };
    store.insert(cashRegisterSessions, { user_id, ...of, ...drawer });
  });
  await signIn('caja');
  await tillInMenu(page).waitFor();
  await page.evaluate("location.hash = '#/sales'");
  await page.getByText('Corte Activo').waitFor();
  await page.keyboard.press('Alt+v');
  await page.getByRole('button', { name: 'Efectivo' }).click();
  await page.keyboard.type('90');

  service.store.run('UPDATE _sessions SET renewable_until = 1');
  service.set({ clockOffsetMs: 13 * 3_600_000, syncUp: false });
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

  const sales = () => service.store.get<{ count: number }>('SELECT count(*) AS count FROM sales')!.count;
  const before = sales();
  await page.getByRole('button', { name: 'Completar Venta' }).click();
  // A toast with the same words comes first; the dialog waits a moment for the folio.
  const completed = page.getByRole('dialog', { name: 'Venta Completada', exact: true });
  await completed.getByRole('button', { name: 'Continuar' }).press('Escape');
  await completed.waitFor({ state: 'detached' });
  expect(sales()).toBe(before);
  await openRenewal();
  await page.keyboard.type(DEMO_PASSWORD);
  await page.keyboard.press('Enter');
  await page.getByText('Listo: tu sesión se renovó.').waitFor();
  await expect.poll(sales).toBe(before + 1);
});
