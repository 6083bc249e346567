/** The record of a count as a spreadsheet, for whoever audits the stock. */
import { formatDayTime, parseDateTime, SHORT_MONTHS } from '@/common/days/date-texts';
import { isMaskedAmount, MASKED_AMOUNT_TEXT, type MaybeMasked } from '@/common/money/money-display';
import type { SheetToWrite } from '@/common/spreadsheets/workbook-types';
import { type SheetColumn, tableSheet } from '@/common/spreadsheets/write-spreadsheet';
import { labelOf } from '@/common/text/codes';
import type { CountLineWithCosts, CountWithCosts } from '../records/count-costs';
import { COUNT_REASON_LABELS, COUNT_SCOPE_LABELS, COUNT_STATUS_LABELS, signedUnits } from '../records/count-texts';
import { countedOfPlan, expectedQtyOf, lineStatusText, productNameOf } from './line-texts';

/**
 * Stands for "nothing to tell": no value, or no difference. An unknown cost has its own text
 * below, so that the two are not confused.
 */
const NONE = '—';
/**
 * Also the marker by which `caveatsOf` counts the differences without a cost.
 */
const WITHOUT_COST = 'sin costo';

/** `factor` -1 shows a shortage, which is stored as a positive amount, as a loss. */
export function recordMoneyText(value: MaybeMasked | null, factor: 1 | -1 = 1): string {
  // Tested first, so that a hidden amount keeps its own text and is not reported as a missing
  // cost.
  if (isMaskedAmount(value)) return MASKED_AMOUNT_TEXT;
  // NaN and the infinities read like null, so none of them reaches `toFixed`.
  if (value === null || !Number.isFinite(value)) return WITHOUT_COST;
  if (value === 0) return NONE;
  // The sign comes from `value * factor` and the digits from the absolute value: a shortage of 30
  // with factor -1 gives "−$30.00", and -1234.5 with factor 1 gives "−$1234.50".
  return `${value * factor < 0 ? '−' : ''}$${Math.abs(value).toFixed(2)}`;
}

/** "CT-5mar-3f9a", by this computer's calendar. */
export function countRecordFolio({ id, submittedAt }: Pick<CountWithCosts, 'id' | 'submittedAt'>): string {
  // A date that can't be parsed still gives a folio: "ayer" with the id "3f9a0000" becomes
  // "CT-sinfecha-3f9a".
  const date = parseDateTime(submittedAt);
  return `CT-${date ? `${date.getDate()}${SHORT_MONTHS[date.getMonth()]}` : 'sinfecha'}-${id.slice(0, 4)}`;
}

/**
 * A difference of 0 or null gives a dash before the value is looked at, so "sin costo" appears
 * only on lines that do have a difference.
 */
const valueText = ({ differenceQty, differenceValue }: CountLineWithCosts): string =>
  differenceQty ? recordMoneyText(differenceValue) : NONE;

/**
 * The array order is the column order of the sheet. Quantities use `??`, so that a 0 is printed as
 * "0", while texts use `||`, so that an empty one also gets its fallback.
 */
const COLUMNS: readonly SheetColumn<CountLineWithCosts>[] = [
  { header: 'Producto', width: 32, value: productNameOf },
  { header: 'SKU', width: 16, value: (line) => line.productSku || NONE },
  { header: 'Categoría', width: 18, value: (line) => line.categoryName || 'Sin categoría' },
  {
    header: 'Contó',
    width: 10,
    // `notFound` wins over the quantity, because nothing was measured on such a line.
    value: (line) => (line.notFound ? 'No se encontró' : String(line.countedQty ?? NONE)),
  },
  { header: 'Sistema', width: 10, value: (line) => String(expectedQtyOf(line) ?? NONE) },
  { header: 'Diferencia', width: 12, value: (line) => (line.differenceQty ? signedUnits(line.differenceQty) : NONE) },
  { header: 'Valor', width: 14, value: valueText },
  { header: 'Motivo', width: 22, value: ({ reason }) => labelOf(COUNT_REASON_LABELS, reason) || NONE },
  { header: 'Estado', width: 20, value: lineStatusText },
  { header: 'Nota', width: 40, value: (line) => line.resolutionNote || line.reasonNote || NONE },
];

/**
 * Zero units give a dash whatever the value is. With units, a null value still shows them, as in
 * "2 · sin costo".
 */
const sideText = (units: number, value: MaybeMasked | null, factor: 1 | -1): string =>
  units === 0 ? NONE : `${units} · ${recordMoneyText(value, factor)}`;

/**
 * Pairs of label and value in the order they are read. The branch and the note come last and are
 * left out when not wanted or empty, so the rows before them keep their positions.
 */
function factsOf(count: CountWithCosts, showBranch: boolean): [string, string][] {
  const submittedAt = parseDateTime(count.submittedAt);
  return [
    ['Acta', countRecordFolio(count)],
    ['Fecha', submittedAt ? formatDayTime(submittedAt) : NONE],
    ['Contó', count.countedByName ?? NONE],
    ['Alcance', labelOf(COUNT_SCOPE_LABELS, count.scope)],
    ['Estado', labelOf(COUNT_STATUS_LABELS, count.status)],
    ['Productos contados', countedOfPlan(count)],
    ['Faltante', sideText(count.shrinkUnits, count.shrinkValue, -1)],
    ['Sobrante', sideText(count.surplusUnits, count.surplusValue, 1)],
    ...(showBranch ? [['Se contó en', count.branchName ?? NONE] as [string, string]] : []),
    ...(count.notes ? [['Nota', count.notes] as [string, string]] : []),
  ];
}

/** What somebody who only has the file would otherwise misread. */
function caveatsOf(count: CountWithCosts, lines: readonly CountLineWithCosts[]): string[] {
  // Reads the same texts as the "Valor" column, so the warnings always agree with what the table
  // prints.
  const values = lines.map(valueText);
  const withoutCost = values.filter((value) => value === WITHOUT_COST).length;
  // The totals are checked besides the lines, since a total can be hidden while no line has a
  // difference. A side with 0 units prints a dash, so its hidden value needs no explanation.
  const isMasked =
    values.includes(MASKED_AMOUNT_TEXT) ||
    (count.shrinkUnits > 0 && isMaskedAmount(count.shrinkValue)) ||
    (count.surplusUnits > 0 && isMaskedAmount(count.surplusValue));
  // Each entry is either its text or `false`, and the filter keeps the texts in this order.
  return [
    isMasked && `Los importes a costo salen como ${MASKED_AMOUNT_TEXT}: no tienes permiso para ver costos.`,
    withoutCost > 0 &&
      `${withoutCost} diferencia(s) sin costo registrado: no entran en el faltante ni en el sobrante a costo.`,
    count.linesPending > 0 &&
      `${count.linesPending} diferencia(s) siguen pendientes de aprobación: su ajuste NO se ha aplicado al stock.`,
    count.linesNotFound > 0 &&
      `${count.linesNotFound} producto(s) se marcaron como no encontrados. No cuentan como faltante: no hubo medición.`,
    count.plannedCount > count.linesTotal &&
      `Conteo parcial: se planearon ${count.plannedCount} productos y se capturaron ${count.linesTotal}. Los no visitados no aparecen aquí.`,
  ].filter((caveat) => caveat !== false);
}

export interface CountRecord {
  /** Its values and those of the lines as the viewer may see them. */
  count: CountWithCosts;
  lines: readonly CountLineWithCosts[];
  /**
   * Adds the "Se contó en" row.
   */
  showBranch: boolean;
}

export interface CountRecordExport {
  fileName: string;
  sheet: SheetToWrite;
}

export function buildCountRecordExport({ count, lines, showBranch }: CountRecord): CountRecordExport {
  // Its rows already begin with the headers, so the facts go before them and the warnings after
  // the last line.
  const table = tableSheet('Acta', COLUMNS, lines);
  // Each warning becomes a row of a single cell.
  const caveats = caveatsOf(count, lines).map((caveat) => [caveat]);
  return {
    fileName: `${countRecordFolio(count)}.xlsx`,
    sheet: { ...table, rows: [...factsOf(count, showBranch), ...table.rows, ...caveats] },
  };
}
