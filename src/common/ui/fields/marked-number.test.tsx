/** A number is typed over wherever the field was entered from, and clicks still reach a single digit. */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { userEvent } from 'vitest/browser';
import { Input } from './input';
import { MoneyInput } from './money-input';

/**
 * `MoneyInput` shows what its owner holds, so the test needs an owner that stores the cents. 3678
 * is written out as "36.78", the text the other fields start with.
 */
function Price() {
  const [cents, setCents] = useState<number | null>(3678);
  return <MoneyInput aria-label="Valor" value={cents} onChange={setCents} className="text-left" />;
}

/**
 * `quantity` has no number type and is recognised by its `inputMode` alone; `text` has neither and
 * serves as the counterexample.
 */
const FIELDS = {
  number: <Input type="number" aria-label="Valor" defaultValue="36.78" step="any" />,
  quantity: <Input inputMode="numeric" aria-label="Valor" defaultValue="36.78" />,
  price: <Price />,
  text: <Input aria-label="Valor" defaultValue="36.78" />,
};

async function fieldOf(kind: keyof typeof FIELDS) {
  const field = (await render(FIELDS[kind])).getByLabelText('Valor');
  const element = field.element() as HTMLInputElement;
  /** Pressed at the left edge or behind the text. A hand moves the mouse a little meanwhile. */
  const press = (x: number, pixels = 3) =>
    userEvent.dragAndDrop(field, field, {
      sourcePosition: { x, y: 18 },
      targetPosition: { x: x + pixels, y: 18 },
    });
  return { field, element, press };
}

const NUMBERS = ['number', 'quantity', 'price'] as const;
const BEHIND = 120;
/** Between two digits. A price has its currency sign before it. */
const middleOf = (kind: keyof typeof FIELDS) => (kind === 'price' ? 45 : 30);

// Four ways in: focus alone, a click behind the text, a click between digits, and focus followed
// by a click. The blur after each round resets the click state, so the next one counts as a fresh
// entry.
test.each(NUMBERS)('a %s is replaced by what is typed after the focus and one click', async (kind) => {
  const { element, press } = await fieldOf(kind);
  for (const [hasFocus, x] of [
    [true, null],
    [false, BEHIND],
    [false, middleOf(kind)],
    [true, BEHIND],
  ] as const) {
    if (hasFocus) element.focus();
    if (x !== null) await press(x);
    await userEvent.keyboard('36.78');
    expect(element.value).toBe('36.78');
    element.blur();
  }
});

// The first press marks the number, the second lifts the mark and lets the browser place the
// caret, so Backspace takes only the 8. Were the number still marked, nothing would be left.
test.each(NUMBERS)('the second click into a %s places the caret, and a drag marks a part', async (kind) => {
  const { element, press } = await fieldOf(kind);
  await press(BEHIND);
  await press(BEHIND);
  await userEvent.keyboard('{Backspace}');
  expect(element.value).toBe('36.7');

  element.blur();
  element.focus();
  await press(BEHIND);
  // The distance is counted from the start: 120 + (-120 + 30) ends at 30, or at 45 for a price.
  // The pattern below leaves open how many digits the drag caught.
  await press(BEHIND, -BEHIND + middleOf(kind));
  await userEvent.keyboard('5');
  expect(element.value).toMatch(/^3.*5$/);
});

test.each(NUMBERS)('a click behind what was typed into a %s goes on with it', async (kind) => {
  const { element, press } = await fieldOf(kind);
  element.focus();
  await userEvent.keyboard('12');
  // Typed text isn't marked, so the handler leaves this press to the browser, which puts the caret
  // at the end.
  await press(BEHIND);
  await userEvent.keyboard('0');
  expect(element.value).toBe('120');
});

test.each(NUMBERS)('a double click marks what was typed into a %s, although the mouse slips', async (kind) => {
  const { element } = await fieldOf(kind);
  element.focus();
  await userEvent.keyboard('500');
  for (const type of ['pointerdown', 'mousedown', 'pointerdown', 'mousedown']) {
    const Press = type === 'mousedown' ? MouseEvent : PointerEvent;
    element.dispatchEvent(new Press(type, { bubbles: true, cancelable: true, detail: 1 }));
  }
  await userEvent.keyboard('200');
  expect(element.value).toBe('200');
});

test('a click marks the number also where marked text was clicked before', async () => {
  const { element, field, press } = await fieldOf('number');
  await press(30);
  // Only the left button lifts the mark, so the text is still marked when the field is left. The
  // press after it doesn't move at all, which makes its release the kind that could place a caret.
  await field.click({ button: 'right', position: { x: 30, y: 18 } });
  element.blur();
  await press(30, 0);
  await userEvent.keyboard('5');
  expect(element.value).toBe('5');
});

// A blur whose field is still the active element is remembered, and the focus that follows it
// doesn't mark the text: 12 goes on to 120.
test.each(NUMBERS)('a %s that was left for another window is typed on afterwards', async (kind) => {
  const { element } = await fieldOf(kind);
  element.focus();
  await userEvent.keyboard('12');
  // The field remains the active one of its page.
  for (const type of ['focusout', 'focusin']) element.dispatchEvent(new FocusEvent(type, { bubbles: true }));
  await userEvent.keyboard('0');
  expect(element.value).toBe('120');
});

test.each(NUMBERS)(
  'a %s that was clicked, and again on the way back from another window, is replaced',
  async (kind) => {
    const { element, press } = await fieldOf(kind);
    await press(BEHIND);
    // The blur also forgets the earlier click. The press on the way back therefore counts as a
    // first one again and keeps the mark.
    for (const type of ['focusout', 'focusin']) element.dispatchEvent(new FocusEvent(type, { bubbles: true }));
    await press(BEHIND);
    await userEvent.keyboard('24.5');
    expect(element.value).toBe('24.5');
  },
);

// Without a number in it the field gets none of the marking handlers, so the 0 lands where the
// click put the caret.
test('a text keeps the caret where it was', async () => {
  const { element, press } = await fieldOf('text');
  await press(BEHIND);
  await userEvent.keyboard('0');
  expect(element.value).toBe('36.780');
});
