/*
 * Passes one desk from user to user and checks what stays behind: the page they were on, a member
 * handed over to the till, and an open drawer. Each test signs in and out through the window and
 * switches the connection off where the desk must manage alone. What the server holds is compared
 * only after the desk is online again and has nothing left to send.
 */
import { expect, test } from 'vitest';
import { DEMO_PASSWORD } from '../service/demo/essentials';
import { drawerBody } from '../service/testing/request-bodies';
import { signInAs } from '../service/testing/test-desk';
import { openGym } from './gym';
import { sellAndClose } from './sell-and-close';

test('the next user starts on their own first page; the same user goes on where they were, also offline', async () => {
  const { goOffline, goOnline, goTo, page, signIn } = await openGym({ as: 'gerencia' });
  const title = page.getByRole('main').getByRole('heading', { level: 1 });
  // Polls address and heading together, because the address can change before the page is drawn.
  // An empty hash counts as `/`. A refused page could keep the right address, so its heading is
  // checked as well.
  const isAt = async (path: string) => {
    await expect.poll(async () => [new URL(page.url()).hash.slice(1) || '/', await title.count()]).toEqual([path, 1]);
    expect(await title.textContent()).not.toContain('Acceso Denegado');
  };
  const signOut = async (name: string) => {
    await page.getByRole('button', { name }).click();
    await page.getByText('Cerrar sesión').click();
  };

  await isAt('/');
  await signOut('Héctor');
  await signIn('caja');
  await isAt('/reception');

  await goTo('#/members');
  await isAt('/members');
  const credential = () =>
    page.evaluate((password) => window.api!.user.authenticate('caja@animo.example', password), DEMO_PASSWORD);
  // Signing in offline needs a credential that the desk can check by itself. The connection is cut
  // only after that check succeeds here.
  await expect.poll(credential).toMatchObject({ success: true });
  goOffline();
  await signOut('Mariana');
  await signIn('caja');
  await isAt('/members');

  goOnline();
  await signOut('Mariana');
  await signIn('direccion');
  // The new user starts at the front page and not at the members page that the cashier left.
  await isAt('/');
  await goTo('#/admin/sync-errors');
  await isAt('/admin/sync-errors');
  await signOut('Lucía');
  await signIn('juriquilla');
  await isAt('/reception');
}, 180_000);

test('a member handed over to the till is forgotten at sign-out', async () => {
  const { goTo, page, see, signIn } = await openGym({ as: 'caja' });
  const member = { memberId: 'm', userId: 'u', memberName: 'Ana Ruiz', needsMembership: false };
  await page.evaluate((text) => sessionStorage.setItem('pos_preselected_member', text), JSON.stringify(member));
  await goTo('#/sales');
  const client = page.getByLabel('Carrito', { exact: true }).getByText('Ana Ruiz');
  await client.waitFor();

  // The same user comes back to the till directly, so no other page makes it forget.
  await page.getByRole('button', { name: 'Mariana' }).click();
  await page.getByText('Cerrar sesión').click();
  await signIn('caja');
  // Counting does not wait for anything, so the empty cart must be visible before the member's
  // name is looked for.
  await see('Carrito vacío');
  expect(await client.count()).toBe(0);
});

test('who is back after a colleague, without internet, sells into their open drawer and closes it', async () => {
  const gym = await openGym({
    members: 20,
    as: 'caja',
    // Closes the drawers that the gym came with and opens one for the cashier. Its balance of 123
    // identifies it in the queries below.
    async prepare(service) {
      service.store.transaction(() => service.store.run(`UPDATE cash_register_sessions SET status = 'CLOSED'`));
      const cashier = await signInAs(service, 'cashier');
      await cashier.call('POST /cash-register-sessions/open', drawerBody(cashier, 123));
    },
  });
  const { goTo, page, rows, signIn, store } = gym;
  const changeUser = async (from: string, account: string, to: string) => {
    await page.getByRole('button', { name: from }).click();
    await page.getByText('Cerrar sesión').click();
    await signIn(account);
    await page.getByRole('button', { name: to }).waitFor();
  };
  const openDrawers = () => rows(`SELECT opening_balance FROM cash_register_sessions WHERE status = 'OPEN'`);
  await expect.poll(openDrawers).toEqual([{ opening_balance: 123 }]);
  await changeUser('Mariana', 'recepcion', 'Diego');
  // The colleague's desk no longer holds the cashier's open drawer. The connection is cut only
  // now, so the server cannot bring the row back when the cashier returns.
  await expect.poll(openDrawers, { timeout: 30_000 }).toEqual([]);

  gym.goOffline();
  await changeUser('Diego', 'caja', 'Mariana');
  await goTo('#/sales');
  const { salePrice } = await sellAndClose(gym, 123);

  gym.goOnline();
  await changeUser('Mariana', 'caja', 'Mariana');
  // Both counts matter: nothing may still be waiting, and nothing sold or closed offline may have
  // been refused.
  await expect.poll(gym.unsent, { timeout: 30_000 }).toEqual({ waiting: 0, refused: 0 });
  expect(
    store.get('SELECT status, total_sales, discrepancy FROM cash_register_sessions WHERE opening_balance = 123'),
  ).toEqual({ status: 'CLOSED', total_sales: salePrice, discrepancy: 0 });
}, 180_000);
