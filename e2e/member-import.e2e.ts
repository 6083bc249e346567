/** A gym moves in: its roster comes from a spreadsheet. */
import { expect, test } from 'vitest';
import { addDaysToDay, todayInZone } from '@/common/days/calendar-days';
import { openGym } from './gym';

/**
 * The texts below depend on this number: 25 rows go out as 10, 10 and 5, so losing the second
 * answer leaves 10 to retry. More than 26 would also run out of letters for the surnames.
 */
const COUNT = 25;

const roster = [
  'nombre,email,telefono,fecha_inscripcion,tipo_membresia,fecha_vencimiento',
  ...Array.from({ length: COUNT }, (_, at) => {
    const letter = String.fromCharCode(65 + at);
    // Rows 0, 5, 10, 15 and 20 have no e-mail, so those five have to be recognised by something
    // else on the second import.
    const email = at % 5 === 0 ? '' : `mudanza${at}@correo.example`;
    const expiry = addDaysToDay(todayInZone('UTC'), 20);
    // Adding 10 keeps the suffix at two digits: the phones run from 4480001010 to 4480001034, ten
    // digits each and none twice.
    return `Mudanza ${letter}${letter} Del Valle,${email},44800010${10 + at},2024-03-01,Mensual,${expiry}`;
  }),
].join('\n');

test('a roster comes in once although an answer was lost, and is recognised when it is exported and read again', async () => {
  const { page, store, rows, goTo, menu, see } = await openGym({ members: 40, as: 'gerencia' });
  const membersBefore = store.get<{ count: number }>('SELECT COUNT(*) AS count FROM members')!.count;

  await goTo('#/admin/member-import');
  await see('Cargar Archivo');
  await page
    .locator('input[type=file]')
    .setInputFiles({ name: 'padron.csv', mimeType: 'text/csv', buffer: Buffer.from(roster) });
  await see(`${COUNT} válidos`);

  // The second of three batches arrives, but its answer doesn't.
  let batches = 0;
  await page.route('**/members/import-batch', async (route) => {
    // The request goes through to the backend first, so its rows are stored before the answer is
    // dropped.
    const response = await route.fetch();
    // Just the second request loses its answer. The count goes on rising, so the retry and the
    // later import of the exported file are answered normally.
    return ++batches === 2 ? route.abort() : route.fulfill({ response });
  });
  await page.getByRole('button', { name: `Importar ${COUNT} Registros` }).click();
  await see('Hay filas sin confirmar: reintenta');
  await page.getByRole('button', { name: 'Reintentar 10 filas' }).click();
  await see('Importación terminada');
  // The retried rows count as imported, not as skipped, although the backend already had them.
  await see(`${COUNT} importados · 0 omitidos (no son fallos)`);

  // The sheet says Mudanza; the import stores names in capitals.
  const imported = store.all<{ last_name: string; plans: number }>(
    `SELECT u.last_name, (SELECT COUNT(*) FROM membership_history p WHERE p.user_id = u.id) AS plans
      FROM members m JOIN "USERS" u ON u.id = m.user_id WHERE u.name = 'MUDANZA'`,
  );
  // 25 different surnames, one plan each and 25 more members in total: together these rule out
  // that the repeated batch added a row or a second plan.
  expect(new Set(imported.map((member) => member.last_name)).size).toBe(COUNT);
  expect(imported.every(({ plans }) => plans === 1)).toBe(true);
  expect(store.get('SELECT COUNT(*) AS count FROM members')).toEqual({ count: membersBefore + COUNT });

  // The new members come back by sync; the exported file is caught on its way to the save dialog.
  await expect
    .poll(() => rows(`SELECT COUNT(*) AS count FROM "USERS" WHERE name = 'MUDANZA'`))
    .toEqual([{ count: COUNT }]);
  // The original function still runs and returns its address, so the export goes on as usual while
  // the page keeps the blob.
  await page.evaluate(() => {
    const create = URL.createObjectURL.bind(URL);
    URL.createObjectURL = (blob) => {
      if (blob instanceof Blob) Object.assign(window, { savedFile: blob });
      return create(blob);
    };
  });
  await menu('Socios').click();
  await page.getByRole('button', { name: 'Más acciones' }).click();
  await page.getByRole('menuitem', { name: 'Exportar padrón' }).click();
  await page.waitForFunction(() => 'savedFile' in window);

  await goTo('#/admin/member-import');
  await see('Cargar Archivo');
  await page.evaluate(() => {
    const input = document.querySelector<HTMLInputElement>('input[type=file]')!;
    // Script can't build a file list directly; a DataTransfer supplies one. The blob lives in the
    // page, so the file is made there as well.
    const given = new DataTransfer();
    given.items.add(new File([(window as unknown as { savedFile: Blob }).savedFile], 'padron.xlsx'));
    input.files = given.files;
    // Assigning files fires no event, so the page would not notice the new file without this one.
    input.dispatchEvent(new Event('change', { bubbles: true }));
  });
  await see('0 válidos');
  await see(`${COUNT} advertencias`);
  // The button counts rows with warnings too: 0 valid and 25 warned make 25. The import then skips
  // them all.
  await page.getByRole('button', { name: `Importar ${COUNT} Registros` }).click();
  await see(`0 importados · ${COUNT} omitidos (no son fallos)`);
  expect(store.get('SELECT COUNT(*) AS count FROM members')).toEqual({ count: membersBefore + COUNT });
});
