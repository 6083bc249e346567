import { useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { usePosBarcodeScanner } from './use-pos-barcode-scanner';

const PRODUCT_CODES = ['BEB-0009', '1001', 'Ana'];

function Till({ onScan }: { onScan: (code: string) => void }) {
  const [amount, setAmount] = useState('145.00');
  usePosBarcodeScanner({ onScan, isProductCode: (code) => PRODUCT_CODES.includes(code) });
  return (
    <>
      <input
        data-no-codes
        inputMode="decimal"
        aria-label="Importe"
        value={amount}
        onChange={(event) => setAmount(event.target.value)}
      />
      <input aria-label="Cliente" defaultValue="Ana R" />
      <textarea aria-label="Notas" defaultValue="Paga el" />
      <input aria-label="Contraseña" type="password" defaultValue="x" />
    </>
  );
}

const SCANNER_MS = 5;
const TYPIST_MS = 90;

/** At its own pace, however busy the computer is. False when the key was kept from the focused element. */
function keysEvery(ms: number) {
  let timeStamp = performance.now() + 60_000;
  return (key: string, more: KeyboardEventInit = {}): boolean => {
    const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...more });
    Object.defineProperty(event, 'timeStamp', { value: (timeStamp += ms) });
    return document.activeElement!.dispatchEvent(event);
  };
}

test.each([
  ['Importe', '7500000103334', SCANNER_MS, true],
  ['Importe', 'BEB-0009', TYPIST_MS, true],
  // As it comes after the computer has hung.
  ['Importe', '1001', SCANNER_MS, false],
  ['Importe', '125000', SCANNER_MS, false],
  ['Importe', '00375012345678901234', TYPIST_MS, true],
  ['Importe', '1001', TYPIST_MS, false],
  ['Importe', '500', SCANNER_MS, false],
  ['Importe', '1500.50', TYPIST_MS, false],
  ['Cliente', '7500000103334', SCANNER_MS, true],
  // A slow scanner.
  ['Cliente', 'BEB-0009', TYPIST_MS, true],
  ['Notas', 'BEB-0009', SCANNER_MS, true],
  // A phone, a name and a coupon, each with the Enter that takes what was found.
  ['Cliente', '4421234567', SCANNER_MS, false],
  ['Cliente', 'Ana', TYPIST_MS, false],
  ['Cliente', 'VERANO20', SCANNER_MS, false],
  ['Contraseña', '7500000103334', SCANNER_MS, false],
])('into "%s" comes %s, a key every %i ms: a scan is %s', async (label, text, keyMs, isScan) => {
  const onScan = vi.fn();
  const screen = await render(<Till onScan={onScan} />);
  const field = screen.getByLabelText(label).element() as HTMLInputElement;
  const before = field.value;
  field.focus();
  field.select();
  const press = keysEvery(keyMs);
  for (const key of text) if (press(key)) document.execCommand('insertText', false, key);
  // An Enter that goes through leads on to the charge, or takes what was found.
  expect(press('Enter')).toBe(!isScan);
  expect(onScan.mock.calls.flat()).toEqual(isScan ? [text] : []);
  await expect.element(field).toHaveValue(isScan ? before : text);
  // The next key replaces again what it would have replaced.
  expect(field.selectionStart).toBe(isScan ? 0 : text.length);
});

test.each([
  // Quick keys on a tile: one less, one more.
  ['-+/', [], ['-', '+', '/', 'Enter']],
  // In a code the same keys are no commands, and its Enter presses nothing.
  ['A+B/1', ['A+B/1'], ['A']],
])('%s and Enter, pressed at once on the page', async (keys, scanned, passed) => {
  const onScan = vi.fn();
  await render(<Till onScan={onScan} />);
  const press = keysEvery(SCANNER_MS);
  expect([...keys.split(''), 'Enter'].filter((key) => press(key))).toEqual(passed);
  expect(onScan.mock.calls.flat()).toEqual(scanned);
});

test('behind a block of the whole window a scan sells nothing, and its Enter presses no button of the block', async () => {
  const onScan = vi.fn();
  await render(<Till onScan={onScan} />);
  const block = document.createElement('dialog');
  block.append(document.createElement('button'));
  document.body.append(block);
  onTestFinished(() => block.remove());
  block.showModal();
  const press = keysEvery(SCANNER_MS);
  for (const key of '7500000103334') press(key);
  expect(press('Enter')).toBe(false);
  expect(onScan).not.toHaveBeenCalled();
});

test.each(['Alt+C', 'a click'])(
  'an amount, %s and Enter: however fast, the Enter presses the focused control',
  async (way) => {
    const onScan = vi.fn();
    const screen = await render(<Till onScan={onScan} />);
    const field = screen.getByLabelText('Importe').element() as HTMLInputElement;
    field.focus();
    const press = keysEvery(SCANNER_MS);
    for (const key of '200') press(key);
    if (way === 'Alt+C') press('c', { altKey: true });
    field.blur();
    expect(press('Enter')).toBe(true);
    expect(onScan).not.toHaveBeenCalled();
  },
);
