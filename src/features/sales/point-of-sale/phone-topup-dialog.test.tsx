/*
 * Drives the top-up dialog in a real browser through a small parent that holds its open state. It
 * types without clicking the field first, so it also depends on the focus being there on opening.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { userEvent } from 'vitest/browser';
import { PhoneTopupDialog } from './phone-topup-dialog';

function Counter({ onAdd }: { onAdd: (amount: number) => void }) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <button type="button" onClick={() => setIsOpen(true)}>
        Recarga
      </button>
      <PhoneTopupDialog open={isOpen} onOpenChange={setIsOpen} onAdd={onAdd} />
    </>
  );
}

test('an amount typed at once is the one that counts, and only when it is one', async () => {
  const onAdd = vi.fn();
  const screen = await render(<Counter onAdd={onAdd} />);
  await screen.getByText('Recarga').click();
  await expect.element(screen.getByLabelText('Otro importe')).toHaveFocus();
  await userEvent.keyboard('1,000{Enter}');
  await expect.element(screen.getByText('Escribe un importe en pesos, con dos decimales como máximo.')).toBeVisible();
  // Ctrl+A selects the rejected text, so the new amount replaces it.
  await userEvent.keyboard('{Control>}a{/Control}75.5{Enter}');
  // A single call proves that "1,000" never got through.
  expect(onAdd.mock.calls).toEqual([[75.5]]);
});
