/** What to buy, what doesn't sell and what will expire, from the gym's own records. */
import {
  addDaysToDay,
  type DayString,
  dayNumberInZone,
  daysBetween,
  dayStringInZone,
} from '@/common/days/calendar-days';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import type { Pesos } from '@/common/money/cents';
import { isMaskedAmount, type MaybeMasked } from '@/common/money/money-display';
import {
  PROJECTION_CONFIG_BOUNDS,
  PROJECTION_DEFAULTS,
  type ProjectionEngineConfig,
} from '@/common/rules/stock/projection-settings';
import { compareSpanish } from '@/common/text/collation';
import { totalConCostos, valorDeExistencias } from '@/features/inventory/records/public/product-costs';
import { type LotSale, medianShelfLifeDays, type ProjectionLot, simulateLotRemaining } from './lots';
import {
  compareLotProjections,
  type ExpiryProjection,
  type LotProjection,
  type LotState,
  projectProductLots,
  summarizeExpiry,
} from './public/expiry';
import {
  buildRestockSuggestion,
  compareRestockSuggestions,
  type DayOfMovements,
  type OnOrderEntry,
  type ProductHistory,
  type ProjectionProduct,
  type RestockSuggestion,
  type RestockSummary,
  summarizeRestockLevels,
} from './public/restock';

/** The longest history that a branch may choose: one read serves every setting. */
export const HISTORY_DAYS = PROJECTION_CONFIG_BOUNDS.historicalDays.max;

/**
 * A change of the stock level. Together the movements tell on which days there was something to
 * sell.
 */
interface StockMovement {
  /** Epoch milliseconds. */
  at: number;
  before: number;
  after: number;
}

/** A product with its records of the last `HISTORY_DAYS` days. */
export interface ProductRecords {
  /**
   * `currentStock` is what counts as being on hand; the lots are fitted to it.
   */
  product: ProjectionProduct;
  /**
   * May be in any order; prepareProduct adds them up by day.
   */
  sales: readonly LotSale[];
  movements: readonly StockMovement[];
  /** Of all time, in epoch milliseconds. */
  lastSaleAt: number | null;
  /**
   * Closed lots belong here too: they hold no stock, but their dates count for the shelf life.
   */
  lots: readonly ProjectionLot[];
  onOrder: OnOrderEntry | null;
}

export interface GymToday {
  today: DayString;
  /** The gym's. */
  zone: string;
}

/** A product with what no setting changes about it. */
export interface PreparedProduct {
  product: ProjectionProduct;
  /**
   * Places in it run from the oldest day, 0, to today, `HISTORY_DAYS` - 1. Projections with
   * different settings share it, so it must not be altered.
   */
  history: ProductHistory;
  /** The first to be sold first. */
  lots: readonly LotState[];
}

export interface DeadStockItem {
  id: string;
  name: string;
  currentStock: number;
  salePrice: Pesos;
  cost: MaybeMasked | null;
  /** What the stock has cost; null without a known cost. */
  frozenValue: MaybeMasked | null;
  /**
   * The full moment in ISO form, not just a day.
   */
  lastSaleDate: string | null;
  /** Null when it never sold. */
  daysSinceLastSale: number | null;
  category: ProjectionProduct['category'];
}

export interface DeadStockReport {
  products: DeadStockItem[];
  totalFrozenValue: MaybeMasked;
  /**
   * How many of the products have no known cost and are therefore missing from the total.
   */
  withoutCost: number;
  deadStockCount: number;
  thresholdDays: number;
}

export interface RestockProjection {
  /** The most urgent first. */
  items: RestockSuggestion[];
  summary: RestockSummary;
  deadStock: DeadStockReport;
  expiry: ExpiryProjection;
  /** The settings that were used. */
  meta: {
    hoy: DayString;
    zona: string;
    /**
     * The first day of the window, which includes today: with 90 days and today 2026-03-20 it is
     * 2025-12-21.
     */
    windowStart: DayString;
    historicalDays: number;
    criticalThreshold: number;
    warningThreshold: number;
    safetyBufferDays: number;
    deadStockThresholdDays: number;
    expiryMarginDays: number;
  };
}

/**
 * Joins the movements of a day into one entry, oldest day first; days without movements get none.
 * A day that goes from 0 to 14 and back to 0 becomes before 0, after 0, with `hadStock` true.
 */
function movementsByDay(movements: readonly StockMovement[], placeOf: (instant: number) => number): DayOfMovements[] {
  const days: DayOfMovements[] = [];
  // Sorted by time because `before` must come from the first movement of a day and `after` from
  // the last.
  for (const { at, before, after } of movements.toSorted((a, b) => a.at - b.at)) {
    const day = placeOf(at);
    // Older than the history, which has no place for it.
    if (day < 0) continue;
    const current = days.at(-1);
    // `before` is left as the day's first movement set it, and `hadStock` stays true once any
    // movement of the day has left stock.
    if (current?.day === day) Object.assign(current, { after, hadStock: current.hadStock || after > 0 });
    else days.push({ day, before, after, hadStock: after > 0 });
  }
  return days;
}

/**
 * Does the costly work once, so that projectProduct can be repeated for other settings. Nothing
 * here may depend on a branch's settings; even the number of lots behind the shelf life is taken
 * from the defaults.
 */
export function prepareProduct(records: ProductRecords, { today, zone }: GymToday): PreparedProduct {
  const { product, sales, lots, onOrder } = records;
  // Days since 1970-01-01, to be subtracted from the day numbers of instants. The difference
  // counts calendar days at the gym, not spans of 24 hours: last night's sale is one day ago even
  // after a few hours.
  const todayNumber = daysBetween('1970-01-01', today);
  const daysAgo = (instant: number) => todayNumber - dayNumberInZone(instant, zone);
  // A computer whose clock is ahead may have dated something tomorrow.
  const placeOf = (instant: number) => HISTORY_DAYS - 1 - Math.max(0, daysAgo(instant));

  // One total per day, starting at 0, with today in the last place.
  const sold = new Float64Array(HISTORY_DAYS);
  // Lower than any instant, so the first sale found replaces it; if it remains, the product never
  // sold.
  let lastSaleAt = records.lastSaleAt ?? -Infinity;
  for (const { soldAt, quantity } of sales) {
    const place = placeOf(soldAt);
    // A sale before the history has a negative place and is not added, though it still counts for
    // the last sale below.
    if (place >= 0) sold[place]! += quantity;
    // The sales at hand may be more recent than the last sale that was recorded.
    lastSaleAt = Math.max(lastSaleAt, soldAt);
  }
  const hasSold = Number.isFinite(lastSaleAt);
  const createdAt = leerMarcaDeTiempo(product.createdAt);
  // Replays the sales over the lots and then fits the result to the current stock. The map keeps
  // the order in which the lots are sold, and so does the list made from it.
  const { remaining } = simulateLotRemaining(product.currentStock, lots, { rows: sales, zona: zone });
  // The simulation returns only ids and pieces; the rest of each lot is looked up here.
  const lotById = new Map(lots.map((lot) => [lot.id, lot]));

  return {
    product,
    history: {
      sold,
      movements: movementsByDay(records.movements, placeOf),
      daysSinceCreated: createdAt === null ? null : daysAgo(createdAt),
      lastSaleAt: hasSold ? new Date(lastSaleAt).toISOString() : null,
      daysSinceLastSale: hasSold ? Math.max(0, daysAgo(lastSaleAt)) : null,
      shelfLifeDays: medianShelfLifeDays(lots, zone, PROJECTION_DEFAULTS.SHELF_LIFE_SAMPLE_LOTS),
      onOrder,
    },
    lots: Array.from(remaining, ([id, remainingQty]) => {
      // The lookup can't fail, since the ids in `remaining` come from these same lots.
      const { quantity, expirationDate, createdAt: cameIn } = lotById.get(id)!;
      const cameInAt = leerMarcaDeTiempo(cameIn);
      return {
        id,
        receivedQty: quantity,
        remainingQty,
        expirationDate,
        receivedDay: cameInAt === null ? null : dayStringInZone(cameInAt, zone),
      };
    }).filter(({ remainingQty }) => remainingQty > 0),
  };
}

/** For lists whose values may not be seen: an order by value would betray them. What never sold comes first. */
export const compareDeadStockByIdleDays = (a: DeadStockItem, b: DeadStockItem): number =>
  (a.daysSinceLastSale === b.daysSinceLastSale
    ? 0
    : (b.daysSinceLastSale ?? Infinity) - (a.daysSinceLastSale ?? Infinity)) || compareSpanish(a.name, b.name);

/**
 * Masked and unknown values rank lowest, so neither is compared as a number.
 */
const amountOrLowest = (value: MaybeMasked | null) => (typeof value === 'number' ? value : -Infinity);

/**
 * Two values without a number give -Infinity less -Infinity, which is NaN and falls through to the
 * name.
 */
const compareByFrozenValue = (a: DeadStockItem, b: DeadStockItem) =>
  amountOrLowest(b.frozenValue) - amountOrLowest(a.frozenValue) || compareSpanish(a.name, b.name);

/**
 * Reaching the threshold is enough: at 60, a sale 60 days ago counts. What never sold counts as
 * idle forever, unless it is new.
 */
const isDeadStock = ({ stock, isNew, daysSinceLastSale }: RestockSuggestion, thresholdDays: number): boolean =>
  stock > 0 && !isNew && (daysSinceLastSale ?? Infinity) >= thresholdDays;

/**
 * Takes rows already projected, so what is new and how long a product has been idle are decided in
 * one place.
 */
function buildDeadStock(
  rows: readonly RestockSuggestion[],
  products: readonly ProjectionProduct[],
  thresholdDays: number,
): DeadStockReport {
  const priceById = new Map(products.map(({ id, salePrice }) => [id, salePrice]));
  // Filtering makes a new list, so the sorting below leaves the caller's rows in their order.
  const dead = rows
    .filter((row) => isDeadStock(row, thresholdDays))
    .map(({ id, name, stock, cost, lastSaleAt, daysSinceLastSale, category }): DeadStockItem => ({
      id,
      name,
      currentStock: stock,
      salePrice: priceById.get(id) ?? 0,
      cost,
      frozenValue: valorDeExistencias(stock, cost),
      lastSaleDate: lastSaleAt,
      daysSinceLastSale,
      category,
    }));
  // A masked total means that the values may not be seen, and the products are then ordered by
  // idle days.
  const { total, sinCosto } = totalConCostos(dead.map(({ frozenValue }) => frozenValue));
  return {
    products: dead.sort(isMaskedAmount(total) ? compareDeadStockByIdleDays : compareByFrozenValue),
    totalFrozenValue: total,
    withoutCost: sinCosto,
    deadStockCount: dead.length,
    thresholdDays,
  };
}

interface ProjectedProduct {
  product: ProjectionProduct;
  row: RestockSuggestion;
  lots: LotProjection[];
}

/**
 * The part that depends on the settings. It is cheap enough to repeat because the history has
 * already been added up by day.
 */
export function projectProduct(
  { product, history, lots }: PreparedProduct,
  { today }: GymToday,
  config: ProjectionEngineConfig,
): ProjectedProduct {
  // The row comes first: the lots are projected from it.
  const row = buildRestockSuggestion(product, history, { config, today });
  return { product, row, lots: projectProductLots(row, lots, today) };
}

/**
 * Puts the products together: one list of rows, one of lots across all products, and the totals of
 * both.
 */
export function assembleProjection(
  projected: readonly ProjectedProduct[],
  { today, zone }: GymToday,
  config: ProjectionEngineConfig,
): RestockProjection {
  // The new list made by `map` is what gets sorted; `projected` keeps its order and can be used
  // again.
  const items = projected.map(({ row }) => row).sort(compareRestockSuggestions);
  // Lots of different products are mixed here, ordered by their own urgency and not by product.
  const lots = projected.flatMap((one) => one.lots).sort(compareLotProjections);
  // A window has at least one day, today, so its start never lies in the future.
  const historicalDays = Math.max(1, config.HISTORICAL_DAYS);
  return {
    items,
    summary: summarizeRestockLevels(items),
    deadStock: buildDeadStock(
      items,
      projected.map(({ product }) => product),
      config.DEAD_STOCK_THRESHOLD_DAYS,
    ),
    expiry: { lots, summary: summarizeExpiry(lots) },
    meta: {
      hoy: today,
      zona: zone,
      windowStart: addDaysToDay(today, 1 - historicalDays),
      historicalDays,
      criticalThreshold: config.STATUS_THRESHOLDS.CRITICAL,
      warningThreshold: config.STATUS_THRESHOLDS.WARNING,
      safetyBufferDays: config.SAFETY_BUFFER_DAYS,
      deadStockThresholdDays: config.DEAD_STOCK_THRESHOLD_DAYS,
      expiryMarginDays: config.EXPIRY_MARGIN_DAYS,
    },
  };
}

export interface RestockCounts extends RestockSummary {
  deadStock: number;
  /**
   * Expired lots, those past their time for sale and those at risk; lots only to be watched are
   * left out. It counts lots, not products.
   */
  porCaducar: number;
}

/** Without the lists, whose order takes long: a preview follows a slider. */
export function countProjected(
  projected: readonly ProjectedProduct[],
  { DEAD_STOCK_THRESHOLD_DAYS: thresholdDays }: ProjectionEngineConfig,
): RestockCounts {
  // The order doesn't matter for counting. The same isDeadStock and summaries as in the full
  // projection keep the numbers equal.
  const rows = projected.map(({ row }) => row);
  const { vencido, fueraDePlazo, enRiesgo } = summarizeExpiry(projected.flatMap(({ lots }) => lots));
  return {
    ...summarizeRestockLevels(rows),
    deadStock: rows.filter((row) => isDeadStock(row, thresholdDays)).length,
    porCaducar: vencido + fueraDePlazo + enRiesgo,
  };
}
