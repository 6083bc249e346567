/** The people of a window as a spreadsheet, with the notes that keep it from being read as an accusation. */
import { dayStringInZone } from '@/common/days/calendar-days';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import type { SheetToWrite } from '@/common/spreadsheets/workbook-types';
import { CORROBORATION_LABELS, EXPOSURE_DEFINITION, exposureText, nameOf, NOBODY } from './analysis-texts';
import type { AnchoredWindow } from './analysis-window';
import type { CountReconciliation } from './reconcile-difference';
import { peopleInOrder, type ShiftExposure } from './shifts/exposure';

/**
 * Only an anchored window fits, so the caller has to rule out the other kinds first.
 */
export interface ExposureExportInput {
  productName: string | null;
  window: AnchoredWindow;
  reconciliation: Pick<CountReconciliation, 'unexplainedUnits' | 'flags'>;
  exposure: ShiftExposure;
  /** The gym's. */
  zone: string;
}

/**
 * Each run of other characters, accented letters included, becomes one dash. Removing a single
 * dash at each end is therefore enough: "¡Agua 1L!" turns into "-agua-1l-" and then "agua-1l".
 */
const slugOf = (name: string): string =>
  name
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');

/**
 * For the figures of a person, which are in minutes: 420 gives "7.0". The totals of the exposure
 * are in hours already and must not pass through here.
 */
const hours = (minutes: number): string => (minutes / 60).toFixed(1);

/**
 * A note that doesn't apply evaluates to false and is filtered out. The days are compared with 0
 * for that reason, since a bare 0 would pass the filter. The definition and the closing sentence
 * are in every export.
 */
function caveatsOf({ reconciliation: { flags }, exposure }: ExposureExportInput): string[] {
  const { hasSeparation, daysWithoutAnySource: days } = exposure;
  return [
    EXPOSURE_DEFINITION,
    !hasSeparation &&
      'Las personas de la lista están demasiado cerca entre sí como para ordenarlas. La lista va en orden alfabético y ninguna destaca.',
    days > 0 && `${days} día(s) de la ventana no dejaron ningún rastro, ni de caja ni de accesos.`,
    flags.includes('KARDEX_INCOMPLETE') &&
      'Hay ventas de este producto que no dejaron movimiento de inventario, así que parte del faltante puede tener explicación.',
    flags.includes('SALES_NOT_VERIFIABLE') &&
      'No se pudo comprobar si alguna venta quedó sin registrar en el inventario.',
    'Un solo hallazgo no señala a nadie. Esta lista sirve para saber a quién preguntar.',
  ].filter((caveat) => caveat !== false);
}

export function buildExposureExport(input: ExposureExportInput): { fileName: string; sheet: SheetToWrite } {
  const { productName, window, reconciliation, exposure, zone } = input;
  const { hasSeparation, attributableHours, uncoveredHours } = exposure;
  // The day is the gym's and not the UTC one, so an evening count keeps its own date. Both ends of
  // the window must be readable timestamps, as a null isn't handled here.
  const dayOf = (stored: string) => dayStringInZone(leerMarcaDeTiempo(stored)!, zone);
  const lastDay = dayOf(window.endsAt);
  // The cells follow the order of the header row below. Without separation the exposure is a word
  // instead of a percentage.
  const people = peopleInOrder(exposure).map((person) => [
    nameOf(person),
    CORROBORATION_LABELS[person.corroboration],
    hours(person.minutes),
    hours(person.soloMinutes),
    exposureText(person.share, hasSeparation),
  ]);
  // Rows differ in length: two cells for the facts, five for the people and one for each note. The
  // uncovered hours stand in the column of the hours inside, and their row is left out when there
  // are none.
  return {
    fileName: `diferencia_${slugOf(productName ?? 'producto')}_${lastDay}.xlsx`,
    sheet: {
      name: 'Diferencia',
      widths: [30, 18, 16, 20, 14],
      rows: [
        ['Producto', productName ?? '—'],
        ['Desde (último conteo)', dayOf(window.startsAt)],
        ['Hasta (este conteo)', lastDay],
        ['Días de la ventana', String(Math.round(window.windowDays))],
        ['Unidades sin explicar', String(reconciliation.unexplainedUnits)],
        ['Horas con alguien registrado', attributableHours.toFixed(1)],
        ['Horas sin rastro', uncoveredHours.toFixed(1)],
        ['Persona', 'Corroboración', 'Horas dentro', 'Horas sin acompañante', 'Exposición'],
        ...people,
        ...(uncoveredHours > 0 ? [[NOBODY.name, '', uncoveredHours.toFixed(1), '', NOBODY.exposure]] : []),
        ...caveatsOf(input).map((caveat) => [caveat]),
      ],
    },
  };
}
