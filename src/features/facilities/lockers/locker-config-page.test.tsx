/*
 * Drives the whole locker configuration page in a browser against a fake server and seeded rows.
 * Each test acts through labels and buttons as a user would, then checks both the visible text and
 * the bodies of the recorded writes. The server must be installed before the screen is rendered,
 * and its handlers decide when and how a save is answered. Prices, bulk editing and bulk creation
 * are covered, with weight on what must not be lost or sent by mistake.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { deferred } from '@/common/testing/deferred';
import { installFakeServer, refusal, writesOf } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, field, openTab } from '@/common/testing/screen-actions';
import { LockerConfigPage } from './locker-config-page';

/**
 * Each size has its own region with a "Diario" field, so the region's name is needed to tell them
 * apart.
 */
const daily = (size: string) => page.getByRole('region', { name: size }).getByLabelText('Diario');

test('prices that are being typed survive the save of another size, and "Guardar Todo" takes them as they were', async () => {
  // Keeps the save of the small size unanswered, which leaves time to type and to sync while it is
  // under way.
  const first = deferred();
  const requests = installFakeServer({
    'PUT /locker-pricing-config/b1': async ({ body }) => {
      if (body.size === 'SMALL') await first.promise;
      return { id: body.size };
    },
  });
  // Only the small size has a row, so the medium one starts without prices and its monthly price
  // is sent as null.
  const { replica } = await renderScreen(<LockerConfigPage />, {
    rows: { lockerPricingConfig: [{ id: 's', branch_id: 'b1', size: 'SMALL', daily_price: 15, monthly_price: 150 }] },
  });
  await openTab('Precios');
  await expect.element(daily('Pequeño')).toHaveValue('15.00');
  await daily('Pequeño').fill('16');
  await daily('Mediano').fill('20');
  // Going to another tab and back shows that typed prices outlive the tab.
  await openTab('Administración');
  await openTab('Precios');
  await expect.element(daily('Mediano')).toHaveValue('20.00');
  await button('Guardar Todo').click();
  await daily('Mediano').fill('21');
  // The saved row arrives before the answer to its own save, and must not wipe what is typed for
  // the other size.
  await replica.sync({ lockerPricingConfig: [{ id: 's', daily_price: 16 }] });
  first.resolve();
  await expect.poll(() => writesOf(requests)).toHaveLength(2);
  // The small size also sends its untouched monthly price of 150, not just the daily price that
  // was changed.
  expect(writesOf(requests).map(({ body }) => [body.size, body.dailyPrice, body.monthlyPrice])).toEqual([
    ['SMALL', 16, 150],
    ['MEDIUM', 20, null],
  ]);
  // Typed during the save: still to be saved.
  await expect.element(daily('Mediano')).toHaveValue('21');
  await expect.element(button('Guardar')).toBeEnabled();
  await expect.element(daily('Pequeño')).toHaveValue('16.00');
  // The page may not be left without a question while something is unsaved.
  const back = page.getByRole('link', { name: 'Volver a Inventario y Recursos' });
  await back.click();
  await button('Seguir editando').click();
  // 20 is what was saved, so typing it again leaves nothing unsaved and the page can be left
  // without a question.
  await daily('Mediano').fill('20');
  await back.click();
  await expectNoText('¿Descartar los cambios?');
});

test('changed prices go to the lockers only once they are saved', async () => {
  // The handler calls this variable at request time, so swapping it later turns the failing save
  // into a working one.
  let save: () => unknown = () => refusal(500, 'x');
  const requests = installFakeServer({
    'PUT /locker-pricing-config/b1': () => save(),
    'POST /locker-pricing-config/b1/apply': () => ({ updated: 2, total: 3 }),
  });
  await renderScreen(<LockerConfigPage />, {
    rows: { lockerPricingConfig: [{ id: 's', branch_id: 'b1', size: 'SMALL', daily_price: 15 }] },
  });
  await openTab('Precios');
  const apply = button('Aplicar Precios');
  await daily('Pequeño').fill('16');
  await expect.element(apply).toHaveAccessibleDescription('Guarda primero los precios que cambiaste.');
  // Back to the stored price: a field counts as changed by its value, not by having been touched.
  await daily('Pequeño').fill('15');
  await expect.element(apply).toBeEnabled();

  await daily('Pequeño').fill('16');
  await button('Guardar').click();
  await expectText(/puede que los precios sí se hayan guardado/);
  // A failed save leaves the price unsaved, so applying stays blocked.
  await expect.element(apply).toBeDisabled();
  await openTab('Administración');
  await button('Crear en Lote').click();
  // The dialog opens on the medium size, which has no unsaved price; the warning is due only once
  // the small one is chosen.
  await expectNoText(/no están guardados/);
  await page.getByRole('combobox', { name: 'Tamaño de Casilleros' }).click();
  await page.getByRole('option', { name: /^Pequeño/ }).click();
  await expectText(/no están guardados: no se aplicarán/);
  await button('Cancelar').click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();

  await openTab('Precios');
  save = () => ({ id: 's' });
  await button('Guardar').click();
  await apply.click();
  await expectText('Precios aplicados a 2 de 3 casillero(s)');
  // The last write is the apply request, since the save comes before it.
  expect(writesOf(requests).at(-1)).toMatchObject({ body: { overwriteExisting: false } });
});

test('a selection outlives the filters, and only free lockers in sight are changed', async () => {
  const requests = installFakeServer({ 'PATCH /lockers/bulk': () => ({ updated: 1 }) });
  // Two lockers without a status, which count as free, and one that is occupied.
  const lockers = [
    { id: 'a', number: 'A-1', size: 'SMALL' as const },
    { id: 'b', number: 'B-1', size: 'SMALL' as const },
    { id: 'c', number: 'B-2', size: 'SMALL' as const, status: 'OCCUPIED' as const },
  ];
  await renderScreen(<LockerConfigPage />, { rows: { lockers: lockers.map((one) => ({ ...one, branch_id: 'b1' })) } });
  await page.getByRole('checkbox', { name: 'Todos' }).click();
  await expectText('3 seleccionados');
  // Hides A-1 without unmarking it. Lower case is used on purpose of the match: "b-" finds B-1 and
  // B-2.
  await field('Buscar por número').fill('b-');
  await expectText('2 seleccionados');
  await button('Editar').click();
  await expectText('Editar 1 Casillero(s)');
  await expectText('1 casillero(s) ocupado(s)/reservado(s) no se modificarán');
  // Zero is a price to be set, unlike an empty field, which changes nothing.
  await field('Precio Mensual (opcional)').fill('0');
  await button('Aplicar Cambios').click();
  await expectText('1 casillero(s) actualizado(s) exitosamente');
  // A-1 is marked but hidden and B-2 is occupied, so just one id is sent.
  expect(writesOf(requests)).toMatchObject([{ body: { ids: ['b'], updates: { monthlyRentalPrice: 0 } } }]);
  await expectNoText(/seleccionado/);
});

test('a run of lockers is created at once, and says what was skipped', async () => {
  const requests = installFakeServer({ 'POST /lockers/bulk': () => ({ created: 8, skipped: 2 }) });
  await renderScreen(<LockerConfigPage />);
  await button('Crear en Lote').click();
  // The start is still 1, so the range holds 201 numbers, one too many.
  await field('Número Final *').fill('201');
  await expectText('No se pueden crear más de 200 casilleros a la vez. Reduce el rango.');
  await expect.element(button('Crear 201 Casilleros')).toBeDisabled();
  // Ten numbers of five digits: the count is fine, but two affixes of 8 characters make the label
  // 21 long.
  await field('Número Inicial *').fill('10000');
  await field('Número Final *').fill('10009');
  await field('Prefijo').fill('Planta-A');
  await field('Sufijo').fill('-Mujeres');
  await expectText(/más de 20 caracteres/);
  await expect.element(button('Crear 10 Casilleros')).toBeDisabled();
  await field('Número Inicial *').fill('1');
  await field('Número Final *').fill('10');
  await field('Sufijo').fill('');
  await field('Prefijo').fill('A-');
  await expectText('A-03');
  await button('Crear 10 Casilleros').click();
  await expectText(/2 números omitidos por duplicado/);
  expect(writesOf(requests)).toMatchObject([
    { body: { branchId: 'b1', startNumber: 1, endNumber: 10, prefix: 'A-', padLength: 2, applyDefaultPricing: true } },
  ]);
  // Needs its own check, because toMatchObject lets extra properties pass.
  expect(writesOf(requests)[0]!.body).not.toHaveProperty('suffix');
  // Goes back to the form, which must come up blank and not with the prefix of the last run.
  await button('Crear más casilleros').click();
  await expect.element(field('Prefijo')).toHaveValue('');
});
