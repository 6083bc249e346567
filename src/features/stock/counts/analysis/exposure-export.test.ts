/*
 * Checks the exported sheet row by row, from one shared input that each test uses whole or with a
 * few fields replaced. The first test covers people who can be ranked, the second people who are
 * too close together. Both address rows by position, so a new row in the export shifts what they
 * expect.
 */
import { expect, test } from 'vitest';
import { buildExposureExport, type ExposureExportInput } from './exposure-export';
import type { ExposurePerson } from './shifts/exposure';

/**
 * The minutes are a share of 600, which matches the 10 attributable hours of the input: a share of
 * 0.7 gives 420 minutes, shown as 7.0.
 */
const person = (userName: string | null, share: number): ExposurePerson => ({
  userId: userName ?? 'unknown',
  userName,
  share,
  minutes: share * 600,
  soloMinutes: 0,
  corroboration: 'SOLO_OPENER',
  hasOffHoursPresence: false,
});

const INPUT: ExposureExportInput = {
  productName: 'Proteína Whey 2kg',
  zone: 'America/Mexico_City',
  window: {
    kind: 'ANCHORED',
    anchor: { countedAt: '2025-03-01T18:00:00Z', physicalQty: 9, quality: 'CLEAN' },
    startsAt: '2025-03-01T18:00:00Z',
    // The evening of the 8th at the gym.
    endsAt: '2025-03-09 02:00:00Z',
    windowDays: 7.33,
    excludedAdjustmentIds: [],
    skippedAnchors: 0,
  },
  reconciliation: { unexplainedUnits: -3, flags: ['SALES_NOT_VERIFIABLE'] },
  exposure: {
    people: [person('Zoe', 0.7), person('Ana', 0.3)],
    uncoveredHours: 12.25,
    attributableHours: 10,
    daysWithoutAnySource: 0,
    signal: 'EXPOSURE_ONLY',
    reason: null,
    hasSeparation: true,
  },
};

// The í is outside a-z and becomes a dash in the file name. The window of 7.33 days is rounded to
// 7, and 12.25 hours are written as 12.3.
test('the file names the window by the gym’s days, the people by rank, and what can’t be concluded', () => {
  const { fileName, sheet } = buildExposureExport(INPUT);
  expect(fileName).toBe('diferencia_prote-na-whey-2kg_2025-03-08.xlsx');
  expect(sheet.rows).toEqual([
    ['Producto', 'Proteína Whey 2kg'],
    ['Desde (último conteo)', '2025-03-01'],
    ['Hasta (este conteo)', '2025-03-08'],
    ['Días de la ventana', '7'],
    ['Unidades sin explicar', '-3'],
    ['Horas con alguien registrado', '10.0'],
    ['Horas sin rastro', '12.3'],
    ['Persona', 'Corroboración', 'Horas dentro', 'Horas sin acompañante', 'Exposición'],
    ['Zoe', 'Solo caja', '7.0', '0.0', '70%'],
    ['Ana', 'Solo caja', '3.0', '0.0', '30%'],
    ['Sin rastro de nadie', '', '12.3', '', 'sin repartir'],
    [expect.stringMatching(/^Exposición = /)],
    [expect.stringMatching(/^No se pudo comprobar/)],
    [expect.stringMatching(/^Un solo hallazgo/)],
  ]);
});

// Eight rows come before the people, so they are at 8 to 10. Without uncovered hours there is no
// row for nobody: row 11 is the definition and row 12 the note about the missing separation.
test('people who can’t be told apart are listed by name, without percentages', () => {
  const people = [person('Zoe', 0.5), person('Ana', 0.4), person(null, 0.1)];
  const exposure = { ...INPUT.exposure, people, uncoveredHours: 0, hasSeparation: false };
  const { fileName, sheet } = buildExposureExport({ ...INPUT, productName: null, exposure });
  expect(fileName).toMatch(/^diferencia_producto_/);
  expect(sheet.rows.slice(8, 11).map((row) => [row[0], row[4]])).toEqual([
    ['Sin nombre', 'baja'],
    ['Ana', 'media'],
    ['Zoe', 'alta'],
  ]);
  expect(sheet.rows[12]).toEqual([expect.stringContaining('ninguna destaca')]);
});
