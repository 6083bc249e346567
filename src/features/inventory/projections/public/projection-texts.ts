/** How restock rows and lots are worded and coloured, the same on every screen. */
import type { DayString } from '@/common/days/calendar-days';
import { countOf } from '@/common/text/counts';
import { capitalized } from '@/common/text/words';
import type { StatusTone } from '@/common/ui/display/status';
import type { ExpiryLevel, LotProjection } from './expiry';
import type { RestockLevel, RestockSuggestion, SalesConfidence } from './restock';

export const RESTOCK_LEVEL_LABELS: Record<RestockLevel, string> = {
  agotado: 'Agotado',
  urgente: 'Urgente',
  pronto: 'Pronto',
  revisar: 'Revisar',
  ok: 'Al día',
};

/**
 * Being a Record over the levels, it won't compile if a level is added without its label.
 */
export const EXPIRY_LEVEL_LABELS: Record<ExpiryLevel, string> = {
  vencido: 'Vencido',
  'fuera-de-plazo': 'Fuera de plazo',
  'en-riesgo': 'En riesgo',
  vigilar: 'Vigilar',
  ok: 'A tiempo',
};

const CONFIDENCE_LABELS: Record<SalesConfidence, string> = {
  alta: 'Alta',
  media: 'Media',
  baja: 'Baja',
  'sin-ventas': 'Sin ventas',
};

export const confidenceLabel = (confidence: SalesConfidence): string => CONFIDENCE_LABELS[confidence];

/** For `Status`. */
export const RESTOCK_LEVEL_TONES: Record<RestockLevel, StatusTone> = {
  agotado: 'danger',
  urgente: 'danger',
  pronto: 'warning',
  revisar: 'off',
  ok: 'ok',
};

/**
 * Borrowed from the restock tones, so that a change of colour there reaches the lots too. Expired
 * and past its term share one tone; the label tells them apart.
 */
export const EXPIRY_LEVEL_TONES: Record<ExpiryLevel, StatusTone> = {
  vencido: RESTOCK_LEVEL_TONES.agotado,
  'fuera-de-plazo': RESTOCK_LEVEL_TONES.urgente,
  'en-riesgo': RESTOCK_LEVEL_TONES.pronto,
  vigilar: RESTOCK_LEVEL_TONES.revisar,
  ok: RESTOCK_LEVEL_TONES.ok,
};

export const COVERED_BY_ORDERS_TEXT = 'Lo cubre lo que viene en camino';

/**
 * Drops false, null and empty parts, so callers can write a condition in place of a part without
 * leaving a stray separator.
 */
const joined = (...parts: (string | false | null | undefined)[]) => parts.filter(Boolean).join(' · ');

export const oneDecimal = new Intl.NumberFormat('es-MX', { maximumFractionDigits: 1 });

/**
 * Precision follows size: 0.04 gives "<0.1", 3.46 gives "3.5" and 12.6 gives "13".
 */
export function formatRateNumber(rate: number): string {
  // Written as a negation so that NaN also ends up as "0", which a plain "rate <= 0" would let
  // through.
  if (!(rate > 0)) return '0';
  if (rate < 0.1) return '<0.1';
  return rate >= 10 ? String(Math.round(rate)) : oneDecimal.format(rate);
}

/** By day, week or month, so that slow sellers don't read "0.03". */
export function formatSalesRate(rate: number | null): string {
  if (rate === null || !(rate > 0)) return 'sin ventas';
  if (rate >= 1) return `~${formatRateNumber(rate)}/día`;
  // At 0.2 a day the weekly figure is 1.4, so the week is used; at 0.1 it is only 0.7, so the text
  // says 3 a month.
  return rate * 7 >= 1 ? `~${oneDecimal.format(rate * 7)} por semana` : `~${oneDecimal.format(rate * 30)} al mes`;
}

/**
 * When capped, the number is a limit that the stock outlasts and not an estimate, hence "más de"
 * in place of "~".
 */
export function formatCoverageDays(days: number, capped = false): string {
  if (capped) return `más de ${days} días`;
  return days <= 0 ? 'menos de 1 día' : `~${countOf(days, 'día', 'días')}`;
}

/**
 * Rearranges the text without building a Date, so no time zone can shift the day. Text that
 * doesn't have three parts is returned as it is.
 */
export function formatIsoDateDmy(day: DayString | null | undefined): string {
  if (!day) return '—';
  const parts = day.split('-');
  return parts.length === 3 ? parts.toReversed().join('/') : day;
}

export function formatOrderByDate({ orderByDate }: Pick<RestockSuggestion, 'orderByDate'>, today: DayString): string {
  // Days written year first sort as text in calendar order, so plain comparison works. A date
  // already past also reads as today, and null becomes a dash.
  return orderByDate !== null && orderByDate <= today ? 'Pedir hoy' : formatIsoDateDmy(orderByDate);
}

/**
 * Takes a signed distance from today: 1 is tomorrow, -1 yesterday, and -3 gives "hace 3 días".
 */
export function formatRelativeDay(days: number): string {
  if (days === 0) return 'hoy';
  if (Math.abs(days) === 1) return days === 1 ? 'mañana' : 'ayer';
  return days > 0 ? `en ${days} días` : `hace ${-days} días`;
}

const sinceLastSale = ({ daysSinceLastSale }: RestockSuggestion) =>
  daysSinceLastSale === null
    ? 'sin ventas registradas'
    : `sin ventas hace ${countOf(daysSinceLastSale, 'día', 'días')}`;

/**
 * Being below the minimum takes precedence over being at it; null lets the joined sentence leave
 * the note out.
 */
function minimumNote({ belowMinimum, atMinimum, minimumStock }: RestockSuggestion): string | null {
  if (belowMinimum) return `debajo del mínimo (${minimumStock})`;
  return atMinimum ? `en su mínimo (${minimumStock})` : null;
}

export function describeRestockReason(row: RestockSuggestion): string {
  const { stock, minimumStock, dailyRate, coverageDays, coverageCapped } = row;
  const number = formatRateNumber(dailyRate);
  // "<0.1" is already a bound, so it gets no "~" in front.
  const rate = `${number.startsWith('<') ? '' : '~'}${number}/día`;
  // There is no default case: the compiler then objects when a new reason has no text.
  switch (row.reason) {
    case 'agotado':
      // Negative stock adds a request to recount. A product that stopped selling shows the time
      // since its last sale instead of its former rate.
      return joined(
        'Agotado',
        stock < 0 && `el sistema marca ${stock}: revisa el conteo`,
        row.notSellingRecently ? sinceLastSale(row) : dailyRate > 0 && `vendía ${rate}`,
      );
    case 'cobertura':
      return joined(
        `Alcanza ${formatCoverageDays(coverageDays ?? 0, coverageCapped)}`,
        `vende ${rate}`,
        minimumNote(row),
      );
    case 'bajo-minimo':
      return `Debajo del mínimo: quedan ${stock} (mín. ${minimumStock})`;
    case 'en-minimo':
      // The absolute value keeps the singular for -1 as well as for 1.
      return `En su mínimo: quedan ${stock} ${Math.abs(stock) === 1 ? 'pieza' : 'piezas'}`;
    case 'sin-rotacion':
      return joined(
        capitalized(sinceLastSale(row)),
        minimumStock > 0 ? `quedan ${stock} (mín. ${minimumStock})` : `quedan ${stock}`,
      );
    case 'estable':
      return coverageDays === null ? 'Al día' : `Alcanza ${formatCoverageDays(coverageDays, coverageCapped)}`;
    case 'sin-demanda':
      // Null means that no sale is on record; a number means that the product did sell once, but
      // not lately.
      return row.daysSinceLastSale === null ? 'Sin ventas registradas' : 'Sin ventas recientes';
  }
}

type OnOrder = Pick<RestockSuggestion, 'onOrder' | 'onOrderFolios'>;

/**
 * The folios are added in brackets only when there are some; otherwise the amount stands alone.
 */
const onOrderAmount = ({ onOrder, onOrderFolios }: OnOrder) =>
  onOrderFolios.length > 0 ? `${onOrder} (${onOrderFolios.join(', ')})` : String(onOrder);

/** Null when nothing is on its way. */
export const describeOnOrder = (row: OnOrder, startsSentence = false): string | null =>
  row.onOrder > 0 ? `${startsSentence ? 'En' : 'en'} camino ${onOrderAmount(row)}` : null;

export const describeCoveredByOrders = (row: OnOrder & Pick<RestockSuggestion, 'coveredByOrders'>): string | null =>
  row.coveredByOrders && row.onOrder > 0 ? `${COVERED_BY_ORDERS_TEXT}: ${onOrderAmount(row)}` : null;

export function describeConfidence({ confidence, daysWithSales, availableDays }: RestockSuggestion): string | null {
  // With no sales there is no estimate whose basis could be explained.
  if (confidence === 'sin-ventas') return null;
  const days = `${countOf(daysWithSales, 'día', 'días')} con venta`;
  return confidence === 'baja'
    ? `Estimado con pocas ventas (${days}); la sugerencia cubre menos días.`
    : `Basado en ${days} y ${availableDays} días con existencia.`;
}

/** Null for a purchase that its shelf life doesn't limit. */
export function describeShelfLifeCap(row: RestockSuggestion): string | null {
  const { cappedByShelfLife, shelfLifeDays, expiryMarginDays, shelfCapUnits, minimumStock } = row;
  if (!cappedByShelfLife || shelfLifeDays === null) return null;
  const limit = `Tope por caducidad: dura ~${shelfLifeDays} días y se vende hasta ${expiryMarginDays} antes`;
  // A minimum equal to the cap already brings this advice: with both at 5, 5 + 1 exceeds 5, while
  // a cap of 6 does not trigger it. This text replaces the general one below.
  if (shelfCapUnits !== null && minimumStock > 0 && minimumStock + 1 > shelfCapUnits)
    return `${limit}. Tu mínimo (${minimumStock}) es más de lo que se vende en ese tiempo (~${shelfCapUnits}): revisa el mínimo`;
  const adjusted = row.thresholdsScaled ? '; sus avisos se ajustan a su vida útil' : '';
  return `${limit}: más piezas no se alcanzarían a vender${adjusted}`;
}

/** Follows a text that names the configured thresholds. */
export const perishableThresholdsNote = (rows: readonly Pick<RestockSuggestion, 'thresholdsScaled'>[]): string =>
  rows.some(({ thresholdsScaled }) => thresholdsScaled) ? ' (perecederos: según su vida útil)' : '';

export function describeLotExpiry(lot: LotProjection): string {
  const expires = formatRelativeDay(lot.daysToExpiry);
  const margin = countOf(lot.marginDays, 'día', 'días');
  const projectedRate = formatSalesRate(lot.projectedDailyRate);
  switch (lot.reason) {
    case 'vencido':
      return `Venció ${expires}: no se debe vender`;
    case 'fuera-de-plazo':
      // A margin of the product's own stands for the days it takes to consume, so the wording
      // speaks of the buyer; the branch's margin is just a margin.
      return lot.marginFromProduct
        ? `Caduca ${expires} y se consume en ${margin}: quien lo compre ya no lo termina`
        : `Caduca ${expires}: ya pasó su margen de ${margin}`;
    case 'ultimo-dia':
      // Shows the measured rate, not the projected one, which is halved when sales are few.
      return `Hoy es su último día de venta (vende ${formatSalesRate(lot.dailyRate)})`;
    case 'no-alcanza':
      // The required rate also counts the earlier lots. With 10 pieces ahead, 20 in this lot and
      // 10 selling days left, it is 30 / 10 = 3 a day.
      return `Al ritmo actual (${projectedRate}) sobrarían ~${lot.projectedLeftover} · necesitas ${formatSalesRate(lot.requiredDailyRate)}`;
    case 'sin-ventas':
      // At a rate of zero nothing is projected as sold, so all that remains is also the leftover.
      return `No se vende: caducarían las ~${lot.remainingQty} que quedan`;
    case 'pocas-ventas':
      // A measured 2 a day counts as 1 here: over 10 free selling days, 10 of 15 pieces would go
      // and 5 be left.
      return `Con pocas ventas se calcula a la mitad de su ritmo (${projectedRate}): sobrarían ~${lot.projectedLeftover}`;
    case 'nuevo-sin-ventas':
      return 'Producto nuevo, todavía sin ventas';
    case 'a-tiempo':
      // projectProductLots gives each lot that sells in time a date; the null case is there
      // because the type allows it.
      return lot.sellOutDate === null
        ? 'Se vende a tiempo'
        : `Se termina ~${formatIsoDateDmy(lot.sellOutDate)}, antes de su último día de venta (${formatIsoDateDmy(lot.sellByDate)})`;
  }
}

/** Null for a lot that will sell in time. */
export function expiryActionAdvice({ level, reason }: Pick<LotProjection, 'level' | 'reason'>): string | null {
  // The level alone decides the advice, except at risk, where a lot on its last day of sale needs
  // action today.
  switch (level) {
    case 'vencido':
      return 'Retíralo del stock.';
    case 'fuera-de-plazo':
      return 'Remátalo avisando la fecha, devuélvelo al proveedor o retíralo.';
    case 'en-riesgo':
      return reason === 'ultimo-dia'
        ? 'Véndelo hoy; mañana ya queda fuera de plazo.'
        : 'Promuévelo, ponlo al frente o devuélvelo al proveedor.';
    case 'vigilar':
      return 'Revísalo en unos días: todavía hay pocas ventas para afirmarlo.';
    case 'ok':
      return null;
  }
}

export function describeLotRemaining(lot: LotProjection): string {
  const { remainingQty, receivedQty, daysToExpiry } = lot;
  const day = formatIsoDateDmy(lot.expirationDate);
  // The received amount is named only when some pieces are gone. On the expiry day itself the
  // distance is 0, so the text still says "caduca" with "hoy"; the past tense starts the day
  // after.
  return joined(
    remainingQty === receivedQty ? `Quedan ~${remainingQty}` : `Quedan ~${remainingQty} de ${receivedQty}`,
    daysToExpiry < 0 ? `caducó el ${day}` : `caduca ${day} (${formatRelativeDay(daysToExpiry)})`,
  );
}
