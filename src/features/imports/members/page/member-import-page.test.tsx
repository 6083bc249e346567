import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { addDaysToDay, todayInZone } from '@/common/days/calendar-days';
import { useAuthStore } from '@/common/session/session';
import { deferred } from '@/common/testing/deferred';
import { installFakeServer, lostAnswer } from '@/common/testing/fake-server';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import {
  button,
  discardChanges,
  expectNoText,
  expectText,
  field,
  press,
  retryRead,
} from '@/common/testing/screen-actions';
import { TEST_GYM_ID } from '@/common/testing/test-rows';
import { MEMBER_IMPORT_COLUMNS } from '../templates/member-columns';
import { MemberImportPage } from './member-import-page';

/**
 * Two plans share a name, so the word in the file doesn't settle which is meant and the first one
 * counts until somebody chooses. The prices matter as well: a discount of 520.5 is more than the
 * 519 of one and less than the 799 of the other.
 */
const ROWS: ScreenOptions['rows'] = {
  memberships: [
    { id: 'day', name: 'Mensual', price: 519, duration_days: 30, is_active: true },
    { id: 'night', name: 'Mensual', price: 799, duration_days: 30, is_active: true },
  ],
};

/**
 * Cells that raise no problem by themselves. The plan is in lower case to show that case doesn't
 * count, and the expiry moves with today so that it neither expires nor lies too far off.
 */
const ROW = {
  fecha_inscripcion: '2024-03-01',
  tipo_membresia: 'mensual',
  fecha_vencimiento: addDaysToDay(todayInZone('UTC'), 20),
};

type Cells = Partial<Record<keyof typeof MEMBER_IMPORT_COLUMNS, string>>;

/**
 * Writes the template's columns for each row, with the cells of `ROW` where a test gives none. A
 * column found in neither is left blank.
 */
async function giveFile(rows: Cells[]) {
  const headers = Object.keys(MEMBER_IMPORT_COLUMNS) as (keyof Cells)[];
  // The quotes keep "1.200,50" in one cell; without them its comma would begin another column.
  const lines = rows.map((row) => headers.map((header) => `"${{ ...ROW, ...row }[header] ?? ''}"`).join(','));
  await giveBytes([headers.join(','), ...lines].join('\n'));
}

/**
 * Waits for the upload screen first, since the file input is looked up once and must already be
 * there.
 */
async function giveBytes(content: string) {
  await expectText('Cargar Archivo');
  await userEvent.upload(document.querySelector('input[type=file]')!, new File([content], 'padron.csv'));
}

/**
 * Only the beginning of the name is matched, because the title goes on with the counts of errors
 * and warnings.
 */
const dialog = page.getByRole('dialog', { name: /^Editar Registro/ });
/**
 * Waits until the dialog is gone, so that the next press reaches the page behind it.
 */
const saveRow = async () => {
  await press(button('Guardar Cambios'));
  await expect.element(dialog).not.toBeInTheDocument();
};

test('rows are corrected, imported, and sent again after a lost answer', async () => {
  let attempts = 0;
  const requests = installFakeServer({
    'POST /members/import-batch/preview': ({ body }) =>
      body.filas.map(({ rowNumber }: { rowNumber: number }) => ({ rowNumber, estado: 'nueva' })),
    'POST /members/import-batch': ({ body }) => {
      // The first batch is received but its answer is lost, so the page can't know whether it
      // arrived. The second attempt is told that row 2 had been imported already and that row 3 is
      // imported now.
      if (++attempts === 1) lostAnswer();
      const [first, second] = body.rows;
      return {
        rows: [
          { rowNumber: first.rowNumber, outcome: 'skipped', skipReason: 'already-imported' },
          { rowNumber: second.rowNumber, outcome: 'imported', memberNumber: 'CEN-7' },
        ],
      };
    },
  });
  await renderScreen(<MemberImportPage />, { rows: ROWS });
  await giveFile([
    { nombre: 'Ana Ruiz', email: 'ana@correo.example' },
    { nombre: 'Luis  Cruz', telefono: '4.48123457E+09', monto_descuento: '1.200,50' },
    { nombre: 'Eva Sosa', email: 'ana@correo.example' },
  ]);
  await expectText('Vista Previa - 3 registros cargados');
  // The second click of the pair finds nothing left to remove, and must not replace the notice
  // about the duplicate that the first one removed.
  await button('Quitar duplicados').dblClick();
  await expectText('Vista Previa - 2 registros cargados');
  await expectText('Se quitó 1 duplicado');
  await expectNoText('No hay duplicados que quitar');
  await expectText(/^Eva Sosa \(fila 4\)\. Si alguien es otra persona, deja vacío su correo en el archivo/);
  // One row is ready: Ana's. Luis still has a refused phone and a refused amount, and Eva was
  // removed.
  const start = button('Importar 1 Registros').element();
  start.scrollIntoView({ block: 'end' });
  const { bottom } = page.getByRole('region', { name: 'Avisos' }).element().getBoundingClientRect();
  // The notices must end above the button, or they would cover it when it is scrolled to the lower
  // edge.
  expect(bottom).toBeLessThan(start.getBoundingClientRect().top);

  // Of two plans with one name the chosen one counts. A refused phone or amount stays until another is typed.
  await press(button('Editar la fila 3'));
  // The phone in scientific notation and the amount "1.200,50". Choosing a plan and saving
  // corrects neither, so the same two are expected again below.
  await expectText('2 errores');
  await page.getByRole('combobox', { name: 'Tipo de Membresía' }).click();
  await page.getByRole('option', { name: /799/ }).click();
  await saveRow();
  await press(button('Editar la fila 3'));
  await expectText('2 errores');
  await expectText('El teléfono debe tener entre 10 y 15 dígitos');
  await expectText('El monto de descuento debe ser un número válido mayor o igual a 0');
  await field('Teléfono · opcional').fill('(448) 123-4567');
  // Accepted because the plan of 799 was chosen before; for the plan of 519 it would exceed the
  // price.
  await field('Monto de Descuento · opcional').fill('520.5');
  await saveRow();
  await expectText('2 válidos');

  await press(button('Importar 2 Registros'));
  await expectText('Hay filas sin confirmar: reintenta');
  await press(button('Reintentar 2 filas'));
  await expectText('Importación terminada');
  // The row skipped as already imported counts as imported, since it was this import that had
  // brought it in.
  await expectText('2 importados · 0 omitidos (no son fallos)');
  await expectText('Sí se había importado: se confirmó al reintentar');
  await expectText('Socio CEN-7');
  await expectText('Se quitó 1 duplicado en la revisión: no se importó');
  // A row removed in the review still appears in the outcome, with the reason and the row it
  // repeated.
  await expect
    .element(page.getByRole('row', { name: /Eva Sosa/ }))
    .toHaveTextContent('Email duplicado en el archivo (fila 2)');

  const [lost, repeated] = requests.filter(({ name }) => name === 'POST /members/import-batch');
  // The retry has to carry the same body as the lost attempt, so that it asks for the same rows
  // again and nothing else.
  expect(repeated?.body).toEqual(lost?.body);
  // Ana gets the first plan of the name, Luis the one chosen in the editor. His phone and amount
  // arrive as the corrected digits and number.
  expect(lost?.body).toMatchObject({
    branchId: 'b1',
    cuotasAlCorriente: true,
    rows: [
      { rowNumber: 2, firstName: 'ANA', membershipId: 'day' },
      { rowNumber: 3, phone: '4481234567', membershipId: 'night', discountAmount: 520.5 },
    ],
  });
});

/**
 * `dispatchEvent` gives false when a listener prevented the event, which is how a page asks for
 * confirmation. So this is true when the window would ask.
 */
const asksBeforeClosing = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }));

test('an import whose page is left while it runs is found again there, and until its end the window asks before it closes', async () => {
  // Holds the answer back until `answer` is called, which leaves time to go away and return while
  // the import runs.
  const { promise: arrival, resolve: answer } = deferred();
  const requests = installFakeServer({
    'POST /members/import-batch/preview': () => [],
    'POST /members/import-batch': ({ body }) =>
      arrival.then(() => ({
        rows: body.rows.map(({ rowNumber }: { rowNumber: number }) => ({ rowNumber, outcome: 'imported' })),
      })),
  });
  const { rerender } = await renderScreen(<MemberImportPage />, { rows: ROWS });
  await giveFile([{ nombre: 'Ana Ruiz' }]);
  // A loaded roster alone doesn't hold the window; a running import does.
  expect(asksBeforeClosing()).toBe(false);
  await press(button('Importar 1 Registros'));
  await expectText('Importando Socios...');
  // Puts other content in place of the page, as moving to another screen would. The import must go
  // on without it.
  await rerender(<p>Socios</p>);
  await expectNoText('Importando Socios...');
  expect(asksBeforeClosing()).toBe(true);
  const { user } = useAuthStore.getState();
  // A colleague at this computer.
  useAuthStore.setState({ user: { ...user!, id: 'u-colega' } });
  // Another user sees an empty upload screen, not the run that somebody else began.
  await rerender(<MemberImportPage />);
  await expectText('Cargar Archivo');
  await rerender(<p>Socios</p>);
  useAuthStore.setState({ user });
  await rerender(<MemberImportPage />);
  await expectText('Importando Socios...');
  answer();
  await expectText('1 importados · 0 omitidos (no son fallos)');
  expect(asksBeforeClosing()).toBe(false);
  // Coming back finds the run that is under way and doesn't send it a second time.
  expect(requests.filter(({ name }) => name === 'POST /members/import-batch')).toHaveLength(1);
  await rerender(<p>Socios</p>);
  // Once the run has ended and its outcome was shown, leaving and returning starts from the
  // beginning.
  await rerender(<MemberImportPage />);
  await expectText('Cargar Archivo');
});

test('a long file turns pages, and a user of several branches picks the one of the roster', async () => {
  // The server answers no request here, so the comparison with the gym fails. The review must say
  // so and stay usable.
  installFakeServer({});
  await renderScreen(<MemberImportPage />, {
    rows: {
      ...ROWS,
      branches: [
        { id: 'b1', name: 'Centro' },
        { id: 'b2', name: 'Juriquilla' },
      ],
    },
    session: { currentGymContext: { gymId: TEST_GYM_ID, branchId: null, role: null } },
  });
  // With 20 rows to a page, 45 rows make three pages, the last with 5. The sheet rows run from 2
  // to 46.
  await giveFile(Array.from({ length: 45 }, (_, at) => ({ nombre: `Socio ${at}`, email: `s${at}@correo.example` })));
  await expectText('Mostrando 1 - 20 de 45');
  await expectText(/^No se pudo comprobar el archivo contra el gimnasio/);
  await press(button('Siguiente'));
  await press(button('Siguiente'));
  await expectText('Mostrando 41 - 45 de 45');
  await expect.element(button('Siguiente')).toBeDisabled();

  // Row 46 is the last one, "Socio 44". After it is deleted the list is back on its first page.
  await press(button('Eliminar la fila 46'));
  await press(button('Eliminar'));
  await expectText('Mostrando 1 - 20 de 44');
  await field('Buscar').fill('S43@');
  await expectText('Socio 43');
  await expectNoText('Socio 42');

  // The count is of the whole roster although the search shows one row. The button waits for a
  // branch because the session has none.
  const start = button('Importar 44 Registros');
  await expect.element(start).toHaveAttribute('aria-disabled', 'true');
  await page.getByRole('combobox', { name: 'Sucursal del padrón' }).click();
  await page.getByRole('option', { name: 'Juriquilla' }).click();
  await expect.element(start).not.toHaveAttribute('aria-disabled');

  // Kept as a function because leaving is tried twice: first the question is declined and the
  // roster stays, then the changes are discarded.
  const leave = () => press(button('Volver a cargar archivo'));
  await leave();
  await press(button('Seguir editando'));
  await expect.element(start).toBeVisible();
  await discardChanges(leave);
  await expectText('Cargar Archivo');
});

const HEADERS = 'nombre,tipo_membresia,fecha_inscripcion,fecha_vencimiento';

test('a roster with a title above its headers is read, and what it writes as a day is shown in the editor', async () => {
  installFakeServer({});
  await renderScreen(<MemberImportPage />, { rows: ROWS });
  await giveBytes(`Padrón 2026\n\nnombre,tipo_membresia\nAna Ruiz,Mensual`);
  await expectText(
    'Faltan las columnas «fecha_inscripcion» y «fecha_vencimiento». Descarga la plantilla y copia tus datos en ella.',
  );
  await giveBytes(`Padrón 2026\n\n${HEADERS},Tel\nAna Ruiz,Mensual,2024-03-01,02/01/2027,4481234567`);
  await expectText('Vista Previa - 1 registros cargados');
  await expectText('Se ignoró la columna «Tel»: no es de la plantilla');
  // Row 4 counts the title, the blank line and the headers above it.
  await press(button('Editar la fila 4'));
  await expectText('El formato de fecha debe ser YYYY-MM-DD. El archivo dice «02/01/2027»');
  // A year of one digit stands in the field meanwhile.
  const expiry = page.getByLabelText('Fecha de Vencimiento');
  // Clicks near the left edge so that typing begins in the first part of the date. Day and month
  // are both 05, so it doesn't matter which of them the browser asks for first.
  await expiry.click({ position: { x: 20, y: 20 } });
  await userEvent.keyboard('05052027');
  await expect.element(expiry).toHaveValue('2027-05-05');
});

test('a roster of another program is read without its marks, and tells that its dates may be swapped', async () => {
  installFakeServer({});
  await renderScreen(<MemberImportPage />, { rows: ROWS });
  // Three ways of writing cells: as a formula around a text, with a leading apostrophe, and dates
  // with the month first and a time. The marks of the first two are taken off, so only Eva's row
  // has an error.
  await giveBytes(
    [
      HEADERS,
      '"=""Ana Ruiz""",="Mensual",="2024-03-01",="2027-02-01"',
      "'Luis Cruz,'Mensual,'2024-03-02,'2027-02-02",
      'Eva Sosa,Mensual,03/15/2024 10:30,02/15/2027 10:30',
    ].join('\n'),
  );
  await expectText('Vista Previa - 3 registros cargados');
  await expectText('Ana Ruiz');
  await expectText('1 errores');
  await expectText(
    'El archivo trae fechas con el mes primero («03/15/2024»). En las demás, Excel pudo cambiar el día por el mes: revísalas antes de importar.',
  );
});

test('in a gym without plans the review says that they come first', async () => {
  installFakeServer({});
  // Rendered without rows, so the gym has no plans to compare the file with.
  await renderScreen(<MemberImportPage />);
  await giveBytes(`${HEADERS}\nAna Ruiz,Mensual,2024-03-01,2027-01-02`);
  await expectText(/^Todavía no hay planes activos/);
});

test('what can not begin says why: no right, no plans to compare with, no readable file', async () => {
  installFakeServer({});
  const refused = await renderScreen(<MemberImportPage />, { grants: {} });
  await expectText('Sin permisos');
  // Taken down before the next screen is rendered, so that the two don't stand in the document
  // together.
  await refused.unmount();

  const { replica } = await renderScreen(<MemberImportPage />, { rows: ROWS, unreadable: ['memberships'] });
  await expectText('Error al cargar datos');
  // Makes the plans readable again, after which a retry must lead on to the upload.
  replica.repair();
  retryRead();
  // The name ends in .csv but the content is no sheet, so it must be refused for what it holds.
  await giveBytes('GIF89a\0\0\0');
  await expectText('Error al leer el archivo Excel: el archivo no es una hoja de cálculo');
  // Headers without a row under them count as an empty file.
  await giveBytes('nombre,email\n');
  await expectText('El archivo está vacío o no tiene datos válidos');
});
