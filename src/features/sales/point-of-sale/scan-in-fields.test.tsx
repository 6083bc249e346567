import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { setNativeValue } from '@/common/ui/fields/set-native-value';
import { usePosBarcodeScanner } from './use-pos-barcode-scanner';

function Payment({ onScan }: { onScan: (code: string) => void }) {
  const [amount, setAmount] = useState('145.00');
  usePosBarcodeScanner({ onScan });
  return (
    <input data-no-codes aria-label="Importe" value={amount} onChange={(event) => setAmount(event.target.value)} />
  );
}

test.each([
  ['7500000103334', ['7500000103334'], '145.00'],
  ['BEB-0009', ['BEB-0009'], '145.00'],
  ['500', [], '500'],
])('%s and Enter, pressed at once in an amount', async (keys, scanned, left) => {
  const onScan = vi.fn();
  const screen = await render(<Payment onScan={onScan} />);
  const field = screen.getByLabelText('Importe').element() as HTMLInputElement;
  field.focus();
  field.select();
  const press = (key: string) =>
    field.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
  for (let at = 0; at < keys.length; at++) {
    press(keys[at]!);
    setNativeValue(field, keys.slice(0, at + 1));
  }
  // An Enter that goes through leads on to the charge.
  expect(press('Enter')).toBe(scanned.length === 0);
  expect(onScan.mock.calls.flat()).toEqual(scanned);
  await expect.element(screen.getByLabelText('Importe')).toHaveValue(left);
});

test.each([
  // Quick keys on a tile: one less, one more.
  ['-+/', [], ['-', '+', '/', 'Enter']],
  // In a code the same keys are no commands, and its Enter presses nothing.
  ['A+B/1', ['A+B/1'], ['A']],
])('%s and Enter, pressed at once on the page', async (keys, scanned, passed) => {
  const onScan = vi.fn();
  await render(<Payment onScan={onScan} />);
  const press = (key: string) =>
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
  expect([...keys.split(''), 'Enter'].filter(press)).toEqual(passed);
  expect(onScan.mock.calls.flat()).toEqual(scanned);
});

test.each(['Alt+C', 'a click'])(
  'an amount, %s and Enter: however fast, the Enter presses the focused control',
  async (way) => {
    const onScan = vi.fn();
    const screen = await render(<Payment onScan={onScan} />);
    const field = screen.getByLabelText('Importe').element() as HTMLInputElement;
    const press = (key: string, altKey = false) =>
      document.activeElement!.dispatchEvent(
        new KeyboardEvent('keydown', { key, altKey, bubbles: true, cancelable: true }),
      );
    field.focus();
    for (const key of '200') press(key);
    if (way === 'Alt+C') press('c', true);
    field.blur();
    expect(press('Enter')).toBe(true);
    expect(onScan).not.toHaveBeenCalled();
  },
);
