/** Dialogs, menus and pickers can be used and closed by keyboard alone. */
import { type FormEvent, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { userEvent } from 'vitest/browser';
import { deferred } from '@/common/testing/deferred';
import { Button } from './controls/button';
import { Combobox } from './fields/combobox';
import { Field } from './fields/field';
import { Input } from './fields/input';
import { SelectField, SelectGroup, SelectItem } from './fields/select-field';
import { Textarea } from './fields/textarea';
import { keepFocusAfterRemovals } from './focus-after-removal';
import { UNREAD_MS } from './held-enter';
import { VirtualTable, type VirtualColumn } from './lists/virtual-table';
import { Command, CommandEmpty, CommandGroup, CommandInput, CommandItem, CommandItems } from './overlays/command';
import { ConfirmDialog } from './overlays/confirm-dialog';
import { Dialog, DialogContent, DialogTitle, DialogTrigger } from './overlays/dialog';
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from './overlays/dropdown-menu';

const { keyboard } = userEvent;

/**
 * The choice is kept here, so that the field shows it, and is also reported, so that a test can
 * count the calls. "Matutino" lies in a group and has the value `t`, which differs from its first
 * letter.
 */
function Plan({ onChange }: { onChange: (plan: string) => void }) {
  const [plan, setPlan] = useState('');
  return (
    <Field label="Plan">
      <SelectField
        value={plan}
        placeholder="Elige una opción"
        onValueChange={(next) => {
          setPlan(next);
          onChange(next);
        }}
      >
        <SelectItem value="m">Mensual</SelectItem>
        <SelectGroup label="Por horario">
          <SelectItem value="t">Matutino</SelectItem>
        </SelectGroup>
      </SelectField>
    </Field>
  );
}

/**
 * Choosing `card` mounts "Autorización" between the picker and "Recibido por". It can get the
 * focus only if the next field is looked for after that render; any earlier, "Recibido por" would
 * be the next one.
 */
function Payment() {
  const [method, setMethod] = useState('');
  return (
    <form>
      <SelectField aria-label="Método" value={method} onValueChange={setMethod}>
        <SelectItem value="cash">Efectivo</SelectItem>
        <SelectItem value="card">Tarjeta</SelectItem>
      </SelectField>
      {method === 'card' && <Input aria-label="Autorización" />}
      <Input aria-label="Recibido por" />
    </form>
  );
}

test('a typed choice and Enter at once lead to the field that the choice brings up', async () => {
  const screen = await render(<Payment />);
  const method = screen.getByRole('combobox');
  method.element().focus();
  // Nothing has opened the list yet: the focus alone has to bring the options into the document.
  // Letters that come before the options do are left to a later test.
  await expect.poll(() => document.querySelector('[role=option]')).not.toBeNull();
  // `t` finds "Tarjeta" by its text, as its value is `card`. Enter follows in the same call, with
  // no wait for the new field.
  await keyboard('t{Enter}');
  await expect.element(method).toHaveTextContent('Tarjeta');
  await expect.element(screen.getByLabelText('Autorización')).toHaveFocus();
});

test('Esc leaves a list without leaving the dialog around it; the next one gives the focus back', async () => {
  const chosen = vi.fn();
  const screen = await render(
    <Dialog>
      <DialogTrigger render={<Button />}>Registrar</DialogTrigger>
      <DialogContent>
        <DialogTitle>Registrar socio</DialogTitle>
        <Plan onChange={chosen} />
      </DialogContent>
    </Dialog>,
  );
  const opener = screen.getByRole('button', { name: 'Registrar' });
  const plan = screen.getByRole('combobox', { name: 'Plan' });
  opener.element().focus();
  await keyboard('{Enter}');
  // The dialog hands the focus to its first field. One without a field, as in `Client`, starts on
  // its title.
  await expect.element(plan).toHaveFocus();
  await expect.element(plan).toHaveTextContent('Elige una opción');

  await keyboard('{Enter}');
  await expect.element(screen.getByRole('option', { name: 'Mensual' })).toBeVisible();
  await keyboard('{Escape}');
  await expect.element(plan).toHaveFocus();
  expect(chosen).not.toHaveBeenCalled();

  await keyboard('{Enter}');
  await expect.element(screen.getByRole('option', { name: 'Mensual' })).toHaveFocus();
  // Nothing is chosen yet, so the list starts on "Mensual". One step down crosses into the group
  // and reaches "Matutino".
  await keyboard('{ArrowDown}{Enter}');
  await expect.element(plan).toHaveTextContent('Matutino');
  expect(chosen).toHaveBeenCalledExactlyOnceWith('t');

  await keyboard('{Escape}');
  await expect.element(opener).toHaveFocus();
  // Read once, without waiting: when the opener has the focus again, the dialog must already be
  // out of reach.
  expect(screen.getByRole('dialog').query()).toBeNull();
});

test('letters typed as soon as a choice has the focus still choose', async () => {
  const chosen = vi.fn();
  const screen = await render(<Plan onChange={chosen} />);
  const plan = screen.getByRole('combobox', { name: 'Plan' }).element() as HTMLElement;
  plan.focus();
  // One synchronous loop right after `focus()`, with no await in which the options could be waited
  // for. `m` fits "Mensual" as well, which comes first; from `ma` on, "Matutino" alone fits.
  for (const key of 'mat') plan.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
  await expect.element(plan).toHaveTextContent('Matutino');
  // Looks at the last call, because the letters before may have chosen something else on the way.
  expect(chosen).toHaveBeenLastCalledWith('t');
});

test('a confirmation starts with the focus on its title, and its action can keep it open', async () => {
  const [onConfirm, onOpenChange] = [vi.fn(), vi.fn()];
  const screen = await render(
    <ConfirmDialog open title="¿Anular?" actionLabel="Anular" onConfirm={onConfirm} onOpenChange={onOpenChange} />,
  );
  await expect.element(screen.getByRole('heading', { name: '¿Anular?' })).toHaveFocus();
  const act = screen.getByRole('button', { name: 'Anular' });
  // Holds for one click: `preventDefault` there keeps the dialog from asking to be closed. The
  // second click meets the plain mock again, and `onOpenChange(false)` follows. `open` is fixed,
  // so what counts is this request and not whether the dialog goes away.
  onConfirm.mockImplementationOnce((event: Event) => event.preventDefault());
  await act.click();
  expect(onOpenChange).not.toHaveBeenCalled();
  await act.click();
  expect(onOpenChange).toHaveBeenCalledExactlyOnceWith(false);
});

test('what was refused can be confirmed again with the keys', async () => {
  // `disabledReason` is either false or a text, and the text switches the action off, as while a
  // request is under way.
  const question = (isRunning: boolean) => (
    <ConfirmDialog
      open
      onOpenChange={vi.fn()}
      title="¿Anular?"
      actionLabel="Sí"
      disabledReason={isRunning && 'En curso'}
      onConfirm={vi.fn()}
    />
  );
  const screen = await render(question(false));
  // The dialog gives it to this one, some time after it opened.
  await expect.element(screen.getByRole('heading', { name: '¿Anular?' })).toHaveFocus();
  const action = screen.getByRole('button', { name: 'Sí' });
  action.element().focus();
  // Switching the action off takes the focus from it. The next render has to bring the focus back
  // by itself, or Enter would have nothing to press.
  await screen.rerender(question(true));
  await expect.element(action).not.toHaveFocus();
  await screen.rerender(question(false));
  await expect.element(action).toHaveFocus();
});

test('what was pressed or typed in has the focus again after saving, unless the user moved it', async () => {
  // Saving turns the two controls off in different ways, the field by `disabled` and the button by
  // `isLoading`. "Ayuda" stays usable, so the user can go there meanwhile.
  const form = (isSaving: boolean) => (
    <>
      <Input aria-label="Monto" disabled={isSaving} />
      <Button isLoading={isSaving}>Guardar</Button>
      <Button>Ayuda</Button>
    </>
  );
  const screen = await render(form(false));
  const help = screen.getByRole('button', { name: 'Ayuda' });
  // Four rounds: each of the two controls once with the user waiting and once with the user going
  // on to "Ayuda".
  for (const control of [screen.getByLabelText('Monto'), screen.getByRole('button', { name: 'Guardar' })])
    for (const goesOn of [false, true]) {
      control.element().focus();
      await screen.rerender(form(true));
      await expect.element(control).not.toHaveFocus();
      // The focus is now on a control of the user's own choice. Taking it back after saving would
      // send the next keys to the wrong place.
      if (goesOn) help.element().focus();
      await screen.rerender(form(false));
      await expect.element(goesOn ? help : control).toHaveFocus();
    }
});

/**
 * One question serves all rows and stands outside the list, so it outlives the row that it
 * removes. `asked` holds the product and the open state in one, with an empty text for closed.
 * Confirming filters by the `asked` of the render that was clicked, so clearing it on closing does
 * no harm.
 */
function Products() {
  const [products, setProducts] = useState(['Agua', 'Proteína', 'Toalla']);
  const [asked, setAsked] = useState('');
  return (
    <>
      <ul>
        {products.map((product) => (
          <li key={product}>
            <DropdownMenu>
              <DropdownMenuTrigger>Acciones de {product}</DropdownMenuTrigger>
              <DropdownMenuContent>
                <DropdownMenuItem onClick={() => setAsked(product)}>Quitar</DropdownMenuItem>
              </DropdownMenuContent>
            </DropdownMenu>
          </li>
        ))}
      </ul>
      <ConfirmDialog
        open={asked !== ''}
        onOpenChange={() => setAsked('')}
        title="¿Quitar?"
        actionLabel="Sí, quitar"
        onConfirm={() => setProducts((before) => before.filter((product) => product !== asked))}
      />
    </>
  );
}

test("a question asked from a row's menu gives the focus back to the row, or to the one beside it", async () => {
  const screen = await render(<Products />);
  const actionsOf = (product: string) => screen.getByRole('button', { name: `Acciones de ${product}` });
  // Expects the focus on a row's button. The first Enter opens its menu and the second picks the
  // item; each waits until the focus has arrived, as a key sent sooner would go to the control
  // before.
  const ask = async () => {
    await keyboard('{Enter}');
    await expect.element(screen.getByRole('menuitem', { name: 'Quitar' })).toHaveFocus();
    await keyboard('{Enter}');
    // A name given as text matches a part of the real one, so the closing question mark can be
    // left out.
    await expect.element(screen.getByRole('heading', { name: '¿Quitar' })).toHaveFocus();
  };
  actionsOf('Proteína').element().focus();
  await ask();
  await keyboard('{Escape}');
  await expect.element(actionsOf('Proteína')).toHaveFocus();
  await ask();
  // Two Tabs lead from the title, past one other control, to the confirming button.
  await keyboard('{Tab}{Tab}{Enter}');
  // The row of "Proteína" is gone together with the button that had the focus. Of "Agua" and
  // "Toalla", the row that followed it takes over, not the one before.
  await expect.element(actionsOf('Toalla')).toHaveFocus();
});

/**
 * After the confirmation the row stays, but its button has turned into text, and the other row has
 * no control either. So the search for a new place has to leave the list and go up to the section,
 * where "Actualizar" is.
 */
function Prizes() {
  const [isGiven, setGiven] = useState(false);
  const [isAsking, setAsking] = useState(false);
  return (
    <section>
      <button>Actualizar</button>
      <ol>
        <li>{isGiven ? 'Ana: entregado' : <button onClick={() => setAsking(true)}>Entregar a Ana</button>}</li>
        <li>Leo: entregado</li>
      </ol>
      <ConfirmDialog
        open={isAsking}
        onOpenChange={setAsking}
        title="¿Entregar?"
        actionLabel="Sí, entregar"
        onConfirm={() => setGiven(true)}
      />
    </section>
  );
}

test('a button that its own question took away leaves the focus to a control, never to a row that takes none', async () => {
  const screen = await render(<Prizes />);
  screen.getByRole('button', { name: 'Entregar a Ana' }).element().focus();
  await keyboard('{Enter}');
  await expect.element(screen.getByRole('heading', { name: '¿Entregar?' })).toHaveFocus();
  await keyboard('{Tab}{Tab}{Enter}');
  await expect.element(screen.getByRole('button', { name: 'Actualizar' })).toHaveFocus();
});

/**
 * The test decides through `hasAnswered` when a deletion ends and whether it succeeded. Until then
 * the row stays and its button is disabled, although the question has already closed.
 */
function Recipients({ hasAnswered }: { hasAnswered: Promise<boolean> }) {
  const [people, setPeople] = useState(['ana@gym.mx', 'leo@gym.mx']);
  const [asked, setAsked] = useState('');
  const [removed, setRemoved] = useState('');
  // Works with the `asked` and `hasAnswered` of the render in which the user confirmed. Closing
  // the question clears the state during the wait, but the filter at the end still knows the
  // person.
  const remove = async () => {
    setRemoved(asked);
    const isGone = await hasAnswered;
    // React renders this together with the update below, so the button of a deleted person isn't
    // enabled again for a moment before its row goes.
    setRemoved('');
    if (isGone) setPeople((before) => before.filter((person) => person !== asked));
  };
  // Holds several wrong places for the focus: `main` itself, which a script can focus, "Otra
  // tarjeta" outside the section, and a hidden file input before the list. "Agregar primero"
  // exists only while the list is empty.
  return (
    <main tabIndex={-1}>
      <button>Otra tarjeta</button>
      <section>
        <div>{people.length === 0 && <button>Agregar primero</button>}</div>
        <input hidden type="file" />
        {people.length > 0 && (
          <ul>
            {people.map((person) => (
              <li key={person}>
                {person}
                <button disabled={removed === person} onClick={() => setAsked(person)}>
                  Quitar {person}
                </button>
              </li>
            ))}
          </ul>
        )}
        <ConfirmDialog
          open={asked !== '' && people.includes(asked)}
          onOpenChange={(open) => open || setAsked('')}
          title="¿Quitar?"
          actionLabel="Sí, quitar"
          onConfirm={() => void remove()}
        />
      </section>
    </main>
  );
}

test('a deletion that is under way when its question closes gives the focus back, to the next row once it is done', async () => {
  const stop = keepFocusAfterRemovals();
  // One answer for each round, so that the test can hold a deletion back until the question is
  // gone.
  const answers = [deferred<boolean>(), deferred<boolean>(), deferred<boolean>()];
  const screen = await render(<Recipients hasAnswered={answers[0]!.promise} />);
  const first = screen.getByRole('button', { name: 'Quitar ana@gym.mx' });
  const second = screen.getByRole('button', { name: 'Quitar leo@gym.mx' });
  // A locator looks for its element at each use, so this one can be made before the button exists.
  const primary = screen.getByRole('button', { name: 'Agregar primero' });
  first.element().focus();
  // The rounds build on each other: each ends with the focus on the button that the next one
  // presses. First the deletion of Ana fails and her button gets the focus back. Then it succeeds
  // and Leo's takes over. At last Leo goes too, and "Agregar primero" comes up.
  for (const [index, [pressed, isGone, next]] of (
    [
      [first, false, first],
      [first, true, second],
      [second, true, primary],
    ] as const
  ).entries()) {
    // Has to come before the confirmation, because `remove` waits for the promise of the render it
    // was made in.
    await screen.rerender(<Recipients hasAnswered={answers[index]!.promise} />);
    await keyboard('{Enter}');
    await expect.element(screen.getByRole('heading', { name: '¿Quitar' })).toHaveFocus();
    await keyboard('{Tab}{Tab}{Enter}');
    await expect.element(pressed).toBeDisabled();
    // The answer comes after this on purpose. When the question closes, the button that opened it
    // is disabled and can't take the focus, which therefore has to be given back later.
    await expect.element(screen.getByRole('alertdialog')).not.toBeInTheDocument();
    answers[index]!.resolve(isGone);
    await expect.element(next).toHaveFocus();
  }
  stop();
});

/**
 * Names and hints carry accents that the searches leave out: `natacion` has to find "Natación",
 * and `oscar` "Óscar". The label joins both, as in "Óscar Núñez (Fuerza)".
 */
const COACHES = [
  { value: 'a', label: 'Andrés Peña', hint: 'Natación' },
  { value: 'o', label: 'Óscar Núñez', hint: 'Fuerza' },
  { value: 'r', label: 'Renata Cruz', disabled: true },
];

/**
 * The link takes the place of the button that opened the dialog. "Antes" comes earlier on the page
 * and would be the wrong place for the focus.
 */
function Client() {
  const [name, setName] = useState('');
  const [isOpen, setOpen] = useState(false);
  // Both changes are rendered together: when the dialog begins to close, its opener is no longer
  // in the document.
  const register = () => {
    setName('Ana');
    setOpen(false);
  };
  return (
    <>
      <button type="button">Antes</button>
      <div>
        {name ? <a href="#ana">{name}</a> : <Button onClick={() => setOpen(true)}>Registrar</Button>}
        <Dialog open={isOpen} onOpenChange={setOpen}>
          <DialogContent>
            <DialogTitle>Registrar socio</DialogTitle>
            <Button onClick={register}>Guardar</Button>
          </DialogContent>
        </Dialog>
      </div>
    </>
  );
}

/**
 * The `div` takes the focus from a script, but not by Tab. Its command opens the dialog without
 * any trigger, so the place to return to must be noted when the dialog opens. "Quitar" is the
 * control nearby that must not get the focus instead.
 */
function ChosenClient() {
  const [open, setOpen] = useState(false);
  return (
    // eslint-disable-next-line jsx-a11y/no-static-element-interactions -- stands for a page's own command
    <div tabIndex={-1} onKeyDown={({ key }) => key === 'm' && setOpen(true)}>
      Ana
      <button>Quitar</button>
      <Dialog open={open} onOpenChange={setOpen}>
        <DialogContent>
          <DialogTitle>Membresía</DialogTitle>
        </DialogContent>
      </Dialog>
    </div>
  );
}

test('a dialog that a command opened gives the focus back to where it was, not to a button inside', async () => {
  const screen = await render(<ChosenClient />);
  const client = screen.getByText('Ana');
  client.element().focus();
  await keyboard('m');
  await expect.element(screen.getByRole('dialog')).toBeVisible();
  await keyboard('{Escape}');
  await expect.element(client).toHaveFocus();
});

test('the focus goes to the element that replaced the button that opened the dialog', async () => {
  const screen = await render(<Client />);
  screen.getByRole('button', { name: 'Registrar' }).element().focus();
  await keyboard('{Enter}');
  await expect.element(screen.getByRole('heading', { name: 'Registrar socio' })).toHaveFocus();
  // This dialog has no field and starts on its title, from where one Tab reaches "Guardar".
  await keyboard('{Tab}{Enter}');
  await expect.element(screen.getByRole('link', { name: 'Ana' })).toHaveFocus();
});

test('one among many is found by name or hint, without accents, and chosen again when chosen again', async () => {
  const onChange = vi.fn();
  const screen = await render(
    <Field label="Instructor">
      <Combobox options={COACHES} value="o" onChange={onChange} />
    </Field>,
  );
  const trigger = screen.getByRole('combobox', { name: 'Instructor' });
  await expect.element(trigger).toHaveTextContent('Óscar Núñez (Fuerza)');
  trigger.element().focus();
  await keyboard('{Enter}');
  await expect.element(screen.getByPlaceholder('Buscar…')).toHaveFocus();
  await keyboard('natacion');
  // Enter chooses from the list as it stands, so the test waits until the filter has left one
  // option.
  await expect.poll(() => screen.getByRole('option').elements().length).toBe(1);
  await keyboard('{Enter}');
  expect(onChange).toHaveBeenLastCalledWith('a');

  await expect.element(trigger).toHaveFocus();
  // Space, because after a choice Enter is meant to move on to the next field, as `useEnterGoesOn`
  // describes.
  await keyboard(' ');
  await expect.element(screen.getByPlaceholder('Buscar…')).toHaveFocus();
  await keyboard('oscar');
  await expect.poll(() => screen.getByRole('option').elements().length).toBe(1);
  await keyboard('{Enter}');
  // `value` is still `o`, as the test doesn't render again after the first choice. So this was a
  // choice of what is already chosen, and it has to be reported like any other.
  expect(onChange).toHaveBeenCalledTimes(2);
  expect(onChange).toHaveBeenLastCalledWith('o');
});

test('a picker that still loads its options says so, whatever is chosen', async () => {
  // The options are there and `o` is one of them, so a name could be shown. `loading` has to win
  // over it.
  const screen = await render(
    <Combobox loading aria-label="Instructor" options={COACHES} value="o" onChange={vi.fn()} />,
  );
  await expect.element(screen.getByRole('combobox')).toHaveTextContent('Cargando…');
  await expect.element(screen.getByRole('combobox')).toBeDisabled();
});

test('a command list hides what does not match, and runs the first that does', async () => {
  const run = vi.fn();
  const screen = await render(
    <Command>
      <CommandInput aria-label="Buscar" />
      <CommandItems>
        <CommandEmpty>Sin resultados.</CommandEmpty>
        <CommandGroup heading="Ir a">
          <CommandItem value="Socios" onSelect={run}>
            Socios
          </CommandItem>
          <CommandItem value="Recepción" onSelect={run}>
            Recepción
          </CommandItem>
        </CommandGroup>
      </CommandItems>
    </Command>,
  );
  const field = screen.getByLabelText('Buscar');
  field.element().focus();
  await keyboard('xyz');
  await expect.element(screen.getByText('Sin resultados.')).toBeVisible();
  // A heading without any command under it would look like a result, so it has to go with its
  // commands.
  await expect.element(screen.getByText('Ir a')).not.toBeVisible();

  // The three Backspaces remove `xyz`; without them the search would be for `xyzrecepcion`.
  await keyboard('{Backspace}{Backspace}{Backspace}recepcion');
  // The locator has to find exactly one option, so this also shows that "Socios" is hidden.
  await expect.element(screen.getByRole('option')).toHaveTextContent('Recepción');
  expect(screen.getByText('Sin resultados.').query()).toBeNull();
  await keyboard('{Enter}');
  // The command gets the value of its item, with capital and accent, and not the text that was
  // typed.
  expect(run).toHaveBeenCalledExactlyOnceWith('Recepción');
  await expect.element(field).toHaveValue('recepcion');
});

/**
 * Each row is its own text and its own id. Counting starts at 0, so the last one is "Socio 9999".
 */
const ROWS = Array.from({ length: 10_000 }, (_, index) => `Socio ${index}`);
const COLUMNS: VirtualColumn<string>[] = [{ id: 'name', header: 'Nombre', cell: (row) => row }];

test('a list of 10,000 rows renders the visible ones and is navigated, selected and opened by keyboard', async () => {
  const [onOpen, onToggle] = [vi.fn(), vi.fn()];
  const screen = await render(
    <div style={{ height: 400, display: 'flex' }}>
      <VirtualTable
        label="Socios"
        columns={COLUMNS}
        rows={ROWS}
        rowId={(row) => row}
        selected={new Set()}
        onOpen={onOpen}
        onToggle={onToggle}
      />
    </div>,
  );
  const grid = screen.getByRole('grid', { name: 'Socios' });
  const drawn = () => screen.getByRole('row').elements().length;
  // The box is 400 pixels high, so a few dozen rows at most are needed. The limit is generous, but
  // far below the 10,000 that a plain table would draw.
  await expect.poll(drawn).toBeLessThan(60);
  await userEvent.tab();
  // Tab enters the list at "Socio 0". The arrow leads to "Socio 1", the space marks it, End jumps
  // to "Socio 9999" and Enter opens that one.
  await keyboard('{ArrowDown} {End}{Enter}');
  expect(onToggle).toHaveBeenCalledExactlyOnceWith('Socio 1');
  expect(onOpen).toHaveBeenCalledExactlyOnceWith('Socio 9999');
  await expect.element(screen.getByRole('row', { name: 'Socio 9999' })).toBeInViewport();
  // The grid keeps the focus and names its active row by id. After the jump that row must really
  // be drawn, or the id would lead nowhere.
  expect(document.getElementById(grid.element().getAttribute('aria-activedescendant')!)).toHaveTextContent(
    'Socio 9999',
  );
  // The jump must not leave the rows of the beginning behind in the document.
  expect(drawn()).toBeLessThan(60);
});

test('while a row of the long list is marked, a click and Enter mark instead of opening', async () => {
  const [onOpen, onToggle] = [vi.fn(), vi.fn()];
  // The mocks don't change the set, so "Socio 1" stays the one marked row throughout. One mark
  // anywhere is enough to change what a click and Enter do on the other rows.
  const marks = { selected: new Set(['Socio 1']), onOpen, onToggle };
  const screen = await render(
    <div style={{ height: 400, display: 'flex' }}>
      <VirtualTable label="Socios" columns={COLUMNS} rows={ROWS} rowId={(row) => row} {...marks} />
    </div>,
  );
  // `exact`, because "Socio 2" is also the beginning of "Socio 20". The click makes the row the
  // active one too, which is why the arrow goes on to "Socio 3".
  await screen.getByText('Socio 2', { exact: true }).click();
  await keyboard('{ArrowDown}{Enter}');
  expect(onToggle.mock.calls).toEqual([['Socio 2'], ['Socio 3']]);
  expect(onOpen).not.toHaveBeenCalled();
});

test('an Enter that is held down presses a button once, and goes on starting lines in a text', async () => {
  const sold = vi.fn();
  const screen = await render(
    <>
      <Button onClick={sold}>Galletas</Button>
      <Textarea aria-label="Notas" defaultValue="" />
    </>,
  );
  screen.getByRole('button', { name: 'Galletas' }).element().focus();
  // Twenty keydowns before the key is let go. `refuse` lets the first through and consumes those
  // marked as `repeat`, except in a text area, where each of the three further down starts a line.
  await keyboard('{Enter>20/}');
  expect(sold).toHaveBeenCalledOnce();
  const notes = screen.getByLabelText('Notas');
  notes.element().focus();
  await keyboard('{Enter>3/}');
  await expect.element(notes).toHaveValue('\n\n\n');
});

test.each([
  ['Enter', () => keyboard('{Enter}{Enter}')],
  ['the space bar', () => keyboard(' ')],
])('%s on a button that has closed its dialog does nothing while the dialog fades out', async (_, pressAgain) => {
  const sent = vi.fn();
  // Sends and closes in the same click. The button then stays in the document, and can still be
  // pressed, until the dialog has faded out.
  function Order() {
    const [open, setOpen] = useState(true);
    return (
      <Dialog open={open} onOpenChange={setOpen}>
        <DialogContent>
          <DialogTitle>Nuevo pedido</DialogTitle>
          <Button onClick={() => (sent(), setOpen(false))}>Enviar</Button>
        </DialogContent>
      </Dialog>
    );
  }
  const screen = await render(<Order />);
  const send = screen.getByRole('button', { name: 'Enviar' }).element() as HTMLElement;
  send.focus();
  await keyboard('{Enter}');
  // No waiting in between, as the presses have to arrive during the fading. Enter is stopped at
  // its keydown. The space bar passes there, but the click that it makes is refused.
  await pressAgain();
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  expect(sent).toHaveBeenCalledOnce();
});

test('a quick second Enter chooses in a picker that the first one has opened', async () => {
  const chosen = vi.fn();
  const screen = await render(
    <Dialog>
      <DialogTrigger render={<Button />}>Suero</DialogTrigger>
      <DialogContent>
        <DialogTitle>Elige el sabor</DialogTitle>
        <Button autoFocus onClick={chosen}>
          Coco
        </Button>
      </DialogContent>
    </Dialog>,
  );
  screen.getByRole('button').element().focus();
  await keyboard('{Enter}');
  // Focused by hand, so that the second Enter follows as fast as possible. "Coco" lies in no form,
  // so `isForNewForm` lets the press through however quick it is.
  screen.getByRole('button', { name: 'Coco' }).element().focus();
  await keyboard('{Enter}');
  expect(chosen).toHaveBeenCalledOnce();
});

test('a quick second Enter saves nothing in the form that the first one has opened, unless something was typed', async () => {
  // The browser submits a form with a single text field on Enter, even without a button.
  // `preventDefault` keeps it from leaving the page.
  const paid = vi.fn((event: FormEvent) => event.preventDefault());
  const screen = await render(
    <Dialog>
      <DialogTrigger render={<Button />}>Registrar abono</DialogTrigger>
      <DialogContent>
        <DialogTitle>Registrar Pago</DialogTitle>
        <form onSubmit={paid}>
          <Input aria-label="Monto" defaultValue="25" />
        </form>
      </DialogContent>
    </Dialog>,
  );
  // However busy the computer is.
  const time = vi.spyOn(Event.prototype, 'timeStamp', 'get').mockReturnValue(0);
  screen.getByRole('button').element().focus();
  await keyboard('{Enter}');
  await expect.element(screen.getByLabelText('Monto')).toHaveFocus();
  // The first Enter came at 0, when this form didn't exist. 499 is less than `UNREAD_MS`, so the
  // press is refused.
  time.mockReturnValue(UNREAD_MS - 1);
  await keyboard('{Enter}');
  expect(paid).not.toHaveBeenCalled();
  // The clock still stands at 499. The `0` makes `forget` set the last press to `-Infinity`, so
  // the time since then is no longer short and Enter submits.
  await keyboard('0{Enter}');
  expect(paid).toHaveBeenCalledOnce();
});
