/*
 * Checks the service that joins products into a group of variants by calling it against an
 * in-memory replica and reading the tables back with plain SQL. The service writes through the
 * registered adapter, while the checks go straight to the replica's database, so a refusing
 * adapter does not distort what they see. Every test starts with a fresh replica, and one that
 * needs failed writes swaps the adapter before it calls the service.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { registerReplicaAdapter } from '@/common/replica/adapter';
import { failedResult } from '@main/bridge/envelope';
import { createMemoryReplica } from '@main/powersync/testing/memory-replica';
import { eliminarGrupoVacio } from '../public/delete-emptied-group';
import { productVariantGroupsLocalService as service } from '../public/variant-groups-local-service';

let replica = createMemoryReplica();

beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue();
  replica = createMemoryReplica();
  registerReplicaAdapter(replica.adapter);
});

/** Writes that mention the text fail from now on. */
function refuse(text: string) {
  // A parameter has to equal the text exactly: refusing «Fresa» is not triggered by «MONSTER
  // Fresa» alone. One match refuses the whole batch before any of it reaches the replica.
  registerReplicaAdapter({
    ...replica.adapter,
    executeBatch: (statements) =>
      statements.some(({ params }) => params?.includes(text))
        ? Promise.resolve(failedResult('disk I/O error'))
        : replica.adapter.executeBatch(statements),
  });
}

const rows = (sql: string) => replica.db.prepare(sql).all() as Record<string, unknown>[];
/**
 * When positions are null, as after leaving a group, the name alone decides the order.
 */
const variants = () =>
  rows('SELECT name, variant_name, variant_position, variant_group_id FROM products ORDER BY variant_position, name');

const variant = (variantName: string, variantPosition?: number) => ({
  variantName,
  variantPosition,
  categoryId: 'c',
  sku: variantName,
  salePrice: 30,
});

test('a product with variants keeps those that could be written, in their places', async () => {
  refuse('Fresa');
  const { grupo, resultados } = await service.crearProductoConVariantes(
    { name: ' MONSTER   ENERGY ', optionName: '  ' },
    [variant(' Mango '), variant('Fresa'), variant('Limón')],
  );
  expect(rows('SELECT name, option_name FROM product_variant_groups')).toEqual([
    { name: 'MONSTER ENERGY', option_name: null },
  ]);
  // The refused variant still has its entry, in the order of the request, and it leaves a gap in
  // the stored positions: 0 and 2, not 0 and 1.
  expect(resultados.map(({ variantName, ok }) => [variantName, ok])).toEqual([
    ['Mango', true],
    ['Fresa', false],
    ['Limón', true],
  ]);
  expect(resultados[1]!.error).toBe('No se pudo crear el producto');
  expect(variants()).toEqual([
    { name: 'MONSTER ENERGY Mango', variant_name: 'Mango', variant_position: 0, variant_group_id: grupo!.id },
    { name: 'MONSTER ENERGY Limón', variant_name: 'Limón', variant_position: 2, variant_group_id: grupo!.id },
  ]);
});

test('without its group no variant is written', async () => {
  refuse('MONSTER');
  const answer = await service.crearProductoConVariantes({ name: 'MONSTER' }, [variant('Mango')]);
  expect(answer).toEqual({ grupo: null, resultados: [], error: 'No se pudo crear el producto' });
  expect(variants()).toEqual([]);
});

test('products on sale become variants, and one that leaves keeps its full name', async () => {
  replica.put('products', { id: 'a', name: 'Whey fresa', sku: 'A' }, { id: 'b', name: 'Whey vainilla', sku: 'B' });
  // The order of this list sets the positions, so «b» gets 0 although «a» was stored first.
  const { grupo } = await service.agruparExistentes({ name: 'Whey', optionName: 'Sabor' }, [
    { productId: 'b', variantName: 'Vainilla' },
    { productId: 'a', variantName: 'Fresa' },
  ]);
  const id = grupo!.id;
  expect(variants()).toEqual([
    { name: 'Whey Vainilla', variant_name: 'Vainilla', variant_position: 0, variant_group_id: id },
    { name: 'Whey Fresa', variant_name: 'Fresa', variant_position: 1, variant_group_id: id },
  ]);
  // Two entries go in and one outcome comes back; the entry for «a» has no data to change.
  const outcomes = await service.actualizarVariantes([
    { id: 'a', data: {} },
    { id: 'b', data: { variantPosition: 12_000 } },
  ]);
  expect(outcomes).toHaveLength(1);

  // The group is refused deletion while it has variants, so both must leave before the second call
  // can return true.
  expect(await eliminarGrupoVacio(id)).toBe(false);
  await service.quitarDeVariantes('a');
  await service.quitarDeVariantes('b');
  expect(variants()).toEqual([
    { name: 'Whey Fresa', variant_name: null, variant_position: null, variant_group_id: null },
    { name: 'Whey Vainilla', variant_name: null, variant_position: null, variant_group_id: null },
  ]);
  expect(await eliminarGrupoVacio(id)).toBe(true);
  expect(rows('SELECT id FROM product_variant_groups')).toEqual([]);
});
