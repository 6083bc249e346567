// A roster of 5,000 rows against a gym with 10,000 members: from the picked file to the review table, and the work there.
import { buildWorkbook } from '@/common/spreadsheets/build-workbook';
import { figure, median } from './support/figure.mjs';
import { TIMED } from './support/in-page.mjs';
import { openLargeDesk } from './support/large-gym.mjs';
import { pickFile, typeLetter } from './support/spreadsheet-import.mjs';

const ROWS = 5000;

/**
 * The cells in rosterWith follow this order, as values belong to headers by position.
 */
const HEADERS = 'nombre email telefono fecha_inscripcion tipo_membresia fecha_vencimiento'.split(' ');

/** @param {string} plan */
function rosterWith(plan) {
  // Rows count from 0: row 42 gets the phone 4420000042. Of the 5,000 rows, 500 have no e-mail and
  // 100 have the plan 'Ninguna'; as 50 is a multiple of 10, those 100 lack the e-mail too.
  const rows = Array.from({ length: ROWS }, (_, at) => [
    `Socio Número ${at}`,
    // Every tenth without an e-mail: these are looked up by name.
    at % 10 === 0 ? null : `padron${at}@correo.example`,
    `442${String(at).padStart(7, '0')}`,
    '2024-03-15',
    // Some errors, so that the filter changes the table.
    at % 50 === 0 ? 'Ninguna' : plan,
    '2099-01-31',
  ]);
  return Buffer.from(buildWorkbook([{ name: 'Socios', rows: [HEADERS, ...rows] }]));
}

const TABLE = 'Registros del archivo';
/** The time that the backend took to compare the rows with the gym. */
const ANSWERS = `performance.getEntriesByType('resource')
  .filter(({ name }) => name.includes('/import-batch/preview')).reduce((sum, { duration }) => sum + duration, 0)`;

const FIRST_ROW = `document.querySelector('table[aria-label="${TABLE}"] tbody tr')?.textContent`;

export async function measure() {
  const desk = await openLargeDesk('direccion');
  const { page } = desk;
  /** @type {(act: string) => Promise<number>} */
  const untilOtherRows = (act) =>
    page.evaluate(`(() => { const before = ${FIRST_ROW};
      return (${TIMED})(() => ${act}, () => ${FIRST_ROW} !== before); })()`);
  try {
    // Lets the desk finish prefetching its pages.
    await page.waitForTimeout(5000);
    await page.evaluate("location.hash = '#/admin/member-import'");
    await page.getByText('Cargar Archivo').waitFor();
    // The roster needs a plan that this gym has; any active one will do.
    const [{ name }] = (
      await page.evaluate(`api.db.query('SELECT name FROM "MEMBERSHIPS" WHERE is_active = 1 LIMIT 1')`)
    ).data;
    const roster = rosterWith(name);
    /** @type {{ own: number, longest: number }[]} */
    const reviews = [];
    for (let round = 0; round < 3; round++) {
      if (round > 0) await page.getByRole('button', { name: 'Volver a cargar archivo' }).click();
      await page.getByText('Cargar Archivo').waitFor();
      // ANSWERS adds up every preview request still on record, so without this the third round
      // would also subtract the answers of the first two.
      await page.evaluate('performance.clearResourceTimings()');
      const { total, longest } = await pickFile(page, roster, TABLE);
      // A total of 3,000 ms with answers of 1,800 ms leaves 1,200 ms as the desk's own.
      reviews.push({ own: total - Number(await page.evaluate(ANSWERS)), longest });
    }

    const turns = [];
    const typed = [];
    const filters = [];
    for (let round = 0; round < 9; round++) {
      turns.push(
        await untilOtherRows(
          `[...document.querySelectorAll('button')].find((one) => one.textContent === 'Siguiente').click()`,
        ),
      );
      await page.getByRole('combobox', { name: 'Filtrar' }).click();
      await page.getByRole('option', { name: round % 2 ? 'Todos' : 'Errores' }).waitFor();
      await page.waitForTimeout(300);
      // Opening the list of options stays outside the measured time. This click runs in the page
      // and doesn't wait for the option, so the option must be there already.
      filters.push(
        await untilOtherRows(
          `[...document.querySelectorAll('[role=option]')].find((one) => one.textContent.startsWith('${round % 2 ? 'Todos' : 'Errores'}')).click()`,
        ),
      );
      await page.waitForTimeout(300);
    }
    await page
      .getByRole('button', { name: /^Editar la fila/ })
      .first()
      .click();
    await page.getByLabel('Nombre Completo').focus();
    await page.waitForTimeout(500);
    for (let round = 0; round < 21; round++) typed.push(await typeLetter(page));

    // Each field has its own median, so the two may come from different rounds.
    const middle = (/** @type {'own' | 'longest'} */ field) => median(reviews.map((review) => review[field]));
    return [
      figure({ name: 'file to review table, without the answers', value: middle('own'), unit: 'ms', atMost: 2000 }),
      figure({ name: 'file to review table, longest frame', value: middle('longest'), unit: 'ms' }),
      figure({ name: 'another page of the table', value: median(turns), unit: 'ms', atMost: 50 }),
      figure({ name: 'another filter of the table', value: median(filters), unit: 'ms', atMost: 50 }),
      figure({ name: 'a key press in the row editor', value: median(typed), unit: 'ms', atMost: 50 }),
    ];
  } finally {
    await desk.close();
  }
}
