/*
 * Builds the template once, from a small catalogue, and checks the finished bytes in two ways. The
 * spreadsheet library shows the type and format of single cells, which decide whether codes
 * survive typing. The app's own `parseSheet` then shows that headers, example and reference lists
 * come back as they were written. Both tests share the same bytes and only read them.
 */
import { read } from '@e965/xlsx';
import { expect, it } from 'vitest';
import { buildWorkbook } from '@/common/spreadsheets/build-workbook';
import { parseSheet } from '@/common/spreadsheets/parse-sheet';
import { columnaPorEncabezado } from './product-columns';
import { construirPlantilla, plantillaDeProductos } from './product-template';

/**
 * The categories are given out of order on purpose, so that the sorting shows. The empty list of
 * suppliers covers a gym that has none yet.
 */
const bytes = buildWorkbook(
  construirPlantilla(
    plantillaDeProductos({
      categorias: [
        { id: '2', nombre: 'Suplementos', activa: false },
        { id: '1', nombre: 'Árnica', activa: true },
      ],
      unidades: [{ id: '1', nombre: 'Pieza', abreviatura: 'PZ' }],
      proveedores: [],
    }),
  ),
);

it('keeps as text the codes that are typed below the example', () => {
  // `cellNF` keeps each cell's number format and `sheetStubs` keeps cells without a value. Without
  // them the prepared cells below the example couldn't be checked.
  const book = read(bytes, { dense: true, cellNF: true, sheetStubs: true });
  const cells = book.Sheets.Productos!['!data']!;
  const column = cells[0]!.findIndex((cell) => cell?.v === 'Código de barras');
  // Index 2 is the example, after headers and hints. `@` is the spreadsheet format for text.
  expect(cells[2]![column]).toMatchObject({ t: 's', z: '@' });
  // The 500 prepared rows have the indexes 3 to 502, so 502 is the last of them.
  for (const row of [9, 502]) expect(cells[row]![column]).toMatchObject({ z: '@' });
  // A number stays a number.
  expect(cells[2]!.find((cell) => cell?.v === 9.5)).toMatchObject({ t: 'n' });
});

it('reads back with every column known, and lists what the gym has', () => {
  const products = parseSheet(bytes, 'Productos');
  expect(products.keys.map((header) => columnaPorEncabezado(header)?.encabezado)).toEqual(products.keys);
  // The header row isn't among `rows`: index 0 holds the hints and index 1 the example.
  expect(products.rows[1]?.values.slice(0, 4)).toEqual(['Agua natural 1 L', '', '', 'AGUA-1L']);

  const sheetOf = (name: string) => {
    const { keys, rows } = parseSheet(bytes, name);
    return [keys, ...rows.map(({ values }) => values)];
  };
  // Comparing by character code would put "Árnica" after "Suplementos".
  expect(sheetOf('Categorías')).toEqual([
    ['Categoría', 'Estado'],
    ['Árnica', 'Activa'],
    ['Suplementos', 'Desactivada'],
  ]);
  expect(sheetOf('Unidades')).toEqual([
    ['Abreviatura', 'Nombre'],
    ['PZ', 'Pieza'],
  ]);
  // A list without entries still has its header row.
  expect(sheetOf('Proveedores')).toEqual([['Proveedor']]);
});
