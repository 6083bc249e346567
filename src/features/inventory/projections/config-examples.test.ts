/*
 * Checks the example sentences at values where their wording or arithmetic changes, starting from
 * the default draft and overriding only the settings in question.
 */
import { expect, test } from 'vitest';
import { DEFAULT_DRAFT } from './config-draft';
import { CONFIG_EXAMPLES } from './config-examples';

test('the examples follow the values', () => {
  const { expiryMarginDays, safetyBufferDays, reorderCoverageDays, historicalDays } = CONFIG_EXAMPLES;
  // The third sentence is left out because it does not depend on the margin.
  const withMargin = (days: number) => expiryMarginDays({ ...DEFAULT_DRAFT, expiryMarginDays: days }).slice(0, 2);
  expect(withMargin(0)).toEqual([
    'Un yogur que caduca el 31 de octubre se puede vender hasta ese mismo día.',
    'Si quedan 12, se vende 1 al día y caduca en 6 días: se venden 7 a tiempo y sobrarían 5. Se avisa desde ya.',
  ]);
  expect(withMargin(30)).toEqual([
    'Un yogur que caduca el 31 de octubre se puede vender hasta el 1 de octubre.',
    'Con 30 días de margen, un lote que caduca en 6 días ya está fuera de plazo: hay que rematarlo o retirarlo.',
  ]);
  // A buffer of 10 days equals the time until the stock runs out, which leaves 0 days to wait.
  expect(safetyBufferDays({ ...DEFAULT_DRAFT, safetyBufferDays: 10 })[1]).toContain(
    '«Pedir antes del» dice «Pedir hoy»',
  );
  expect(reorderCoverageDays(DEFAULT_DRAFT).slice(1)).toEqual([
    'Para cubrir 30 días hacen falta 60, más 6 para los 3 días que tarda en llegar: 66.',
    'Como ya tienes 6, se sugiere comprar 60.',
  ]);
  // Coverage needs 2 × (15 + 1) = 32, less than the 2 × (20 + 1) = 42 that avoids a new warning,
  // so 42 − 6 = 36 are suggested.
  const short = { ...DEFAULT_DRAFT, reorderCoverageDays: 15, safetyBufferDays: 1, warningThreshold: 20 };
  expect(reorderCoverageDays(short).slice(1)).toEqual([
    'Para cubrir 15 días hacen falta 30, más 2 para el día que tarda en llegar: 32. Como «Pronto» avisa a los 20 días, se sube a 42 para que no vuelva a avisar en cuanto llegue.',
    'Como ya tienes 6, se sugiere comprar 36.',
  ]);
  expect(historicalDays(DEFAULT_DRAFT)[1]).toContain('se vendieron 120, son 120 ÷ 60 = 2 al día (no 120 ÷ 90 = 1.3)');
});
