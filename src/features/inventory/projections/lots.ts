/**
 * What is left of each lot. Nobody records which one a sale was taken from, so it is estimated: what expires first is
 * sold first.
 */
import { type DayString, daysBetween, dayStringInZone, esDiaValido } from '@/common/days/calendar-days';
import type { TimeZone } from '@/common/days/time-zones';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { compareTexts } from '@/common/text/collation';
import type { SqlRow } from '@main/bridge/types/db.types';
import type { ProductBatch } from '@main/powersync/tables/row-types';

export interface ProjectionLot {
  id: string;
  productId: string;
  /** What came in. */
  quantity: number;
  expirationDate: DayString;
  /** When it came in. */
  createdAt: string | null;
  status: ProductBatch['status'];
}

export const LOT_COLUMNS = 'id, product_id, quantity, expiration_date, created_at, status';

export const lotOf = (row: SqlRow): ProjectionLot => ({
  id: String(row.id),
  productId: String(row.product_id),
  quantity: Number(row.quantity) || 0,
  expirationDate: String(row.expiration_date ?? '').slice(0, 10),
  createdAt: row.created_at as string | null,
  status: row.status === 'RESOLVED' ? 'RESOLVED' : 'ACTIVE',
});

/** A text can have the form of a day and still be none. */
export const isDay = (text: unknown): text is DayString => esDiaValido(text) && leerMarcaDeTiempo(text) !== null;

interface OpenLot extends ProjectionLot {
  cameInAt: number;
  left: number;
}

/** In the order in which they are sold. */
const openLotsOf = (lots: readonly ProjectionLot[]): OpenLot[] =>
  lots
    .filter(({ status, quantity, expirationDate }) => status === 'ACTIVE' && quantity > 0 && isDay(expirationDate))
    .map((lot) => ({ ...lot, cameInAt: leerMarcaDeTiempo(lot.createdAt) ?? -Infinity, left: lot.quantity }))
    .sort(
      (a, b) =>
        compareTexts(a.expirationDate, b.expirationDate) ||
        (a.cameInAt === b.cameInAt ? compareTexts(a.id, b.id) : a.cameInAt - b.cameInAt),
    );

export interface LotSale {
  /** Epoch milliseconds. */
  soldAt: number;
  quantity: number;
}

export interface LotReplay {
  /** All sales of the product since a day, in any order. */
  rows: readonly LotSale[];
  zona: TimeZone;
}

function takeSales(lots: readonly OpenLot[], { rows, zona }: LotReplay): void {
  for (const { soldAt, quantity } of rows.toSorted((a, b) => a.soldAt - b.soldAt)) {
    const day = dayStringInZone(soldAt, zona);
    let wanted = quantity;
    for (const lot of lots) {
      if (wanted <= 0) break;
      if (lot.cameInAt >= soldAt || lot.expirationDate < day) continue;
      const taken = Math.min(lot.left, wanted);
      lot.left -= taken;
      wanted -= taken;
    }
  }
}

/**
 * `remaining` has the pieces by lot, the first to be sold first; `unlotted` is the stock that no lot holds. Without the
 * sales, the stock on hand is taken to lie in the lots that expire last.
 */
export function simulateLotRemaining(stock: number, lots: readonly ProjectionLot[], replay?: LotReplay) {
  const open = openLotsOf(lots);
  if (replay) takeSales(open, replay);

  let missing = Math.max(0, Number.isFinite(stock) ? stock : 0) - open.reduce((sum, { left }) => sum + left, 0);
  for (const lot of open) {
    if (missing >= 0) break;
    const removed = Math.min(lot.left, -missing);
    lot.left -= removed;
    missing += removed;
  }
  for (const lot of open.toReversed()) {
    if (missing <= 0) break;
    const added = Math.min(lot.quantity - lot.left, missing);
    lot.left += added;
    missing -= added;
  }
  return { remaining: new Map(open.map(({ id, left }) => [id, left])), unlotted: Math.max(0, missing) };
}

/** How long the latest lots kept from the day they came in; null when none tells. */
export function medianShelfLifeDays(lots: readonly ProjectionLot[], zone: TimeZone, sampleSize: number): number | null {
  const latest = lots
    .filter(({ quantity, expirationDate }) => quantity > 0 && isDay(expirationDate))
    .map(({ createdAt, expirationDate }) => ({ cameInAt: leerMarcaDeTiempo(createdAt), expirationDate }))
    .sort((a, b) => (b.cameInAt ?? -Infinity) - (a.cameInAt ?? -Infinity) || 0)
    .slice(0, Math.max(1, sampleSize));
  const days = latest
    .flatMap(({ cameInAt, expirationDate }) =>
      cameInAt === null ? [] : [daysBetween(dayStringInZone(cameInAt, zone), expirationDate)],
    )
    .filter((shelfLife) => shelfLife >= 1)
    .sort((a, b) => a - b);
  if (days.length === 0) return null;
  const middle = days.length / 2;
  return Math.floor((days[Math.ceil(middle) - 1]! + days[Math.floor(middle)]!) / 2);
}
