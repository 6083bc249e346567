import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { openTestReplica } from '@/common/testing/test-replica';
import { CloseCashSessionDialog } from './close-cash-session-dialog';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const amount = page.getByLabelText('¿Cuánto efectivo hay en el cajón?');

async function openClosing(options: ScreenOptions) {
  const screen = await renderScreen(<CloseCashSessionDialog sessionId="s" onClose={() => {}} />, options);
  await expect.element(amount).toBeVisible();
  return screen;
}

async function countAs(pesos: string) {
  await amount.fill(pesos);
  await userEvent.keyboard('{Enter}');
}

test('the first count stays in the notes, whoever empties it and counts again later', async () => {
  const replica = await openTestReplica({
    cashRegisterSessions: [
      {
        id: 's',
        user_id: 'u1',
        branch_id: 'b1',
        status: 'OPEN',
        opening_balance: 1000,
        opened_at: '2026-03-10T14:00:00Z',
      },
    ],
  });
  const first = await openClosing({ replica });
  await countAs('900');
  await button('Volver a contar').click();
  await button('Limpiar conteo').click();
  await button('Vaciar').click();
  await countAs('950');
  await expect.element(page.getByText('Faltan $50.00 en el cajón')).toBeVisible();
  await first.unmount();

  await openClosing({ replica, session: { user: { id: 'u2', name: 'Beto' } as never } });
  await expect.element(page.getByText('Retomamos el conteo de las')).toBeVisible();
  await countAs('1000');
  await button('Cerrar corte').click();
  await expect.element(page.getByText('Corte cerrado')).toBeVisible();
  expect(await replica.rows('cashRegisterSessions')).toMatchObject([
    { closing_notes: 'Contado: $1,000.00 / Esperado: $1,000.00\n1er conteo: $900.00' },
  ]);
  expect(localStorage.getItem('cash-cut:first-counts')).toBe('[]');
});
