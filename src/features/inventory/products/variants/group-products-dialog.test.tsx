/*
 * Drives the grouping dialog in a browser as a user would and then reads the replica to see what
 * was written. Both tests start from the same seeded rows: three products sold on their own and
 * one group with a single variant. One test creates a group, with a failed save on the way; the
 * other adds a product to the existing group.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectText, field } from '@/common/testing/screen-actions';
import { AgruparVariantesDialog } from '../public/group-products-dialog';

/**
 * The only variant of "Whey" sits at position 4, not 0, so a position taken from the number of
 * variants would differ from one taken after the last.
 */
const open = async () => {
  // The notices would lie over the buttons of a narrow window.
  const onOpenChange = vi.fn();
  const screen = await renderScreen(<AgruparVariantesDialog open onOpenChange={onOpenChange} />, {
    rows: {
      productVariantGroups: [{ id: 'g', name: 'Whey', option_name: 'Sabor' }],
      products: [
        { id: 'a', name: 'Té limón', sku: 'T-1' },
        { id: 'b', name: 'Té durazno', sku: 'T-2' },
        { id: 'c', name: 'Whey coco', sku: 'W-2' },
        { id: 'd', name: 'Whey Fresa', variant_group_id: 'g', variant_name: 'Fresa', variant_position: 4 },
      ],
    },
  });
  return { ...screen, onOpenChange };
};

const choose = (name: string) => page.getByRole('checkbox', { name: `Elegir ${name}` }).click();

test('products become variants of a new one; when that fails, nothing is lost', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { replica, onOpenChange } = await open();
  // Typed without the accent, it still has to find "Té".
  await field('Buscar productos para agrupar').fill('te');
  // The order of ticking decides the positions: durazno comes first and gets 0, limón gets 1,
  // although the list shows them the other way round.
  await choose('Té durazno');
  await expectText('Elige al menos dos productos.');
  await choose('Té limón');
  await field('Variante de Té limón').fill('Limón');
  // The second click on "Agrupar 2" follows without ticking or typing again, so it works only if
  // the dialog has kept everything after the failure.
  replica.failWrites();
  await button('Agrupar 2').click();
  await expectText('No se pudo crear el producto');
  replica.repair();
  await button('Agrupar 2').click();
  await expectText('Té con 2 sabores');
  // Once in all: the failed attempt must not have closed the dialog.
  expect(onOpenChange).toHaveBeenCalledExactlyOnceWith(false);
  expect(await replica.rows('products')).toMatchObject([
    { id: 'a', name: 'Té Limón', variant_position: 1, sku: 'T-1' },
    { id: 'b', name: 'Té durazno', variant_position: 0 },
    { id: 'c', variant_group_id: null },
    { id: 'd' },
  ]);
});

test('a product joins an existing one after its last variant', async () => {
  const { replica } = await open();
  await choose('Whey coco');
  await page.getByLabelText('Agregar a').click();
  await page.getByRole('option', { name: 'Whey (1 sabor)' }).click();
  await expectText('Quedará: Whey coco');
  await button('Agrupar 1').click();
  await expectText('Whey con 1 sabor');
  // Index 2 is product "c". Its name without the group's "Whey" leaves "coco", and its position is
  // 4 + 1.
  expect((await replica.rows('products'))[2]).toMatchObject({
    variant_group_id: 'g',
    variant_name: 'coco',
    variant_position: 5,
  });
});
