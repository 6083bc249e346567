/*
 * Renders the tile in each of its states and compares its whole text, then checks the calculated
 * change, its tone and its format without rendering.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { formatMoney, MASKED_AMOUNT } from '../../money/money-display';
import { FigureTile, type FigureTileProps } from './figure-tile';
import { formatPercentChange, periodChange } from './period-change';

// A row's props are spread after the defaults and replace only what they name. `textContent` joins
// the pieces without a separator and includes the text for screen readers, hence "Cargando…del
// día".
test.each<[string, Partial<FigureTileProps>, string]>([
  ['shown', {}, 'Ingresos+25.0% vs. ayer$500.00del día(trend)'],
  ['zero', { value: 0, change: null }, 'Ingresos0del día(trend)'],
  ['loading', { value: undefined }, 'IngresosCargando…del día'],
  ['failed', { error: new Error('La lectura falló.') }, 'IngresosNo se pudo calcularLa lectura falló.'],
  ['masked for the role', { mode: 'mask' }, 'Ingresos*****del día'],
  ['masked in the data', { value: MASKED_AMOUNT }, 'Ingresos*****del día'],
  ['masked and formatted', { value: formatMoney(MASKED_AMOUNT) }, 'Ingresos*****del día'],
  ['hidden', { mode: 'hide' }, ''],
])('a figure that is %s', async (_state, props, text) => {
  const change = periodChange(500, 400, 'subir-es-bueno');
  const { container } = await render(
    <FigureTile label="Ingresos" value="$500.00" note="del día" change={change} changeLabel="vs. ayer" {...props}>
      (trend)
    </FigureTile>,
  );
  expect(container.textContent).toBe(text);
});

// From -100 to -50 the change is 50 / 100, a rise of 50%, because the divisor is the size of the
// earlier figure. An earlier 0 gives null, which `&&` passes on unformatted.
test.each([
  [97, 100, 'subir-es-bueno', '−3.0% malo'],
  [97, 100, 'bajar-es-bueno', '−3.0% bueno'],
  [-50, -100, 'subir-es-bueno', '+50.0% bueno'],
  [1300, 100, 'neutro', '+1,200.0% neutro'],
  [100, 100, 'bajar-es-bueno', '0.0% neutro'],
  [100, 0, 'subir-es-bueno', null],
] as const)('%d after %d, where %s, is %s', (current, previous, sense, text) => {
  const change = periodChange(current, previous, sense);
  expect(change && `${formatPercentChange(change.porcentaje)} ${change.tono}`).toBe(text);
});
