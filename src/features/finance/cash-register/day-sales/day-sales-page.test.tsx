/*
 * Checks what the day's sales page offers when no session is running: opening one, resuming a
 * paused one, or neither while the data can't be read. Each test sets up the replica's rows or its
 * sync state, renders the page or its `NoOpenSessionView`, and acts through the visible buttons.
 * Checks with `query()` look once and don't wait, so they come after an awaited text that shows
 * the screen has settled.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderScreen } from '@/common/testing/render-screen';
import { openTestReplica, replicaWithStatus } from '@/common/testing/test-replica';
import type { TestRow } from '@/common/testing/test-rows';
import { DaySalesPage } from './day-sales-page';
import { NoOpenSessionView } from './no-open-session-view';

/**
 * Belongs to u1, the user the screens run as; tests change the owner or the status by spreading
 * over it.
 */
const session: TestRow<'cashRegisterSessions'> = {
  id: 's',
  user_id: 'u1',
  branch_id: 'b1',
  register_id: 'MAIN-REGISTER',
  status: 'PAUSED',
  opening_balance: 500,
  opened_at: '2026-03-10T14:00:00.000Z',
};

const button = (name: string) => page.getByRole('button', { name });

test('while nobody knows whether a session is open, none can be opened', async () => {
  await renderScreen(<DaySalesPage />, { unreadable: ['cashRegisterSessions'] });
  await expect.element(page.getByText('No se pudieron leer los datos del corte')).toBeVisible();
  // Offering the button here could open a second session beside one that couldn't be read.
  expect(button('Abrir Corte de Caja').query()).toBeNull();
});

test('the own paused session is resumed, and no second one opened beside it', async () => {
  await renderScreen(<DaySalesPage />, { rows: { cashRegisterSessions: [session] } });
  await expect.element(page.getByText('Ya tienes un corte de caja sin cerrar (Pausada)')).toBeVisible();
  await expect.element(button('Reanudar')).toBeVisible();
  // The button stays clickable and answers with the reason, in place of the form for the opening
  // balance.
  await button('Abrir Corte de Caja').click();
  await expect.element(page.getByText(/Ciérralo antes de abrir otro: el servidor/).first()).toBeVisible();
  expect(page.getByText('Balance Inicial', { exact: true }).query()).toBeNull();
});

test("a colleague's paused session blocks nobody", async () => {
  // Same row with another owner: only the user decides whether it counts, even in the same branch
  // and register.
  await renderScreen(<DaySalesPage />, { rows: { cashRegisterSessions: [{ ...session, user_id: 'u2' }] } });
  await button('Abrir Corte de Caja').click();
  await expect.element(page.getByText('Balance Inicial', { exact: true })).toBeVisible();
  expect(button('Reanudar').query()).toBeNull();
});

test('a negative opening balance is refused and writes nothing', async () => {
  const { replica } = await renderScreen(<DaySalesPage />);
  await button('Abrir Corte de Caja').click();
  await userEvent.type(page.getByLabelText('Balance Inicial'), '-1{Enter}');
  await expect.element(page.getByText('El balance no puede ser negativo')).toBeVisible();
  // The message alone wouldn't prove that the refused value stayed out of the replica.
  expect(await replica.writes()).toEqual([]);
});

test('an account without a branch is told whom to ask', async () => {
  await renderScreen(<DaySalesPage />, { session: { currentGymContext: { gymId: 'g1', branchId: null, role: null } } });
  await button('Abrir Corte de Caja').click();
  // The text has to appear in more than one place; `elements()` doesn't wait, hence the poll.
  await expect.poll(() => page.getByText('Usuario sin sucursal asignada').elements().length).toBeGreaterThan(1);
});

test('the history says that it is loading, not that it is empty', async () => {
  const replica = await openTestReplica({ cashRegisterSessions: [{ ...session, status: 'CLOSED', total_sales: 75 }] });
  // Held before rendering, so that the first read is still pending when the screen appears. Held
  // later, the rows could already be there and the loading text gone.
  const resume = replica.holdReads();
  await renderScreen(<NoOpenSessionView paused={null} />, { replica });
  await expect.element(page.getByText('Cargando historial...')).toBeVisible();
  expect(page.getByText('No hay historial').query()).toBeNull();
  resume();
  // The `total_sales` of 75 shows that the held read went through after all.
  await expect.element(page.getByRole('cell', { name: '$75.00' })).toBeVisible();
});

test("while the replica holds a colleague's rows, nobody is told that they never opened a drawer", async () => {
  // Initialized but not yet synced, with rows of u2: an empty result for u1 proves nothing here,
  // so the view must say that the sessions haven't arrived.
  const replica = await replicaWithStatus({ initialized: true, hasSynced: false, rowsOf: 'u2' });
  await renderScreen(<NoOpenSessionView paused={null} />, {
    replica,
    session: { isSuperAdmin: false, permissions: [], accessGrants: {} },
  });
  await expect.element(page.getByText('Tus cortes aún no llegan a esta computadora')).toBeVisible();
  await expect.element(page.getByText(/si ya tienes un corte abierto aquí o en otra caja/)).toBeVisible();
});
