/*
 * Renders the toasts over a replica filled with refusals and reads from the page what a user is
 * told. Whatever the first read finds is only counted in one summary, so the tests that begin with
 * old refusals wait for that summary before they sync more rows; a row that came in earlier would
 * be counted instead of told. Later rows get a notice of their own, whose text, button and
 * duration depend on the current path and on whether the user may open the page of sync errors.
 */
import { expect, test } from 'vitest';
import { installFakeServer } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import type { TestRow } from '@/common/testing/test-rows';
import { SyncErrorsPage } from '../sync-errors-page';
import { SyncRejectionToasts } from './sync-rejection-toasts';

/**
 * Created n seconds after the epoch, so a higher number is a newer refusal.
 */
const refusal = (n: number): TestRow<'uploadDeadLetters'> => ({
  id: `d${n}`,
  status_code: 409,
  table_name: 'sales',
  op_type: 'PUT',
  row_id: `s${n}`,
  error_message: `POST https://api.test/sales → 409: {"message":"Turno ${n} cerrado"}`,
  created_at: new Date(n * 1000).toISOString(),
});

test('25 old refusals are told once; later only what is new, not what moves up; the notice leads to the page', async () => {
  const screen = await renderScreen(<SyncRejectionToasts />, {
    rows: { uploadDeadLetters: Array.from({ length: 25 }, (_, n) => refusal(n)) },
    path: '/members',
  });
  const { replica, history } = screen;
  const told = () => [...document.querySelectorAll('[data-toasts] h2')].map((title) => title.textContent);

  // The query stops at 20 rows, so of the 25 only d24 down to d5 are counted, and d5's time
  // becomes the limit for what is old.
  await expect.poll(told).toEqual(['Hay 20 cambio(s) rechazado(s) por el servidor pendientes de revisión.']);
  // With d24 gone, d4 moves up into the 20 rows. Its id is unknown, but its 4 seconds lie before
  // the 5 of d5, so it must stay untold.
  await replica.sync({ uploadDeadLetters: [{ id: 'd24', status: 'discarded' }] });
  await replica.sync({ uploadDeadLetters: [refusal(30)] });
  // Two are the summary and d30; a third would be d4.
  await expect.poll(told).toHaveLength(2);
  expect(told()[0]).toBe('No se pudo crear la venta.');
  await expect.element(screen.getByText('Turno 30 cerrado').first()).toBeVisible();

  await screen.getByText('Revisar').first().click();
  expect(history).toEqual(['/members', '/admin/sync-errors']);
  await expect.poll(told).toEqual([]);
});

test('on the page itself a notice covers no button, leads nowhere and takes the place of the earlier ones', async () => {
  installFakeServer({ 'GET /sync-telemetry/drops': () => [] });
  const { replica, navigate, ...screen } = await renderScreen(
    <>
      <SyncRejectionToasts />
      <SyncErrorsPage />
    </>,
    { rows: { uploadDeadLetters: [refusal(1)] }, path: '/members' },
  );
  const notices = screen.getByLabelText('Avisos');
  await expect.element(notices.getByText('Hay 1 cambio(s)')).toBeVisible();
  navigate('/admin/sync-errors');
  await expect.element(notices.getByText('Hay 1 cambio(s)')).not.toBeInTheDocument();

  await replica.sync({ uploadDeadLetters: [refusal(2)] });
  await expect.element(notices.getByText('Turno 2 cerrado')).toBeVisible();
  expect(notices.getByText('Revisar').query()).toBeNull();
  // Compares real positions on the screen: the notices must end above the first retry button.
  const retry = screen.getByRole('button', { name: 'Reintentar' }).first().element().getBoundingClientRect();
  expect(notices.element().getBoundingClientRect().bottom).toBeLessThan(retry.top);
});

test('of a person whom another desk had registered, the notice tells what was sold to them and what to do', async () => {
  const { replica, ...screen } = await renderScreen(<SyncRejectionToasts />, {
    rows: {
      uploadDeadLetters: [refusal(1)],
      sales: [{ id: 'sale-12345678', user_id: 'u1', total: 5400, status: 'COMPLETED' }],
    },
  });
  await expect.element(screen.getByText('Hay 1 cambio(s)').first()).toBeVisible();
  const ops = [
    { table: 'USERS', op: 'PUT', id: 'u1', opData: { name: 'Ana', last_name: 'Ruiz' } },
    { table: 'members', op: 'PUT', id: 'm1', opData: {} },
  ];
  const ofMember = { table_name: 'members', row_id: 'm1' };
  // The refused PUT of u1 among the operations makes this a refused person, so the sales of u1 are
  // looked up for the text.
  await replica.sync({ uploadDeadLetters: [{ ...refusal(2), ...ofMember, ops_json: JSON.stringify(ops) }] });
  // The terminals' answer about somebody who isn't there.
  await replica.sync({ uploadDeadLetters: [{ ...refusal(3), ...ofMember, op_type: 'PATCH' }] });
  // Shows that the PATCH before it was passed over: m1 belongs to a refused creation that is still
  // pending. Without this later notice, the absence of one for d3 could just mean that it hadn't
  // arrived yet.
  await replica.sync({ uploadDeadLetters: [refusal(4)] });
  await expect
    .element(screen.getByText(/^Cliente: Ana Ruiz\./).first())
    .toHaveTextContent(
      'Lo que se le cobró (venta #12345678 de $5,400.00) queda para «Cliente general»: anula la venta y cóbrala de nuevo a la persona que ya existe.',
    );
  const told = () => [...document.querySelectorAll('[data-toasts] h2')].map((title) => title.textContent);
  await expect
    .poll(told)
    .toEqual(['No se pudo crear la venta.', 'No se pudo crear el socio.', expect.stringContaining('Hay 1 cambio(s)')]);
});

// The advice to ask somebody stands in the summary as well as in the notice of a single refusal,
// so it appears whichever of them tells this one.
test("whoever can't open the page is told whom to ask, instead of being led there", async () => {
  const { replica, ...screen } = await renderScreen(<SyncRejectionToasts />, { grants: { sales: 'on' } });
  await replica.sync({ uploadDeadLetters: [refusal(1)] });
  await expect.element(screen.getByText(/Pide a quien administra/).first()).toBeVisible();
  expect(screen.getByText('Revisar', { exact: true }).query()).toBeNull();
});
