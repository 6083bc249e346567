/*
 * Renders the card with orders in different states and checks which can be received, and in what
 * order, before and after one of them arrives.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { installFakeServer } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { button } from '@/common/testing/screen-actions';
import type { TestRow } from '@/common/testing/test-rows';
import { OrdersToReceiveCard } from './orders-to-receive-card';

const AT = '2026-03-09T16:00:00Z';
/**
 * Orders count as sent unless a test says otherwise; the changes come last so that a null sent_at
 * wins.
 */
const order = (folio: number, changes: TestRow<'purchaseOrders'>): TestRow<'purchaseOrders'> => ({
  id: `o${folio}`,
  folio,
  branch_id: 'b1',
  requested_at: AT,
  sent_at: AT,
  ...changes,
});

// A declined date alone does not remove an order: 3 and 4 moved on and stay, while 2 is still just
// requested and drops out. 5 is cancelled and 6 was never sent.
test('what may still be delivered is listed, also when its supplier had declined it, the shipped orders first', async () => {
  installFakeServer({});
  const { replica } = await renderScreen(<OrdersToReceiveCard />, {
    rows: {
      purchaseOrders: [
        order(1, { status: 'REQUESTED' }),
        order(2, { status: 'REQUESTED', declined_at: AT }),
        order(3, { status: 'PREPARING', declined_at: AT }),
        order(4, { status: 'SHIPPED', declined_at: AT }),
        order(5, { status: 'CANCELLED', declined_at: AT }),
        order(6, { status: 'PENDING_APPROVAL', sent_at: null }),
      ],
    },
  });
  // Reads the last digit of each label in page order, so folios here must stay below ten.
  const listed = () =>
    page
      .getByRole('button', { name: /^Recibir P-/ })
      .elements()
      .map((element) => element.getAttribute('aria-label')!.slice(-1))
      .join('');
  await expect.element(button('Recibir P-0004')).toBeVisible();
  await expect.poll(listed).toBe('431');
  await replica.sync({ purchaseOrders: [{ id: 'o4', status: 'RECEIVED' }] });
  await expect.poll(listed).toBe('31');
});
