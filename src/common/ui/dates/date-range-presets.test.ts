/*
 * Checks the presets on days where the reckoning crosses an edge: the leap day of 2024, a turn of
 * the year, and 1 January, when "anio" is a single day.
 */
import { expect, test } from 'vitest';
import { rangoDelPreset, type DateRangePresetKey } from './date-range-presets';

test.each<[string, DateRangePresetKey, string, string]>([
  ['2024-03-01', 'ayer', '2024-02-29', '2024-02-29'],
  ['2024-03-01', 'mes-anterior', '2024-02-01', '2024-02-29'],
  ['2027-01-15', 'mes-anterior', '2026-12-01', '2026-12-31'],
  ['2027-01-01', 'anio', '2027-01-01', '2027-01-01'],
  ['2026-12-26', '7d', '2026-12-20', '2026-12-26'],
  ['2026-12-26', '30d', '2026-11-27', '2026-12-26'],
  ['2026-12-26', 'mes', '2026-12-01', '2026-12-26'],
])('on %s "%s" is %s to %s', (today, preset, desde, hasta) => {
  expect(rangoDelPreset(preset, today)).toEqual({ desde, hasta });
});
