/** Codes that go from one variant to another, from a real replica to the backend. */
import { beforeEach, expect, test, vi } from 'vitest';
import { buildInsert, buildUpdate } from '@/common/powersync/write-builders';
import { type PowerSyncAdapter, registerReplicaAdapter } from '@/common/replica/adapter';
import { okResult } from '@main/bridge/envelope';
import type { SqlRow } from '@main/bridge/types/db.types';
import { products } from '@main/powersync/tables/products.tables';
import type { RunningService } from '../../../../../service/start';
import type { SignedIn } from '../../../../../service/testing/rest-client';
import { signInAs, soon, startTestService } from '../../../../../service/testing/test-desk';
import { openUploadingDesk, type UploadingDesk } from '../../../../../service/testing/uploading-desk';
import { leerCodigosDeProductos, leerGrupoDeVariantes } from '../public/variant-groups';
import { productVariantGroupsLocalService as service } from '../public/variant-groups-local-service';
import { compararVariantes } from '../public/variant-names';
import { planearEdicion } from './sheet/save-plan';
import { type FilaDeLaHoja, filaNueva, hojaDesdeGrupo } from './sheet/sheet-values';

/**
 * These are assigned anew before each test, so no test sees the rows or the broken line of
 * another.
 */
let backend: RunningService;
let owner: SignedIn;
let desk: UploadingDesk;
/** Transactions that `desk` can still upload before its line breaks. */
let passesLeft: number;

/** Mango, Fresa and Limón with the barcodes 1, 2 and 3. */
beforeEach(async () => {
  for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  backend = await startTestService();
  owner = await signInAs(backend, 'owner');
  // Subtracting one from Infinity leaves Infinity, so the line holds until a test sets a number.
  passesLeft = Infinity;
  desk = await openUploadingDesk(backend, owner, () => {
    // The value is compared before it is lowered: with 4, four calls pass and the fifth throws.
    // After that it is negative and goes on throwing until a test sets it anew.
    if (passesLeft-- <= 0) throw new Error('offline');
    return {};
  });
  // Only the two methods that the services need here are given; the cast hides that the others are
  // absent.
  const adapter: Pick<PowerSyncAdapter, 'query' | 'executeBatch'> = {
    query: async (sql, params = []) => okResult(await desk.rows<SqlRow>(sql, ...params)),
    executeBatch: (statements) => desk.write(...statements).then(() => okResult({ rowsAffected: 0 })),
  };
  registerReplicaAdapter(adapter as PowerSyncAdapter);
  const unitId = backend.store.get<{ id: string }>('SELECT id FROM unit_of_measures')!.id;
  // The id is also the variant name and the end of the SKU, so expected rows such as "Mango 2
  // M-Fresa 45" show at once which code came from whom.
  const variant = (id: string, barcode: string, variantPosition: number) =>
    buildInsert('products', {
      id,
      name: `MONSTER ${id}`,
      variantName: id,
      variantGroupId: 'g',
      variantPosition,
      categoryId: 'c',
      unitId,
      sku: `M-${id}`,
      barcode,
      salePrice: 30,
    });
  await desk.write(
    buildInsert('product_categories', { id: 'c', name: 'Bebidas' }),
    buildInsert('product_variant_groups', { id: 'g', name: 'MONSTER' }),
    variant('Mango', '1', 0),
    variant('Fresa', '2', 1),
    variant('Limón', '3', 2),
  );
  // The backend has to hold the same rows before a test starts; otherwise these inserts would use
  // up the passes that a test counts.
  await desk.uploaded();
});

type Typed = Partial<Record<string, Partial<FilaDeLaHoja>>>;

/** Opens the sheet; what it returns types into the rows and saves. */
async function openSheet() {
  // Read when the sheet opens. The returned function reads the group again when it saves, so the
  // plan gets both what was loaded and what is stored by then.
  const before = await leerGrupoDeVariantes('g');
  const { compartidos: values, variantes: rows } = hojaDesdeGrupo(
    before.grupo!,
    before.variantes.toSorted(compararVariantes),
    new Map(),
  );
  return async (typed: Typed, added: FilaDeLaHoja[] = []) => {
    const { grupo, variantes } = await leerGrupoDeVariantes('g');
    // Rows that are not named in `typed` go in as they were loaded. The form would hand over the
    // days as a number or null, hence the null here.
    const plan = planearEdicion({
      values: { ...values, consumptionDays: null },
      rows: [...rows.map((row) => ({ ...row, ...typed[row.clave] })), ...added],
      skuBase: '',
      branchRate: 0.16,
      seesCosts: true,
      loaded: { values, rows },
      group: grupo!,
      variants: variantes,
      codes: await leerCodigosDeProductos(),
      mayChangePrices: true,
      isCostOffered: () => true,
    });
    // Patches go before the new variants, since a new one may take a code that a patch gives up:
    // "Uva" gets 3 only after Limón has let go of it.
    await service.actualizarVariantes(plan.patches);
    for (const variant of plan.added) await service.agregarVariante(grupo!, variant);
  };
}

/** Name, barcode, SKU and price of each variant, as the backend has them. */
const stored = () =>
  backend.store
    .all<Record<string, unknown>>(
      `SELECT variant_name, coalesce(barcode, '-') AS barcode, sku, sale_price FROM products ORDER BY variant_position`,
    )
    .map((row) => Object.values(row).join(' '));

/**
 * Typed next to the codes, to show that an ordinary change is stored along with the exchange; the
 * stored price is 30.
 */
const price = '45';

// In the circle no code is free at first, whichever variant begins. The plan therefore has 15
// patches: three that clear a barcode, three that set the SKU to the product's id, and for each
// variant one with the price, one with the SKU and one with the barcode.
test.each<[string, Typed, FilaDeLaHoja[], string[]]>([
  [
    'to one further up and to a new one',
    { Mango: { barcode: '2', price }, Fresa: { barcode: '' }, Limón: { barcode: '4', price } },
    [{ ...filaNueva(price, 'Uva'), sku: 'M-Uva', barcode: '3' }],
    ['Mango 2 M-Mango 45', 'Fresa - M-Fresa 30', 'Limón 4 M-Limón 45', 'Uva 3 M-Uva 45'],
  ],
  [
    'in a circle, with the SKUs',
    {
      Mango: { barcode: '2', sku: 'M-Fresa', price },
      Fresa: { barcode: '3', sku: 'M-Limón', price },
      Limón: { barcode: '1', sku: 'M-Mango', price },
    },
    [],
    ['Mango 2 M-Fresa 45', 'Fresa 3 M-Limón 45', 'Limón 1 M-Mango 45'],
  ],
])(
  'codes go from one variant to another with everything else that was typed: %s',
  async (_how, typed, added, after) => {
    const save = await openSheet();
    await save(typed, added);
    await desk.uploaded();
    // The final rows alone would not show that a step on the way was refused.
    expect(await desk.deadLetters()).toEqual([]);
    expect(stored()).toEqual(after);
  },
);

test('another desk takes a code that is free while the line is down: only that code is refused', async () => {
  const save = await openSheet();
  // The exchange of two barcodes and two SKUs starts with four releases. They use up the four
  // passes, so the line breaks before a new code or price is uploaded.
  passesLeft = 4;
  await save({ Mango: { barcode: '2', sku: 'M-Fresa', price }, Fresa: { barcode: '1', sku: 'M-Mango', price } });
  // The state between: no barcodes, ids in place of the SKUs, and still the old price. Uploading
  // runs in the background, so this has to be waited for.
  await soon(() => expect(stored()).toEqual(['Mango - Mango 30', 'Fresa - Fresa 30', 'Limón 3 M-Limón 30']));
  const other = await openUploadingDesk(backend, owner);
  // Barcode 1 is free on the backend by now because Mango's release was uploaded, while the first
  // desk still has a waiting change that gives it to Fresa.
  await other.write(buildUpdate(products, 'Limón', { barcode: '1' }));
  await other.uploaded();

  passesLeft = Infinity;
  await desk.uploaded();
  // Fresa lacks only the barcode. Its SKU and price were changes of their own and so were not
  // refused with it.
  expect(stored()).toEqual(['Mango 2 M-Fresa 45', 'Fresa - M-Mango 45', 'Limón 1 M-Limón 30']);
  // Exactly one change may be refused, and it has to be Fresa's.
  const [refused, ...more] = await desk.deadLetters();
  expect(refused!.ops_json).toContain('"id":"Fresa"');
  expect(more).toEqual([]);
});
