/*
 * Checks when a file gets the notice about swapped days and months, and which date that notice
 * quotes. Each case fills one or two date columns, which `noticesAbout` turns into rows and hands
 * to `avisosDeFechasCambiadas`.
 */
import { expect, test } from 'vitest';
import { avisosDeFechasCambiadas } from './public/swapped-dates';

/**
 * Where `expiry` is shorter than `joined`, its cells are undefined. Each notice is cut after its
 * first closing parenthesis, which leaves the order found and the quoted date.
 */
const noticesAbout = (joined: readonly unknown[], expiry: readonly unknown[] = []) =>
  avisosDeFechasCambiadas(
    joined.map((day, at) => ({ joined: day, expiry: expiry[at] })),
    ['joined', 'expiry'],
  ).map((notice) => /^.*?\)/.exec(notice)![0]);

const monthFirst = (date: string) => [`El archivo trae fechas con el mes primero («${date}»)`];

// Each case has a title, the `joined` column, the `expiry` column and the notices expected. A 25
// in a column proves that its days weren't swapped, so that column drops out along with any
// suspicious text in it.
test.each<[string, string[], string[] | undefined, string[]]>([
  ['a day that could be no month', ['2027-03-02', '02/13/2027'], undefined, monthFirst('02/13/2027')],
  ['times', ['2027-03-02T10:30:00', '2/13/27 10:30 a. m.'], undefined, monthFirst('2/13/27')],
  [
    'the day first, read by a program that speaks English',
    ['2027-02-03', '13/02/2027'],
    undefined,
    ['El archivo trae fechas con el día primero («13/02/2027»)'],
  ],
  ['such texts in the other column only', ['2027-03-02'], ['02/13/2027'], monthFirst('02/13/2027')],
  [
    'days after the 12th in the other column',
    ['2027-03-25', ''],
    ['2027-03-02', '02/13/2027'],
    monthFirst('02/13/2027'),
  ],
  ['a stored day after the 12th', ['2027-03-02', '2027-03-25', '02/13/2027'], undefined, []],
  ['one column swapped by nobody, the other refused', ['2027-03-25', '2027-03-02'], ['02/13/2027', ''], []],
  ['nothing but such texts, which are all refused', ['02/13/2027', '02/03/2027'], undefined, []],
  ['texts that are no dates', ['2027-03-02', '02/13', '13/13/2027', '02/13/2027-A'], undefined, []],
])('%s', (_, joined, expiry, expected) => {
  expect(noticesAbout(joined, expiry)).toEqual(expected);
});
