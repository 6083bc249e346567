/*
 * Works the whole loans page in a browser, the way the front desk would, against a fake server and
 * a replica filled from `rows`. Answers are listed by method and path, and the recorded requests
 * show afterwards what was really sent. The replica changes only through `sync`, so a confirmed
 * write does not alter the lists by itself. This lets a test stage a desk that still sees old
 * data.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { setPreviewLabel } from '@/common/preview/preview-writes';
import { installFakeServer, lostAnswer, refusal, writesOf } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, field, openTab } from '@/common/testing/screen-actions';
import type { TestRows } from '@/common/testing/test-rows';
import { LoansPage } from './loans-page';

const towel = { id: 'towel', branch_id: 'b1', name: 'Toalla', item_type: 'TOWEL' as const };
/**
 * One of five towels is out, which fits the single loan, and its due date is long past. The only
 * belt is out too, so it is in the catalogue but cannot be lent.
 */
const rows: TestRows = {
  users: [{ id: 'ana', name: 'Ana', last_name: 'Ruiz' }],
  loanItems: [
    { ...towel, total_quantity: 5, available_quantity: 4 },
    { id: 'belt', branch_id: 'b1', name: 'Cinturón', item_type: 'EQUIPMENT', total_quantity: 1, available_quantity: 0 },
  ],
  memberLoans: [
    {
      id: 'loan',
      branch_id: 'b1',
      loan_item_id: 'towel',
      user_id: 'ana',
      loaned_at: '2026-01-02 18:00:00+00',
      expected_return_date: '2026-01-03 05:59:59+00',
      condition_when_loaned: 'GOOD',
    },
  ],
};

test('a damaged return needs its notes, and after a lost answer it is registered once', async () => {
  // Kept in a variable because the test swaps the answer between two clicks.
  const answers: Parameters<typeof installFakeServer>[0] = { 'POST /member-loans/loan/return': lostAnswer };
  const requests = installFakeServer(answers);
  await renderScreen(<LoansPage />, { rows });
  await expectText('Vencido');
  await button('Devolver').click();
  await expectNoText('Condición Modificada');
  await field('Condición al Devolver *').click();
  expect(page.getByRole('option', { name: 'Perdido' }).query()).toBeNull();
  await page.getByRole('option', { name: 'Dañado' }).click();
  await expectText('Artículo Dañado');
  // Without notes the form itself must stop the return, so no write may have been recorded yet.
  await button('Registrar Devolución').click();
  await expectText('Describe los daños encontrados');
  expect(writesOf(requests)).toEqual([]);

  await field('Notas (Requeridas)').fill('Rota');
  await button('Registrar Devolución').click();
  await expectText('No se pudo registrar la devolución');
  answers['POST /member-loans/loan/return'] = () => ({ id: 'loan' });
  await button('Registrar Devolución').click();
  await expectText('Devolución registrada correctamente');
  // The retry has to equal the first request completely, so that a server which did process the
  // lost one can recognise the repetition.
  const [first, second] = writesOf(requests);
  expect(second).toEqual(first);
  expect(first!.body).toEqual({ conditionWhenReturned: 'DAMAGED', returnNotes: 'Rota', returnedByUserId: 'u1' });

  // Another desk was faster.
  answers['POST /member-loans/loan/return'] = () =>
    refusal(409, 'Este préstamo ya estaba devuelto.', { code: 'LOAN_RETURNED' });
  // The loan is still listed because nothing has been synced. This time the refusal closes the
  // dialog, since trying again is pointless, whereas the lost answer left it open for a second
  // press.
  await button('Devolver').click();
  await button('Registrar Devolución').click();
  await expectText('Este préstamo ya estaba devuelto.');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

test('only what is on the shelf can be lent', async () => {
  const requests = installFakeServer({ 'POST /member-loans': () => ({ id: 'new' }) });
  await renderScreen(<LoansPage />, { rows });
  await button('Nuevo Préstamo').click();
  await expectText('Debes seleccionar un miembro');
  await page.getByPlaceholder(/Buscar usuario/).fill('Ana');
  await page.getByRole('option', { name: /Ana Ruiz/ }).click();
  await button('Registrar Préstamo').click();
  await expectText('Debes seleccionar un artículo');
  await field('Artículo *').click();
  const towelOption = page.getByRole('option', { name: 'Toalla - Disponibles: 4/5' });
  // `all()` does not wait, so the towel must be visible before the options are counted. One option
  // proves that the belt, with 0 available, is left out.
  await expect.element(towelOption).toBeVisible();
  expect(page.getByRole('option').all()).toHaveLength(1);
  await towelOption.click();
  await button('Registrar Préstamo').click();
  await expectText('Préstamo registrado correctamente');
  // Matching against an array also fixes its length: the earlier press without an item sent
  // nothing.
  expect(writesOf(requests)).toMatchObject([{ body: { loanItemId: 'towel', userId: 'ana', loanedByUserId: 'u1' } }]);
});

test('an edit leaves the shelf count alone unless it was typed', async () => {
  const requests = installFakeServer({
    'PATCH /loan-items/towel': () => ({ id: 'towel' }),
    'DELETE /loan-items/towel': () => refusal(409, 'No se puede eliminar: tiene 1 préstamo(s) sin devolver.'),
  });
  const { replica } = await renderScreen(<LoansPage />, { rows });
  await openTab('Artículos');
  await button('Editar Toalla').click();
  // While the preview label is set, saving is refused and the dialog stays open. The label
  // outlives the screen, so it is also cleared when the test ends early; otherwise it would block
  // writes in later tests.
  setPreviewLabel('Cajero');
  onTestFinished(() => setPreviewLabel(null));
  await button('Actualizar').last().click();
  await expectText(/Estás viendo la app como «Cajero»/);
  setPreviewLabel(null);
  // A total of 3 is below the 4 on the shelf, so the form refuses it without a request.
  await field('Cantidad Total *').fill('3');
  await button('Actualizar').last().click();
  await expectText('La cantidad disponible no puede ser mayor a la cantidad total');
  await field('Cantidad Total *').fill('6');
  // Another loan arrives while the dialog is open: the shelf count drops from 4 to 3, but the form
  // still holds 4.
  await replica.sync({ loanItems: [{ id: 'towel', available_quantity: 3 }] });
  await button('Actualizar').last().click();
  await expectText('Artículo actualizado correctamente');
  expect(writesOf(requests)).toMatchObject([{ body: { totalQuantity: 6 } }]);
  // `toMatchObject` tolerates extra fields, so the keys are compared separately; an
  // `availableQuantity` of 4 in the body would undo the loan.
  expect(Object.keys(writesOf(requests)[0]!.body)).toEqual(['totalQuantity']);

  await button('Eliminar Toalla').click();
  await button('Eliminar').click();
  await expectText('No se puede eliminar: tiene 1 préstamo(s) sin devolver.');
});

test('a loan without anything to lend says where articles are added', async () => {
  await renderScreen(<LoansPage />, {});
  await button('Nuevo Préstamo').click();
  await expectText(/Se agregan en la pestaña Artículos/);
});
