/** How fast a product sells, how long its stock lasts, how urgent a purchase is, and how many pieces to buy. */
import { addDaysToDay, type DayString } from '@/common/days/calendar-days';
import type { Pesos } from '@/common/money/cents';
import type { MaybeMasked } from '@/common/money/money-display';
import type { ProjectionEngineConfig } from '@/common/rules/stock/projection-settings';
import { compareSpanish } from '@/common/text/collation';

/** The most urgent first. */
export const RESTOCK_LEVELS = ['agotado', 'urgente', 'pronto', 'revisar', 'ok'] as const;
export type RestockLevel = (typeof RESTOCK_LEVELS)[number];

type RestockReason = 'agotado' | 'cobertura' | 'bajo-minimo' | 'en-minimo' | 'sin-rotacion' | 'estable' | 'sin-demanda';

export type SalesConfidence = 'sin-ventas' | 'baja' | 'media' | 'alta';
export type SalesTrend = 'stable' | 'increasing' | 'decreasing';

export interface ProjectionProduct {
  id: string;
  name: string;
  sku: string | null;
  /** May be negative. */
  currentStock: number;
  /** 0 for none. */
  minimumStock: number;
  salePrice: Pesos;
  cost: MaybeMasked | null;
  createdAt: string | null;
  category: { id: string; name: string } | null;
  supplier: { id: string; name: string; phone: string | null } | null;
  unitAbbreviation: string | null;
  /** How long a buyer takes to use it up. */
  consumptionDays: number | null;
}

/** What is on its way on open purchase orders. */
export interface OnOrderEntry {
  qty: number;
  folios: string[];
}

/** The stock movements of one day. */
export interface DayOfMovements {
  /** Its place in `ProductHistory.sold`. */
  day: number;
  /** Stock before the first and after the last of them. */
  before: number;
  after: number;
  /** One of them left some stock. */
  hadStock: boolean;
}

/** What no setting changes about a product, so that it is worked out once for each read. */
export interface ProductHistory {
  /** Pieces sold on each day of the read; the last day is today. */
  sold: ArrayLike<number>;
  /** By day. */
  movements: readonly DayOfMovements[];
  /** Null for a product without a creation time. */
  daysSinceCreated: number | null;
  lastSaleAt: string | null;
  daysSinceLastSale: number | null;
  shelfLifeDays: number | null;
  onOrder: OnOrderEntry | null;
}

export interface RestockSuggestion extends Pick<
  ProjectionProduct,
  'id' | 'name' | 'sku' | 'category' | 'supplier' | 'unitAbbreviation' | 'cost'
> {
  stock: number;
  minimumStock: number;
  level: RestockLevel;
  reason: RestockReason;
  belowMinimum: boolean;
  atMinimum: boolean;
  soldInWindow: number;
  daysWithSales: number;
  /** Days with stock. */
  availableDays: number;
  /** What the daily rate is divided by. */
  observedDays: number;
  dailyRate: number;
  trend: SalesTrend;
  confidence: SalesConfidence;
  /** How many days the stock lasts; null without sales. */
  coverageDays: number | null;
  /** The stock lasts longer than `coverageDays` tells. */
  coverageCapped: boolean;
  runOutDate: DayString | null;
  orderByDate: DayString | null;
  reorderPoint: number;
  /** What a purchase should bring the stock to. */
  targetStock: number;
  suggestedQty: number;
  onOrder: number;
  onOrderFolios: string[];
  /** Nothing needs to be bought, because open orders bring enough. */
  coveredByOrders: boolean;
  lastSaleAt: string | null;
  daysSinceLastSale: number | null;
  isNew: boolean;
  notSellingRecently: boolean;
  /** The product's own; see `expiryMarginDays`. */
  consumptionDays: number | null;
  /** A lot must be sold this many days before it expires. */
  expiryMarginDays: number;
  shelfLifeDays: number | null;
  /** The target is no more than what sells before it expires. */
  cappedByShelfLife: boolean;
  /** The product's thresholds are shorter than the configured ones, because it doesn't keep that long. */
  thresholdsScaled: boolean;
  /** What sells while a fresh lot may still be sold. */
  shelfCapUnits: number | null;
}

export interface RestockSummary extends Record<RestockLevel, number> {
  porReabastecer: number;
}

export interface RestockContext {
  config: ProjectionEngineConfig;
  today: DayString;
}

export const MAX_SUGGESTED_QTY = 9999;

const URGENT_LEVELS: readonly RestockLevel[] = ['agotado', 'urgente', 'pronto'];

export const isUrgentRestockLevel = (level: RestockLevel): boolean => URGENT_LEVELS.includes(level);

const rankOf = (level: RestockLevel) => RESTOCK_LEVELS.indexOf(level);

/** The first of two equal ones. */
function moreUrgentLevel(first: RestockLevel | null, second: RestockLevel | null): RestockLevel | null {
  if (!first || !second) return first ?? second;
  return rankOf(second) < rankOf(first) ? second : first;
}

const FLOAT_TOLERANCE = 1e-9;

/** What a division leaves a hair beside a whole number counts as that number. */
export const ceilWithTolerance = (value: number): number => Math.ceil(value - FLOAT_TOLERANCE);
export const floorWithTolerance = (value: number): number => Math.floor(value + FLOAT_TOLERANCE);

interface Period {
  sold: number;
  stockedDays: number;
}

/** The product over the days that count: those of the configured history on which it existed. */
function observe({ sold, movements, daysSinceCreated }: ProductHistory, stock: number, config: ProjectionEngineConfig) {
  const age = daysSinceCreated === null ? Infinity : daysSinceCreated + 1;
  const span = Math.max(1, Math.min(config.HISTORICAL_DAYS, age, sold.length));
  const periodDays = config.TREND_COMPARISON_WEEKS * 7;
  const recent: Period = { sold: 0, stockedDays: 0 };
  const previous: Period = { sold: 0, stockedDays: 0 };
  let [soldInWindow, daysWithSales, availableDays] = [0, 0, 0];

  let next = movements.findIndex(({ day }) => day >= sold.length - span);
  let level = movements[next]?.before ?? stock;
  for (let day = sold.length - span; day < sold.length; day++) {
    const pieces = sold[day]!;
    let hasStock = level > 0 || pieces > 0;
    const moved = movements[next];
    if (moved?.day === day) {
      hasStock ||= moved.hadStock;
      level = moved.after;
      next++;
    }
    soldInWindow += pieces;
    daysWithSales += Number(pieces > 0);
    availableDays += Number(hasStock);
    const daysAgo = sold.length - 1 - day;
    if (daysAgo >= 2 * periodDays) continue;
    const period = daysAgo < periodDays ? recent : previous;
    period.sold += pieces;
    period.stockedDays += Number(hasStock);
  }
  const isLongEnough = periodDays > 0 && span >= 2 * periodDays;
  return { soldInWindow, daysWithSales, availableDays, ...trendOf(recent, previous, isLongEnough, config) };
}

type Observed = ReturnType<typeof observe>;

const observations = new WeakMap<ProductHistory, { key: string; observed: Observed }>();

/** Going through the days takes most of a projection, and few settings change what is found there. */
function observeOnce(history: ProductHistory, stock: number, config: ProjectionEngineConfig): Observed {
  const key = [
    stock,
    config.HISTORICAL_DAYS,
    config.TREND_COMPARISON_WEEKS,
    config.TREND_MIN_AVAILABLE_DAYS,
    config.TREND_THRESHOLD_PERCENT,
  ].join();
  const known = observations.get(history);
  if (known?.key === key) return known.observed;
  const observed = observe(history, stock, config);
  observations.set(history, { key, observed });
  return observed;
}

function trendOf(recent: Period, previous: Period, isLongEnough: boolean, config: ProjectionEngineConfig) {
  const stable = { trend: 'stable' as SalesTrend, recentRate: 0 };
  const stockedDays = Math.min(recent.stockedDays, previous.stockedDays);
  if (!isLongEnough || stockedDays < Math.max(1, config.TREND_MIN_AVAILABLE_DAYS)) return stable;
  const recentRate = recent.sold / recent.stockedDays;
  const previousRate = previous.sold / previous.stockedDays;
  const change = config.TREND_THRESHOLD_PERCENT;
  if (recentRate > previousRate * (1 + change)) return { trend: 'increasing' as const, recentRate };
  if (recentRate < previousRate * (1 - change)) return { trend: 'decreasing' as const, recentRate };
  return stable;
}

/** Days without stock don't lower it. */
function dailyRateOf({ soldInWindow, trend, recentRate }: Observed, observedDays: number): number {
  const base = soldInWindow / observedDays;
  if (trend === 'increasing') return Math.max(base, recentRate);
  return trend === 'decreasing' ? (base + recentRate) / 2 : base;
}

function confidenceOf(daysWithSales: number, { CONFIDENCE_THRESHOLDS }: ProjectionEngineConfig): SalesConfidence {
  if (daysWithSales === 0) return 'sin-ventas';
  if (daysWithSales < CONFIDENCE_THRESHOLDS.MEDIUM) return 'baja';
  return daysWithSales < CONFIDENCE_THRESHOLDS.HIGH ? 'media' : 'alta';
}

/**
 * A product that must be sold within a week can't wait for a warning at 15 days. Its thresholds end a day before a
 * purchase of what sells in its shelf life would, so that a delivery doesn't alert again at once.
 */
function shelfLimits(rate: number, shelfLifeDays: number | null, margin: number, config: ProjectionEngineConfig) {
  let { CRITICAL: critical, WARNING: warning } = config.STATUS_THRESHOLDS;
  let shelfCapUnits: number | null = null;
  let thresholdsScaled = false;
  if (rate > 0 && shelfLifeDays !== null) {
    const sellable = floorWithTolerance(rate * Math.max(1, shelfLifeDays - margin));
    shelfCapUnits = Math.max(1, ceilWithTolerance(rate), sellable);
    const capDays = floorWithTolerance(shelfCapUnits / rate);
    if (capDays <= warning) {
      const gap = warning - critical;
      warning = Math.max(0, capDays - 1);
      critical = Math.max(0, Math.min(critical, warning - gap));
      thresholdsScaled = true;
    }
  }
  return { critical: Math.min(critical, warning), warning, shelfCapUnits, thresholdsScaled };
}

export function buildRestockSuggestion(
  product: ProjectionProduct,
  history: ProductHistory,
  { config, today }: RestockContext,
): RestockSuggestion {
  const { id, name, sku, category, supplier, unitAbbreviation, cost, currentStock: stock } = product;
  const { lastSaleAt, daysSinceLastSale, daysSinceCreated, shelfLifeDays } = history;
  const minimumStock = Math.max(0, product.minimumStock);
  const onHand = Math.max(0, stock);
  const belowMinimum = minimumStock > 0 && stock < minimumStock;
  const atMinimum = minimumStock > 0 && stock === minimumStock;

  const observed = observeOnce(history, stock, config);
  const { soldInWindow, daysWithSales, availableDays, trend } = observed;
  const observedDays = Math.max(1, config.MIN_OBSERVATION_DAYS, availableDays);
  const dailyRate = dailyRateOf(observed, observedDays);
  const sells = dailyRate > 0;
  const confidence = confidenceOf(daysWithSales, config);

  const lasts = sells ? floorWithTolerance(onHand / dailyRate) : null;
  const coverageCapped = lasts !== null && lasts >= config.MAX_DAYS_REMAINING;
  const coverageDays = lasts === null ? null : Math.min(lasts, config.MAX_DAYS_REMAINING);
  const buffer = Math.max(0, config.SAFETY_BUFFER_DAYS);
  const runsOutIn = coverageCapped ? null : coverageDays;

  const consumptionDays = product.consumptionDays === null ? null : Math.max(0, Math.floor(product.consumptionDays));
  const expiryMarginDays = consumptionDays ?? Math.max(0, config.EXPIRY_MARGIN_DAYS);
  const limits = shelfLimits(dailyRate, shelfLifeDays, expiryMarginDays, config);
  const { critical, warning, shelfCapUnits, thresholdsScaled } = limits;

  const isNew = daysSinceCreated !== null && daysSinceCreated < config.DEAD_STOCK_THRESHOLD_DAYS;
  const notSellingRecently = !isNew && (daysSinceLastSale ?? Infinity) >= config.DEAD_STOCK_THRESHOLD_DAYS;

  function levelAndReason(): { level: RestockLevel; reason: RestockReason } {
    if (stock <= 0 && (minimumStock > 0 || soldInWindow > 0)) return { level: 'agotado', reason: 'agotado' };
    const byMinimum = belowMinimum ? 'urgente' : atMinimum ? 'pronto' : null;
    const byCoverage =
      coverageDays === null || coverageDays > warning ? null : coverageDays <= critical ? 'urgente' : 'pronto';
    const level = moreUrgentLevel(byMinimum, byCoverage);
    if (!level) return { level: 'ok', reason: sells ? 'estable' : 'sin-demanda' };
    if (stock > 0 && notSellingRecently) return { level: 'revisar', reason: 'sin-rotacion' };
    if (byCoverage === level) return { level, reason: 'cobertura' };
    return { level, reason: belowMinimum ? 'bajo-minimo' : 'en-minimo' };
  }
  const { level, reason } = levelAndReason();

  // A minimum above what sells in time still needs one piece more, or the product would always be at its minimum.
  const shelfCap = shelfCapUnits === null ? Infinity : Math.max(shelfCapUnits, minimumStock > 0 ? minimumStock + 1 : 0);
  const soldMeanwhile = sells ? ceilWithTolerance(dailyRate * buffer) : 0;
  const reorderPoint = Math.min(Math.max(minimumStock, soldMeanwhile), shelfCap);

  function wantedStock(): number {
    if (!sells) return minimumStock > 0 ? Math.max(2 * minimumStock, minimumStock + 1) : 0;
    const { REORDER_COVERAGE_DAYS: usual, LOW_CONFIDENCE_COVERAGE_DAYS: careful } = config;
    const days = confidence === 'baja' ? Math.min(usual, careful) : usual;
    // Enough not to alert again as soon as the purchase has arrived.
    return Math.max(reorderPoint + ceilWithTolerance(dailyRate * days), ceilWithTolerance(dailyRate * (warning + 1)));
  }
  const wanted = wantedStock();
  const targetStock = Math.min(wanted, shelfCap);

  const gap = Math.max(0, targetStock - onHand);
  const need = level === 'ok' ? gap : Math.max(1, level === 'revisar' ? minimumStock - onHand : gap);
  const onOrder = Math.max(0, history.onOrder?.qty ?? 0);
  const suggestedQty = Math.min(MAX_SUGGESTED_QTY, Math.max(0, ceilWithTolerance(need - onOrder)));

  return {
    id,
    name,
    sku,
    category,
    supplier,
    unitAbbreviation,
    cost,
    stock,
    minimumStock,
    level,
    reason,
    belowMinimum,
    atMinimum,
    soldInWindow,
    daysWithSales,
    availableDays,
    observedDays,
    dailyRate,
    trend,
    confidence,
    coverageDays,
    coverageCapped,
    runOutDate: runsOutIn === null ? null : addDaysToDay(today, runsOutIn),
    orderByDate: runsOutIn === null ? null : addDaysToDay(today, Math.max(0, runsOutIn - buffer)),
    reorderPoint,
    targetStock,
    suggestedQty,
    onOrder,
    onOrderFolios: onOrder > 0 ? (history.onOrder?.folios ?? []) : [],
    coveredByOrders: level !== 'ok' && onOrder > 0 && need > 0 && suggestedQty === 0,
    lastSaleAt,
    daysSinceLastSale,
    isNew,
    notSellingRecently,
    consumptionDays,
    expiryMarginDays,
    shelfLifeDays,
    cappedByShelfLife: wanted > shelfCap,
    thresholdsScaled,
    shelfCapUnits,
  };
}

const nullsLast = (first: number | null, second: number | null): number =>
  first === second ? 0 : (first ?? Infinity) - (second ?? Infinity);

const shareOfMinimum = ({ stock, minimumStock }: RestockSuggestion) => (minimumStock > 0 ? stock / minimumStock : null);

/** Within one level the most pressing first. */
function comparePressing(a: RestockSuggestion, b: RestockSuggestion): number {
  if (a.level === 'agotado') return b.dailyRate - a.dailyRate;
  if (a.level === 'revisar') return -nullsLast(a.daysSinceLastSale, b.daysSinceLastSale);
  if (a.level === 'ok') return 0;
  return nullsLast(a.coverageDays, b.coverageDays) || nullsLast(shareOfMinimum(a), shareOfMinimum(b));
}

export const compareRestockSuggestions = (a: RestockSuggestion, b: RestockSuggestion): number =>
  rankOf(a.level) - rankOf(b.level) || comparePressing(a, b) || compareSpanish(a.name, b.name);

export function summarizeRestockLevels(rows: readonly Pick<RestockSuggestion, 'level'>[]): RestockSummary {
  const counts: Record<RestockLevel, number> = { agotado: 0, urgente: 0, pronto: 0, revisar: 0, ok: 0 };
  for (const { level } of rows) counts[level]++;
  return { ...counts, porReabastecer: counts.agotado + counts.urgente + counts.pronto };
}
