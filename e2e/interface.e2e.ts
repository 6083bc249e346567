/*
 * Checks how the interface behaves around signing in, navigation and clicks. One test follows a
 * cashier from the focused email field to their first page, back through the history and over a
 * reload; the other makes clicks with a slightly moving mouse. The first opens the gym without an
 * account because the sign-in itself is under test.
 */
import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import { openGym } from './gym';

test('a cashier signs in, lands on their first screen, and the address keeps every step in its hash', async () => {
  const { page, menu, signIn } = await openGym();

  await page.locator('input[type=email]:focus').waitFor();
  const start = await page.evaluate<{ hitos: string[] }>('__arranque');
  // Each mark is a name and a value joined by "@"; only the names and their order are compared.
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
  // The heading above has already appeared, so the menu is there and a count of zero means the
  // link is withheld from a cashier.
  expect(await page.getByRole('link', { name: 'Dashboard' }).count()).toBe(0);
});

test('a click in which the mouse moves a little opens a page from the menu, and a row by its marked text', async () => {
  const { page, menu } = await openGym({ members: 10, as: 'gerencia' });
  const clickMoving = async (target: Locator) => {
    const { x, y, height } = (await target.boundingBox())!;
    await page.mouse.move(x + 20, y + height / 2);
    await page.mouse.down();
    // The mouse moves 6 pixels between press and release, in three steps of 2, which a browser
    // could take for the start of a drag.
    await page.mouse.move(x + 26, y + height / 2, { steps: 3 });
    await page.mouse.up();
  };
  await clickMoving(menu('Socios'));
  const email = page.getByRole('cell', { name: '@correo.example' }).first();
  await email.waitFor();
  // With the cell's text marked, pressing on it could drag the selection instead of clicking the
  // row.
  await email.evaluate((cell) => getSelection()!.selectAllChildren(cell));
  await clickMoving(email);
  await expect.poll(() => page.url()).toMatch(/#\/members\/[\w-]+$/);
});
