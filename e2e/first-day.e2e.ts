/*
 * Takes a gym with no records through its first member and its first product, using the forms as a
 * person would. The member goes through a form of several steps, the product needs a category that
 * is first added from the suggestions, and one query on the backend then finds both. That query
 * runs last because it depends on the two having been uploaded.
 */
import { expect, test } from 'vitest';
import { openGym } from './gym';

test('a gym without any records registers its first member and creates its first product', async () => {
  const { service, page, goTo, see, choose, focused, pressButton } = await openGym({ as: 'direccion' });

  await goTo('#/members/new');
  // The date is typed as bare digits, day first, and the field has to put in its own separators.
  const typed = { Teléfono: '4429990011', Nombre: 'Zoraida', Apellido: 'Núñez', 'Fecha de Nacimiento': '05061990' };
  for (const [label, text] of Object.entries(typed))
    await page.getByRole('textbox', { name: label }).pressSequentially(text);
  await choose('Género', 'Femenino');
  await page.getByRole('combobox', { name: 'Colonia' }).fill('cent');
  await page.getByRole('option', { name: /^Centro/ }).click();
  await pressButton('Siguiente');
  // The next step must have moved the focus to its first field before the test goes on.
  await focused('Nombre completo');
  await page.getByRole('button', { name: 'Siguiente' }).click();
  await page.getByRole('checkbox', { name: /^Declaro/ }).press('Space');
  await page.getByRole('button', { name: 'Siguiente' }).click();
  await page.getByRole('button', { name: 'Registrar Socio' }).click();
  await see('Socio Registrado Exitosamente');

  await goTo('#/sales');
  await page.getByRole('button', { name: 'Ver sugeridas' }).click();
  await page.getByRole('button', { name: /^Bebidas/ }).click();
  // The label carries a number that depends on what is chosen, so the pattern accepts any digits
  // or none.
  await page.getByRole('button', { name: /^Agregar \d* ?categoría/ }).click();
  await page.getByRole('button', { name: 'Nuevo producto' }).click();
  const dialog = page.getByRole('dialog', { name: 'Agregar producto' });
  await dialog.getByLabel('Nombre').fill('Agua 1 L');
  await choose(/^Categoría/, 'Bebidas');
  await dialog.getByLabel('SKU').fill('AGUA-1');
  await choose(/^Unidad de medida/, 'Pieza');
  await dialog.getByLabel('Precio de venta final').fill('20');
  await dialog.getByRole('button', { name: 'Guardar producto' }).click();
  // A dialog that stays open means the product was not saved.
  await dialog.waitFor({ state: 'hidden' });

  // Products are joined to the member without a condition, so a second product would add a second
  // row and fail the comparison.
  const stored = () =>
    service.store.all(`SELECT c.name AS colony, p.name AS product, u.abbreviation AS unit FROM "USERS" z
      JOIN "COLONIES" c ON c.id = z.colony_id, products p JOIN unit_of_measures u ON u.id = p.unit_id
      WHERE z.name = 'Zoraida'`);
  await expect.poll(stored).toEqual([{ colony: 'Centro', product: 'Agua 1 L', unit: 'pz' }]);
});
