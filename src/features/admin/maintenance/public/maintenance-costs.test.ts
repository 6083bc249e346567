/*
 * Pins down which amount of an order counts, both in a total over several orders and in a single
 * pair of agreed and reported costs. The cases also fix what happens while amounts are still being
 * asked for, have failed, are missing or are hidden.
 */
import { expect, test } from 'vitest';
import { MASKED_AMOUNT } from '@/common/money/money-display';
import { type EstadoDelCobro, menorDelPar, parDeCostos, totalDeCobros } from './maintenance-costs';

const ready = (acordado: number | null, reportado: number | null = null): EstadoDelCobro => ({
  estado: 'listo',
  cobro: { acordado, reportado },
});
/**
 * `porConfirmar` marks work that is finished and awaits confirmation.
 */
const item = (cobro: EstadoDelCobro, porConfirmar = false) => ({ cobro, porConfirmar });

test('the total takes the reported amount only of orders that the technician has finished', () => {
  const asking = item({ estado: 'consultando' });
  const failed = item({ estado: 'error', mensaje: 'Sin conexión' });
  const done = item(ready(500.1, 900));
  // The first order adds its agreed 500.1, not the reported 900; the second awaits confirmation
  // and adds its reported 350.2, which makes 850.3.
  expect(totalDeCobros([done, item(ready(300, 350.2), true)])).toEqual({ estado: 'listo', total: 850.3 });
  expect(totalDeCobros([item(ready(300), true)])).toEqual({ estado: 'listo', total: 300 });
  expect(totalDeCobros([item(ready(null, 80))])).toEqual({ estado: 'listo', total: null });
  // One order without an amount ready withholds the whole total. In these two lists the earlier of
  // the unready ones decides the result.
  expect(totalDeCobros([done, asking, failed])).toEqual({ estado: 'consultando' });
  expect(totalDeCobros([failed, asking])).toEqual({ estado: 'error', mensaje: 'Sin conexión' });
});

test('hidden costs give no pair, and one amount stands for both', () => {
  expect(parDeCostos({ costo: 5, reportado: null, costosVisibles: true })).toEqual({ acordado: 5, reportado: null });
  expect(parDeCostos({ costo: 5, reportado: null, costosVisibles: false })).toBeNull();
  // A masked amount hides the whole pair, even though the costs are marked as visible.
  expect(parDeCostos({ costo: 5, reportado: MASKED_AMOUNT, costosVisibles: true })).toBeNull();
  expect(menorDelPar({ acordado: 300, reportado: 350 })).toBe(300);
  expect(menorDelPar({ acordado: null, reportado: 350 })).toBe(350);
});
