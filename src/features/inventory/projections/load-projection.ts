/** Reads everything that the stock projections are made of: one read for every screen and every setting. */
import { nextTask } from '@/common/async/pause';
import { ReadError } from '@/common/async/read';
import { addDaysToDay, dayBoundsInZone } from '@/common/days/calendar-days';
import type { ClauseWithParams } from '@/common/days/day-clauses';
import { instanteDesde } from '@/common/days/instant-clauses';
import { groupBy } from '@/common/group-by';
import { numberOrZero } from '@/common/powersync/row-values';
import { readRows } from '@/common/replica/read-rows';
import { ESTADOS_EN_CAMINO, WAS_DECLINED_CLAUSE } from '@/common/rules/purchase-orders/order-states';
import type { ProjectionEngineConfig } from '@/common/rules/stock/projection-settings';
import { purchaseOrderFolio } from '@/common/text/folios';
import { quotedCodes } from '@/common/text/sql-lists';
import { columnasDeCosto, joinDeCostoDelProducto, leerCosto } from '@/features/inventory/records/public/product-costs';
import { RETURNED_QTY_BY_SALE_DETAIL_SQL } from '@/features/inventory/records/public/returned-units';
import type { SqlRow, SqlValue } from '@main/bridge/types/db.types';
import { LOT_COLUMNS, lotOf } from './lots';
import {
  assembleProjection,
  countProjected,
  type GymToday,
  HISTORY_DAYS,
  type PreparedProduct,
  prepareProduct,
  type ProductRecords,
  projectProduct,
  type RestockCounts,
  type RestockProjection,
} from './projection';
import type { OnOrderEntry, ProjectionProduct } from './public/restock';

const PRODUCTS_SQL = `
  SELECT p.id, p.name, p.sku, p.current_stock, p.minimum_stock, p.sale_price, ${columnasDeCosto()}, p.created_at,
    c.id AS category_id, c.name AS category_name, u.abbreviation AS unit_abbreviation, s.id AS supplier_id,
    s.name AS supplier_name, s.phone AS supplier_phone, p.consumption_days
  FROM products p
    LEFT JOIN product_categories c ON c.id = p.category_id
    LEFT JOIN unit_of_measures u ON u.id = p.unit_id
    LEFT JOIN suppliers s ON s.id = p.supplier_id AND s.deleted_at IS NULL
    ${joinDeCostoDelProducto()}
  WHERE p.deleted_at IS NULL AND p.is_active = 1 AND p.is_service = 0`;

const textOf = (value: SqlValue | undefined): string | null => (value == null ? null : String(value));

function productOf(row: SqlRow): ProjectionProduct {
  return {
    id: String(row.id),
    name: String(row.name),
    sku: textOf(row.sku),
    currentStock: numberOrZero(row.current_stock),
    minimumStock: numberOrZero(row.minimum_stock),
    salePrice: numberOrZero(row.sale_price),
    cost: leerCosto(row),
    createdAt: textOf(row.created_at),
    category: row.category_id ? { id: String(row.category_id), name: textOf(row.category_name) ?? '' } : null,
    supplier: row.supplier_id
      ? {
          id: String(row.supplier_id),
          name: textOf(row.supplier_name) ?? '',
          phone: textOf(row.supplier_phone),
        }
      : null,
    unitAbbreviation: textOf(row.unit_abbreviation),
    consumptionDays: row.consumption_days == null ? null : numberOrZero(row.consumption_days),
  };
}

/** An instant as whole milliseconds, whatever form it is stored in. */
const millisecondsSql = (column: string) => `CAST(ROUND(unixepoch(${column}, 'subsec') * 1000) AS INTEGER)`;

const PUBLIC_SALES = 'sales_public sa JOIN sale_details_public sd ON sd.sale_id = sa.id';

/**
 * The public tables may lack the viewer's own sales. Comparing the ids of all sales is quick, while each row would have
 * to be parsed. A sale that waits for its upload isn't in the stock yet.
 */
const OTHER_SALES = `(SELECT id FROM sales EXCEPT SELECT id FROM sales_public) missing
  CROSS JOIN sales sa ON sa.id = missing.id AND sa.deleted_at IS NULL AND sa.is_synced IS NOT 0
  CROSS JOIN sale_details sd ON sd.sale_id = sa.id AND sd.deleted_at IS NULL`;

/** What of each sold product wasn't brought back; `where` is about the sale `sa` and its line `sd`. */
function netSales({ clause, params }: ClauseWithParams): ClauseWithParams {
  const from = (lines: string) => `
    SELECT sd.item_reference_id AS product_id, ${millisecondsSql('sa.created_at')} AS sold_at,
      sd.quantity - COALESCE(ret.returned, 0) AS quantity
    FROM ${lines} LEFT JOIN (${RETURNED_QTY_BY_SALE_DETAIL_SQL}) ret ON ret.sale_detail_id = sd.id
    WHERE ${clause} AND sa.status <> 'CANCELLED' AND sd.item_type = 'PRODUCT' AND sd.item_reference_id IS NOT NULL
      AND sd.quantity > COALESCE(ret.returned, 0)`;
  return { clause: `(${from(PUBLIC_SALES)} UNION ALL ${from(OTHER_SALES)})`, params: [...params, ...params] };
}

/** One row a product, its records as one text: tens of thousands of rows would hold up the window. */
const packed = (...columns: string[]) => `group_concat(${columns.join(" || ':' || ")}, ' ')`;

function unpack<Unpacked>(text: SqlValue | undefined, convert: (values: number[]) => Unpacked): Unpacked[] {
  return text
    ? String(text)
        .split(' ')
        .map((one) => convert(one.split(':').map(Number)))
    : [];
}

const PACKED = 'packed';

function readSales(gymId: string, since: string) {
  const recent = instanteDesde('sa.created_at', since);
  const sales = netSales({ clause: `sa.gym_id = ? AND ${recent.clause}`, params: [gymId, ...recent.params] });
  return readRows(
    `SELECT product_id, ${packed('sold_at', 'quantity')} AS ${PACKED} FROM ${sales.clause} GROUP BY product_id`,
    sales.params,
  );
}

/** Going back to the first sale takes long, so only for products that haven't sold since. */
function readLastSales(productIds: readonly string[]) {
  const sales = netSales({
    clause: 'sd.item_reference_id IN (SELECT value FROM json_each(?))',
    params: [JSON.stringify(productIds)],
  });
  return readRows(
    `SELECT product_id, MAX(sold_at) AS last_sale FROM ${sales.clause} GROUP BY product_id`,
    sales.params,
  );
}

function readMovements(gymId: string, since: string) {
  const { clause, params } = instanteDesde('date_time', since);
  return readRows(
    `SELECT product_id, ${packed(millisecondsSql('date_time'), 'quantity_before', 'quantity_after')} AS ${PACKED}
     FROM inventory_adjustments WHERE gym_id = ? AND +deleted_at IS NULL AND ${clause} GROUP BY product_id`,
    [gymId, ...params],
  );
}

const readLots = async (gymId: string) =>
  (await readRows(`SELECT ${LOT_COLUMNS} FROM product_batches WHERE gym_id = ? AND +deleted_at IS NULL`, [gymId])).map(
    lotOf,
  );

const ON_ORDER_SQL = `
  SELECT l.product_id, o.folio, SUM(COALESCE(l.qty_confirmed, l.qty_requested)) AS qty
  FROM purchase_orders o JOIN purchase_order_lines l ON l.order_id = o.id
  WHERE o.gym_id = ? AND o.status IN (${quotedCodes(ESTADOS_EN_CAMINO)})
    AND NOT ${WAS_DECLINED_CLAUSE} AND +o.deleted_at IS NULL AND +l.deleted_at IS NULL
  GROUP BY l.product_id, o.folio ORDER BY o.folio`;

/** What is on its way never blocks the projection. */
async function readOnOrder(gymId: string): Promise<Map<string, OnOrderEntry>> {
  const read = () => readRows(ON_ORDER_SQL, [gymId]);
  const rows = await read()
    .catch(read)
    .catch((error: unknown) => {
      console.warn('[restock] no se pudo leer lo que viene en camino', error);
      return [];
    });
  const entries = new Map<string, OnOrderEntry>();
  for (const row of rows) {
    const qty = Math.trunc(numberOrZero(row.qty));
    if (qty <= 0) continue;
    const productId = String(row.product_id);
    const entry = entries.get(productId) ?? { qty: 0, folios: [] };
    entries.set(productId, entry);
    entry.qty += qty;
    const folio = purchaseOrderFolio(row.folio);
    if (folio) entry.folios.push(folio);
  }
  return entries;
}

/** The window draws a frame every 16 ms. */
const SLICE_MS = 8;

async function mapInSlices<From, To>(items: readonly From[], convert: (item: From) => To): Promise<To[]> {
  const converted: To[] = [];
  let sliceStart = performance.now();
  for (const item of items) {
    converted.push(convert(item));
    if (performance.now() - sliceStart < SLICE_MS) continue;
    await nextTask();
    sliceStart = performance.now();
  }
  return converted;
}

/** What the replica holds about a product: its sales and movements still packed. */
interface ProductSource extends Omit<ProductRecords, 'sales' | 'movements'> {
  sales: SqlValue | undefined;
  movements: SqlValue | undefined;
}

const recordsOf = ({ sales, movements, ...rest }: ProductSource): ProductRecords => ({
  ...rest,
  sales: unpack(sales, ([soldAt, quantity]) => ({ soldAt: soldAt!, quantity: quantity! })),
  movements: unpack(movements, ([at, before, after]) => ({ at: at!, before: before!, after: after! })),
});

interface LoadedProduct {
  source: ProductSource;
  prepared: PreparedProduct;
}

/** The packed texts are by far the longest part, and are compared without a copy. */
const isSameSource = ({ sales, movements, ...rest }: ProductSource, other: ProductSource) =>
  sales === other.sales &&
  movements === other.movements &&
  JSON.stringify(rest) === JSON.stringify({ ...other, sales: undefined, movements: undefined });

/** A class, because the query cache compares plain objects field by field with the ones before. */
export class ProjectionData {
  /** By id. */
  readonly products: ReadonlyMap<string, LoadedProduct>;
  readonly #today: GymToday;
  /** Under the branch's own settings, which all screens share. */
  #latest: { settings: string; projection: RestockProjection } | null = null;

  constructor(products: ReadonlyMap<string, LoadedProduct>, today: GymToday) {
    this.products = products;
    this.#today = today;
  }

  /** What is known of a product, unless something of it has changed. */
  unchanged(source: ProductSource, { today, zone }: GymToday): LoadedProduct | null {
    const known = this.products.get(source.product.id);
    const isSameDay = this.#today.today === today && this.#today.zone === zone;
    return known && isSameDay && isSameSource(known.source, source) ? known : null;
  }

  #project(config: ProjectionEngineConfig) {
    return Array.from(this.products.values(), ({ prepared }) => projectProduct(prepared, this.#today, config));
  }

  /** Screens with the same settings share the result, so nobody may change it. */
  projectWith(config: ProjectionEngineConfig): RestockProjection {
    const settings = JSON.stringify(config);
    if (this.#latest?.settings !== settings)
      this.#latest = { settings, projection: assembleProjection(this.#project(config), this.#today, config) };
    return this.#latest.projection;
  }

  countWith = (config: ProjectionEngineConfig): RestockCounts => countProjected(this.#project(config), config);

  /** Has the projection ready before a screen asks for it: the first one takes longer than a frame. */
  async prepareFor(config: ProjectionEngineConfig): Promise<void> {
    const products = [...this.products.values()];
    const projected = await mapInSlices(products, ({ prepared }) => projectProduct(prepared, this.#today, config));
    const projection = assembleProjection(projected, this.#today, config);
    this.#latest = { settings: JSON.stringify(config), projection };
  }
}

async function readSources(gymId: string, { today, zone }: GymToday): Promise<ProductSource[]> {
  const since = dayBoundsInZone(addDaysToDay(today, 1 - HISTORY_DAYS), zone).startOfDay;
  const [productRows, sales, movements, lots, onOrder] = await Promise.all([
    readRows(PRODUCTS_SQL),
    readSales(gymId, since),
    readMovements(gymId, since),
    readLots(gymId),
    readOnOrder(gymId),
  ]);
  const packedOf = (rows: readonly SqlRow[]) => new Map(rows.map((row) => [row.product_id, row[PACKED]]));
  const [salesOf, movementsOf, lotsOf] = [packedOf(sales), packedOf(movements), groupBy(lots, (lot) => lot.productId)];
  const products = productRows.map(productOf);
  const idle = products.filter(({ id }) => !salesOf.has(id));
  const lastSales = await readLastSales(idle.map(({ id }) => id));
  const lastSaleOf = new Map(lastSales.map((row) => [row.product_id, Number(row.last_sale)]));

  return products.map((product) => ({
    product,
    sales: salesOf.get(product.id),
    movements: movementsOf.get(product.id),
    lastSaleAt: lastSaleOf.get(product.id) ?? null,
    lots: lotsOf.get(product.id) ?? [],
    onOrder: onOrder.get(product.id) ?? null,
  }));
}

/** A sale changes a few products: the others are taken over from `previous`. */
export async function loadProjectionData(
  gymId: string | null,
  today: GymToday,
  previous?: ProjectionData,
): Promise<ProjectionData> {
  if (!gymId) throw new ReadError('Sin gimnasio activo');
  const sources = await readSources(gymId, today).catch((cause: unknown) => {
    throw new ReadError('No se pudo calcular el reabastecimiento', { cause });
  });
  const products = await mapInSlices(sources, (source): [string, LoadedProduct] => [
    source.product.id,
    previous?.unchanged(source, today) ?? { source, prepared: prepareProduct(recordsOf(source), today) },
  ]);
  return new ProjectionData(new Map(products), today);
}
