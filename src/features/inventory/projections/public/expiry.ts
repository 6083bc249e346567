/** Which lots will sell out before their last day of sale, and which will be left over. */
import { addDaysToDay, type DayString, daysBetween } from '@/common/days/calendar-days';
import type { MaybeMasked } from '@/common/money/money-display';
import { compareSpanish, compareTexts } from '@/common/text/collation';
import { totalConCostos, valorDeExistencias } from '@/features/inventory/records/public/product-costs';
import { isDay } from '../lots';
import { ceilWithTolerance, floorWithTolerance, type RestockSuggestion } from './restock';

export { LOT_COLUMNS, lotOf, type ProjectionLot, simulateLotRemaining } from '../lots';

/** The most urgent first. */
export const EXPIRY_LEVELS = ['vencido', 'fuera-de-plazo', 'en-riesgo', 'vigilar', 'ok'] as const;
export type ExpiryLevel = (typeof EXPIRY_LEVELS)[number];

type ExpiryReason =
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

export interface LotProjection
  extends LotState, Pick<RestockSuggestion, 'supplier' | 'unitAbbreviation' | 'cost' | 'dailyRate' | 'confidence'> {
  productId: string;
  productName: string;
  productStock: number;
  /** It must be sold this many days before it expires. */
  marginDays: number;
  /** The margin is the product's own, not the branch's. */
  marginFromProduct: boolean;
  /** The cost of the pieces that would be left over; null without a known cost. */
  valueAtRisk: MaybeMasked | null;
  /** Half the daily rate when the product has few sales. */
  projectedDailyRate: number;
  /** Negative once it has expired. */
  daysToExpiry: number;
  /** Its last day of sale. */
  sellByDate: DayString;
  daysToSellBy: number;
  projectedSold: number;
  /** All that is left, once it may no longer be sold. */
  projectedLeftover: number;
  sellOutDate: DayString | null;
  /** What would have to sell each day for this lot, and those that expire before it, to be sold in time. */
  requiredDailyRate: number | null;
  level: ExpiryLevel;
  reason: ExpiryReason;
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

const INCOMING_LOT_ID = '__lote-entrante__';

/** A product with few sales may have sold faster than it will. */
const LOW_CONFIDENCE_RATE_FACTOR = 0.5;

const AT_RISK: readonly ExpiryLevel[] = ['vencido', 'fuera-de-plazo', 'en-riesgo'];

export const isExpiryLevelActionable = (level: ExpiryLevel): boolean => level !== 'ok';

interface Selling {
  level: ExpiryLevel;
  reason: ExpiryReason;
  sold: number;
  sellOutDate: DayString | null;
  requiredRate: number | null;
}

function levelOfLeftover(row: RestockSuggestion, daysToSellBy: number): [ExpiryLevel, ExpiryReason] {
  if (daysToSellBy === 0) return ['en-riesgo', 'ultimo-dia'];
  if (row.dailyRate <= 0) return row.isNew ? ['vigilar', 'nuevo-sin-ventas'] : ['en-riesgo', 'sin-ventas'];
  return row.confidence === 'baja' ? ['vigilar', 'pocas-ventas'] : ['en-riesgo', 'no-alcanza'];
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

  function sellingOf(pieces: number, daysToExpiry: number): Selling {
    const daysToSellBy = daysToExpiry - margin;
    if (daysToSellBy < 0) {
      const level = daysToExpiry < 0 ? 'vencido' : 'fuera-de-plazo';
      return { level, reason: level, sold: 0, sellOutDate: null, requiredRate: null };
    }
    piecesAhead += pieces;
    const sellingDays = daysToSellBy + 1;
    const requiredRate = piecesAhead / sellingDays;
    const sold = Math.min(pieces, floorWithTolerance(rate * Math.max(0, sellingDays - busyDays)));
    if (sold < pieces) {
      if (rate > 0) busyDays = Math.max(busyDays, sellingDays);
      const [level, reason] = levelOfLeftover(row, daysToSellBy);
      return { level, reason, sold, sellOutDate: null, requiredRate };
    }
    busyDays += pieces / rate;
    const sellOutDate = addDaysToDay(today, Math.max(0, ceilWithTolerance(busyDays) - 1));
    return { level: 'ok', reason: 'a-tiempo', sold, sellOutDate, requiredRate };
  }

  // Written out field by field: spreading objects this large takes longer than everything else here.
  return lots
    .filter(({ remainingQty }) => remainingQty > 0)
    .map(({ id, receivedQty, remainingQty, expirationDate, receivedDay }): LotProjection => {
      const daysToExpiry = daysBetween(today, expirationDate);
      const { level, reason, sold, sellOutDate, requiredRate } = sellingOf(remainingQty, daysToExpiry);
      return {
        id,
        productId: row.id,
        productName: row.name,
        supplier: row.supplier,
        unitAbbreviation: row.unitAbbreviation,
        cost: row.cost,
        productStock: row.stock,
        receivedQty,
        remainingQty,
        expirationDate,
        receivedDay,
        marginDays: margin,
        marginFromProduct: row.consumptionDays !== null,
        dailyRate: row.dailyRate,
        confidence: row.confidence,
        // Of lots that may no longer be sold, nothing is sold.
        valueAtRisk: valorDeExistencias(remainingQty - sold, row.cost),
        projectedDailyRate: rate,
        daysToExpiry,
        sellByDate: addDaysToDay(expirationDate, -margin),
        daysToSellBy: daysToExpiry - margin,
        projectedSold: sold,
        projectedLeftover: remainingQty - sold,
        sellOutDate,
        requiredDailyRate: requiredRate,
        level,
        reason,
      };
    });
}

const urgencyDays = ({ level, daysToExpiry, daysToSellBy }: LotProjection) =>
  level === 'vencido' ? daysToExpiry : daysToSellBy;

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
  const atRisk = lots.filter(({ level }) => AT_RISK.includes(level));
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
