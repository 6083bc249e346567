/** Worked examples for the sliders of the alert settings, computed from the values that are being chosen. */
import { countOf } from '@/common/text/counts';
import type { ConfigDraft } from './config-draft';
import { oneDecimal } from './public/projection-texts';

/** The sample: a shaker of which so many sell a day. */
const DAILY = 2;
/**
 * In days; the stock named in the text follows from it, 2 × 10 = 20 shakers.
 */
const RUNS_OUT_IN = 10;
const ON_HAND = 6;
/** What is left of a lot that sells one a day, and the days until it expires. */
const LEFT = 12;
/**
 * A margin above this number puts the sample lot past its deadline and switches the expiry example
 * to its other sentence.
 */
const LOT_DAYS = 6;
/** The lot of the first expiry example expires on 31 October. */
const EXPIRY_DAY = 31;

/**
 * Returns the number together with its word, as in «6 días», so the templates must not print the
 * number again.
 */
const days = (count: number) => countOf(count, 'día', 'días');

/**
 * Every entry takes the whole draft, since one setting can need others: coverage also reads the
 * buffer and the warning threshold. The satisfies clause makes a missing or surplus key a type
 * error.
 */
export const CONFIG_EXAMPLES = {
  // The threshold itself still counts as urgent: with 3, the text calls 6 shakers urgent and 8 not
  // yet.
  criticalThreshold: ({ criticalThreshold: critical }) => [
    `Se venden ${DAILY} shakers al día. Con ${DAILY * critical} en existencia alcanzan ${days(critical)}: urgente.`,
    `Con ${DAILY * (critical + 1)} alcanzan ${days(critical + 1)}: todavía no.`,
    'También es urgente si queda menos que su mínimo (2 con mínimo de 3).',
  ],

  warningThreshold: ({ warningThreshold: warning }) => [
    `Se venden ${DAILY} al día. Con ${DAILY * warning} en existencia alcanzan ${days(warning)}: pronto. Sale en Recepción y en la lista va sin marcar.`,
    'También es pronto si queda justo su mínimo (3 con mínimo de 3).',
  ],

  deadStockThresholdDays: ({ deadStockThresholdDays: threshold }) => [
    `Unas toallas sin ventas desde hace ${days(threshold)} o más pasan a «Stock muerto».`,
    'Si además están en su mínimo, salen como «Por revisar» y no se marcan solas en la lista.',
    `Un producto con menos de ${days(threshold)} de alta todavía no cuenta.`,
  ],

  expiryMarginDays({ expiryMarginDays: margin }) {
    // The subtraction stays within October for margins up to 30, which gives 1 October.
    const lastDay = margin === 0 ? 'hasta ese mismo día' : `hasta el ${EXPIRY_DAY - margin} de octubre`;
    // The last day of sale counts too, hence the + 1: with no margin, 6 − 0 + 1 = 7 are sold and 5
    // of the 12 are left over. Beyond the lot's days the result is not used.
    const sold = Math.min(LEFT, LOT_DAYS - margin + 1);
    return [
      `Un yogur que caduca el ${EXPIRY_DAY} de octubre se puede vender ${lastDay}.`,
      margin > LOT_DAYS
        ? `Con ${days(margin)} de margen, un lote que caduca en ${days(LOT_DAYS)} ya está fuera de plazo: hay que rematarlo o retirarlo.`
        : `Si quedan ${LEFT}, se vende 1 al día y caduca en ${days(LOT_DAYS)}: se venden ${sold} a tiempo y sobrarían ${LEFT - sold}. Se avisa desde ya.`,
      'Una proteína de 60 tomas lleva en su ficha sus «días para consumirlo» (60): ese número manda sobre este margen.',
    ];
  },

  historicalDays({ historicalDays: history }) {
    // Rounding keeps both parts whole and they still add up to the period. For 90 days that is 30
    // sold out and 60 in stock, so 120 sold ÷ 60 = 2, against 1.3 when divided by all 90.
    const soldOutDays = Math.round(history / 3);
    const stockedDays = history - soldOutDays;
    const sold = DAILY * stockedDays;
    return [
      `La venta diaria sale de las ventas de los últimos ${days(history)}: si se vendieron ${DAILY * history} shakers, son ${DAILY * history} ÷ ${history} = ${DAILY} al día.`,
      `Los días sin existencias no cuentan: si estuvo agotado ${days(soldOutDays)} y en los otros ${days(stockedDays)} se vendieron ${sold}, son ${sold} ÷ ${stockedDays} = ${DAILY} al día (no ${sold} ÷ ${history} = ${oneDecimal.format(sold / history)}).`,
      'Con menos días, el promedio sigue más rápido los cambios; con más días, es más estable.',
    ];
  },

  safetyBufferDays({ safetyBufferDays: buffer }) {
    // A buffer as long as the remaining stock or longer gives 0, which selects the sentence about
    // ordering today; a buffer of 3 leaves 7 days.
    const orderIn = Math.max(0, RUNS_OUT_IN - buffer);
    return [
      `Quedan ${DAILY * RUNS_OUT_IN} shakers y se venden ${DAILY} al día: se acaban en ${days(RUNS_OUT_IN)}.`,
      orderIn === 0
        ? `Si el proveedor tarda ${days(buffer)} en entregar, hay que pedir hoy mismo: «Pedir antes del» dice «Pedir hoy».`
        : `Si el proveedor tarda ${days(buffer)} en entregar, hay que pedir a más tardar en ${days(orderIn)} (${RUNS_OUT_IN} − ${buffer}). Esa es la fecha de «Pedir antes del».`,
      `La compra sugerida también incluye ${DAILY * buffer} shakers (${DAILY} al día × ${days(buffer)}) para lo que se vende mientras llega el pedido.`,
    ];
  },

  reorderCoverageDays({ reorderCoverageDays: coverage, safetyBufferDays: buffer, warningThreshold: warning }) {
    const wanted = DAILY * (coverage + buffer);
    // One day more than the threshold, because stock for exactly that many days is still «Pronto».
    const enoughNotToWarn = DAILY * (warning + 1);
    // The added sentence appears only when that level is higher, and starts with a space because
    // it follows a full stop.
    const raised =
      enoughNotToWarn > wanted
        ? ` Como «Pronto» avisa a los ${days(warning)}, se sube a ${enoughNotToWarn} para que no vuelva a avisar en cuanto llegue.`
        : '';
    // The purchase uses the higher of the two levels, the same choice as the added sentence, so
    // text and number agree: 66 − 6 = 60 when coverage decides. It cannot drop below 0.
    return [
      `Quedan ${ON_HAND} shakers y se venden ${DAILY} al día.`,
      `Para cubrir ${days(coverage)} hacen falta ${DAILY * coverage}, más ${DAILY * buffer} para ${buffer === 1 ? 'el día' : `los ${days(buffer)}`} que tarda en llegar: ${wanted}.${raised}`,
      `Como ya tienes ${ON_HAND}, se sugiere comprar ${Math.max(0, Math.max(wanted, enoughNotToWarn) - ON_HAND)}.`,
    ];
  },
} satisfies Record<keyof ConfigDraft, (draft: ConfigDraft) => string[]>;
