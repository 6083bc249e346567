import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { page } from 'vitest/browser';
import { createFakeReplica, rowsOf } from '@/common/testing/fake-replica';
import { RecordPaymentDialog } from '../public/record-payment-dialog';

const stored = (paid: number, status = 'PENDING') => ({
  id: 'v',
  status,
  total: 500,
  paid_amount: paid,
  remaining_amount: 500 - paid,
  payment_status: 'partial',
  amounts_visible: 1,
  lines: '[]',
  payments: '[]',
});

test('what a colleague takes meanwhile is not asked for again', async () => {
  const replica = createFakeReplica(() => rowsOf(stored(100)));
  const sale = { id: 'v', total: 500, paidAmount: 100, remainingAmount: 400, paymentStatus: 'partial' } as const;
  await render(<RecordPaymentDialog open onOpenChange={() => {}} sale={sale} sessionId="s" receivedById="u1" />, {
    wrapper: replica.wrapper,
  });
  const amount = page.getByLabelText('Monto a Pagar');
  await expect.element(amount).toHaveValue('400.00');
  replica.push([stored(460)]);
  await expect.element(amount).toHaveValue('40.00');
  replica.push([stored(460, 'CANCELLED')]);
  await expect.element(page.getByRole('button', { name: 'Registrar Pago' })).toBeDisabled();
});
