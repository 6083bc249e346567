/*
 * Checks where `goOnAfterScan` puts the focus after Enter, and what becomes of a second Enter.
 * Each test focuses the first field and dispatches keydowns whose times it sets itself. The
 * listener that waits for a second Enter stays on the window until the next keydown, even into the
 * next test, so later tests use later times.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { page } from 'vitest/browser';
import { DatePicker } from '../dates/date-picker';
import { goOnAfterScan } from './use-enter-goes-on';

/** False when the key was kept from the focused field, whose form it would submit. */
function pressEnter(timeStamp: number): boolean {
  const event = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true });
  // An event's `timeStamp` is a getter without a setter, and the constructor takes no value for
  // it, so an own property covers it.
  Object.defineProperty(event, 'timeStamp', { value: timeStamp });
  return document.activeElement!.dispatchEvent(event);
}

test('without a form, the last field of a dialog leads to its main action and not to "Cancelar"', async () => {
  // No field follows, so the search falls back to the next button, "Cancelar". Because that one
  // lies in a footer, the footer's last button gets the focus.
  await render(
    <div role="dialog">
      <input aria-label="Caducidad" onKeyDown={goOnAfterScan} />
      <footer>
        <button>Cancelar</button>
        <button>Recibir</button>
      </footer>
      <button>Close</button>
    </div>,
  );
  page.getByLabelText('Caducidad').element().focus();
  pressEnter(performance.now());
  await expect.element(page.getByRole('button', { name: 'Recibir' })).toHaveFocus();
});

test('a picker of days is a field too', async () => {
  await render(
    <form>
      <input aria-label="Especialista" onKeyDown={goOnAfterScan} />
      <DatePicker onDateChange={() => {}} />
      <input aria-label="Servicio" />
    </form>,
  );
  page.getByLabelText('Especialista').element().focus();
  // Later than the Enter of the test before, whose second one would be ignored.
  pressEnter(performance.now() + 30_000);
  await expect.element(page.getByRole('button', { name: 'Seleccionar fecha' })).toHaveFocus();
});

test.each([
  ['a scanner’s second Enter submits nothing', 3, false],
  ['a slow scanner’s second Enter submits nothing', 100, false],
  ['a person’s next Enter submits the form', 101, true],
])('%s', async (_, pause, isTaken) => {
  await render(
    <form>
      <input aria-label="Código" onKeyDown={goOnAfterScan} />
      <input aria-label="Piezas" />
    </form>,
  );
  page.getByLabelText('Código').element().focus();
  const scannedAt = performance.now() + 60_000;
  expect(pressEnter(scannedAt)).toBe(false);
  await expect.element(page.getByLabelText('Piezas')).toHaveFocus();
  expect(pressEnter(scannedAt + pause)).toBe(isTaken);
});
