/*
 * Drives the categories and units sections through their forms and menus, as a user would, and
 * then reads the local database to see what was really stored. The tests concentrate on writes
 * that could do harm: a batch that fails halfway, names and abbreviations that clash, a deletion
 * that would leave products behind, and an edit that meets a change synced from elsewhere. Each
 * renders its own screen with its own rows.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { renderScreen } from '@/common/testing/render-screen';
import { button, discardChanges, expectNoText, expectText, field, press } from '@/common/testing/screen-actions';
import { errorResult } from '@main/bridge/envelope';
import { CategoriesSection } from './categories-section';
import { UnitsSection } from './units-section';

/**
 * Opens the first menu on the screen, so it suits tests whose list has a single row.
 */
const chooseInMenu = async (entry: string) => {
  await button('Abrir menú').first().click();
  await page.getByRole('menuitem', { name: entry }).click();
};

test('a gym starts from the suggested categories; one that fails stays chosen and the others are not added twice', async () => {
  // The failed write below is provoked, so its error is kept out of the test output.
  vi.spyOn(console, 'error').mockReturnValue();
  const { replica } = await renderScreen(<CategoriesSection />);
  await page.getByRole('button', { name: /^Café/ }).click();
  await page.getByRole('button', { name: /^Snacks/ }).click();
  await button('Editar Snacks antes de agregarla').click();
  // Nothing is stored yet, so this clashes with the suggestion Café: neither the capital nor the
  // accent makes a name different.
  await field('Nombre*').fill('cafe');
  await button('Guardar cambios').click();
  await expectText('Ya tienes una categoría con ese nombre');
  await field('Nombre*').fill('Botanas');
  await button('Guardar cambios').click();

  // Only the next batch fails; later ones reach the database. One of the two categories is thus
  // stored and the other is left over for the second attempt.
  const write = vi.spyOn(replica.adapter, 'executeBatch').mockResolvedValueOnce(errorResult('DB_ERROR', 'disk full'));
  await button('Agregar 2 categorías').click();
  await expectText('1 de 2 agregadas. Las que faltan siguen seleccionadas.');
  write.mockRestore();
  await expect.element(button('Cancelar')).toBeEnabled();
  await button('Agregar 1 categoría').click();
  await expectText('Organiza tus productos y servicios en categorías.');
  await press(button('Agregar Categoría'));
  await press(page.getByRole('button', { name: /^Snacks/ }));
  // With Snacks chosen, cancelling asks first, and going on with the edit must bring the choice
  // back intact.
  await press(button('Cancelar'));
  await press(button('Seguir editando'));
  await expect.element(button('Agregar 1 categoría')).toBeEnabled();
  // Exactly two rows show that the second attempt did not repeat the category already added. The
  // renamed one keeps the icon of its suggestion.
  const stored = await replica.select('SELECT name, icon_url FROM product_categories ORDER BY name');
  expect(stored).toEqual([
    { name: 'Botanas', icon_url: 'Cookie' },
    { name: 'Café', icon_url: 'Coffee' },
  ]);
});

test('a category in use stays; one without an icon is offered the suggested look, its own colour kept', async () => {
  const { replica } = await renderScreen(<CategoriesSection />, {
    rows: {
      productCategories: [{ id: 'c', name: 'cafe', color: '#123456' }],
      products: [{ id: 'p', name: 'Espresso', category_id: 'c' }],
    },
  });
  await button('Aplicar estilo').click();
  await expectText('Estilo aplicado a 1 categoría');
  await expectNoText(/coincide con una sugerida/);
  // Applying the look fills in the missing icon but leaves the colour that the gym had chosen.
  expect(await replica.rows('productCategories')).toMatchObject([{ icon_url: 'Coffee', color: '#123456' }]);

  // The product still points to this category, so the deletion is refused and the row must
  // survive.
  await chooseInMenu('Eliminar');
  await button('Eliminar').click();
  await expectText(/La categoría "cafe" tiene productos asignados/);
  expect(await replica.rows('productCategories')).toHaveLength(1);
});

test('editing a category leaves what another desk changed meanwhile', async () => {
  const { replica } = await renderScreen(<CategoriesSection />, {
    rows: { productCategories: [{ id: 'c', name: 'Bebidas', description: 'Frías', icon_url: 'CupSoda' }] },
  });
  await page.getByText('Frías').click();
  await field('Descripción').fill('');
  // Arrives while the form is open with older values. Saving must write only what was edited here,
  // or it would undo this 0.
  await replica.sync({ productCategories: [{ id: 'c', is_discountable: 0 }] });
  await button('Guardar Cambios').click();
  await expectText('Bebidas ha sido actualizada correctamente.');
  // The emptied description is stored as null, not as an empty text.
  expect(await replica.rows('productCategories')).toMatchObject([
    { description: null, icon_url: 'CupSoda', is_discountable: 0 },
  ]);
});

test('an abbreviation names one unit; an emptied description is cleared', async () => {
  const { replica } = await renderScreen(<UnitsSection />, {
    rows: { unitOfMeasures: [{ id: 'u', name: 'Pieza', abbreviation: 'pz', description: 'Suelta' }] },
  });
  await button('Agregar Unidad').click();
  await field('Nombre*').fill('Pizca');
  // The blank at the end doesn't make it another abbreviation: it still clashes with pz.
  await field('Abreviatura*').fill('pz ');
  await button('Guardar Unidad').click();
  await expectText('Ya existe una unidad con esta abreviatura: Pieza');
  // The refused form still holds its text and has to be dismissed before the menu of the list can
  // be used.
  await discardChanges();

  await chooseInMenu('Editar');
  await field('Descripción').fill('');
  await button('Guardar Cambios').click();
  await expectText('Pieza (pz) ha sido actualizada correctamente.');
  expect(await replica.rows('unitOfMeasures')).toMatchObject([{ abbreviation: 'pz', description: null }]);
});
