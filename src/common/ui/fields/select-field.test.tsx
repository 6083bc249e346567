/** Choosing an option by its letters, and what a barcode reader does to a list. */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { userEvent } from 'vitest/browser';
import { guardAgainstScans } from '../scan-guard';
import { Input } from './input';
import { SelectField, SelectItem } from './select-field';

let stop: () => void;
beforeEach(() => void (stop = guardAgainstScans()));
afterEach(() => stop());

const READER_MS = 5;
const QUICK_TYPIST_MS = 55;
const BARCODE = '7501055310883';

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** Types at its own pace, however busy the computer is. False when the last key was kept from the page. An element takes the focus. */
function typeEvery(ms: number, keys: readonly (string | HTMLElement)[]): boolean {
  let timeStamp = performance.now() + 60_000;
  let isLeft = true;
  const press = (key: string) => {
    const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
    Object.defineProperty(event, 'timeStamp', { value: (timeStamp += ms) });
    isLeft = document.activeElement!.dispatchEvent(event);
    if (isLeft && key.length === 1) document.execCommand('insertText', false, key);
  };
  for (const key of keys) {
    if (typeof key !== 'string') {
      key.focus();
      continue;
    }
    if (/^\p{Lu}$/u.test(key)) press('Shift');
    press(key);
  }
  return isLeft;
}

/** Real keys, but with a reader's times, however busy the computer is. */
async function scanKeys(keys: string): Promise<void> {
  let timeStamp = performance.now() + 60_000;
  const date = (event: Event) => Object.defineProperty(event, 'timeStamp', { value: (timeStamp += READER_MS) });
  stop();
  addEventListener('keydown', date, true);
  stop = guardAgainstScans();
  await userEvent.keyboard(keys);
  removeEventListener('keydown', date, true);
}

test('an option chosen by its letters leaves the next field its number', async () => {
  const screen = await render(
    <>
      <SelectField aria-label="Unidad" defaultValue="kg">
        <SelectItem value="kg">Kilo</SelectItem>
        <SelectItem value="pz">2 piezas</SelectItem>
      </SelectField>
      <Input aria-label="Monto" inputMode="decimal" defaultValue="100" />
    </>,
  );
  const unit = screen.getByRole('combobox');
  (unit.element() as HTMLElement).focus();
  await expect.poll(() => document.querySelector('[role=option]')).not.toBeNull();
  // In real time: the field sends the held letters again when the Tab comes.
  for (const key of [...'2 piezas'.split(''), '{Tab}', ...'350.50'.split(''), '{Tab}']) {
    await userEvent.keyboard(key);
    await pause(QUICK_TYPIST_MS);
  }
  await expect.element(unit).toHaveTextContent('2 piezas');
  await expect.element(screen.getByLabelText('Monto')).toHaveValue('350.50');
});

test.each([
  ['a barcode', [...BARCODE.split(''), 'Enter'], []],
  ['a barcode that ends with Tab', [...BARCODE.split(''), 'Tab'], []],
  ['a code that begins with letters', [...'MES-1234'.split(''), 'Enter'], []],
  ['a short code', [...'15307'.split(''), 'Enter'], []],
  ['a code with a blank', [...'mes 77A'.split(''), 'Enter'], []],
  ['a digit', ['7'], ['7']],
  ['a letter', ['m'], ['mes']],
  ['two digits and Enter', ['1', '5', 'Enter'], ['1', '15']],
  ['two words', 'un m'.split(''), ['un año', 'un año', 'un año', 'un mes']],
])('%s on a closed select', async (_, keys, chosen) => {
  const choose = vi.fn<(days: string) => void>();
  const screen = await render(
    <SelectField aria-label="Vigencia" defaultValue="30" onValueChange={choose}>
      {['1', '7', '15', '30'].map((days) => (
        <SelectItem key={days} value={days}>
          {days} días
        </SelectItem>
      ))}
      <SelectItem value="mes">Mes</SelectItem>
      <SelectItem value="un año">Un año</SelectItem>
      <SelectItem value="un mes">Un mes</SelectItem>
    </SelectField>,
  );
  const select = screen.getByRole('combobox');
  (select.element() as HTMLElement).focus();
  await expect.poll(() => document.querySelector('[role=option]')).not.toBeNull();
  typeEvery(READER_MS, keys);
  // Longer than a reader's pause.
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(choose.mock.calls.map(([days]) => days)).toEqual(chosen);
  await expect.element(select).toHaveAttribute('aria-expanded', 'false');
});

test.each([
  ['15307{Enter}', '30', 'true'],
  ['mes 77A{Enter}', '30', 'true'],
  ['mes{Enter}', 'mes', 'false'],
])('%s on an open select', async (keys, chosen, isOpen) => {
  const choose = vi.fn<(days: string) => void>();
  const screen = await render(
    <SelectField aria-label="Vigencia" defaultValue="30" onValueChange={choose}>
      <SelectItem value="30">30 días</SelectItem>
      <SelectItem value="mes">Mes</SelectItem>
    </SelectField>,
  );
  const select = screen.getByRole('combobox');
  await select.click();
  await expect.element(screen.getByRole('option', { name: '30 días' })).toHaveFocus();
  await scanKeys(keys);
  await expect.element(select).toHaveAttribute('aria-expanded', isOpen);
  expect(choose.mock.lastCall?.[0] ?? '30').toBe(chosen);
});
