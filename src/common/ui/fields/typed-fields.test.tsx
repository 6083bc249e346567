/*
 * Presses real keys in fields rendered in a browser, and checks what a field shows, what it
 * reports and where focus and caret end up. Small wrapper components hold the value in state, as a
 * page would, so a reported value comes back to the field as a prop. Several day and time tests go
 * on through a form, because a text that is only partly a day or a time has to be dealt with at
 * the submit. Awaited element expectations retry until the page has settled, and a spy that is
 * read directly relies on the awaited step before it.
 */
import { type FormEvent, useEffect, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { userEvent } from 'vitest/browser';
import { z } from 'zod';
import { renderScreen } from '../../testing/render-screen';
import { TimePicker } from '../dates/time-picker';
import { Form, FormField, hasBadText } from '../forms/form';
import { useZodForm } from '../forms/use-zod-form';
import { Field } from './field';
import { Input } from './input';
import { MoneyInput } from './money-input';
import { PARTIAL_DAY, PartialDayInput } from './partial-day-input';
import { PhoneInput } from './phone-input';

/**
 * Every reported text comes back as the value, so the caret has to survive the rewriting that the
 * grouping causes.
 */
function Phone({ start, onChange }: { start: string; onChange?: (phone: string) => void }) {
  const [phone, setPhone] = useState(start);
  return (
    <PhoneInput
      aria-label="Teléfono"
      value={phone}
      onChange={(next) => {
        setPhone(next);
        onChange?.(next);
      }}
    />
  );
}

/**
 * The caret is placed by script, since a click would put it wherever the pointer lands. In
 * `caretAt` the focus comes first, so that nothing done on focus can move the caret afterwards.
 */
async function phoneWith(start: string, onChange?: (phone: string) => void) {
  const screen = await render(<Phone start={start} onChange={onChange} />);
  const field = screen.getByLabelText('Teléfono');
  const input = field.element() as HTMLInputElement;
  return { field, input, caretAt: (at: number) => (input.focus(), input.setSelectionRange(at, at)) };
}

// The third number has twelve digits: without the leading 52, the ten left are 5512345678, which
// are grouped as 551, 234 and 5678.
test.each([
  ['5551234567', '(555) 123 4567'],
  ['555-123-4567', '(555) 123 4567'],
  ['+52 55 1234 5678', '(551) 234 5678'],
])('a phone given as "%s" shows as "%s"', async (given, shown) => {
  const { field } = await phoneWith(given);
  await expect.element(field).toHaveValue(shown);
});

test('a phone is grouped while it is typed, and an eleventh digit changes nothing', async () => {
  const { field, input, caretAt } = await phoneWith('');
  caretAt(0);
  await userEvent.keyboard('555123');
  await expect.element(field).toHaveValue('(555) 123');
  // The first four of these digits fill the ten places, and the 8 finds none.
  await userEvent.keyboard('45678');
  await expect.element(field).toHaveValue('(555) 123 4567');

  // The 9 goes in behind the first 5. The digits are then 5955123456 and a 7, which is pushed out
  // as the eleventh. An extra digit is therefore dropped from the end, not refused where it is
  // typed.
  caretAt(2);
  await userEvent.keyboard('9');
  await expect.element(field).toHaveValue('(595) 512 3456');
  // The caret is set apart from the value, so it gets its own wait. It belongs right behind the
  // new 9, not at the end.
  await vi.waitFor(() => expect(input.selectionStart).toBe(3));
});

test('Backspace behind the grouping takes the digit before it', async () => {
  const { field, input, caretAt } = await phoneWith('555123');
  // Position 6 is behind the bracket and the blank of "(555) 123". The key must pass over both and
  // take the third 5, which leaves 55123. Two digits are still before the caret, hence position 3.
  caretAt(6);
  await userEvent.keyboard('{Backspace}');
  await expect.element(field).toHaveValue('(551) 23');
  await vi.waitFor(() => expect(input.selectionStart).toBe(3));

  // Only the bracket is before the caret here, so there is no digit to take.
  caretAt(1);
  await userEvent.keyboard('{Backspace}');
  await expect.element(field).toHaveValue('(551) 23');
});

const FULL = '(442) 033 1945';

// Two keys in a row show whether the caret is still right after the first one: if it went astray,
// the 8 would land in another place.
test('Backspace and another digit correct the digit before the caret, wherever it stands', async () => {
  const { field, caretAt } = await phoneWith('');
  // Begins at 2, the first position with a digit before it. Each round fills in the whole number
  // again, so no round depends on the one before.
  for (let caret = 2; caret <= FULL.length; caret++) {
    await field.fill(FULL);
    caretAt(caret);
    await userEvent.keyboard('{Backspace}8');
    // Cuts the text before the caret back to its last digit. At caret 6 "(442) " becomes "(442",
    // so the 2 is replaced and "(448) 033 1945" is expected.
    const upToDigit = FULL.slice(0, caret).trimEnd().replace(/\)$/, '');
    await expect.element(field).toHaveValue(`${upToDigit.slice(0, -1)}8${FULL.slice(upToDigit.length)}`);
  }
});

// Positions count characters of the shown text, with its grouping. Selecting 4 to 11 in the full
// number covers the digits 0331; with 78 in their place the digits are 44278945, shown as "(442)
// 789 45". In the last row the eleventh digit is not remembered: Backspace takes the 8 that is
// shown last, and the 9 takes its place.
test.each([
  // start, selected from and to, keys, shown
  [FULL, 0, 14, '5512345678', '(551) 234 5678'],
  [FULL, 0, 14, '4427001234', '(442) 700 1234'],
  [FULL, 0, 14, '{Delete}5512345678', '(551) 234 5678'],
  ['(442', 0, 4, '551', '(551'],
  [FULL, 6, 9, '789', '(442) 789 1945'],
  [FULL, 4, 11, '78', '(442) 789 45'],
  // Digits put in and taken out where the grouping moves.
  ['(442', 2, 2, '78', '(478) 42'],
  [FULL, 4, 4, '78', '(442) 780 3319'],
  [FULL, 9, 9, '78', '(442) 033 7819'],
  [FULL, 8, 8, '{Backspace}7', '(442) 073 1945'],
  [FULL, 7, 7, '{Delete}7', '(442) 073 1945'],
  [FULL, 11, 11, '{Backspace}{Backspace}78', '(442) 037 8945'],
  // A prefix, which pasting takes off as well.
  ['', 0, 0, '524427778899', '(442) 777 8899'],
  ['', 0, 0, '+52 1 442 777 8899', '(442) 777 8899'],
  [FULL, 0, 14, '0444427778899', '(442) 777 8899'],
  [FULL, 0, 14, '5244277788990', '(442) 777 8899'],
  [FULL, 14, 14, '99', FULL],
  ['', 0, 0, '52442777889{Backspace}9', '(524) 427 7789'],
])('in the phone "%s", selected from %i to %i, the keys %s give "%s"', async (start, from, to, keys, shown) => {
  const onChange = vi.fn();
  const { field, input } = await phoneWith(start, onChange);
  input.focus();
  input.setSelectionRange(from, to);
  // Keys arrive one by one, so a prefix such as 52 can't be told from a number's own digits until
  // more than ten have been typed.
  await userEvent.keyboard(keys);
  await expect.element(field).toHaveValue(shown);
  // The report carries the grouped text, not the bare digits. It is expected even in the row where
  // the two extra digits leave the text as it was.
  expect(onChange).toHaveBeenLastCalledWith(shown);
});

/**
 * The state is in whole cents: 150050 stands for 1,500.50. Null is an empty field.
 */
function Price({ onChange }: { onChange: (cents: number | null) => void }) {
  const [price, setPrice] = useState<number | null>(150050);
  return (
    <MoneyInput
      aria-label="Precio"
      value={price}
      onChange={(cents) => {
        setPrice(cents);
        onChange(cents);
      }}
    />
  );
}

// The text has two forms. At rest it has thousands separators and two decimals; while it is edited
// it stays as typed, so 2300.5 is not completed to 2300.50 under the caret.
test('an amount is typed over, reported in cents and written out at rest', async () => {
  const onChange = vi.fn();
  const screen = await render(<Price onChange={onChange} />);
  const field = screen.getByLabelText('Precio');
  await expect.element(field).toHaveValue('1,500.50');

  await userEvent.tab();
  // There is no clearing before this, so reaching the field with Tab must leave the old amount
  // selected. The x is refused and changes neither the text nor the report.
  await userEvent.keyboard('2300.5x');
  await expect.element(field).toHaveValue('2300.5');
  expect(onChange).toHaveBeenLastCalledWith(230050);
  await userEvent.tab();
  await expect.element(field).toHaveValue('2,300.50');
});

test('a focused amount follows a value set from outside, and typing replaces it', async () => {
  let setFromOutside = (_cents: number) => {};
  function Cash() {
    const [cents, setCents] = useState(0);
    // React's setter stays the same between renders, so one run is enough. Without `void` the
    // effect would return the setter, and React would call it as a clean-up.
    useEffect(() => void (setFromOutside = setCents), []);
    // Zero is passed as null and shown as an empty field, and an emptied field is stored as zero
    // again.
    return <MoneyInput aria-label="Importe" value={cents || null} onChange={(typed) => setCents(typed ?? 0)} />;
  }
  const field = (await render(<Cash />)).getByLabelText('Importe');
  await userEvent.tab();
  await userEvent.keyboard('0.5');
  // The typed text is reported as 50 cents and comes back as the value. The field must know its
  // own report and not rewrite it as 0.50.
  await expect.element(field).toHaveValue('0.5');
  // This value is not what the field reported last, so it replaces the text even though the field
  // has the focus. The next keys replace it whole, which means that it has to be selected as well.
  setFromOutside(5500);
  await expect.element(field).toHaveValue('55.00');
  await userEvent.keyboard('100');
  await expect.element(field).toHaveValue('100');
});

/**
 * The lower limit lies in the month of the first value, so the calendar opens on a page with days
 * that can't be chosen.
 */
function Start({ onChange }: { onChange: (day: string) => void }) {
  const [day, setDay] = useState('2026-12-26');
  return (
    <Input
      type="date"
      aria-label="Empieza el"
      min="2026-12-10"
      value={day}
      onChange={(event) => {
        setDay(event.target.value);
        onChange(event.target.value);
      }}
    />
  );
}

test('a day is picked in the calendar with the keys alone, and the focus goes to the field', async () => {
  const onChange = vi.fn();
  const screen = await renderScreen(<Start onChange={onChange} />);
  await expect.element(screen.getByText('26 de diciembre de 2026')).toBeVisible();

  const opener = screen.getByRole('button', { name: 'Elegir en el calendario' });
  // The focus is set directly so that the pointer takes no part and the calendar has to place the
  // focus itself.
  opener.element().focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByRole('button', { name: /26 de diciembre/ })).toHaveFocus();
  // One day below the limit of the 10th. The word boundary keeps the pattern from also matching
  // the 19th and the 29th, which would make the locator ambiguous.
  await expect.element(screen.getByRole('button', { name: /\b9 de diciembre/ })).toBeDisabled();
  // One step left of the 26th is the 25th. Moving through the calendar reports nothing; only Enter
  // does, and only once.
  await userEvent.keyboard('{ArrowLeft}{Enter}');
  expect(onChange).toHaveBeenCalledExactlyOnceWith('2026-12-25');
  await expect.element(screen.container.querySelector('input')).toHaveFocus();
});

test('a year goes on no further than its fourth digit', async () => {
  const onChange = vi.fn();
  const screen = await renderScreen(<Start onChange={onChange} />);
  await userEvent.click(screen.getByLabelText('Empieza el', { exact: true }));
  // Two steps to the right lead from the first part to the year, whichever of day and month comes
  // first. The last 5 is the fifth digit.
  await userEvent.keyboard('{ArrowRight}{ArrowRight}20275');
  // Without this the loop below would also pass if nothing had been reported at all.
  expect(onChange).toHaveBeenCalled();
  // An empty text is allowed, because a date input has no value while a part is incomplete.
  for (const [day] of onChange.mock.calls) expect(day).toMatch(/^(\d{4}-\d\d-\d\d)?$/);
  await expect.element(screen.getByLabelText('Empieza el', { exact: true })).toBeVisible();
});

function Search({ onClear }: { onClear?: () => void }) {
  const [text, setText] = useState('');
  return (
    <Input
      type="search"
      aria-label="Buscar"
      value={text}
      onChange={(event) => setText(event.target.value)}
      onClear={onClear}
    />
  );
}

test('a search box offers to clear only what there is, and takes the focus back', async () => {
  const screen = await render(<Search />);
  const clear = screen.getByRole('button', { name: 'Limpiar búsqueda' });
  // `query` looks once and doesn't wait, which suits an empty box. The locator itself is looked up
  // anew at each use, so the click below finds the button that has appeared meanwhile.
  expect(clear.query()).toBeNull();

  await userEvent.type(screen.getByLabelText('Buscar'), 'ana');
  await clear.click();
  await expect.element(screen.getByLabelText('Buscar')).toHaveValue('');
  await expect.element(screen.getByLabelText('Buscar')).toHaveFocus();
});

// The text before the comma counts too: 12,000 is twelve thousand, but 0,125 is a fraction because
// no group of thousands begins with a lone zero. A point separates decimals even with three digits
// behind it.
test('a comma typed in a number separates decimals, or thousands when three digits follow', async () => {
  const screen = await render(<Input type="number" step="any" aria-label="Cantidad" />);
  const field = screen.getByLabelText('Cantidad');
  for (const [typed, number] of [
    ['2,5', 2.5],
    ['12,000', 12_000],
    ['1,234,567', 1_234_567],
    ['0,125', 0.125],
    ['12.125', 12.125],
  ] as const) {
    await userEvent.clear(field);
    await userEvent.type(field, typed);
    await expect.element(field).toHaveValue(number);
  }
});

test('a day is typed whole, wherever its written form was clicked', async () => {
  const screen = await render(<Start onChange={vi.fn()} />);
  const day = screen.getByLabelText('Empieza el');
  // The clicks fall on different parts of the written day, yet typing has to begin at the first
  // part each time.
  for (const x of [20, 45, 70, 90]) {
    await day.click({ position: { x, y: 18 } });
    // Day and month are both 05, so the keys mean the same whichever of the two the browser's
    // language puts first.
    await userEvent.keyboard('05052028');
    await expect.element(day).toHaveValue('2028-05-05');
    // The next click has to enter the field afresh, since the written form is clicked only while
    // the field is at rest.
    (day.element() as HTMLElement).blur();
  }
});

// A browser may step a focused number input when the wheel turns over it. Giving up the focus is
// what keeps the 10.
test('scrolling over a number that is being edited leaves it as it is', async () => {
  const screen = await render(<Input type="number" aria-label="Cantidad" defaultValue="10" />);
  const field = screen.getByLabelText('Cantidad');
  await field.click();
  await field.wheel({ delta: { y: 100 } });
  await expect.element(field).toHaveValue(10);
  await expect.element(field).not.toHaveFocus();
});

/**
 * The props are spread first, so the `onChange` below replaces the caller's and calls it after
 * storing the time.
 */
function Time({ start = '', ...props }: { start?: string; quarterHours?: boolean; onChange: (time: string) => void }) {
  const [time, setTime] = useState(start);
  return (
    <TimePicker
      {...props}
      aria-label="Entrada"
      value={time}
      onChange={(next) => {
        setTime(next);
        props.onChange(next);
      }}
    />
  );
}

// Without a colon the last two of three or four digits are the minutes, so 815 is 8:15. One or two
// digits are an hour alone, and 24:00 becomes midnight.
test.each([
  ['0815', '08:15'],
  ['815', '08:15'],
  ['8:07', '08:07'],
  ['8', '08:00'],
  ['21', '21:00'],
  ['24:00', '00:00'],
])('typing "%s" in a time gives %s', async (typed, time) => {
  const onChange = vi.fn();
  // Seconds, as in a stored time, are dropped from what is shown.
  const screen = await render(<Time start="13:52:00" onChange={onChange} />);
  const field = screen.getByLabelText('Entrada');
  await expect.element(field).toHaveValue('13:52');
  await userEvent.tab();
  await userEvent.keyboard(typed);
  await userEvent.tab();
  await expect.element(field).toHaveValue(time);
  // One report for the whole entry: the 8 and the 81 on the way to 815 must not be reported as
  // times.
  expect(onChange).toHaveBeenCalledExactlyOnceWith(time);
});

test.each([['8:99'], ['8:3'], ['2575'], ['8 pm'], ['99:99']])(
  'typing "%s" in a time is an error, and no form is sent with it',
  async (typed) => {
    const [onChange, onSubmit] = [vi.fn(), vi.fn()];
    function Shift() {
      // The schema knows nothing of the time, so only the form's own look at the texts in its
      // fields can stop the submit.
      const form = useZodForm(z.object({ name: z.string() }), { name: '' });
      return (
        <Form form={form} onSubmit={onSubmit}>
          <Field label="Entrada">
            <Time start="13:52" onChange={onChange} />
          </Field>
          <button>Guardar</button>
        </Form>
      );
    }
    const screen = await renderScreen(<Shift />);
    const field = screen.getByLabelText('Entrada', { exact: true });
    const error = screen.getByText(/^Escribe la hora/);
    await field.click();
    await userEvent.keyboard(typed);
    // While the field is being edited a text such as 8:3 may still be completed, so nothing is
    // said yet.
    expect(error.query()).toBeNull();
    await screen.getByRole('button', { name: 'Guardar' }).click();
    await expect.element(error).toBeVisible();
    // The wrong text stays so that it can be corrected, though the value reported for it is empty.
    // The old 13:52 must not live on in the state unseen.
    await expect.element(field).toHaveValue(typed);
    await expect.element(field).toHaveFocus();
    expect(onChange).toHaveBeenCalledExactlyOnceWith('');

    await userEvent.fill(field, '8:30');
    await userEvent.keyboard('{Enter}');
    // Once in all: this also shows that the earlier press of the button sent nothing.
    await expect.poll(() => onSubmit).toHaveBeenCalledOnce();
    expect(onChange).toHaveBeenLastCalledWith('08:30');
    expect(error.query()).toBeNull();
  },
);

test('a time can be emptied, except one in quarter hours, which also keeps what lies between them until it is changed', async () => {
  const onChange = vi.fn();
  const screen = await render(<Time start="07:05" onChange={onChange} />);
  const field = screen.getByLabelText('Entrada');
  await userEvent.clear(field);
  expect(onChange).toHaveBeenLastCalledWith('');

  // The new key makes React build the component afresh, so its state starts from 07:05 again and
  // not from the emptied text.
  await screen.rerender(<Time key="quarters" quarterHours start="07:05" onChange={onChange} />);
  onChange.mockClear();
  await userEvent.clear(field);
  await userEvent.tab();
  // 07:05 is no quarter hour itself. It is put back all the same when the emptied field is left,
  // without a report.
  await expect.element(field).toHaveValue('07:05');
  expect(onChange).not.toHaveBeenCalled();
  await userEvent.fill(field, '0810');
  await userEvent.tab();
  // A time between the quarters is kept as typed and marked, not rounded to 08:15, and its value
  // goes to nobody.
  await expect.element(field).toHaveValue('0810');
  await expect.element(field).toBeInvalid();
  expect(onChange).not.toHaveBeenCalled();
  await userEvent.fill(field, '0815');
  // A complete time that fits is reported at once, before the field is left.
  expect(onChange).toHaveBeenLastCalledWith('08:15');
});

test('a time is picked by hour and minute, and Enter then goes on instead of submitting', async () => {
  // Without `preventDefault` a submit would navigate away and end the test page, where a failed
  // expectation should tell of it.
  const onSubmit = vi.fn((event: FormEvent) => event.preventDefault());
  const onChange = vi.fn();
  const screen = await render(
    <form onSubmit={onSubmit}>
      <Time start="09:30" onChange={onChange} />
      <Input aria-label="Nota" />
    </form>,
  );
  await screen.getByRole('button', { name: 'Elegir la hora' }).click();
  await screen.getByRole('group', { name: 'Horas' }).getByRole('button', { name: '18' }).click();
  await screen.getByRole('group', { name: 'Minutos' }).getByRole('button', { name: '45' }).click();
  expect(onChange).toHaveBeenLastCalledWith('18:45');
  // Enter in a form's text field normally submits the form. After a choice in the picker it must
  // lead to the next field instead.
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByLabelText('Nota')).toHaveFocus();
  expect(onSubmit).not.toHaveBeenCalled();
});

// A date input gives an empty value while a part is missing, so a form takes half a day for none
// and would call it missing. The field has to tell the two apart.
test('a day that is typed in part is wrong once the field is left, and never said to be missing', async () => {
  const [wrong, missing] = [/^Esa fecha no existe/, 'La fecha de nacimiento es requerida'];
  const birthday = (error?: string) => (
    <Field label="Nacimiento" error={error}>
      <Input type="date" />
    </Field>
  );
  const screen = await renderScreen(birthday());
  await screen.getByLabelText('Nacimiento').click();
  await userEvent.keyboard('05');
  expect(screen.getByText(wrong).query()).toBeNull();
  // Enter submits without leaving the field.
  await screen.rerender(birthday(missing));
  await expect.element(screen.getByText(wrong)).toBeVisible();
  // The form's own message gives way to the one about the partial day, so the two never stand
  // together.
  expect(screen.getByText(missing).query()).toBeNull();
  // The message also has to come from leaving the field, with no error passed in.
  await screen.rerender(birthday());
  (document.activeElement as HTMLElement).blur();
  await expect.element(screen.getByText(wrong)).toBeVisible();

  await screen.getByLabelText('Nacimiento').fill('1990-05-05');
  await expect.element(screen.getByText(wrong)).not.toBeInTheDocument();
});

test('the key that submits a form does not hide what is wrong with its day', async () => {
  const screen = await renderScreen(
    <form
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        // The result is not used here. The call itself is expected to bring up the message and to
        // move the focus to the day.
        hasBadText(event.currentTarget);
      }}
    >
      <Field label="Inicio">
        <Input type="date" />
      </Field>
      <button>Guardar</button>
    </form>,
  );
  await screen.getByLabelText('Inicio').click();
  await userEvent.keyboard('05');
  // Enter is pressed on the button, but by its release the focus may already be in the day field.
  // That release must not count as a correction, which would take the message away.
  (screen.getByRole('button', { name: 'Guardar' }).element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByLabelText('Inicio')).toHaveFocus();
  await expect.element(screen.getByText(/^Esa fecha no existe/)).toBeVisible();
});

// In the key texts "{5>}" holds a key down and "{/5}" releases it, so Enter comes in between, as
// with fast typing. The message must not depend on the release of the last digit, nor disappear
// with it.
test.each([
  ['half a day', '0{5>}{Enter}{/5}', /^Esa fecha no existe/],
  ['a year of two digits', '05059{0>}{Enter}{/0}', /^Escribe el año con cuatro cifras/],
])('Enter says what is wrong with %s, also before the last digit is released', async (_, keys, fault) => {
  const { screen, onSave } = await showBirthday('');
  await screen.getByLabelText('Nacimiento').click();
  await userEvent.keyboard(keys);
  await expect.element(screen.getByText(fault)).toBeVisible();
  await expect.element(screen.getByLabelText('Nacimiento')).toBeInvalid();
  expect(onSave).not.toHaveBeenCalled();
  // It is being put right.
  await userEvent.keyboard('{ArrowLeft}0');
  await expect.element(screen.getByText(fault)).not.toBeInTheDocument();
});

/**
 * A stored day starts locked and an empty one open. The last two buttons change the day from
 * outside the field, without a key in it.
 */
function BirthdayForm({ stored, onSave }: { stored: string; onSave: (day: string) => void }) {
  const [day, setDay] = useState(stored);
  const [isLocked, setIsLocked] = useState(stored !== '');
  return (
    <form
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        // The state can't tell of a partial day, which leaves it empty. The texts in the form are
        // therefore checked before the day is saved.
        if (!hasBadText(event.currentTarget)) onSave(day);
      }}
    >
      <Field label="Nacimiento">
        <Input type="date" value={day} disabled={isLocked} onChange={(event) => setDay(event.target.value)} />
      </Field>
      <button>Guardar</button>
      <button type="button" onClick={() => setIsLocked(false)}>
        Cambiar
      </button>
      <button type="button" onClick={() => setDay('1990-05-05')}>
        Como antes
      </button>
      <button type="button" onClick={() => setDay('')}>
        Limpiar
      </button>
    </form>
  );
}

async function showBirthday(stored: string) {
  const onSave = vi.fn();
  const screen = await renderScreen(<BirthdayForm stored={stored} onSave={onSave} />);
  const press = (name: string) => screen.getByRole('button', { name }).click();
  return { screen, onSave, press, fault: screen.getByText(/^Escribe el año con cuatro cifras/) };
}

test('a year of two digits is refused where it was typed, until it is put right', async () => {
  const { screen, onSave, press, fault } = await showBirthday('');
  await screen.getByLabelText('Nacimiento').click();
  // To the browser the year 90 is complete: the input's value is 0090-05-05, a valid date and not
  // an empty one. It needs a check of its own.
  await userEvent.keyboard('050590');
  expect(fault.query()).toBeNull();
  await userEvent.keyboard('{Enter}');
  await expect.element(fault).toBeVisible();
  expect(onSave).not.toHaveBeenCalled();
  await press('Elegir en el calendario');
  // The calendar opens on the current year, not on the year 90 that stands in the field.
  await expect.element(screen.getByLabelText('Año', { exact: true })).toHaveValue(String(new Date().getFullYear()));
  await userEvent.keyboard('{Escape}');
  await press('Limpiar');
  await expect.element(fault).not.toBeInTheDocument();
  await press('Como antes');
  await press('Guardar');
  // Exactly once: the refused year was not saved, and a whole day set from outside leaves no trace
  // of the earlier fault.
  expect(onSave).toHaveBeenCalledExactlyOnceWith('1990-05-05');
});

// Nobody can correct a locked field, so its year must not block the form. Once unlocked, the same
// value is refused.
test('a stored year of two digits holds up no form in which it is locked, and its error goes with it', async () => {
  const { onSave, press, fault } = await showBirthday('0090-05-05');
  await press('Guardar');
  expect(onSave).toHaveBeenCalledExactlyOnceWith('0090-05-05');
  await press('Cambiar');
  await press('Guardar');
  await expect.element(fault).toBeVisible();
  await press('Limpiar');
  await expect.element(fault).not.toBeInTheDocument();
});

// A field with its own wording of this error passes a marker value to the form instead of holding
// up the submit. The marker is kept apart from an empty day, so the second row must save an empty
// text. The last row leaves a text alone that a date input can't show, as no key has changed it.
test.each([
  ['half a day, though Enter comes before its last key is released', '', '0{5>}{Enter}{/5}', PARTIAL_DAY],
  ['half a day that is emptied again', '', '05{ArrowLeft}{Backspace}{Enter}', ''],
  ['a stored day without its month', '2030-05-05', '{Backspace}{Enter}', PARTIAL_DAY],
  ['half a day that is completed', '', '05052030{Enter}', '2030-05-05'],
  ['a stored text that the field cannot show', '5 de mayo', '{ArrowRight}{Enter}', '5 de mayo'],
])('a form that words the error of a partial day itself gets %s', async (_, stored, keys, saved) => {
  const onSave = vi.fn();
  function Lot() {
    // The schema accepts every string, so the marker gets through to `onSave` and can be compared
    // there.
    const form = useZodForm(z.object({ expiry: z.string() }), { expiry: stored });
    return (
      <Form form={form} onSubmit={({ expiry }) => onSave(expiry)}>
        <FormField control={form.control} name="expiry" label="Vence">
          {(field) => <PartialDayInput {...field} data-own-partial-error />}
        </FormField>
        <button>Guardar</button>
      </Form>
    );
  }
  const screen = await renderScreen(<Lot />);
  // The click lands near the left edge, on the first part, where the keys of each row are meant to
  // begin.
  await screen.getByLabelText('Vence').click({ position: { x: 14, y: 20 } });
  await userEvent.keyboard(keys);
  // Compares all calls at once: one call with one argument, so a submit too many fails as well.
  await expect.poll(() => onSave.mock.calls).toEqual([[saved]]);
});

test('half a day is forgotten with the field that showed it, but not while its form is drawn again or locked', async () => {
  const onSave = vi.fn();
  function Lot() {
    // This schema refuses the marker, so its message shows that the form still knows of the half
    // day.
    const form = useZodForm(z.object({ expiry: z.string().refine((day) => day !== PARTIAL_DAY, 'Incompleta') }), {
      expiry: '',
    });
    const [isOther, setOther] = useState(false);
    const [isLocked, setLocked] = useState(false);
    return (
      <Form form={form} onSubmit={({ expiry }) => onSave(expiry)} isBusy={isLocked}>
        {!isOther && (
          <FormField control={form.control} name="expiry" label="Vence">
            {(field) => <PartialDayInput {...field} data-own-partial-error />}
          </FormField>
        )}
        <button>Guardar</button>
        <button type="button" onClick={() => setOther(!isOther)}>
          Otro
        </button>
        <button type="button" onClick={() => setLocked(!isLocked)}>
          Ocupado
        </button>
      </Form>
    );
  }
  const screen = await renderScreen(<Lot />);
  const press = (name: string) => screen.getByRole('button', { name }).click();
  await screen.getByLabelText('Vence').click();
  await userEvent.keyboard('05');
  // Locks the form and opens it again. The half day has to outlast both renderings, though the
  // form's value has no room for the typed 05.
  await press('Ocupado');
  await press('Ocupado');
  await press('Guardar');
  await expect.element(screen.getByText('Incompleta')).toBeVisible();

  // Takes the field out of the page and brings in a new one, which is empty. A marker left in the
  // form's value would blame it for a text that nobody can see.
  await press('Otro');
  await press('Otro');
  await expect.element(screen.getByLabelText('Vence')).toBeValid();
  await press('Guardar');
  // The single empty text also shows that the submit with the half day saved nothing.
  await expect.poll(() => onSave.mock.calls).toEqual([['']]);
});

test('half a day that the browser drops, as the field gets other limits, is no longer wrong', async () => {
  const expiry = (min: string) => (
    <Field label="Vence">
      <Input type="date" min={min} value="" onChange={() => {}} />
    </Field>
  );
  const screen = await renderScreen(expiry('2026-03-10'));
  const fault = screen.getByText(/^Esa fecha no existe/);
  await screen.getByLabelText('Vence').click();
  await userEvent.keyboard('05');
  (document.activeElement as HTMLElement).blur();
  await expect.element(fault).toBeVisible();
  // No key and no change of focus comes with this. The field has to look at its text again after
  // the rendering, or the message would stay on an empty field.
  await screen.rerender(expiry('2026-04-10'));
  await expect.element(fault).not.toBeInTheDocument();
});

test('a field keeps the keyboard while its error comes and goes', async () => {
  function Pieces() {
    const [pieces, setPieces] = useState('10');
    return (
      <Input
        aria-label="Piezas"
        type="number"
        value={pieces}
        onChange={(event) => setPieces(event.target.value)}
        error={Number(pieces) > 0 ? null : 'Escribe cuántas'}
      />
    );
  }
  const screen = await render(<Pieces />);
  const field = screen.getByLabelText('Piezas');
  await field.click();
  await userEvent.keyboard('{Backspace}{Backspace}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Escribe cuántas');
  // There is no new click before these keys. If the error line made React rebuild the input, the
  // focus would be lost and the digits would go nowhere.
  await userEvent.keyboard('24');
  await expect.element(field).toHaveValue(24);
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
});
