/*
 * Plays the form pickers through in a browser and checks which key presses choose, move the focus
 * or submit. A table says how to draw and open each picker, and one suite runs it: Tab to the
 * picker, open it, choose, then press Enter again. `Fields` holds the chosen value and prints it
 * in an `output`, from which the suite learns that a choice has arrived. The tests after it cover
 * an Enter ahead of search results, a typed day, the calendar's limits and the order of matches.
 */
import { useState, type ReactNode } from 'react';
import { describe, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { page, userEvent } from 'vitest/browser';
import { popupHasFocus } from '@/common/testing/popup-focus';
import { renderScreen } from '@/common/testing/render-screen';
import { Button } from '../controls/button';
import { DatePicker } from '../dates/date-picker';
import { Combobox } from './combobox';
import { Input } from './input';
import { SearchPicker } from './search-picker';
import { SelectField, SelectItem } from './select-field';
import { Textarea } from './textarea';

const { keyboard } = userEvent;

interface Picker {
  render: (value: string, choose: (value: string) => void) => ReactNode;
  /** Leaves the picker one Enter away from a choice, unless it has `choice` keys of its own. */
  open: () => Promise<unknown>;
  choice?: string;
}

/**
 * Waits for the popup to show and then for its focus, because a key sent earlier could still go to
 * the trigger.
 */
const openWith = (keys: string, role: 'option' | 'grid') => async () => {
  await keyboard(keys);
  await expect.element(page.getByRole(role)).toBeVisible();
  await popupHasFocus();
};

const select: Picker['render'] = (value, choose) => (
  <SelectField aria-label="Plan" value={value} onValueChange={choose}>
    <SelectItem value="m">Mensual</SelectItem>
  </SelectField>
);

const PICKERS: Record<string, Picker> = {
  select: { render: select, open: openWith('{Enter}', 'option') },
  'closed select': { render: select, open: async () => {}, choice: 'm' },
  combobox: {
    render: (value, choose) => <Combobox options={[{ value: 'a', label: 'Ana' }]} value={value} onChange={choose} />,
    open: async () => {
      await openWith('{Enter}', 'option')();
      await keyboard('a');
    },
  },
  'search picker': {
    render: (value, choose) => (
      <SearchPicker
        text="an"
        onTextChange={() => {}}
        isSearching={false}
        options={[{ id: 'a', content: 'Ana', onPick: () => choose('a') }]}
        chosen={value || null}
        onClear={() => choose('')}
        clearLabel="Quitar"
        placeholder="Buscar"
        emptyText="Nadie"
      />
    ),
    // Needs no key, since the search field opens its list as soon as Tab focuses it.
    open: () => expect.element(page.getByRole('option')).toBeVisible(),
  },
  'date field': {
    render: (value, choose) => <Input type="date" value={value} onChange={(event) => choose(event.target.value)} />,
    open: async () => {
      // Tab lands on the date input itself, so the calendar button gets the focus by script before
      // Enter opens the grid.
      page.getByRole('button', { name: 'Elegir en el calendario' }).element().focus();
      await openWith('{Enter}', 'grid')();
    },
  },
  'date picker': {
    // The value isn't passed back. Whatever date is picked will do, since the suite only waits
    // until the output is no longer empty.
    render: (_, choose) => <DatePicker onDateChange={(date) => choose(date.toISOString())} />,
    open: openWith('{Enter}', 'grid'),
  },
};

/**
 * The button between the picker and `next` shows that Enter passes over a plain button on its way
 * to the next field.
 */
function Fields({ picker, next = <Input aria-label="Notas" /> }: { picker: Picker; next?: ReactNode }) {
  const [value, setValue] = useState('');
  return (
    <>
      {picker.render(value, setValue)}
      <Button>Ayuda</Button>
      {next}
      <output>{value}</output>
    </>
  );
}

describe.each(Object.entries(PICKERS))('Enter after a choice in a %s', (_, picker) => {
  // Ends only when the output has text. An Enter pressed before the choice was rendered would test
  // the choosing itself, not what comes after it.
  async function choose(screen: ReactNode) {
    const { container } = await renderScreen(screen);
    await userEvent.tab();
    await picker.open();
    await keyboard(picker.choice ?? '{Enter}');
    await expect.poll(() => container.querySelector('output')!.textContent).not.toBe('');
  }

  test.each([
    ['the next field', <Input key="" aria-label="Notas" />, page.getByLabelText('Notas')],
    ['the submit button, past a text area', <Textarea key="" aria-label="Notas" />, page.getByText('Guardar')],
  ])('submits nothing and moves to %s', async (_name, next, focused) => {
    const onSubmit = vi.fn((event: { preventDefault: () => void }) => event.preventDefault());
    await choose(
      <form onSubmit={onSubmit}>
        <Fields picker={picker} next={next} />
        <Button type="submit">Guardar</Button>
      </form>,
    );
    await keyboard('{Enter}');
    await expect.element(focused).toHaveFocus();
    expect(onSubmit).not.toHaveBeenCalled();
    // Nothing was chosen just before this one, so the same key now submits from where the focus
    // landed.
    await keyboard('{Enter}');
    expect(onSubmit).toHaveBeenCalledOnce();
  });

  test('moves to the next field where there is no form, and the closing popup leaves it there', async () => {
    await choose(<Fields picker={picker} />);
    await keyboard('{Enter}');
    // With `??` this is null only when neither a list nor a calendar is left. The focus is checked
    // after that, because a popup may hand it back to its trigger while it closes.
    await expect.poll(() => page.getByRole('listbox').query() ?? page.getByRole('grid').query()).toBeNull();
    await expect.element(page.getByLabelText('Notas')).toHaveFocus();
  });
});

// Each row has the names found, the keys pressed while the search still runs, and what must be
// chosen once it ends. Another key, or leaving the field, makes the picker forget the Enter, and
// with two results it leaves the choice to the user.
test.each([
  ['the only result', ['Omar'], '{Enter}', 'Omar'],
  ['one of several', ['Omar', 'Omara'], '{Enter}', ''],
  ['after another key', ['Omar'], '{Enter}{ArrowLeft}', ''],
  ['in another field by then', ['Omar'], '{Enter}{Tab}', ''],
])('an Enter that comes before the results of a search: %s', async (_, names, keys, chosen) => {
  function Search({ isSearching }: { isSearching: boolean }) {
    const [value, choose] = useState('');
    return (
      <>
        <SearchPicker
          text="omar"
          onTextChange={() => {}}
          isSearching={isSearching}
          options={names.map((name) => ({ id: name, content: name, onPick: () => choose(name) }))}
          chosen={value || null}
          onClear={() => choose('')}
          clearLabel="Quitar"
          placeholder="Buscar"
          emptyText="Nadie"
        />
        <Input aria-label="Notas" />
        <output>{value}</output>
      </>
    );
  }
  const { rerender, container } = await render(<Search isSearching />);
  await userEvent.tab();
  await keyboard(keys);
  await rerender(<Search isSearching={false} />);
  // The anchors make an empty `chosen` demand an empty output, as the pattern is then `^$`.
  await expect.element(container.querySelector('output')!).toHaveTextContent(new RegExp(`^${chosen}$`));
  if (!chosen) return;
  await keyboard('{Enter}');
  await expect.element(page.getByLabelText('Notas')).toHaveFocus();
});

test('Enter after a typed day submits the form', async () => {
  const onSubmit = vi.fn((event: { preventDefault: () => void }) => event.preventDefault());
  await renderScreen(
    <form onSubmit={onSubmit}>
      <Fields picker={PICKERS['date field']!} />
      <Button type="submit">Guardar</Button>
    </form>,
  );
  await userEvent.tab();
  // Day and month are both 05, so the keys mean 5 May 1990 whether the browser asks for the day or
  // the month first.
  await keyboard('05051990{Enter}');
  expect(onSubmit).toHaveBeenCalledOnce();
});

test('a birth date is reached by year and month, and nothing beyond the limits is offered', async () => {
  const onChange = vi.fn();
  await renderScreen(
    <Input type="date" min="1985-03-10" max="2008-06-15" value="" onChange={(event) => onChange(event.target.value)} />,
  );
  await page.getByRole('button', { name: 'Elegir en el calendario' }).click();
  const [month, year] = [page.getByLabelText('Mes', { exact: true }), page.getByLabelText('Año', { exact: true })];
  const offered = (select: typeof month) =>
    [...select.element().querySelectorAll('option:enabled')].map((option) => option.textContent);
  const day = (name: string) => page.getByRole('button', { name });

  await expect.element(day('16 de junio de 2008')).toBeDisabled();
  await expect.element(day('Ir al mes siguiente')).toBeDisabled();
  expect([offered(year)[0], offered(year).at(-1), offered(month).at(-1)]).toEqual(['1985', '2008', 'junio']);

  // The popup takes the focus when it opens, and would take it away again from a year list that
  // got it earlier.
  await popupHasFocus();
  year.element().focus();
  await keyboard('1985');
  await expect.element(year).toHaveFocus();
  await month.selectOptions('marzo');
  // Names are matched by part, and the comma keeps 19 and 29 March from matching too.
  await expect.element(day(', 9 de marzo de 1985')).toBeDisabled();
  await day('10 de marzo de 1985').click();
  expect(onChange).toHaveBeenCalledExactlyOnceWith('1985-03-10');
});

test('Enter takes the option that is called exactly as the search, before those that only contain it', async () => {
  const choose = vi.fn();
  const options = ['Licuado de plátano', 'Plátano'].map((label) => ({ value: label, label }));
  await renderScreen(<Combobox aria-label="Producto" options={options} onChange={choose} />);
  await page.getByRole('combobox', { name: 'Producto' }).click();
  await page.getByPlaceholder('Buscar…').fill('platano');
  // The exact match stands second in `options`, so this also waits for the new order. An earlier
  // Enter could take an option of the unfiltered list.
  await expect.element(page.getByRole('option').first()).toHaveTextContent(/^Plátano/);
  await keyboard('{Enter}');
  expect(choose).toHaveBeenCalledExactlyOnceWith('Plátano');
});
