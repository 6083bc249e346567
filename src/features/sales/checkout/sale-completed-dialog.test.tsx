/*
 * Checks in a real browser when the summary of a sale may be dismissed. With change to give back,
 * five ways of closing it are each tried twice: at once, when the dialog must stay, and after
 * `UNREAD_MS`, when it must go. Without change, the first Enter closes it.
 */
import { useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { page, userEvent } from 'vitest/browser';
import { untilRead } from '@/common/testing/screen-actions';
import { UNREAD_MS } from '@/common/ui/held-enter';
import type { SaleSummaryState } from './after-sale';
import { SaleCompletedDialog } from './sale-completed-dialog';

const SUMMARY: SaleSummaryState = { open: true, sale: null, total: 20, change: 480, ticket: null, autoPrint: 'off' };

/**
 * Holds `open` itself, so that `onClose` really removes the dialog. It is set after both spreads,
 * so an `open` among the given props has no effect.
 */
function Screen(given: Partial<SaleSummaryState>) {
  const [open, setOpen] = useState(true);
  return (
    <SaleCompletedDialog
      {...SUMMARY}
      {...given}
      open={open}
      isPrinting={false}
      onClose={() => setOpen(false)}
      onPrint={async () => {}}
    />
  );
}

const summary = page.getByRole('dialog', { name: 'Venta Completada' });
const goOn = page.getByRole('button', { name: 'Continuar' });

test.each<[string, () => Promise<void>]>([
  ['Enter', () => userEvent.keyboard('{Enter}')],
  ['the space bar', () => userEvent.keyboard(' ')],
  ['Escape', () => userEvent.keyboard('{Escape}')],
  ['a click on its button', async () => (goOn.element() as HTMLElement).click()],
  ['a click beside it', () => userEvent.click(document.body, { position: { x: 5, y: 5 }, force: true })],
])('the change to give back stays until it can be read, whatever was pressed once too often: %s', async (_, press) => {
  // Faked before the render, so that a timeout started by the dialog waits for the advance below,
  // however slow the machine is. Other timing functions stay real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  await render(<Screen />);
  await expect.element(summary).toHaveTextContent('Cambio $480.00');
  await expect.element(goOn).toHaveFocus();
  await press();
  await expect.element(summary).toHaveAttribute('data-open');
  await vi.advanceTimersByTimeAsync(UNREAD_MS);
  await untilRead();
  await press();
  await expect.element(summary).not.toBeInTheDocument();
});

test('without change to give back, the next key counts at once', async () => {
  await render(<Screen change={0} />);
  await expect.element(goOn).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(summary).not.toBeInTheDocument();
});
