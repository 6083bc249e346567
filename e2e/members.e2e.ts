/*
 * Drives the members screen of a gym with 60 members and checks what the page shows against what
 * the service's store holds. One active member taken from the store is searched for, renamed,
 * filtered and suspended; then the search is left, a member is opened by keyboard, and a
 * membership is renewed. The steps share the list's state, so their order matters: the search and
 * the filter set early on decide what the later steps find.
 */
import { expect, test } from 'vitest';
import { users } from '../main/powersync/tables/users.tables';
import { openGym } from './gym';

test('reception finds members by keyboard, suspends one, renews another, and sees the list follow the server', async () => {
  const { service, page, menu } = await openGym({ members: 60, as: 'gerencia' });
  await menu('Socios').click();

  const names = page.locator('tbody a');
  // The name lives in "USERS", so the row carries both ids: `user_id` for the rename and `id` for
  // the status check at the end.
  const member = service.store.get<{ id: string; user_id: string; last_name: string; member_number: string }>(
    `SELECT m.id, m.user_id, u.last_name, m.member_number FROM members m JOIN "USERS" u ON u.id = m.user_id
      WHERE m.deleted_at IS NULL AND m.status = 'ACTIVE' ORDER BY m.join_date LIMIT 1`,
  )!;
  await names.first().waitFor();
  expect(await names.count()).toBe(10);

  const search = page.getByPlaceholder('Buscar...');
  await search.fill(member.member_number);
  await search.press('Enter');
  const row = page.getByRole('row', { name: member.member_number });
  await row.waitFor();
  await expect.poll(() => names.count()).toBe(1);

  // Written to the store and not through the page, so the new name can appear only if the open
  // list follows the change.
  service.store.transaction(() => service.store.update(users, member.user_id, { name: 'Zoraida' }));
  await page.getByText(`Zoraida ${member.last_name}`).waitFor();

  await page.getByRole('button', { name: 'Filtros' }).click();
  await page
    .getByRole('group', { name: 'Estado de la cuenta' })
    .getByRole('button', { name: 'Activa', exact: true })
    .click();
  // The count of matches shows before the filter is applied.
  await page.getByText('1 socio coincide').waitFor();
  await page.getByRole('button', { name: 'Aplicar' }).click();
  await page.getByRole('button', { name: 'Filtros (1)' }).waitFor();

  await row.getByRole('button', { name: 'Acciones del socio' }).click();
  await page.getByRole('menuitem', { name: 'Suspender' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Suspender' }).click();
  // The list is filtered by active accounts, so the suspended member drops out, and as the only
  // match leaves it empty.
  await page.getByText(/Zoraida .* sale de esta lista/).waitFor();
  await page.getByText('Sin resultados').waitFor();
  expect(service.store.get('SELECT status FROM members WHERE id = ?', member.id)).toEqual({ status: 'SUSPENDED' });

  await search.press('Escape');
  await names.first().waitFor();
  await search.press('ArrowDown');
  await page.keyboard.press('Enter');
  await page.waitForURL(/#\/members\/[0-9a-f-]{36}$/);
  await page.goBack();

  const { price } = service.store.get<{ price: number }>(`SELECT price FROM "MEMBERSHIPS" WHERE name = 'Anual'`)!;
  // Read before the renewal, because the confirmation must name this same member.
  const name = await names.first().locator('[title]').textContent();
  await page.getByRole('button', { name: 'Acciones del socio' }).first().click();
  await page.getByRole('menuitem', { name: 'Renovar Membresía' }).click();
  await page.getByRole('radio', { name: 'Anual' }).click();
  await page.keyboard.press('Enter');
  await page.getByText(`${name} y membresía "Anual" agregados`).waitFor();
  await page
    .getByText(`$${price.toFixed(2)}`, { exact: true })
    .first()
    .waitFor();
});
