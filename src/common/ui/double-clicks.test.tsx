/** A button pressed twice by habit does what one press does. */
import { useState } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { userEvent } from 'vitest/browser';
import { Button } from './controls/button';
import { keepDoubleClicksTogether } from './double-clicks';
import { Dialog, DialogContent, DialogTitle } from './overlays/dialog';

let stop: () => void;
beforeEach(() => void (stop = keepDoubleClicksTogether()));
afterEach(() => stop());

function Sale({ place, onCancel }: { place: string; onCancel: () => void }) {
  const [open, setOpen] = useState(false);
  return (
    <div className={`fixed inset-0 flex ${place}`}>
      <Button onClick={() => setOpen(true)}>Ver</Button>
      <Dialog open={open} onOpenChange={setOpen}>
        <DialogContent>
          <DialogTitle>Venta</DialogTitle>
          <Button className="h-60 w-full" onClick={onCancel}>
            Cancelar venta
          </Button>
        </DialogContent>
      </Dialog>
    </div>
  );
}

test.each([
  ['outside the dialog that it opens', 'items-start justify-start'],
  ["where the dialog's button appears", 'items-center justify-center'],
])('a double click %s opens it and does no more', async (_, place) => {
  const cancelled = vi.fn();
  const screen = await render(<Sale place={place} onCancel={cancelled} />);
  await userEvent.dblClick(screen.getByRole('button', { name: 'Ver' }));
  const cancel = screen.getByRole('button', { name: 'Cancelar venta' });
  await expect.element(cancel).toBeVisible();
  expect(cancelled).not.toHaveBeenCalled();
  await userEvent.click(cancel);
  expect(cancelled).toHaveBeenCalledOnce();
});

function Charge() {
  const [isBusy, setIsBusy] = useState(false);
  return (
    <main tabIndex={-1}>
      Total
      <Button isLoading={isBusy} onClick={() => setIsBusy(true)}>
        Pagar
      </Button>
    </main>
  );
}

test('a double click on a button that is off by then marks nothing and leaves the focus', async () => {
  const screen = await render(<Charge />);
  await userEvent.dblClick(screen.getByRole('button', { name: 'Pagar' }));
  expect(getSelection()?.toString()).toBe('');
  expect(document.activeElement?.tagName).not.toBe('MAIN');
});
