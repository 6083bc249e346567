import { expect, test } from 'vitest';
import { esquemaDeCaducidad, ultimoDiaDeVenta } from './product-form-rules';

test.each([
  ['', undefined],
  ['2027-03-31', undefined],
  ['incompleta', ['Esa fecha no existe o le falta una parte.']],
  // "31/03/27", as the date field takes it: the server would refuse the lot once the product is stored.
  ['0027-03-31', ['Escribe el año con cuatro cifras']],
])('the expiry day "%s" of a lot', (day, faults) => {
  expect(esquemaDeCaducidad.safeParse(day).error?.issues.map(({ message }) => message)).toEqual(faults);
});

test.each([
  [null, '2027-03-21'],
  ['60', '2027-01-30'],
  // A barcode that was scanned into the field.
  ['7501055310883', '2027-03-21'],
])('with %s days to use it up, it is sold until %s', (days, last) => {
  expect(ultimoDiaDeVenta('2027-03-31', days, 10)).toBe(last);
});
