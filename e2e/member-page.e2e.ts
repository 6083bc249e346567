/** The member's page in the real window: changes reach the backend, and documents are signed in the signing window. */
import { expect, test } from 'vitest';
import { joinWindow } from '../scripts/open-desk.mjs';
import { openGym } from './gym';

test("reception corrects a member's data and has the documents signed on the desk's screen", async () => {
  const { store, desk, page, menu, press, type, see, focused, unsent } = await openGym({
    members: 60,
    as: 'recepcion',
  });
  // The newest member who has a number to search by and no signature yet; with an earlier
  // signature, the pending notice expected below might not appear.
  const member = store.get<{ id: string; number: string }>(
    `SELECT id, member_number AS number FROM members WHERE member_number IS NOT NULL
       AND id NOT IN (SELECT member_id FROM member_document_signatures) ORDER BY rowid DESC`,
  )!;
  /** Ends when the last tab has gone: until then, its buttons are still there. */
  const openTab = async (name: string) => {
    await page.getByRole('tab', { name }).click();
    await page.getByRole('tabpanel', { name }).waitFor();
    await expect.poll(() => page.getByRole('tabpanel').count()).toBe(1);
  };
  const click = (name: string) => page.getByRole('button', { name }).click();

  await menu('Socios').click();
  await page.getByPlaceholder('Buscar...').fill(member.number);
  await page.getByRole('row', { name: member.number }).getByRole('link').click();
  await see('Firma pendiente');

  await openTab('Personal');
  await click('Editar información');
  await focused('Nombre');
  // Selects the old first name, so that typing replaces it. The heading then has to start with the
  // new name and a space, with the surname after it.
  await press('Control+a');
  await type('Zoraida');
  await press('Enter');
  await page.getByRole('heading', { level: 1, name: /^Zoraida / }).waitFor();
  // Saving gives the focus back to the button that opened the form.
  await focused('Editar información');

  // This tab has an edit button of the same name as the last one, so openTab's wait for a single
  // panel keeps the next click unambiguous.
  await openTab('Salud');
  await click('Editar información');
  await page.getByRole('checkbox', { name: 'Asma' }).click();
  await page.getByLabel('Peso (kg)').fill('72.5');
  await press('Enter');
  // Read from the backend, not the page: the conditions arrive as JSON text and the weight as a
  // number.
  await expect
    .poll(() => store.get('SELECT health_conditions, weight FROM members WHERE id = ?', member.id))
    .toEqual({ health_conditions: '["Asma"]', weight: 72.5 });

  await openTab('Documentos');
  await click('Pedir firma');
  await click('Abrir en esta pantalla');
  // Looks through all pages of all contexts on every call, because the signing window opens a
  // little after the click; until then the result is undefined and the poll repeats.
  const findSigning = async () =>
    (await joinWindow(desk.userData))
      .contexts()
      .flatMap((context) => context.pages())
      .find((candidate) => candidate.url().includes('/firma#'));
  await expect.poll(findSigning).toBeDefined();
  const signing = (await findSigning())!;
  await signing.getByText('Reglamento interno.pdf').waitFor();
  await signing.getByText('Pruebas de la ventana de firma').click();
  // The signing window may not open further windows; its own test control tries to and reports the
  // block.
  await signing.getByRole('button', { name: 'Abrir otra ventana' }).click();
  await signing.getByText('Ventana bloqueada').waitFor();
  const pad = signing.getByRole('img', { name: 'Recuadro para firmar' });
  // Source and target are the same element, so the drag is one stroke inside the pad, from (30,
  // 30) to (200, 90).
  await pad.dragTo(pad, { sourcePosition: { x: 30, y: 30 }, targetPosition: { x: 200, y: 90 } });
  // Without exact, Playwright would accept any button whose name merely contains this word.
  await signing.getByRole('button', { name: 'Firmar', exact: true }).click();

  await see('Firmado ✓');
  await click('Cerrar');
  // One signature yields three PDFs to download. Once they are there, the pending notice can be
  // checked without polling.
  await expect.poll(() => page.getByRole('button', { name: 'Descargar PDF' }).count()).toBe(3);
  expect(await page.getByText('Firma pendiente').count()).toBe(0);
  expect(await unsent()).toEqual({ waiting: 0, refused: 0 });
});
