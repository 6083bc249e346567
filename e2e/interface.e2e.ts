import { expect, test } from 'vitest';
import { openGym } from './gym';

test('a cashier signs in, lands on their first screen, and the address keeps every step in its hash', async () => {
  const { page, menu, signIn } = await openGym();

  await page.locator('input[type=email]:focus').waitFor();
  const start = await page.evaluate<{ hitos: string[] }>('__arranque');
  expect(start.hitos.map((mark) => mark.split('@')[0])).toEqual(['modulo', 'puente', 'refresco', 'render']);

  await signIn('caja');
  await page.waitForURL(/#\/reception$/);
  await page.getByText('Gimnasio Ánimo').waitFor();

  const address = page.url().split('#')[0]!;
  await menu('Socios').click();
  await page.getByRole('heading', { name: 'Socios' }).waitFor();
  expect(page.url()).toBe(`${address}#/members`);
  await menu('Recepción').click();
  await page.evaluate('history.back()');
  await page.getByRole('heading', { name: 'Socios' }).waitFor();

  // The session survives a reload.
  await page.reload();
  await page.getByRole('heading', { name: 'Socios' }).waitFor();
  expect(await page.getByRole('link', { name: 'Dashboard' }).count()).toBe(0);
});
