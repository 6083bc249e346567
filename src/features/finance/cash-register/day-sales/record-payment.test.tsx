import { expect, test } from 'vitest';
import { renderScreen } from '@/common/testing/render-screen';
import { RecordPaymentDialog } from '../public/record-payment-dialog';

test('what a colleague takes meanwhile is not asked for again', async () => {
  const sale = { id: 'v', total: 500, paidAmount: 100, remainingAmount: 400, paymentStatus: 'partial' } as const;
  const screen = await renderScreen(
    <RecordPaymentDialog open onOpenChange={() => {}} sale={sale} sessionId="s" receivedById="u1" />,
    {
      rows: {
        sales: [
          {
            id: 'v',
            status: 'PENDING',
            total: 500,
            paid_amount: 100,
            remaining_amount: 400,
            payment_status: 'partial',
          },
        ],
      },
    },
  );
  const amount = screen.getByLabelText('Monto a Pagar');
  await expect.element(amount).toHaveValue('400.00');
  await screen.replica.sync({ sales: [{ id: 'v', paid_amount: 460, remaining_amount: 40 }] });
  await expect.element(amount).toHaveValue('40.00');
  await screen.replica.sync({ sales: [{ id: 'v', status: 'CANCELLED' }] });
  await expect.element(screen.getByRole('button', { name: 'Registrar Pago' })).toBeDisabled();
});
