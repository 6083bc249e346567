/** A button pressed twice by habit does what one press does. */
import { Minus, Plus } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { userEvent } from 'vitest/browser';
import { Button } from './controls/button';
import { Disclosure } from './controls/disclosure';
import { Checkbox } from './fields/checkbox';
import { LabeledCheckbox } from './fields/labeled-checkbox';
import { LabeledSwitch } from './fields/labeled-switch';
import { SelectField, SelectItem } from './fields/select-field';
import { Dialog, DialogContent, DialogTitle } from './overlays/dialog';
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from './overlays/dropdown-menu';
import { Popover, PopoverContent, PopoverTrigger } from './overlays/popover';

/**
 * `place` decides where the second click lands. Centred, "Ver" lies where the tall "Cancelar
 * venta" appears; in the corner, it lies outside the dialog, where a press could close it again.
 */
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
  // A deliberate click must still work, or the check above would also pass with a button that
  // never reacts.
  await userEvent.click(cancel);
  expect(cancelled).toHaveBeenCalledOnce();
});

/**
 * The action covers the whole window and is unmounted by its first click, which leaves "Galletas"
 * under the pointer for the second.
 */
function Entry({ onSell }: { onSell: () => void }) {
  const [isPaid, setIsPaid] = useState(true);
  return (
    <>
      <Button onClick={onSell}>Galletas</Button>
      {isPaid && (
        <Button data-main-action className="fixed inset-0 h-auto" onClick={() => setIsPaid(false)}>
          1 Entrada
        </Button>
      )}
    </>
  );
}

test('a double click on an action that floats over a button and then goes away does not press that button', async () => {
  const sold = vi.fn();
  const screen = await render(<Entry onSell={sold} />);
  const action = screen.getByRole('button', { name: '1 Entrada' });
  const cookies = screen.getByRole('button', { name: 'Galletas' });
  const [{ left, top }, box] = [action, cookies].map((button) => button.element().getBoundingClientRect()) as [
    DOMRect,
    DOMRect,
  ];
  // The position counts from the action's own corner, so the centre of "Galletas" is converted
  // from window coordinates. With a box at left 8 and 80 wide, and the action at left 0, x is 8 +
  // 40 - 0 = 48.
  const position = { x: box.left + box.width / 2 - left, y: box.top + box.height / 2 - top };
  await userEvent.dblClick(action, { position });
  await expect.element(action).not.toBeInTheDocument();
  expect(sold).not.toHaveBeenCalled();
  await cookies.click();
  expect(sold).toHaveBeenCalledOnce();
});

/**
 * The first click puts the button in its loading state. `tabIndex` makes `main` focusable by
 * mouse, so a second press that got through to it would move the focus there and could select a
 * word.
 */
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

/**
 * The rows are keyed by lot, so when A goes, B moves up and its button comes to lie under the
 * pointer.
 */
function Lots() {
  const [lots, setLots] = useState(['A', 'B', 'C']);
  return lots.map((lot) => (
    <p key={lot}>
      Lote {lot} <Button onClick={() => setLots(lots.filter((other) => other !== lot))}>Ya no quedan</Button>
    </p>
  ));
}

test('a double click on a button that takes its row away leaves the next row', async () => {
  const screen = await render(<Lots />);
  await userEvent.dblClick(screen.getByRole('button').first());
  expect(screen.container.textContent).not.toContain('Lote A');
  expect(screen.container.textContent).toContain('Lote B');
});

test('three quick clicks count as three on a button whose icon changes', async () => {
  const add = vi.fn();
  // The icon is Plus at 0 and 2 and Minus at 1, so the element under the pointer is replaced
  // between the clicks. These repeated clicks are meant and must all count.
  const Icon = ({ count }: { count: number }) => (count % 2 ? <Minus key="minus" /> : <Plus key="plus" />);
  function Adder() {
    const [count, setCount] = useState(0);
    return <Button aria-label="Agregar" icon={<Icon count={count} />} onClick={() => (setCount(count + 1), add())} />;
  }
  const screen = await render(<Adder />);
  await userEvent.tripleClick(screen.getByRole('button'));
  expect(add).toHaveBeenCalledTimes(3);
});

interface Click {
  /** Since the click before. */
  afterMs: number;
  /** Beside the first one. */
  px: number;
}

/** At their own pace, however busy the computer is. The browser counts them anew after a pause, and when the mouse has moved. */
async function clickAt(target: Element, clicks: readonly Click[]): Promise<void> {
  const { left, top } = target.getBoundingClientRect();
  // The stamps start a minute ahead, later than those of real events so far, and advance only by
  // `afterMs`. The real wait between clicks does not enter into them.
  let timeStamp = performance.now() + 60_000;
  let detail = 0;
  for (const { afterMs, px } of clicks) {
    // The first click gives 0 + 1 = 1. A second one 350 ms later at the same spot gives 2, while
    // one 250 ms later but 3 px away starts again at 1.
    detail = afterMs < 500 && px < 3 ? detail + 1 : 1;
    const at = { clientX: left + 9 + px, clientY: top + 9, bubbles: true, cancelable: true, detail };
    // The target is looked up for each click, because the one before may have changed what lies at
    // that point.
    const hit = document.elementFromPoint(at.clientX, at.clientY)!;
    const press = new PointerEvent('pointerdown', at);
    // An event's `timeStamp` is read-only, so an own property covers it. Only the `pointerdown`
    // carries the set time; the mouse events after it keep their real one.
    Object.defineProperty(press, 'timeStamp', { value: (timeStamp += afterMs) });
    hit.dispatchEvent(press);
    for (const type of ['mousedown', 'mouseup', 'click']) hit.dispatchEvent(new MouseEvent(type, at));
    // What the click brings up or closes has done so before the next one.
    await new Promise((resolve) => setTimeout(resolve, 300));
  }
}

const FIRST = { afterMs: 0, px: 0 };

// The last value is the number of rows left of three: 2 when the second click is ignored, 1 when
// it counts. The first case is ignored although its `detail` is 1, so the click count alone can't
// decide it.
test.each([
  ['250 ms later, after the mouse has moved a little', { afterMs: 250, px: 3 }, 2],
  ['350 ms later', { afterMs: 350, px: 0 }, 1],
  ['250 ms later, but elsewhere', { afterMs: 250, px: 30 }, 1],
])('after a click that takes a row away, the click %s takes only what it was meant for', async (_, second, left) => {
  const screen = await render(<Lots />);
  await clickAt(screen.getByRole('button').first().element(), [FIRST, second]);
  expect(screen.getByRole('button').all()).toHaveLength(left);
});

// An opened dialog holds clicks off for longer than a removed row does: 350 ms is enough there,
// but here 450 ms is still too soon.
test.each([
  [450, 0],
  [550, 1],
])('%i ms after the click that opened a question, its button counts %i times', async (afterMs, times) => {
  const cancelled = vi.fn();
  const screen = await render(<Sale place="items-center justify-center" onCancel={cancelled} />);
  await clickAt(screen.getByRole('button', { name: 'Ver' }).element(), [FIRST, { afterMs, px: 0 }]);
  await expect.element(screen.getByRole('button', { name: 'Cancelar venta' })).toBeVisible();
  expect(cancelled).toHaveBeenCalledTimes(times);
});

test('350 ms after the click that closed a dialog, the page takes the next one', async () => {
  const screen = await render(<Sale place="items-start justify-start" onCancel={vi.fn()} />);
  // While the dialog is open, the page behind it is hidden from the accessibility tree, so the
  // button is found only with `includeHidden`.
  const view = screen.getByRole('button', { name: 'Ver', includeHidden: true });
  await view.click();
  await expect.element(screen.getByRole('dialog')).toBeVisible();
  await clickAt(view.element(), [FIRST, { afterMs: 350, px: 0 }]);
  // The first click closes the dialog and the second opens it again. The attribute tells an open
  // dialog from one that is still in the page while it closes.
  await expect.element(screen.getByRole('dialog')).toHaveAttribute('data-open');
});

type Save = (isOn: boolean) => void;

/**
 * Every opener is named "Abrir", so one test can find them all. The select has the role
 * `combobox`, the others `button`.
 */
const OPENERS: Record<string, ReactNode> = {
  menu: (
    <DropdownMenu>
      <DropdownMenuTrigger>Abrir</DropdownMenuTrigger>
      <DropdownMenuContent>
        <DropdownMenuItem>Editar</DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  ),
  panel: (
    <Popover>
      <PopoverTrigger>Abrir</PopoverTrigger>
      <PopoverContent>Vigentes</PopoverContent>
    </Popover>
  ),
  section: <Disclosure title="Abrir">Vigentes</Disclosure>,
  select: (
    <SelectField aria-label="Abrir">
      <SelectItem value="m">Mensual</SelectItem>
    </SelectField>
  ),
};

test.each(Object.entries(OPENERS))('a double click opens a %s and leaves it open', async (_, opener) => {
  const screen = await render(opener);
  const button = screen.getByRole('button', { name: 'Abrir' }).or(screen.getByRole('combobox', { name: 'Abrir' }));
  await userEvent.dblClick(button, { delay: 120 });
  await expect.element(button).toHaveAttribute('aria-expanded', 'true');
  // A menu closes a moment after its press.
  await new Promise((resolve) => setTimeout(resolve, 200));
  await expect.element(button).toHaveAttribute('aria-expanded', 'true');
  // A single click later must close it, which shows that only the second half of the double click
  // was held back.
  await userEvent.click(button);
  await expect.element(button).toHaveAttribute('aria-expanded', 'false');
});

// The last row wraps the bare `Checkbox` in a native label. The browser passes a click on such a
// label on to its control, so one press brings two click events.
test.each([
  ['switch', (save: Save) => <LabeledSwitch label="Activo" onCheckedChange={save} />],
  ['checkbox', (save: Save) => <LabeledCheckbox label="Activo" onCheckedChange={save} />],
  [
    'checkbox',
    (save: Save) => (
      <label htmlFor="box">
        Activo <Checkbox id="box" onCheckedChange={save} />
      </label>
    ),
  ],
])('a double click on a %s or its label changes it once', async (role, draw) => {
  const save = vi.fn<Save>();
  // The wrapper passes on the new state alone, so the recorded calls can be compared exactly,
  // whatever else the component hands to its callback.
  const screen = await render(draw((isOn) => save(isOn)));
  await userEvent.dblClick(screen.getByRole(role));
  expect(save.mock.calls).toEqual([[true]]);
  // Near the corner the click meets the label's text and not the box inside it. The state was on
  // after the first double click, so one change gives false.
  await userEvent.dblClick(screen.getByText('Activo'), { position: { x: 5, y: 5 } });
  expect(save.mock.calls).toEqual([[true], [false]]);
});

/**
 * Both branches render a `Button` at the same place without a key, so React keeps the instance and
 * only its label and handler change. The second click thus meets the same element with a new
 * action.
 */
function Pages({ onPay }: { onPay: () => void }) {
  const [isTill, setIsTill] = useState(false);
  const goToTill = () => {
    // `replaceState` changes the address without loading a page or firing `hashchange`.
    history.replaceState(null, '', '#/sales');
    setIsTill(true);
  };
  return isTill ? (
    <Button onClick={onPay}>Transferencia</Button>
  ) : (
    <Button onClick={goToTill}>Ir al Punto de Venta</Button>
  );
}

test('a double click on a button that leads to another page presses nothing there', async () => {
  const paid = vi.fn();
  const before = location.href;
  const screen = await render(<Pages onPay={paid} />);
  await userEvent.dblClick(screen.getByRole('button', { name: 'Ir al Punto de Venta' }), { position: { x: 9, y: 9 } });
  const transfer = screen.getByRole('button', { name: 'Transferencia' });
  await expect.element(transfer).toBeVisible();
  expect(paid).not.toHaveBeenCalled();
  await transfer.click();
  expect(paid).toHaveBeenCalledOnce();
  // Puts back the address that `goToTill` changed, because the tests of this file share one page.
  history.replaceState(null, '', before);
});
