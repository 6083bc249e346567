import { expect, onTestFinished, test } from 'vitest';
import { DEMO_PASSWORD } from '../service/demo/essentials';
import { startService } from '../service/start';
import { startDesk } from './desk';

test('without the server whoever was here before signs in again, a colleague who never was does not', async () => {
  const service = await startService({ members: 20 });
  onTestFinished(() => service.close());
  const { page } = await startDesk({
    env: { VITE_API_URL: service.apiAddress, VITE_POWERSYNC_URL: service.address, OFFLINE_TOKEN_KEY: 'any key' },
  });
  const signIn = async (email: string, password = DEMO_PASSWORD) => {
    await page.getByLabel('Email').fill(email);
    await page.getByLabel('Contraseña', { exact: true }).fill(password);
    await page.keyboard.press('Enter');
  };
  const seesTill = () => page.getByRole('navigation').getByText('Ventas / Rentas').waitFor();

  await signIn('caja@animo.example');
  await seesTill();

  service.set({ restUp: false, syncUp: false });
  await page.getByRole('button', { name: 'Mariana' }).click();
  await page.getByText('Cerrar sesión').click();
  await signIn('gerencia@animo.example');
  await page.getByText('No hay conexión con el servidor').waitFor();
  await signIn('caja@animo.example', 'not the password');
  await page.getByText('Email o contraseña incorrectos').waitFor();
  await signIn('caja@animo.example');
  await seesTill();
  await page.reload();
  await seesTill();
  expect(await page.getByText('Sesión local sin conexión con el servidor').isVisible()).toBe(true);
});
