/** A hand moves the mouse a little between press and release. That is still a click. */
import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { userEvent } from 'vitest/browser';
import { Button } from './controls/button';
import { Input } from './fields/input';
import { LabeledCheckbox } from './fields/labeled-checkbox';
import { VirtualTable } from './lists/virtual-table';
import { dragNothing } from './no-dragging';

beforeEach(dragNothing);

/**
 * Browsers let pictures and links be dragged by default, which would swallow the click. This one
 * is inline, so nothing has to load.
 */
const PICTURE = "data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg' width='60' height='20'/>";

/**
 * Outside the component, so that the table gets the same array at each render.
 */
const COLUMNS = [{ id: 'email', header: 'Correo', cell: (row: string) => row }];
const ROWS = ['trejo.abril@correo.example'];

/**
 * Each target writes its own word into the output, which says "nada" until one of them was really
 * clicked. The link doesn't follow its address, so the page stays where it is.
 */
function Screen() {
  const [clicked, setClicked] = useState('nada');
  const [isChecked, setChecked] = useState(false);
  return (
    <>
      <a href="#socio" className="block" onClick={(event) => (event.preventDefault(), setClicked('enlace'))}>
        Santiago Lara
      </a>
      <button type="button" className="block" onClick={() => setClicked('foto')}>
        <img alt="Toalla" src={PICTURE} />
      </button>
      <LabeledCheckbox
        label="Viene de una empresa"
        checked={isChecked}
        onCheckedChange={(checked) => (setChecked(checked === true), setClicked('casilla'))}
      />
      <div className="flex h-40">
        <VirtualTable
          label="Usuarios"
          columns={COLUMNS}
          rows={ROWS}
          rowId={(row) => row}
          onOpen={() => setClicked('fila')}
        />
      </div>
      <output>{clicked}</output>
    </>
  );
}

test.each([
  ['Santiago Lara', 5, 'enlace'],
  ['Toalla', 5, 'foto'],
  ['Viene de una empresa', 8, 'casilla'],
  ['trejo.abril@correo.example', 8, 'fila'],
  // Somebody copies the address.
  ['trejo.abril@correo.example', 60, 'nada'],
])('"%s", pressed and released %i px beside it: %s', async (name, pixels, clicked) => {
  const screen = await render(<Screen />);
  // A picture has no text and is found by its alternative text.
  const target = name === 'Toalla' ? screen.getByAltText(name) : screen.getByText(name);
  // What is marked already must not be dragged.
  getSelection()!.selectAllChildren(screen.getByText(ROWS[0]!).element());
  // Press and release fall on the same element, for example at 18 and 23 px. The case of 60 px
  // ends at 78, a movement long enough to mark text, and the row must not open.
  await userEvent.dragAndDrop(target, target, {
    sourcePosition: { x: 18, y: 8 },
    targetPosition: { x: 18 + pixels, y: 8 },
  });
  await expect.element(screen.getByRole('status')).toHaveTextContent(clicked);
});

test('an amount that is marked when its field gets the focus is not dragged into the next field', async () => {
  const screen = await render(['Efectivo', 'Tarjeta'].map((name) => <Input key={name} aria-label={name} />));
  const [cash, card] = [screen.getByLabelText('Efectivo'), screen.getByLabelText('Tarjeta')];
  await cash.fill('350.00');
  // Marks the whole amount, as the field is left when somebody is about to type over it.
  await userEvent.keyboard('{Control>}a{/Control}');
  // Dropping the text would empty the first field and fill the second, so both are checked.
  await userEvent.dragAndDrop(cash, card, { sourcePosition: { x: 20, y: 18 }, targetPosition: { x: 20, y: 18 } });
  await expect.element(cash).toHaveValue('350.00');
  await expect.element(card).toHaveValue('');
});

test('a number that was double-clicked is replaced by what is typed', async () => {
  const screen = await render(<Input type="number" aria-label="Piezas" defaultValue="12" />);
  const pieces = screen.getByLabelText('Piezas');
  // Wherever the double click lands, the whole number has to stay marked, or the 3 would be added
  // to the 12.
  for (const x of [16, 24, 60]) {
    await userEvent.dblClick(pieces, { position: { x, y: 18 }, delay: 60 });
    await userEvent.keyboard('3');
    await expect.element(pieces).toHaveValue(3);
    await pieces.fill('12');
    // The next round has to begin with a field that doesn't have the focus.
    (pieces.element() as HTMLElement).blur();
  }
});

test('a wide button takes a long press at its edge, although it shrinks meanwhile', async () => {
  const pressed = vi.fn();
  const screen = await render(
    <Button className="w-140" onClick={pressed}>
      Cobrar
    </Button>,
  );
  // The button is 560 px wide, so these points lie just inside its edges. If the shrinking took
  // the edge away from under the pointer, the release would hit something else and no click would
  // follow.
  for (const x of [1, 558]) await userEvent.click(screen.getByRole('button'), { position: { x, y: 10 }, delay: 300 });
  expect(pressed).toHaveBeenCalledTimes(2);
});

test('a pressed button makes the list that it fills no wider, which would show a scroll bar', async () => {
  const widths: number[] = [];
  // The list is taken from the event at once, because `currentTarget` is gone by the next frame.
  // Measuring waits for that frame so that the pressed look is already applied.
  const measure = ({ currentTarget: { parentElement: list } }: { currentTarget: Element }) =>
    requestAnimationFrame(() => widths.push(list!.scrollWidth));
  const screen = await render(
    <div className="flex w-140 flex-col overflow-y-auto">
      <Button onMouseDown={measure}>Cobrar</Button>
    </div>,
  );
  // The button is held long enough for the measurement to happen while it is still pressed.
  await userEvent.click(screen.getByRole('button'), { delay: 100 });
  // One measurement, equal to the list's own width of 560 px: nothing sticks out sideways.
  expect(widths).toEqual([560]);
});
