import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { page } from 'vitest/browser';
import { createFakeReplica, rowsOf } from '@/common/testing/fake-replica';
import { signInWith } from '@/common/testing/fake-session';
import { Toaster } from '@/common/ui/feedback/toaster';
import { errorResult } from '@main/bridge/envelope';
import { DaySalesPage } from './day-sales-page';

const CURRENT_SESSION = "s.status IN ('OPEN', 'PAUSED')";
const session = {
  id: 's',
  user_id: 'u1',
  branch_id: 'b1',
  register_id: 'MAIN-REGISTER',
  status: 'PAUSED',
  opening_balance: 500,
  opened_at: '2026-03-10T14:00:00.000Z',
};

/** What the replica answers to the question for the current session. */
async function showPage(
  current: ReturnType<typeof rowsOf> | ReturnType<typeof errorResult>,
  branchId: string | null = 'b1',
) {
  signInWith('all', { currentGymContext: { gymId: 'g1', branchId, role: 'cashier' } as never });
  const replica = createFakeReplica((sql) => (sql.includes(CURRENT_SESSION) ? current : rowsOf()));
  await render(
    <Toaster>
      <DaySalesPage />
    </Toaster>,
    { wrapper: replica.wrapper },
  );
}

const button = (name: string) => page.getByRole('button', { name });

test('while nobody knows whether a session is open, none can be opened', async () => {
  await showPage(errorResult('DB_ERROR', 'disk I/O error'));
  await expect.element(page.getByText('No se pudieron leer los datos del corte')).toBeVisible();
  expect(button('Abrir Corte de Caja').query()).toBeNull();
});

test('the own paused session is resumed, and no second one opened beside it', async () => {
  await showPage(rowsOf(session));
  await expect.element(page.getByText('Ya tienes un corte de caja sin cerrar (Pausada)')).toBeVisible();
  await expect.element(button('Reanudar')).toBeVisible();
  await button('Abrir Corte de Caja').click();
  await expect.element(page.getByText(/Ciérralo antes de abrir otro: el servidor/).first()).toBeVisible();
  expect(page.getByText('Balance Inicial', { exact: true }).query()).toBeNull();
});

test("a colleague's paused session stands in nobody's way", async () => {
  await showPage(rowsOf({ ...session, user_id: 'u2' }));
  await button('Abrir Corte de Caja').click();
  await expect.element(page.getByText('Balance Inicial', { exact: true })).toBeVisible();
  expect(button('Reanudar').query()).toBeNull();
});

test('an account without a branch is told whom to ask', async () => {
  await showPage(rowsOf(), null);
  await button('Abrir Corte de Caja').click();
  await expect.poll(() => page.getByText('Usuario sin sucursal asignada').elements().length).toBeGreaterThan(1);
});
