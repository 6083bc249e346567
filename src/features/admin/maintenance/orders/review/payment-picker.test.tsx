/*
 * Checks in a real browser that Enter in the amount field doesn't submit its form, while the
 * keydown still arrives at the window unprevented.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { userEvent } from 'vitest/browser';
import { AmountToPay } from './payment-picker';

test('Enter in the amount pays nothing, and still reaches the window, which looks for barcode scans', async () => {
  const pay = vi.fn<() => void>();
  const reached: boolean[] = [];
  const listen = (event: KeyboardEvent) => reached.push(event.defaultPrevented);
  addEventListener('keydown', listen);
  onTestFinished(() => removeEventListener('keydown', listen));
  const screen = await render(
    <form action={pay}>
      <AmountToPay aria-label="Monto" value={35000} onChange={() => {}} />
      <button type="submit">Pagar</button>
    </form>,
  );
  await screen.getByLabelText('Monto').click();
  await userEvent.keyboard('{Enter}');
  // One entry: the window heard a single keydown, and nobody had prevented it.
  expect(reached).toEqual([false]);
  expect(pay).not.toHaveBeenCalled();
  // Proves that the form does submit, so the missing call above is due to Enter being stopped.
  await screen.getByRole('button').click();
  expect(pay).toHaveBeenCalledOnce();
});
