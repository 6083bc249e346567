import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { userEvent } from 'vitest/browser';
import { Button } from './button';

test('a button with a reason does nothing and says why, and keeps the focus when the reason goes', async () => {
  const [onClick, onSubmit] = [vi.fn(), vi.fn((event: { preventDefault: () => void }) => event.preventDefault())];
  const form = (reason?: string) => (
    <form onSubmit={onSubmit}>
      <input aria-label="Monto" />
      <Button type="submit" disabledReason={reason} onClick={onClick}>
        Cobrar
      </Button>
    </form>
  );
  const screen = await render(form('Falta el monto'));
  const [button, tooltip] = [screen.getByRole('button'), screen.getByRole('tooltip')];
  await expect.element(button).toBeDisabled();
  await expect.element(button).toHaveAccessibleDescription('Falta el monto');

  await userEvent.type(screen.getByLabelText('Monto'), '{Enter}');
  await expect.element(tooltip).toHaveTextContent('Falta el monto');
  await userEvent.keyboard('5');
  await expect.element(tooltip).not.toBeInTheDocument();
  await button.click({ force: true });
  await expect.element(tooltip).toBeVisible();
  expect(onClick).not.toHaveBeenCalled();
  expect(onSubmit).not.toHaveBeenCalled();

  await screen.rerender(form());
  await expect.element(tooltip).not.toBeInTheDocument();
  await userEvent.keyboard('{Enter}');
  expect(onClick).toHaveBeenCalledOnce();
  expect(onSubmit).toHaveBeenCalledOnce();
});
