/**
 * Products created from a spreadsheet. A row is known by its import and its number in the sheet: when the answer to a
 * batch was lost, the desk sends its rows again in other batches, and gets the first answer to each.
 */
import { createHash } from 'node:crypto';
import { roundMoney, type Pesos } from '@/common/money/cents';
import { priceWithoutTax } from '@/common/rules/sales/tax-regime';
import {
  type FilaParaElServidor,
  type LoteContestado,
  textoDeDuplicadoReciente,
} from '@/common/rules/stock/product-import';
import { normalizarIdentidad } from '@/common/text/identity';
import {
  productBatches,
  productCategories,
  products,
  productVariantGroups,
  suppliers,
} from '@main/powersync/tables/products.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import { gymDay } from '../core/gym-days';
import type { RowOf } from '../core/rows';
import type { Store } from '../core/store';
import { storeFirstStock, storeProductCost } from './stock';
import { branchTaxRegime } from './taxes';

export function createProductImportsTable(store: Store): void {
  store.sql.exec(`CREATE TABLE IF NOT EXISTS _product_import_rows (
    gym_id TEXT, import_id TEXT, row_number INTEGER, request TEXT NOT NULL, result TEXT NOT NULL,
    PRIMARY KEY (gym_id, import_id, row_number)
  ) WITHOUT ROWID`);
}

interface Imported {
  outcome: 'imported';
  productId: string;
  sku: string;
  /** What the row brought into being beside its product. */
  newCategory?: string | undefined;
  newSupplier?: string | undefined;
  newGroup?: string | undefined;
  isCostIgnored: boolean;
}

type RowResult = Imported | { outcome: 'skipped' | 'failed'; error: string };

export interface ImportOptions {
  importId: string;
  /** Where the first stock is counted; null for a user without a branch. */
  branchId: string | null;
  /** Whether the user may enter costs. */
  takesCosts: boolean;
}

const failed = (error: string): RowResult => ({ outcome: 'failed', error });

/** Finds records by the name that people know them by, and creates those that are missing. */
class NamedRecords {
  readonly #ids = new Map<string, string>();
  readonly #create: (name: string) => string;

  constructor(known: readonly { id: string; name: string }[], create: (name: string) => string) {
    this.#create = create;
    for (const { id, name } of known)
      if (!this.#ids.has(normalizarIdentidad(name))) this.#ids.set(normalizarIdentidad(name), id);
  }

  /** `created` is the name when the record is new. */
  take(name: string): { id: string; created?: string } {
    const key = normalizarIdentidad(name);
    const known = this.#ids.get(key);
    if (known) return { id: known };
    const id = this.#create(name);
    this.#ids.set(key, id);
    return { id, created: name };
  }
}

type Product = RowOf<typeof products>;

/** What belongs to a product with variants as a whole. */
const COMMON_COLUMNS = [
  'category_id',
  'unit_id',
  'supplier_id',
  'tax_mode',
  'tax_rate',
  'taxable',
  'consumption_days',
  'is_discountable',
  'description',
] as const;

const GENERATED_SKU = /^PROD-(\d{1,12})$/i;

/**
 * The names that came into the gym since the review of this import, but for its own. Two desks may import one list at the
 * same time, and neither sees yet what the other creates. Such a product is newer than the first one of this import, or has
 * the very code that the review found free for the row.
 */
function namesBroughtMeanwhile({ store, session }: Bookkeeper, importId: string, rows: readonly FilaParaElServidor[]) {
  const generated = rows.filter(({ skuGenerado }) => skuGenerado).map(({ sku }) => sku);
  if (generated.length === 0) return new Set<string>();
  const found = store.all<{ name: string }>(
    `WITH own AS MATERIALIZED (
       SELECT json_extract(result, '$.productId') AS id FROM _product_import_rows WHERE gym_id = ? AND import_id = ?
     )
     SELECT name FROM products WHERE gym_id = ? AND deleted_at IS NULL AND id NOT IN (SELECT id FROM own)
       AND (created_at > (SELECT min(p.created_at) FROM own JOIN products p ON p.id = own.id)
         OR sku IN (SELECT value FROM json_each(?)))`,
    session.gymId,
    importId,
    session.gymId,
    JSON.stringify(generated),
  );
  return new Set(found.map(({ name }) => normalizarIdentidad(name)));
}

class ProductImport {
  readonly #keeper: Bookkeeper;
  readonly #options: ImportOptions;
  readonly #categories: NamedRecords;
  readonly #suppliers: NamedRecords;
  readonly #groups: NamedRecords;
  readonly #broughtMeanwhile: ReadonlySet<string>;
  /** The codes of the rows to come. */
  readonly #sentSkus: readonly string[];
  #lastNumber: number | undefined;

  constructor(keeper: Bookkeeper, options: ImportOptions, rows: readonly FilaParaElServidor[]) {
    const { store, session } = keeper;
    const gym_id = session.gymId;
    const live = (table: string, order: string) =>
      store.all<{ id: string; name: string }>(
        `SELECT id, name FROM ${table} WHERE gym_id = ? AND deleted_at IS NULL ORDER BY ${order}`,
        gym_id,
      );
    this.#keeper = keeper;
    this.#options = options;
    this.#sentSkus = rows.map(({ sku }) => sku);
    this.#broughtMeanwhile = namesBroughtMeanwhile(keeper, options.importId, rows);
    this.#categories = new NamedRecords(live('product_categories', 'is_active DESC, name'), (name) =>
      store.insert(productCategories, { gym_id, name }),
    );
    this.#suppliers = new NamedRecords(live('suppliers', 'name'), (name) => store.insert(suppliers, { gym_id, name }));
    this.#groups = new NamedRecords(live('product_variant_groups', 'created_at'), (name) =>
      store.insert(productVariantGroups, { gym_id, name }),
    );
  }

  /** Null while the code is free. Codes are unique among all gyms, and nobody learns the products of another one. */
  #refusalFor(column: 'sku' | 'barcode', code: string | null): RowResult | null {
    const { store, session } = this.#keeper;
    const holder = store.get<{ name: string; gym_id: string }>(
      `SELECT name, gym_id FROM products WHERE ${column} = ? AND deleted_at IS NULL`,
      code,
    );
    if (!holder) return null;
    const label = column === 'sku' ? `el SKU ${code}` : `el código ${code}`;
    return holder.gym_id === session.gymId
      ? { outcome: 'skipped', error: `Ya existe «${holder.name}» con ${label}` }
      : failed(`No se puede usar ${label}: ya está registrado fuera de tu gimnasio`);
  }

  /** The next one after every number in use and in this batch. */
  #freeSku(): string {
    if (this.#lastNumber === undefined) {
      const used = this.#keeper.store
        .all<{ sku: string }>(`SELECT sku FROM products WHERE sku LIKE 'PROD-%' AND deleted_at IS NULL`)
        .map(({ sku }) => sku);
      const numbers = [...used, ...this.#sentSkus].map((sku) => Number(GENERATED_SKU.exec(sku.trim())?.[1] ?? 0));
      this.#lastNumber = numbers.reduce((highest, number) => Math.max(highest, number), 0);
    }
    this.#lastNumber++;
    return `PROD-${String(this.#lastNumber).padStart(4, '0')}`;
  }

  /** In the order in which the till shows them. */
  #variantsOf(groupId: string): Product[] {
    return this.#keeper.store.all<Product>(
      `SELECT * FROM products WHERE variant_group_id = ? AND deleted_at IS NULL
       ORDER BY coalesce(variant_position, -1), variant_name`,
      groupId,
    );
  }

  #priceWithoutTax(price: Pesos, { taxable, tax_mode, tax_rate }: Product): Pesos {
    const branchRate = () => branchTaxRegime(this.#keeper, this.#options.branchId ?? '', gymDay(this.#keeper)).rate;
    const rate = taxable ? ((tax_mode === 'INHERIT' ? null : tax_rate) ?? branchRate()) : 0;
    return roundMoney(priceWithoutTax(price, rate));
  }

  #hasUnit(id: string): boolean {
    return Boolean(this.#keeper.store.get('SELECT 1 FROM unit_of_measures WHERE id = ? AND deleted_at IS NULL', id));
  }

  #groupFor({ variantGroupName, variantOptionName }: FilaParaElServidor) {
    if (variantGroupName === undefined) return null;
    const group = this.#groups.take(variantGroupName);
    if (group.created && variantOptionName)
      this.#keeper.store.update(productVariantGroups, group.id, { option_name: variantOptionName });
    return group;
  }

  create(row: FilaParaElServidor): RowResult {
    const skuRefusal = this.#refusalFor('sku', row.sku);
    if (skuRefusal && !row.skuGenerado) return skuRefusal;
    const barcodeRefusal = this.#refusalFor('barcode', row.barcode);
    if (barcodeRefusal) return barcodeRefusal;
    if (row.skuGenerado && this.#broughtMeanwhile.has(normalizarIdentidad(row.name)))
      return { outcome: 'skipped', error: textoDeDuplicadoReciente(row.name) };
    if (row.unitId !== null && !this.#hasUnit(row.unitId))
      return failed('La unidad de medida ya no existe: elige otra en tu archivo');

    const { store, session } = this.#keeper;
    const { branchId, takesCosts } = this.#options;
    const sku = skuRefusal ? this.#freeSku() : row.sku;
    const group = this.#groupFor(row);
    const variants = group ? this.#variantsOf(group.id) : [];
    const [model] = variants;
    // A further variant takes over the category and the supplier of its product, so none is created for it.
    const category = model ? null : this.#categories.take(row.categoryName);
    const supplier = model || row.supplierName === null ? null : this.#suppliers.take(row.supplierName);
    const productId = store.insert(products, {
      gym_id: session.gymId,
      category_id: category?.id,
      supplier_id: supplier?.id,
      name: row.name,
      sku,
      barcode: row.barcode,
      description: row.description,
      unit_id: row.unitId,
      minimum_stock: row.minimumStock,
      consumption_days: row.consumptionDays,
      base_price: row.basePrice,
      sale_price: row.salePrice,
      tax_mode: row.taxMode,
      tax_rate: row.taxRate,
      taxable: row.taxable,
      is_discountable: row.isDiscountable,
      variant_group_id: group?.id,
      variant_name: row.variantName,
      ...(group && { variant_position: (variants.at(-1)?.variant_position ?? -1) + 1 }),
      ...(model && {
        ...Object.fromEntries(COMMON_COLUMNS.map((column) => [column, model[column]])),
        base_price: this.#priceWithoutTax(row.salePrice, model),
      }),
    });
    storeProductCost(this.#keeper, productId, takesCosts ? row.cost : null);
    storeFirstStock(this.#keeper, { productId, branchId, quantity: row.currentStock });
    if (row.expirationDate !== null)
      store.insert(productBatches, {
        gym_id: session.gymId,
        product_id: productId,
        quantity: row.currentStock,
        expiration_date: row.expirationDate,
      });
    return {
      outcome: 'imported',
      productId,
      sku,
      newCategory: category?.created,
      newSupplier: supplier?.created,
      newGroup: group?.created,
      isCostIgnored: row.cost !== null && !takesCosts,
    };
  }
}

/** What was created for a row stays its answer, also once somebody has changed or deleted the product. */
function createOnce(keeper: Bookkeeper, run: ProductImport, importId: string, row: FilaParaElServidor): RowResult {
  const { store, session } = keeper;
  const request = createHash('sha256').update(JSON.stringify(row)).digest('base64');
  const known = store.get<{ request: string; result: string }>(
    'SELECT request, result FROM _product_import_rows WHERE gym_id = ? AND import_id = ? AND row_number = ?',
    session.gymId,
    importId,
    row.rowNumber,
  );
  if (known)
    return known.request === request
      ? (JSON.parse(known.result) as RowResult)
      : failed(`La fila ${row.rowNumber} de este archivo ya se importó con otros datos`);
  const result = run.create(row);
  if (result.outcome === 'imported')
    store.run(
      'INSERT INTO _product_import_rows VALUES (?, ?, ?, ?, ?)',
      session.gymId,
      importId,
      row.rowNumber,
      request,
      JSON.stringify(result),
    );
  return result;
}

export function importProducts(
  keeper: Bookkeeper,
  options: ImportOptions,
  rows: readonly FilaParaElServidor[],
): LoteContestado {
  const run = new ProductImport(keeper, options, rows);
  const results = rows.map((row) => ({ row, result: createOnce(keeper, run, options.importId, row) }));
  const imported = results.flatMap(({ result }) => (result.outcome === 'imported' ? [result] : []));
  const namesOf = (field: 'newCategory' | 'newSupplier' | 'newGroup') =>
    imported.flatMap((result) => result[field] ?? []);
  return {
    rows: results.map(({ row: { rowNumber }, result }) => ({
      rowNumber,
      ...(result.outcome === 'imported'
        ? { outcome: result.outcome, productId: result.productId, sku: result.sku }
        : result),
    })),
    categoriasCreadas: namesOf('newCategory'),
    proveedoresCreados: namesOf('newSupplier'),
    productosConVariantesCreados: namesOf('newGroup'),
    costosIgnorados: imported.filter(({ isCostIgnored }) => isCostIgnored).length,
  };
}
