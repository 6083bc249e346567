/** Choosing an option by its letters, and what a barcode reader does to a list. */
import { useState } from 'react';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { userEvent } from 'vitest/browser';
import { guardAgainstScans } from '../scan-guard';
import { Input } from './input';
import { SelectField, SelectGroup, SelectItem } from './select-field';

/**
 * Times between two keys. The slow reader's 60 ms come close to a typist's 90, so the rows below
 * check both sides of a narrow gap.
 */
const READER_MS = 5;
const SLOW_READER_MS = 60;
const TYPIST_MS = 90;
/** Of somebody who presses one key after another, each for itself. */
const PRESS_MS = 300;
const BARCODE = '7501055310883';

/**
 * `press` sets the pace and `date` moves the clock on by it before each key, so even the first key
 * of a call comes a full pace after the one before.
 */
let clock = 0;
let keyMs = TYPIST_MS;
/** The keys are real, but have the times of whoever presses them, however busy the computer is. */
const date = (event: KeyboardEvent) => Object.defineProperty(event, 'timeStamp', { value: (clock += keyMs) });
let stop: () => void;
beforeEach(() => {
  clock = performance.now() + 60_000;
  // Added before the guard, and capturing at the window, so that listeners called later find the
  // set time on the event.
  addEventListener('keydown', date, true);
  stop = guardAgainstScans();
});
afterEach(() => {
  stop();
  removeEventListener('keydown', date, true);
});

async function press(keys: string, ms: number): Promise<void> {
  keyMs = ms;
  // The library presses no key without a place on an American keyboard.
  for (const part of keys.split(/([^ -~])/).filter(Boolean)) {
    // The split keeps its separators: "pérd" becomes "p", "é" and "rd". The "é" is sent as an
    // event made by hand, which also passes the capturing listener and gets its time there.
    if (/[ -~]/.test(part)) await userEvent.keyboard(part);
    else document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key: part, bubbles: true }));
  }
}

const LABELS = {
  loss: 'Pérdida',
  delivery: 'Proveedor o entrega',
  theft: 'Robo',
  damage: 'Daño',
  plus: 'Mensual plus',
  month: 'Mensual',
  morning: 'Matutino',
  year: 'Un año',
  single: 'Un mes',
  week: '7 días',
  fortnight: '15 días',
};

/**
 * The disabled "Pedido" comes first and begins with "pe" as "Pérdida" does, so "perd" shows that
 * letters pass over a disabled option.
 */
function Reasons({ first }: { first: string }) {
  const [reason, setReason] = useState(first);
  return (
    <SelectField aria-label="Motivo" placeholder="Elige" value={reason} onValueChange={setReason}>
      <SelectItem value="off" disabled>
        Pedido
      </SelectItem>
      <SelectGroup label="Motivos">
        {Object.entries(LABELS).map(([value, label]) => (
          <SelectItem key={value} value={value}>
            <svg aria-hidden width="8" height="8" /> <b>{label}</b>
          </SelectItem>
        ))}
      </SelectGroup>
    </SelectField>
  );
}

type Choice = [keys: string, ms: number, first: string, chosen: keyof typeof LABELS | ''];

/**
 * The pace decides what a letter means. From "Robo", "pd" at 300 ms goes to "Pérdida" and then
 * starts anew with "d" for "Daño"; at 90 ms the "d" counts as a slip and "Pérdida" stays. "mmm"
 * steps through "Mensual plus", "Mensual" and "Matutino".
 */
const TYPED: Choice[] = [
  ['perd', TYPIST_MS, '', 'loss'],
  ['pérd', TYPIST_MS, '', 'loss'],
  ['PERD', TYPIST_MS, 'theft', 'loss'],
  ['daño', TYPIST_MS, '', 'damage'],
  ['dano', TYPIST_MS, '', 'damage'],
  ['pr', PRESS_MS, 'theft', 'delivery'],
  ['un m', TYPIST_MS, '', 'single'],
  ['15', TYPIST_MS, '', 'fortnight'],
  // A word leads to the same option, whatever was chosen before.
  ['mensual', TYPIST_MS, '', 'month'],
  ['mensual', TYPIST_MS, 'month', 'month'],
  ['mensual p', TYPIST_MS, 'month', 'plus'],
  // One letter goes through the options that begin with it.
  ['m', PRESS_MS, 'month', 'morning'],
  ['mmm', PRESS_MS, 'theft', 'morning'],
  ['mmm', TYPIST_MS, 'theft', 'morning'],
  // The first letter of another option, and a slip.
  ['pd', PRESS_MS, 'theft', 'damage'],
  ['pd', TYPIST_MS, 'theft', 'loss'],
  ['pw{Backspace}r', TYPIST_MS, 'theft', 'delivery'],
  ['p{Backspace}', TYPIST_MS, 'theft', 'theft'],
  ['perdu', TYPIST_MS, 'theft', 'theft'],
  ['perx{Backspace}d', PRESS_MS, 'theft', 'loss'],
  ['perx{Backspace>4/}', PRESS_MS, 'theft', 'theft'],
  ['perdidas', PRESS_MS, 'theft', 'loss'],
];

/**
 * The codes begin like options, such as 15307 like "15 días", yet the last two columns are the
 * same: a scan changes nothing.
 */
const SCANNED: Choice[] = [
  [BARCODE, READER_MS, '', ''],
  [BARCODE, SLOW_READER_MS, 'theft', 'theft'],
  ['MES-1234', READER_MS, 'theft', 'theft'],
  ['15307', SLOW_READER_MS, 'theft', 'theft'],
  ['un 77A', READER_MS, 'theft', 'theft'],
];

// The scans get the Enter that a reader sends at the end. Only they use the slow reader's pace, so
// `ms` alone tells whether the list should be open afterwards.
test.each([...TYPED, ...SCANNED.map(([code, ...rest]): Choice => [`${code}{Enter}`, ...rest])])(
  '"%s", a key every %i ms, on a closed list with "%s" chooses "%s"',
  async (keys, ms, first, chosen) => {
    const screen = await render(<Reasons first={first} />);
    const list = screen.getByRole('combobox');
    // Its options are rendered only a moment after it got the focus.
    (list.element() as HTMLElement).focus();
    await press(keys, ms);
    await expect.element(list).toHaveTextContent(chosen ? LABELS[chosen] : 'Elige');
    // The Enter of a slow reader may as well be a person's, and opens the list.
    await expect.element(list).toHaveAttribute('aria-expanded', String(ms === SLOW_READER_MS));
  },
);

// Rows without a first choice are left out, since the test waits for the chosen option to have the
// focus before it types. In an open list the letters move only the focus, and the field keeps its
// value.
test.each([...TYPED, ...SCANNED].filter(([, , first]) => first !== ''))(
  '"%s", a key every %i ms, in an open list with "%s" leads to "%s"',
  async (keys, ms, first, chosen) => {
    const screen = await render(<Reasons first={first} />);
    const list = screen.getByRole('combobox');
    await list.click();
    await expect.element(screen.getByRole('option', { name: LABELS[first as 'theft'], exact: true })).toHaveFocus();
    await press(keys, ms);
    await expect.element(screen.getByRole('option', { name: LABELS[chosen as 'theft'], exact: true })).toHaveFocus();
    await expect.element(list).toHaveTextContent(LABELS[first as 'theft']);
  },
);

test.each([BARCODE, 'SKU-1234'])('a scanned %s leaves what was typed before it', async (code) => {
  const screen = await render(<Reasons first="theft" />);
  const list = screen.getByRole('combobox');
  (list.element() as HTMLElement).focus();
  await press('perd', TYPIST_MS);
  // With this pause the code's first key comes 305 ms after the "d" of the word.
  clock += PRESS_MS;
  await press(code, READER_MS);
  await expect.element(list).toHaveTextContent('Pérdida');
});

test('a blank alone opens the list, also after a letter', async () => {
  const screen = await render(<Reasons first="" />);
  const list = screen.getByRole('combobox');
  (list.element() as HTMLElement).focus();
  // At 300 ms the blank is a key of its own and opens the list, while in "un m" at 90 ms it
  // belongs to the word.
  await press('m ', PRESS_MS);
  await expect.element(list).toHaveTextContent('Mensual plus');
  await expect.element(screen.getByRole('option', { name: 'Mensual plus' })).toHaveFocus();
});

test('Enter goes on after a word that chose, and opens the list after one that begins no option', async () => {
  const screen = await render(
    <>
      <Reasons first="theft" />
      <Input aria-label="Monto" type="number" defaultValue="100" />
    </>,
  );
  const list = screen.getByRole('combobox');
  const amount = screen.getByLabelText('Monto');
  (list.element() as HTMLElement).focus();
  // "me" still fits "Mensual plus" but "merma" fits nothing, so the choice is back at "Robo" when
  // Enter opens the list.
  await press('merma{Enter}', TYPIST_MS);
  await expect.element(screen.getByRole('option', { name: 'Robo' })).toHaveFocus();
  await press('un m{Enter}', TYPIST_MS);
  await expect.element(list).toHaveTextContent('Un mes');
  await press('{Enter}', PRESS_MS);
  await expect.element(amount).toHaveFocus();
  // The field ends at 350.5 only if the typed digits replace the 100 and none of them is held back
  // as a scan.
  await press('350.50{Tab}', TYPIST_MS);
  await expect.element(amount).toHaveValue(350.5);
});
