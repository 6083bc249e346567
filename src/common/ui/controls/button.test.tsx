/*
 * Renders the button in a real browser inside forms, since focus, implicit submission and double
 * clicks are what is being tested. The first test takes one form from having a reason to having
 * none, and relies on the focus left by the step before. The second uses a small form whose save
 * ends by itself after a moment.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { userEvent } from 'vitest/browser';
import { Button } from './button';

test('a button with a reason does nothing and says why, and keeps the focus when the reason goes', async () => {
  // Preventing the default keeps the accepted submit at the end from navigating the test page
  // away.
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

  // Enter in a field makes the browser click the submit button, so the reason appears although the
  // focus stays in the field.
  await userEvent.type(screen.getByLabelText('Monto'), '{Enter}');
  await expect.element(tooltip).toHaveTextContent('Falta el monto');
  await userEvent.keyboard('5');
  await expect.element(tooltip).not.toBeInTheDocument();
  // `force` skips the wait for an enabled button, which `aria-disabled` would never satisfy. The
  // click also moves the focus to the button.
  await button.click({ force: true });
  await expect.element(tooltip).toBeVisible();
  expect(onClick).not.toHaveBeenCalled();
  expect(onSubmit).not.toHaveBeenCalled();

  await screen.rerender(form());
  await expect.element(tooltip).not.toBeInTheDocument();
  // The key goes to whatever has the focus. Had the button been remounted, it would reach nothing
  // and both counts would stay 0.
  await userEvent.keyboard('{Enter}');
  expect(onClick).toHaveBeenCalledOnce();
  expect(onSubmit).toHaveBeenCalledOnce();
});

function QuickSave({ save }: { save: () => void }) {
  const [isSaving, setSaving] = useState(false);
  const submit = () => {
    save();
    setSaving(true);
    setTimeout(() => setSaving(false), 20);
  };
  return (
    <form action={submit}>
      <Button type="submit" isLoading={isSaving}>
        Guardar
      </Button>
    </form>
  );
}

test('a double click saves once, also when the first save is over by the second click; the next click saves again', async () => {
  const save = vi.fn();
  const screen = await render(<QuickSave save={save} />);
  const button = screen.getByRole('button');
  // The 120 ms outlast the 20 ms save, so `isLoading` is false again and cannot be what stops the
  // second click.
  await userEvent.dblClick(button, { delay: 120 });
  expect(save).toHaveBeenCalledOnce();
  await expect.element(button).toBeEnabled();
  await userEvent.click(button);
  expect(save).toHaveBeenCalledTimes(2);
});
