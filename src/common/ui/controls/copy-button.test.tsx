/*
 * Replaces the clipboard's `writeText` with a spy, so that the tests decide when and how it
 * answers. They then follow the button's label, the toasts and `onCopied` through success, refusal
 * and the end of the copied state. A `copiedMs` of a minute keeps the timer out of the way
 * wherever the label must change for another reason.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { page } from 'vitest/browser';
import { toast } from '../feedback/toast';
import { CopyButton } from './copy-button';

/**
 * A locator looks the element up at each use, so one constant serves the tests' separate renders.
 */
const button = page.getByRole('button');

test('nothing reports success before the clipboard has answered', async () => {
  // The promise runs its executor at once, so this is assigned by the time it is called; until
  // then the write stays pending.
  let written!: () => void;
  const write = vi
    .spyOn(navigator.clipboard, 'writeText')
    .mockReturnValue(new Promise((resolve) => (written = resolve)));
  const [success, onCopied] = [vi.spyOn(toast, 'success'), vi.fn()];
  await render(
    <CopyButton value="s3cret" success="Secreto copiado" copiedLabel="Copiado" copiedMs={60_000} onCopied={onCopied} />,
  );
  await button.click();
  expect(write).toHaveBeenCalledExactlyOnceWith('s3cret');
  expect([button.element().textContent, success.mock.calls, onCopied.mock.calls]).toEqual(['Copiar', [], []]);

  written();
  await expect.element(button).toHaveTextContent('Copiado');
  expect(success).toHaveBeenCalledExactlyOnceWith('Secreto copiado');
  expect(onCopied).toHaveBeenCalledOnce();
});

test('a refusal is shown and takes back an earlier "Copiado"', async () => {
  // The first write succeeds and later ones fail, so the refusal meets a button that already says
  // "Copiado".
  vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValueOnce().mockRejectedValue(new Error('Not focused'));
  const [failure, onCopied] = [vi.spyOn(toast, 'error'), vi.fn()];
  await render(<CopyButton value="a" copiedMs={60_000} onCopied={onCopied} />);
  await button.click();
  await expect.element(button).toHaveTextContent('Copiado');
  await button.click();
  await expect.element(button).toHaveTextContent('Copiar');
  expect(failure).toHaveBeenCalledExactlyOnceWith('No pudimos copiarlo. Vuelve a intentarlo.');
  expect(onCopied).toHaveBeenCalledOnce();
});

test('"Copiado" ends when the text changes, or after its time', async () => {
  vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  const screen = await render(<CopyButton value="a" copiedMs={60_000} />);
  await button.click();
  await expect.element(button).toHaveTextContent('Copiado');
  // The copied state still holds "a", which no longer equals the value, so the label returns
  // without the timer.
  await screen.rerender(<CopyButton value="b" copiedMs={60_000} />);
  await expect.element(button).toHaveTextContent('Copiar');

  await button.click();
  await expect.element(button).toHaveTextContent('Copiado');
  // A changed `copiedMs` clears the running timer and starts one of 1 ms.
  await screen.rerender(<CopyButton value="b" copiedMs={1} />);
  await expect.element(button).toHaveTextContent('Copiar');
});
