// A roster of 5,000 rows against a gym with 10,000 members: from the picked file to the review table, and the work there.
import { buildWorkbook } from '@/common/spreadsheets/build-workbook';
import { figure, median } from './support/figure.mjs';
import { TIMED, WITH_FRAMES } from './support/in-page.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

const ROWS = 5000;

const HEADERS = 'nombre email telefono fecha_inscripcion tipo_membresia fecha_vencimiento'.split(' ');

/** @param {string} plan */
function rosterWith(plan) {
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
  const workbook = buildWorkbook([{ name: 'Socios', rows: [HEADERS, ...rows] }]);
  return Buffer.from(workbook).toString('base64');
}

/** Source of a function for the page: gives the file to the card and waits for the table. */
const REVIEW = `async (base64) => {
  const bytes = Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
  const picked = new DataTransfer();
  picked.items.add(new File([bytes], 'padron.xlsx'));
  const input = document.querySelector('input[type=file]');
  const pick = () => {
    input.files = picked.files;
    input.dispatchEvent(new Event('change', { bubbles: true }));
  };
  performance.clearResourceTimings();
  const { total, longest } = await (${WITH_FRAMES})(() =>
    (${TIMED})(pick, () => document.querySelector('table[aria-label="Registros del archivo"] tbody tr')));
  const answers = performance.getEntriesByType('resource').filter(({ name }) => name.includes('/import-batch/preview'));
  return { own: total - answers.reduce((sum, { duration }) => sum + duration, 0), longest, requests: answers.length };
}`;

/** Source of a function for the page: types a letter into the focused field, until it is painted. */
const TYPE = `async () => {
  const started = performance.now();
  document.execCommand('insertText', false, 'a');
  const { port1, port2 } = new MessageChannel();
  const painted = new Promise((resolve) => (port1.onmessage = resolve));
  requestAnimationFrame(() => port2.postMessage(null));
  await painted;
  return performance.now() - started;
}`;

const FIRST_ROW = `document.querySelector('table[aria-label="Registros del archivo"] tbody tr')?.textContent`;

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
    const [{ name }] = (
      await page.evaluate(`api.db.query('SELECT name FROM "MEMBERSHIPS" WHERE is_active = 1 LIMIT 1')`)
    ).data;
    const roster = rosterWith(name);
    /** @type {{ own: number, longest: number }[]} */
    const reviews = [];
    for (let round = 0; round < 3; round++) {
      if (round > 0) await page.getByRole('button', { name: 'Volver a cargar archivo' }).click();
      await page.getByText('Cargar Archivo').waitFor();
      reviews.push(await page.evaluate(`(${REVIEW})('${roster}')`));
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
    for (let round = 0; round < 21; round++) typed.push(await page.evaluate(`(${TYPE})()`));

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
