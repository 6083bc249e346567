/*
 * Two browser desks run against one service: the owner's, which edits roles, and the cashier's,
 * which stays open meanwhile. A sale made over REST gives the cashier a figure to see. The owner
 * then assigns a copied role, restricts it and tries it in a preview that must write nothing. Only
 * saving may change the cashier's open page, the answers to the cashier's REST calls and the
 * figures shown.
 */
import { expect, test } from 'vitest';
import { cashPayment, drawerBody, saleBody } from '../service/testing/request-bodies';
import { signIn } from '../service/testing/rest-client';
import { openGym, openGymDesk } from './gym';

test("an owner narrows a copy of the cashier's role, tries it and saves it, and the cashier's open desk follows", async () => {
  const owner = await openGym({ as: 'direccion' });
  const { page, service, store } = owner;
  const button = (name: string) => page.getByRole('button', { name, exact: true });

  const account = await signIn(service, 'juriquilla@animo.example');
  const drawer = drawerBody(account);
  await account.call('POST /cash-register-sessions/open', drawer);
  await account.call('POST /sales', saleBody(111, [cashPayment(111, drawer.id)]));
  const cashier = await openGymDesk(service, { as: 'juriquilla' });
  const figures = cashier.page.getByRole('region', { name: 'Indicadores del corte' });
  // Called before and after the role changes, so that the same steps lead once to the amount and
  // once to asterisks.
  async function showFigures() {
    await cashier.goTo('#/day-sales');
    await cashier.page.getByRole('button', { name: 'Mostrar' }).click();
  }
  await showFigures();
  await expect.poll(() => figures.textContent()).toContain('Ingresos$111.00');
  // The cashier is left on the members' page, because the loss of that module must show on a page
  // that is already open.
  await cashier.menu('Socios').click();
  await cashier.see('Gestión de Socios');

  // Base roles are read-only, so the cashier gets a copy.
  await owner.goTo('#/access');
  await page.getByRole('group', { name: 'Cajero' }).getByRole('button', { name: 'Duplicar' }).click();
  await page.getByLabel('Nombre del rol').fill('Caja de tarde');
  await button('Crear rol').click();
  await owner.see('Rol del gimnasio');
  // The hash leads back to this role's editor after the detour to the users.
  const editor = await page.evaluate(() => location.hash);

  await owner.menu('Usuarios').click();
  await page.getByRole('row', { name: 'juriquilla@animo.example' }).click();
  await page.getByRole('checkbox', { name: 'Caja de tarde' }).click();
  // Both boxes are changed before the one save, so the cashier passes from the old role to the
  // copy in a single step.
  await page.getByRole('checkbox', { name: 'Cajero' }).click();
  await button('Guardar roles').click();
  await owner.see('Roles actualizados');

  await owner.goTo(editor);
  const search = page.getByLabel('Buscar en los permisos');
  await search.fill('Indicadores del corte');
  await page.getByLabel('Cómo ve «Indicadores del corte»').getByLabel('Con asteriscos').click();
  await search.clear();
  await page
    .getByLabel('Módulos')
    .getByRole('button', { name: /^Socios/ })
    .click();
  await page.getByLabel('Acceso al módulo «Socios»').getByText('Sin acceso').click();

  const writes: string[] = [];
  // Registered before the preview starts. The right side of `||` runs only for methods other than
  // GET and OPTIONS, so `writes` collects requests that could change something.
  page.on('request', (request) => /^(GET|OPTIONS)$/.test(request.method()) || writes.push(request.url()));
  await button('Ver como empleado').click();
  await owner.see('Estás viendo como: «Caja de tarde»');
  expect(await owner.menu('Socios').count()).toBe(0);
  await owner.goTo('#/day-sales');
  await button('Abrir Corte de Caja').click();
  await button('Abrir Caja').click();
  await owner.see('Error al abrir la sesión');
  await owner.press('Escape');
  expect(await owner.unsent()).toEqual({ waiting: 0, refused: 0 });
  // The one session is the cashier's own from the beginning; the attempt in the preview has added
  // none.
  expect(store.all('SELECT id FROM cash_register_sessions')).toEqual([{ id: drawer.id }]);
  expect(writes).toEqual([]);
  // The restrictions are still a draft here, so the cashier must not notice them yet.
  expect(await cashier.page.getByText('Gestión de Socios').count()).toBe(1);

  await button('Salir').click();
  await button('Guardar cambios').click();
  // The cashier's page is neither reloaded nor touched: the saved role has to reach it by itself.
  await cashier.page.getByText('Gestión de Socios').waitFor({ state: 'detached' });
  expect(await cashier.menu('Socios').count()).toBe(0);
  // No member has this id, and still the answer is 403: the missing permission decides, not the
  // missing member.
  expect((await account.call('POST /members/nobody/check-in', {})).status).toBe(403);
  await showFigures();
  await expect.poll(() => figures.textContent()).toContain('*****');
  expect(await figures.textContent()).not.toContain('111');
});
