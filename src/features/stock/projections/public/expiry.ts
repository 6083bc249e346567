/** Which lots will sell out before their last day of sale, and which will be left over. */
import { addDaysToDay, type DayString, daysBetween } from '@/common/days/calendar-days';
import type { MaybeMasked } from '@/common/money/money-display';
import { compareSpanish } from '@/common/text/collation';
import { totalConCostos, valorDeExistencias } from '@/features/inventory/products/public/product-costs';
import { isDay } from '../lots';
import { ceilWithTolerance, floorWithTolerance, type RestockSuggestion } from './restock';

export { type ProjectionLot, simulateLotRemaining } from '../lots';

/** The most urgent first. */
export const EXPIRY_LEVELS = ['vencido', 'fuera-de-plazo', 'en-riesgo', 'vigilar', 'ok'] as const;
export type ExpiryLevel = (typeof EXPIRY_LEVELS)[number];

export type ExpiryReason =
  | 'vencido'
  | 'fuera-de-plazo'
  | 'a-tiempo'
  | 'ultimo-dia'
  | 'sin-ventas'
  | 'nuevo-sin-ventas'
  | 'pocas-ventas'
  | 'no-alcanza';

/** A lot with the pieces that are left of it. */
export interface LotState {
  id: string;
  receivedQty: number;
  remainingQty: number;
  expirationDate: DayString;
  receivedDay: DayString | null;
}

export interface LotOutlook {
  /** Half the daily rate when the product has few sales. */
  projectedDailyRate: number;
  /** Negative once it has expired. */
  daysToExpiry: number;
  /** Its last day of sale. */
  sellByDate: DayString;
  daysToSellBy: number;
  projectedSold: number;
  projectedLeftover: number;
  sellOutDate: DayString | null;
  /** What would have to sell each day for this lot, and those that expire before it, to be sold in time. */
  requiredDailyRate: number | null;
  level: ExpiryLevel;
  reason: ExpiryReason;
}

export interface LotProjection
  extends
    LotState,
    LotOutlook,
    Pick<RestockSuggestion, 'supplier' | 'unitAbbreviation' | 'cost' | 'dailyRate' | 'confidence'> {
  productId: string;
  productName: string;
  productStock: number;
  /** It must be sold this many days before it expires. */
  marginDays: number;
  /** The margin is the product's own, not the branch's. */
  marginFromProduct: boolean;
  /** The cost of the pieces that would be left over; null without a known cost. */
  valueAtRisk: MaybeMasked | null;
}

export interface ExpirySummary {
  vencido: number;
  fueraDePlazo: number;
  enRiesgo: number;
  vigilar: number;
  ok: number;
  porAtender: number;
  valueAtRisk: MaybeMasked;
  /** Lots at risk whose cost nobody entered. */
  withoutCost: number;
}

export interface ExpiryProjection {
  lots: LotProjection[];
  summary: ExpirySummary;
}

export const INCOMING_LOT_ID = '__lote-entrante__';

/** A product with few sales may have sold faster than it will. */
const LOW_CONFIDENCE_RATE_FACTOR = 0.5;

export const isExpiryLevelActionable = (level: ExpiryLevel): boolean => level !== 'ok';

/** Nothing more of such a lot may be sold. */
const isPastSale = (level: ExpiryLevel) => level === 'vencido' || level === 'fuera-de-plazo';

/** The pieces that will not be sold. */
export const piecesAtRisk = ({ level, remainingQty, projectedLeftover }: LotProjection): number =>
  isPastSale(level) ? remainingQty : projectedLeftover;

function levelOfLeftover(row: RestockSuggestion, daysToSellBy: number): Pick<LotOutlook, 'level' | 'reason'> {
  if (daysToSellBy === 0) return { level: 'en-riesgo', reason: 'ultimo-dia' };
  if (row.dailyRate <= 0)
    return row.isNew ? { level: 'vigilar', reason: 'nuevo-sin-ventas' } : { level: 'en-riesgo', reason: 'sin-ventas' };
  return row.confidence === 'baja'
    ? { level: 'vigilar', reason: 'pocas-ventas' }
    : { level: 'en-riesgo', reason: 'no-alcanza' };
}

function buildLotProjection(row: RestockSuggestion, lot: LotState, outlook: LotOutlook): LotProjection {
  const pieces = isPastSale(outlook.level) ? lot.remainingQty : outlook.projectedLeftover;
  return {
    ...lot,
    productId: row.id,
    productName: row.name,
    supplier: row.supplier,
    unitAbbreviation: row.unitAbbreviation,
    cost: row.cost,
    productStock: row.stock,
    marginDays: row.expiryMarginDays,
    marginFromProduct: row.consumptionDays !== null,
    dailyRate: row.dailyRate,
    confidence: row.confidence,
    valueAtRisk: valorDeExistencias(pieces, row.cost),
    ...outlook,
  };
}

/** The lots of one product, the first to be sold first: each takes the days that the ones before it leave. */
export function projectProductLots(
  row: RestockSuggestion,
  lots: readonly LotState[],
  today: DayString,
): LotProjection[] {
  const rate = row.dailyRate * (row.confidence === 'baja' ? LOW_CONFIDENCE_RATE_FACTOR : 1);
  const margin = row.expiryMarginDays;
  let busyDays = 0;
  let piecesAhead = 0;

  function outlookOf({ remainingQty, expirationDate }: LotState): LotOutlook {
    const daysToExpiry = daysBetween(today, expirationDate);
    const daysToSellBy = daysToExpiry - margin;
    const dates = {
      projectedDailyRate: rate,
      daysToExpiry,
      sellByDate: addDaysToDay(expirationDate, -margin),
      daysToSellBy,
    };
    if (daysToSellBy < 0) {
      const level = daysToExpiry < 0 ? 'vencido' : 'fuera-de-plazo';
      const unsold = { projectedSold: 0, projectedLeftover: remainingQty, sellOutDate: null, requiredDailyRate: null };
      return { ...dates, ...unsold, level, reason: level };
    }
    piecesAhead += remainingQty;
    const sellingDays = daysToSellBy + 1;
    const projectedSold = Math.min(remainingQty, floorWithTolerance(rate * Math.max(0, sellingDays - busyDays)));
    const projectedLeftover = remainingQty - projectedSold;
    const isSoldOut = projectedLeftover === 0;
    if (rate > 0) busyDays = isSoldOut ? busyDays + remainingQty / rate : Math.max(busyDays, sellingDays);
    return {
      ...dates,
      projectedSold,
      projectedLeftover,
      sellOutDate: isSoldOut ? addDaysToDay(today, Math.max(0, ceilWithTolerance(busyDays) - 1)) : null,
      requiredDailyRate: piecesAhead / sellingDays,
      ...(isSoldOut ? { level: 'ok', reason: 'a-tiempo' } : levelOfLeftover(row, daysToSellBy)),
    };
  }

  return lots.filter(({ remainingQty }) => remainingQty > 0).map((lot) => buildLotProjection(row, lot, outlookOf(lot)));
}

const urgencyDays = ({ level, daysToExpiry, daysToSellBy }: LotProjection) =>
  level === 'vencido' ? daysToExpiry : daysToSellBy;

const compareTexts = (first: string, second: string) => (first < second ? -1 : Number(first > second));

export const compareLotProjections = (a: LotProjection, b: LotProjection): number =>
  EXPIRY_LEVELS.indexOf(a.level) - EXPIRY_LEVELS.indexOf(b.level) ||
  urgencyDays(a) - urgencyDays(b) ||
  compareSpanish(a.productName, b.productName) ||
  compareTexts(a.expirationDate, b.expirationDate) ||
  compareTexts(a.id, b.id);

export function summarizeExpiry(lots: readonly LotProjection[]): ExpirySummary {
  const countOf = (level: ExpiryLevel) => lots.filter((lot) => lot.level === level).length;
  const [vencido, fueraDePlazo, enRiesgo] = [countOf('vencido'), countOf('fuera-de-plazo'), countOf('en-riesgo')];
  const vigilar = countOf('vigilar');
  const atRisk = lots.filter(({ level }) => isPastSale(level) || level === 'en-riesgo');
  const { total, sinCosto } = totalConCostos(atRisk.map(({ valueAtRisk }) => valueAtRisk));
  return {
    vencido,
    fueraDePlazo,
    enRiesgo,
    vigilar,
    ok: countOf('ok'),
    porAtender: vencido + fueraDePlazo + enRiesgo + vigilar,
    valueAtRisk: total,
    withoutCost: sinCosto,
  };
}

/** `lotsOf` gives a product's lots, the first to be sold first. */
export function projectExpiry(
  rows: readonly RestockSuggestion[],
  lotsOf: (productId: string) => readonly LotState[],
  today: DayString,
): ExpiryProjection {
  const lots = rows.flatMap((row) => projectProductLots(row, lotsOf(row.id), today)).sort(compareLotProjections);
  return { lots, summary: summarizeExpiry(lots) };
}

/** How a lot would sell that is about to come in, behind the product's lots that expire no later. */
export function projectIncomingLot(
  row: RestockSuggestion,
  lots: readonly LotProjection[],
  { quantity, expirationDate }: { quantity: number; expirationDate: DayString },
  today: DayString,
): LotProjection | null {
  const pieces = Math.floor(quantity);
  if (!(pieces > 0) || !isDay(expirationDate)) return null;
  const incoming: LotState = {
    id: INCOMING_LOT_ID,
    receivedQty: pieces,
    remainingQty: pieces,
    expirationDate,
    receivedDay: today,
  };
  const own = lots
    .filter(({ productId }) => productId === row.id)
    .sort((a, b) => compareTexts(a.receivedDay ?? '', b.receivedDay ?? '') || compareTexts(a.id, b.id));
  const inOrder = [...own, incoming].sort((a, b) => compareTexts(a.expirationDate, b.expirationDate));
  return projectProductLots(row, inOrder, today).find(({ id }) => id === INCOMING_LOT_ID) ?? null;
}
