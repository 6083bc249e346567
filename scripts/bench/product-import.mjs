// A catalogue of 5,000 rows against a gym with 2,000 products: from the picked file to the review table, and the work
// there.
import { buildWorkbook } from '@/common/spreadsheets/build-workbook';
import { figure, median } from './support/figure.mjs';
import { TIMED } from './support/in-page.mjs';
import { openLargeDesk } from './support/large-gym.mjs';
import { pickFile, typeLetter } from './support/spreadsheet-import.mjs';

const ROWS = 5000;

const HEADERS = ['Nombre', 'Variante', 'SKU', 'Código de barras', 'Categoría', 'Precio de venta', 'Proveedor', 'IVA'];

/** Two of three products come in three variants; every fiftieth row has an error, so that a filter changes the table. */
const catalogue = () =>
  buildWorkbook([
    {
      name: 'Productos',
      rows: [
        HEADERS,
        ...Array.from({ length: ROWS }, (_, at) => [
          `Producto importado ${Math.floor(at / 3)}`,
          at % 9 < 6 ? `Sabor ${at % 3}` : null,
          at % 2 ? `IMP-${at}` : null,
          String(7_500_000_000_000 + at),
          `Categoría ${at % 20}`,
          at % 50 === 0 ? 0 : 20 + (at % 30),
          `Proveedor ${at % 40}`,
          at % 3 === 0 ? null : '16%',
        ]),
      ],
    },
  ]);

const TABLE = 'Filas en revisión';
const FIRST_ROW = `document.querySelector('table[aria-label="${TABLE}"] tbody tr')?.textContent`;

/** @param {string} name */
const tab = (name) =>
  `[...document.querySelectorAll('[role=tab]')].find((one) => one.textContent.startsWith('${name}'))`;

export async function measure() {
  const desk = await openLargeDesk('direccion');
  const { page } = desk;
  /** @type {(control: string) => Promise<number>} */
  const untilOtherRows = (control) =>
    page.evaluate(`(() => {
      const before = ${FIRST_ROW};
      return (${TIMED})(() => ${control}.click(), () => ${FIRST_ROW} !== before);
    })()`);
  try {
    // Lets the desk finish prefetching its pages.
    await page.waitForTimeout(5000);
    await page.evaluate("location.hash = '#/inventory/import'");
    const file = Buffer.from(catalogue());
    const reviews = [];
    for (let round = 0; round < 3; round++) {
      if (round > 0) {
        await page.getByRole('button', { name: 'Cargar otro archivo' }).click();
        await page.getByRole('button', { name: 'Descartar y cargar otro' }).click();
      }
      await page.getByRole('button', { name: 'Descargar plantilla' }).waitFor();
      reviews.push(await pickFile(page, file, TABLE));
    }

    const turns = [];
    const filters = [];
    for (let round = 0; round < 9; round++) {
      turns.push(await untilOtherRows(`document.querySelector('button[aria-label="Página siguiente"]')`));
      await page.waitForTimeout(300);
      filters.push(await untilOtherRows(tab(round % 2 ? 'Todas' : 'Con error')));
      await page.waitForTimeout(300);
    }

    await page
      .getByRole('button', { name: /^Editar fila/ })
      .first()
      .click();
    await page.getByLabel('Nombre *').focus();
    await page.waitForTimeout(500);
    const typed = [];
    // Without a pause, so that a key also waits for the check that the one before has started.
    for (let round = 0; round < 21; round++) typed.push(await typeLetter(page));

    return [
      figure({
        name: 'file to review table',
        value: median(reviews.map(({ total }) => total)),
        unit: 'ms',
        atMost: 2000,
      }),
      figure({
        name: 'file to review table, longest frame',
        value: median(reviews.map(({ longest }) => longest)),
        unit: 'ms',
      }),
      figure({ name: 'another page of the table', value: median(turns), unit: 'ms', atMost: 50 }),
      figure({ name: 'another filter of the table', value: median(filters), unit: 'ms', atMost: 50 }),
      figure({ name: 'a key press in the row editor', value: median(typed), unit: 'ms', atMost: 50 }),
    ];
  } finally {
    await desk.close();
  }
}
