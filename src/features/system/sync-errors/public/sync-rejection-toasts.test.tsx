import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { Router } from 'wouter';
import { memoryLocation } from 'wouter/memory-location';
import { createFakeReplica, rowsOf } from '@/common/testing/fake-replica';
import { Toaster } from '@/common/ui/feedback/toaster';
import { SyncRejectionToasts } from './sync-rejection-toasts';

/** The newest 20 of those that are pending, as the replica answers. */
const newest = (pending: readonly number[]) =>
  pending
    .toSorted((a, b) => b - a)
    .slice(0, 20)
    .map((n) => ({
      id: `d${n}`,
      status_code: 409,
      table_name: 'sales',
      op_type: 'PUT',
      row_id: `s${n}`,
      error_message: `POST https://api.test/sales → 409: {"message":"Turno ${n} cerrado"}`,
      created_at: new Date(n * 1000).toISOString(),
    }));

test('25 old refusals are told once; later only what is new, not what moves up; the notice leads to the page', async () => {
  const replica = createFakeReplica(() => rowsOf());
  const { hook, history } = memoryLocation({ path: '/members', record: true });
  const screen = await render(
    <Router hook={hook}>
      <Toaster>
        <SyncRejectionToasts />
      </Toaster>
    </Router>,
    { wrapper: replica.wrapper },
  );
  const told = () => [...document.querySelectorAll('[data-toasts] h2')].map((title) => title.textContent);

  const pending = Array.from({ length: 25 }, (_, n) => n);
  replica.push(newest(pending));
  await expect.poll(told).toEqual(['Hay 20 cambio(s) rechazado(s) por el servidor pendientes de revisión.']);
  replica.push(newest(pending.filter((n) => n !== 24)));
  replica.push(newest([...pending.filter((n) => n !== 24), 30]));
  await expect.poll(told).toHaveLength(2);
  expect(told()[0]).toBe('No se pudo crear la venta.');
  await expect.element(screen.getByText('Turno 30 cerrado').first()).toBeVisible();

  await screen.getByText('Revisar').first().click();
  expect(history).toEqual(['/members', '/admin/sync-errors']);
  await expect.poll(told).toEqual([]);
});
