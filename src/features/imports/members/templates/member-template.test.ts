/*
 * Builds the two workbooks and reads them back with the program's own parser, so the checks are
 * about what a file really holds. The template must return its headers, hints and examples. The
 * matching list must offer the plans in its drop-down, either written out or by way of a hidden
 * sheet. Since the parser's rows don't show a drop-down, that part is looked up in the unzipped
 * XML.
 */
import { strFromU8, unzipSync } from 'fflate';
import { expect, it } from 'vitest';
import { buildWorkbook } from '@/common/spreadsheets/build-workbook';
import { parseSheet } from '@/common/spreadsheets/parse-sheet';
import { MEMBER_IMPORT_COLUMNS } from './member-columns';
import { buildMembershipReference, buildMemberTemplate } from './member-template';

it('the template has its headers, hints and examples as text', () => {
  const template = parseSheet(buildWorkbook(buildMemberTemplate()));
  const [hints, example, ...more] = template.rows;
  expect(template.keys).toEqual(Object.keys(MEMBER_IMPORT_COLUMNS));
  expect(hints?.values[0]).toBe('(Requerido) Nombre completo del socio (Nombre Apellido Paterno Apellido Materno)');
  expect(hints?.values[1]).toMatch(/^\(Opcional\) /);
  // The headers are row 1 and the hints row 2, so the example is row 3, as the instructions tell
  // the user.
  expect(example).toEqual({ number: 3, values: Object.values(MEMBER_IMPORT_COLUMNS).map((column) => column.example) });
  expect(more).toEqual([]);
});

const plans = (count: number, nameOf = (number: number) => `Plan ${number}`) =>
  Array.from({ length: count }, (_, at) => ({ name: nameOf(at + 1), price: 519.5, durationDays: 30 }));

// The list is written out while it fits in 255 characters. The 25 short names take 166 and their
// commas 24, together 190. The nine long names take 279 and 8, together 287, so they go to the
// hidden sheet.
it.each([
  { name: 'no plan', given: [], source: '""' },
  { name: 'two plans', given: plans(2), source: '"Plan 1,Plan 2"' },
  {
    name: '25 plans',
    given: plans(25),
    source: `"${plans(25)
      .map(({ name }) => name)
      .join(',')}"`,
  },
  { name: 'a comma in a name', given: plans(1, () => 'Pareja, anual'), source: 'Planes!$A$1:$A$1' },
  { name: 'a quote in a name', given: plans(2, () => 'Plan "Oro"'), source: 'Planes!$A$1:$A$2' },
  {
    name: 'names that are too long together',
    given: plans(9, (number) => `Mensualidad con acceso a todo ${number}`),
    source: 'Planes!$A$1:$A$9',
  },
])('the matching list offers the plans: $name', ({ given, source }) => {
  const names = given.map(({ name }) => name);
  const bytes = buildWorkbook(buildMembershipReference(given));
  const { rows } = parseSheet(bytes);
  // The two columns for the user to fill in are blank. The empty rows that pad the list don't come
  // back from the parser.
  expect(rows.map(({ values }) => values.slice(0, 4))).toEqual(names.map((name) => ['', '', name, '$519.5 - 30 días']));

  const xml = strFromU8(unzipSync(bytes)['xl/worksheets/sheet1.xml']!);
  // The quotes of the formula are escaped in the XML, so the expected source is escaped the same
  // way.
  expect(xml).toContain(`sqref="C2:C21"><formula1>${source.replaceAll('"', '&#34;')}</formula1>`);
  const hidden = parseSheet(bytes, 'Planes');
  // The hidden sheet has no header. The parser takes its first row for one, so the first plan is
  // found among the keys.
  const listed = [...hidden.keys, ...hidden.rows.map(({ values }) => values[0])];
  expect(source.startsWith('Planes') ? listed.length : names.length).toBe(names.length);
});
