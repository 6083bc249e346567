/** What a barcode reader does to a page that waits for no code. */
import { useState } from 'react';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { userEvent } from 'vitest/browser';
import { Button } from './controls/button';
import { Input } from './fields/input';
import { MoneyInput } from './fields/money-input';
import { PhoneInput } from './fields/phone-input';
import { Textarea } from './fields/textarea';
import { goOnAfterScan } from './hooks/use-enter-goes-on';
import { guardAgainstScans } from './scan-guard';

/**
 * Whoever restarts the guard must store the new stopper here, as scanKeys does. Then afterEach
 * removes the listeners that are in place at the end, and none reach the next test.
 */
let stop: () => void;
beforeEach(() => void (stop = guardAgainstScans()));
afterEach(() => stop());

const READER_MS = 5;
/** Keys that wait until the computer goes on carry one time. */
const HANGING_MS = 0;
/**
 * The slow reader takes longer for a key than the quick typist. Pace alone can't tell these two
 * apart, so the cases below that use them rest on what was typed and where.
 */
const SLOW_READER_MS = 60;
const QUICK_TYPIST_MS = 55;
const TYPIST_MS = 90;
const PAUSE_MS = 300;
const BARCODE = '7501055310883';

/** Of the last key. */
let timeStamp = 0;

/** Types at its own pace, however busy the computer is. False when the last key was kept from the page. An element takes the focus. */
function typeEvery(ms: number, keys: readonly (string | HTMLElement)[]): boolean {
  // The clock never goes back. Calls in a row continue it, so the first key of a call comes at
  // least `ms` after the last one of the call before, and it lies about a minute ahead of real
  // keys.
  timeStamp = Math.max(timeStamp, performance.now() + 60_000);
  let isLeft = true;
  const press = (key: string) => {
    const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
    // An event's own time can't be set, as it is a getter on the prototype. A property on the
    // event itself hides it, and the guard reads that one.
    Object.defineProperty(event, 'timeStamp', { value: (timeStamp += ms) });
    // The focused element is looked up anew for every key, because handling a key may move the
    // focus. `dispatchEvent` gives false when a listener has called `preventDefault`.
    isLeft = document.activeElement!.dispatchEvent(event);
    // A key event made by script types nothing, so the character is put in by hand, over the
    // selection if there is one. Names longer than one character, such as Enter, Tab and Shift,
    // write nothing.
    if (isLeft && key.length === 1) document.execCommand('insertText', false, key);
  };
  for (const key of keys) {
    // Moving the focus takes no time on the clock and leaves the result as it was.
    if (typeof key !== 'string') {
      key.focus();
      continue;
    }
    // A capital letter needs Shift, which is a key of its own with its own time. At 60 ms the
    // letters of "WHEYKG" therefore come 120 ms apart, while the digits of a barcode come 60 ms
    // apart.
    if (/^\p{Lu}$/u.test(key)) press('Shift');
    press(key);
  }
  return isLeft;
}

/** Real keys, but with a reader's times, however busy the computer is. */
async function scanKeys(keys: string): Promise<void> {
  // A clock of its own, which hides the shared one: typeEvery doesn't see these times.
  let timeStamp = performance.now() + 60_000;
  const date = (event: Event) => Object.defineProperty(event, 'timeStamp', { value: (timeStamp += READER_MS) });
  // Capturing listeners on the window run in the order they were added. The guard has to be taken
  // off and put back behind `date`, or it would read a key's real time before the reader's time is
  // set.
  stop();
  addEventListener('keydown', date, true);
  stop = guardAgainstScans();
  await userEvent.keyboard(keys);
  removeEventListener('keydown', date, true);
}

/**
 * Has fields of each kind that the guard looks up by type or mark, and some with neither. The row
 * listens for Enter on keydown by itself, so `onOpen` tells whether an Enter got past the guard.
 */
function ProductForm({ onOpen }: { onOpen: () => void }) {
  // Counted in hundredths: 35_000 shows as "350.00", which the cases expect back after a scan.
  const [price, setPrice] = useState<number | null>(35_000);
  const [phone, setPhone] = useState('(442) 016 3604');
  return (
    <form>
      <MoneyInput aria-label="Precio" value={price} onChange={setPrice} />
      <Input aria-label="Piezas" type="number" defaultValue="12" />
      <Input aria-label="Caducidad" type="date" defaultValue="2027-03-31" />
      <PhoneInput aria-label="Teléfono" value={phone} onChange={setPhone} />
      <Input aria-label="Celular" type="tel" defaultValue="" />
      <Input aria-label="Nombre" defaultValue="Toalla" data-no-codes />
      <Input aria-label="Serie" defaultValue="" />
      <Input aria-label="Código" defaultValue="7509876543210" data-codes onKeyDown={goOnAfterScan} />
      <Textarea aria-label="Notas" defaultValue="" />
      <Input aria-label="Contraseña" type="password" defaultValue="" />
      <Button>Guardar</Button>
      <div tabIndex={0} role="button" aria-label="Fila" onKeyDown={({ key }) => key === 'Enter' && onOpen()} />
    </form>
  );
}

// Each case gives the field, the text, the pace, whether the Enter gets through, and the value
// afterwards. In "Precio" eight digits in a row are enough to be taken back: "12345670" gives way
// to "350.00", while "7412580" has seven and stays, losing only its Enter. "500" is too short for
// a code, so its Enter counts even when no time passes between the keys.
test.each([
  // Nobody types that there. It is taken back, at any pace.
  ['Precio', BARCODE, SLOW_READER_MS, false, '350.00'],
  ['Precio', '12345670', READER_MS, false, '350.00'],
  ['Precio', 'ABC-123x', SLOW_READER_MS, false, '350.00'],
  ['Piezas', BARCODE, READER_MS, false, '12'],
  ['Caducidad', BARCODE, READER_MS, false, '2027-03-31'],
  ['Caducidad', 'ABC-123x', SLOW_READER_MS, false, '2027-03-31'],
  ['Teléfono', BARCODE, READER_MS, false, '(442) 016 3604'],
  ['Nombre', BARCODE, READER_MS, false, 'Toalla'],
  // This may have been typed while the computer hung: only the Enter doesn't count.
  ['Precio', '1250.00', HANGING_MS, false, '1250.00'],
  ['Piezas', '12500', HANGING_MS, false, '12500'],
  ['Caducidad', '05052028', HANGING_MS, false, '2027-03-31'],
  ['Celular', '524427778899', HANGING_MS, false, '524427778899'],
  ['Serie', BARCODE, READER_MS, false, BARCODE],
  ['Precio', '7412580', READER_MS, false, '7412580'],
  // Texts with letters, and what is left alone.
  ['Nombre', 'Fernanda', HANGING_MS, true, 'Fernanda'],
  ['Serie', 'SN-10553108', READER_MS, true, 'SN-10553108'],
  ['Notas', BARCODE, READER_MS, true, BARCODE],
  ['Contraseña', BARCODE, READER_MS, true, BARCODE],
  ['Precio', '500', HANGING_MS, true, '500'],
  // A quick typist.
  ['Precio', '125000.50', QUICK_TYPIST_MS, true, '125000.50'],
  ['Precio', '80 kg', QUICK_TYPIST_MS, true, '80'],
  ['Celular', '4421234567', QUICK_TYPIST_MS, true, '4421234567'],
  ['Serie', '10553108', QUICK_TYPIST_MS, true, '10553108'],
])('into "%s" comes %s, a key every %i ms: its Enter counts: %s', async (label, text, keyMs, counts, shown) => {
  const screen = await render(<ProductForm onOpen={vi.fn()} />);
  const field = screen.getByLabelText(label).element() as HTMLInputElement;
  field.focus();
  // With everything selected the text replaces the old value, so a text that stays is shown alone
  // and not mixed with what stood there.
  field.select();
  expect(typeEvery(keyMs, [...text.split(''), 'Enter'])).toBe(counts);
  await expect.poll(() => field.value).toBe(shown);
  // Whoever presses it again means it.
  expect(typeEvery(PAUSE_MS, ['Enter'])).toBe(true);
});

test('after a scan was taken back, a click into the number leaves it to be replaced', async () => {
  const screen = await render(<ProductForm onOpen={vi.fn()} />);
  const pieces = screen.getByLabelText('Piezas');
  await pieces.click();
  await userEvent.keyboard('6');
  typeEvery(READER_MS, [...BARCODE.split(''), 'Enter']);
  await pieces.click();
  // If the click only set a caret, this digit would join those already there and the value would
  // be longer than 8.
  await userEvent.keyboard('8');
  await expect.element(pieces).toHaveValue(8);
});

test('text typed in a field and then Enter on a button is no code', async () => {
  const onOpen = vi.fn();
  const screen = await render(<ProductForm onOpen={onOpen} />);
  (screen.getByLabelText('Notas').element() as HTMLElement).focus();
  const row = screen.getByRole('button', { name: 'Fila' }).element() as HTMLElement;
  // The text goes into the notes and the Enter to the row. The guard forgets its keys when the
  // field changes, so this Enter ends no text. Without that, the words could pass for a code read
  // on the row.
  typeEvery(TYPIST_MS, [...'caseina 2 lb'.split(''), row, 'Enter']);
  expect(onOpen).toHaveBeenCalledOnce();
});

// Outside a field no pace is needed: whatever is long enough for a code and ends with Enter is
// refused. That is why slow and short ones such as "74125" stand here too.
test.each([
  [BARCODE, READER_MS],
  ['7412580', READER_MS],
  ['123-45678', READER_MS],
  ['lot 77A', READER_MS],
  ['ARAR1234', SLOW_READER_MS],
  ['74125', SLOW_READER_MS],
  ['WHEYKG', SLOW_READER_MS],
])('%s, a key every %i ms, presses neither the focused button nor the focused row', async (code, keyMs) => {
  const onOpen = vi.fn();
  const screen = await render(<ProductForm onOpen={onOpen} />);
  for (const name of ['Guardar', 'Fila']) {
    (screen.getByRole('button', { name }).element() as HTMLElement).focus();
    expect(typeEvery(keyMs, [...code.split(''), 'Enter'])).toBe(false);
    // Some readers send a second Enter.
    expect(typeEvery(keyMs, [...code.split(''), 'Enter', 'Enter'])).toBe(false);
  }
  expect(onOpen).not.toHaveBeenCalled();
  // The focus is still on "Fila", the last of the loop. An Enter without a text before it opens
  // the row, so only those that end a code are held back.
  typeEvery(TYPIST_MS, ['Enter']);
  expect(onOpen).toHaveBeenCalledOnce();
});

test('a blank within a code presses no button', async () => {
  const onPress = vi.fn();
  const screen = await render(<Button onClick={onPress}>Cancelar</Button>);
  (screen.getByRole('button').element() as HTMLElement).focus();
  // A button is pressed when the blank is released, which a keydown made by script can't bring
  // about. So this takes real keys. The blank comes after "lot" and counts as part of the code.
  await scanKeys('lot 77A{Enter}');
  expect(onPress).not.toHaveBeenCalled();
  // The same key with no text before it presses the button as usual.
  await userEvent.keyboard(' ');
  expect(onPress).toHaveBeenCalledOnce();
});

test.each([
  [BARCODE, 'Enter', READER_MS],
  ['WHEY3KG', 'Enter', READER_MS],
  ['74125', 'Enter', READER_MS],
  ['WHEY3KG', 'Tab', READER_MS],
  [BARCODE, 'Enter', SLOW_READER_MS],
])(
  'in a field for codes a scanned %s and its %s, a key every %i ms, replace the earlier one, and the next field takes the focus',
  async (scanned, end, keyMs) => {
    const screen = await render(<ProductForm onOpen={vi.fn()} />);
    const code = screen.getByLabelText('Código');
    (code.element() as HTMLElement).focus();
    typeEvery(keyMs, [...scanned.split(''), end]);
    await expect.element(code).toHaveValue(scanned);
    // The focus passes over the notes, which come right after the code field, and lands on the
    // password.
    await expect.element(screen.getByLabelText('Contraseña')).toHaveFocus();
  },
);

// What stood there decides when the pace is a typist's. "7501055" is the beginning of a group,
// seven digits at most, so the rest is added to it. "agua" ends with a letter, so a whole barcode
// behind it replaces it, even from a slow reader.
test.each([
  ['a barcode typed by hand in two parts', ['7501055'], '310883', QUICK_TYPIST_MS, '7501055310883'],
  ['a barcode typed by hand in two parts, the second long', ['7501'], '055310883', QUICK_TYPIST_MS, '7501055310883'],
  ['a number typed after a sign', ['FAC-'], '20260001', QUICK_TYPIST_MS, 'FAC-20260001'],
  ['a phone typed in two parts after its country', ['+52 44'], '25551234', QUICK_TYPIST_MS, '+52 4425551234'],
  ['a word typed on after its Enter', ['agua', 'Enter'], ' 600', TYPIST_MS, 'agua 600'],
  ['a barcode scanned after a word', ['agua'], BARCODE, READER_MS, BARCODE],
  ['a barcode scanned after a word by a slow reader', ['agua'], BARCODE, SLOW_READER_MS, BARCODE],
  ['a barcode scanned after another one', ['7509876543210', 'Enter'], BARCODE, READER_MS, BARCODE],
  ['a member number scanned after another one', ['QRO-24-00001', 'Enter'], 'QRO-24-00002', READER_MS, 'QRO-24-00002'],
])('in a search stands what was meant: %s', async (_, [text, ...end], more, keyMs, shown) => {
  const screen = await render(<Input type="search" aria-label="Buscar" defaultValue="" />);
  const search = screen.getByLabelText('Buscar');
  (search.element() as HTMLElement).focus();
  typeEvery(QUICK_TYPIST_MS, [...text!.split(''), ...end]);
  // The pause separates the two parts. The second then begins a new run of keys, and the guard's
  // snapshot for it holds the first part.
  timeStamp += PAUSE_MS;
  typeEvery(keyMs, [...more.split(''), 'Enter']);
  await expect.element(search).toHaveValue(shown);
});

// The guard restores the value but doesn't cancel the Tab, so the focus can move on. `toHaveValue`
// reads a number field as a number, hence 12 without quotes.
test.each([
  ['Precio', '350.00'],
  ['Piezas', 12],
  ['Caducidad', '2027-03-31'],
])('a code that ends with Tab leaves "%s" as it was, and the Tab goes on', async (label, shown) => {
  const screen = await render(<ProductForm onOpen={vi.fn()} />);
  const field = screen.getByLabelText(label);
  (field.element() as HTMLElement).focus();
  expect(typeEvery(READER_MS, [...BARCODE.split(''), 'Tab'])).toBe(true);
  await expect.element(field).toHaveValue(shown);
});

test('after a scan into a day the next digits are the day again, and the field has not been left', async () => {
  const onBlur = vi.fn();
  const screen = await render(<Input aria-label="Caducidad" type="date" defaultValue="2027-03-31" onBlur={onBlur} />);
  const field = screen.getByRole('textbox', { name: 'Caducidad' });
  (field.element() as HTMLElement).focus();
  // Thirteen digits are more than a date takes, so the guard puts the old day back. Real keys are
  // needed because the browser itself spreads digits over day, month and year.
  await scanKeys(`${BARCODE}{Enter}`);
  await expect.element(field).toHaveValue('2027-03-31');
  // Day and month are both 05, so it doesn't matter which of them the browser's language puts
  // first.
  await userEvent.keyboard('05052028');
  await expect.element(field).toHaveValue('2028-05-05');
  expect(onBlur).not.toHaveBeenCalled();
});

test('the nameless key that the browser reports when it fills in saved data is no error', async () => {
  // An error thrown in a listener doesn't come out of `dispatchEvent`; it arrives at the window,
  // so it is caught there. The plain `Event` sent below has no `key` at all.
  const onError = vi.fn((event: ErrorEvent) => event.preventDefault());
  addEventListener('error', onError);
  onTestFinished(() => removeEventListener('error', onError));
  const screen = await render(<Input aria-label="Correo" />);
  screen
    .getByLabelText('Correo')
    .element()
    .dispatchEvent(new Event('keydown', { bubbles: true }));
  expect(onError).not.toHaveBeenCalled();
});
