import { expect, test } from 'vitest';
import { DEMO_PASSWORD } from '../service/demo/essentials';
import { openGym } from './gym';

test('the next user starts on their own first page; the same user goes on where they were, also offline', async () => {
  const { goOffline, goOnline, goTo, page, signIn } = await openGym({ as: 'gerencia' });
  const title = page.getByRole('main').getByRole('heading', { level: 1 });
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
  await expect.poll(credential).toMatchObject({ success: true });
  goOffline();
  await signOut('Mariana');
  await signIn('caja');
  await isAt('/members');

  goOnline();
  await signOut('Mariana');
  await signIn('direccion');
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
  await see('Carrito vacío');
  expect(await client.count()).toBe(0);
});
