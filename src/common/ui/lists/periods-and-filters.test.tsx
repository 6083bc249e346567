/*
 * Runs the period picker and the filter panels in a real browser and checks what they report to
 * their owner, and when. The first tests press presets, days and buttons and compare the arguments
 * of the callback. The middle ones drive the draft hook through a small component that prints the
 * applied and the edited criteria side by side. The last ones type into native date fields, where
 * an incomplete or impossible day has to block applying instead of passing as an empty limit.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { userEvent } from 'vitest/browser';
import { renderScreen } from '../../testing/render-screen';
import { Button } from '../controls/button';
import { DateRangePicker } from '../dates/date-range-picker';
import { sigueAHoy } from '../dates/use-range-following-today';
import { CountedFilters } from './counted-filters';
import { isRangeInverted } from './filter-criteria';
import { DateRangeFields } from './filter-popover';
import { useBorradorDeFiltros } from './use-filter-draft';

const picker = (onUpdate: () => void, settings = {}) =>
  renderScreen(
    <DateRangePicker
      initialDateFrom={new Date(2026, 10, 3)}
      initialDateTo={new Date(2026, 10, 20)}
      onUpdate={onUpdate}
      {...settings}
    />,
  );

test('a period is reported when something was chosen and applied, with its preset while nothing else was touched', async () => {
  // Half past ten at night in Tijuana is already the next day at the gym.
  vi.useFakeTimers({ now: Date.parse('2026-12-27T06:30:00Z'), toFake: ['Date'] });
  // Only Date is faked above, so the waiting of the locators and the browser's own timers go on as
  // usual.
  const onUpdate = vi.fn();
  const screen = await picker(onUpdate);
  // The initial dates never change here, so the button keeps this name even after other periods
  // were applied.
  const open = () => screen.getByRole('button', { name: /^nov 03, 2026 - nov 20, 2026$/ }).click();
  const apply = () => screen.getByRole('button', { name: 'Aplicar' }).click();

  await open();
  await apply();
  expect(onUpdate).not.toHaveBeenCalled();

  await open();
  await screen.getByRole('button', { name: 'Hoy', exact: true }).click();
  await apply();
  const today = new Date(2026, 11, 27);
  expect(onUpdate).toHaveBeenLastCalledWith({ range: { from: today, to: today }, limpiado: false, preset: 'hoy' });

  // A day chosen after a preset begins a new period and drops the preset. The 12th waits for an
  // end; the 10th lies before it and becomes the new beginning, so the 15th closes 10 to 15, not
  // 12 to 15.
  await open();
  await screen.getByRole('button', { name: 'Hoy', exact: true }).click();
  await screen.getByRole('button', { name: /12 de noviembre/ }).click();
  await expect.element(screen.getByText('Selecciona la fecha final')).toBeVisible();
  await expect.element(screen.getByRole('button', { name: 'Aplicar' })).toBeDisabled();
  await screen.getByRole('button', { name: /10 de noviembre/ }).click();
  await screen.getByRole('button', { name: /15 de noviembre/ }).click();
  await apply();
  const range = { from: new Date(2026, 10, 10), to: new Date(2026, 10, 15) };
  expect(onUpdate).toHaveBeenLastCalledWith({ range, limpiado: false });

  // A preset moves the calendar to its first month, but Escape throws the choice away: the count
  // stays at the two periods applied above.
  await open();
  await screen.getByRole('button', { name: 'Este año' }).click();
  await expect.element(screen.getByRole('grid', { name: 'enero 2026' })).toBeVisible();
  await userEvent.keyboard('{Escape}');
  expect(onUpdate).toHaveBeenCalledTimes(2);
  vi.useRealTimers();
});

// 30 November 2026 is a Monday and shares its week with 1 December, so a December grid that also
// drew the neighbouring month's days would show it a second time.
test('a chosen day is marked once in the two months', async () => {
  const screen = await picker(vi.fn(), { initialDateTo: new Date(2026, 10, 30) });
  await screen.getByRole('button', { name: /^nov/ }).click();
  // The count below is taken at once and doesn't retry, so both months have to be drawn first.
  await expect.element(screen.getByRole('grid', { name: 'diciembre 2026' })).toBeVisible();
  expect(screen.getByRole('button', { name: /30 de noviembre/ }).elements()).toHaveLength(1);
});

test('without action buttons "Limpiar" applies at once and leaves the panel open', async () => {
  const onUpdate = vi.fn();
  const clearRange = { from: new Date(2026, 0, 1), to: new Date(2026, 0, 31) };
  const screen = await picker(onUpdate, { showActionButtons: false, clearRange });
  await screen.getByRole('button', { name: /^nov/ }).click();
  await screen.getByRole('button', { name: 'Limpiar' }).click();
  expect(onUpdate).toHaveBeenCalledExactlyOnceWith({ range: clearRange, limpiado: true });
  await expect.element(screen.getByText('Accesos Rápidos')).toBeVisible();
});

test('a screen follows today again after "Limpiar" or its own preset, and only then', () => {
  // The range is the same in all four cases: only `limpiado` and the preset decide, and a preset
  // counts only when it is the screen's own.
  const range = { from: new Date(), to: new Date() };
  expect(sigueAHoy({ range, limpiado: true }, 'mes')).toBe(true);
  expect(sigueAHoy({ range, limpiado: false, preset: 'mes' }, 'mes')).toBe(true);
  expect(sigueAHoy({ range, limpiado: false, preset: 'hoy' }, 'mes')).toBe(false);
  expect(sigueAHoy({ range, limpiado: false }, 'mes')).toBe(false);
});

/**
 * The smallest owner of a draft: it holds the applied criteria and prints them before the slash,
 * the draft after it.
 */
function Filters({ onPreview }: { onPreview: (criteria: object) => void }) {
  const [applied, setApplied] = useState<{ plans: string[] }>({ plans: ['a'] });
  const draft = useBorradorDeFiltros(applied, ({ plans }) => (plans.length > 0 ? { plans } : {}), onPreview);
  // This reads the draft of the last render, so two presses without a render between them would
  // add only one plan.
  const add = (plan: string) => draft.parchear({ plans: [...draft.borrador.plans, plan] });
  return (
    <>
      <output>{`${applied.plans.join()} / ${draft.borrador.plans.join()}`}</output>
      <Button onClick={draft.abrir}>abrir</Button>
      <Button onClick={() => add('b')}>sumar</Button>
      <Button onClick={draft.descartar}>descartar</Button>
      <Button
        onClick={() => {
          setApplied(draft.borrador);
          draft.cerrar();
        }}
      >
        aplicar
      </Button>
    </>
  );
}

test('filters change the list only when applied, and quick changes ask for one count', async () => {
  const onPreview = vi.fn();
  const screen = await render(<Filters onPreview={onPreview} />);
  const press = async (...names: string[]) => {
    for (const name of names) await screen.getByRole('button', { name }).click();
  };
  // An output element has the role "status" by itself.
  const shown = screen.getByRole('status');

  await press('abrir');
  // The first count after opening comes without the delay, and it has to be in before the timers
  // are faked.
  await expect.poll(() => onPreview.mock.calls).toEqual([[{ plans: ['a'] }]]);
  // Plain elements, because their click() acts at once, while a locator may wait on the timers
  // that are about to be faked.
  const [add, discard] = ['sumar', 'descartar'].map(
    (name) => screen.getByRole('button', { name }).element() as HTMLElement,
  );
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // Each press comes 200 ms after the one before, short of the 250 ms delay, so it cancels the
  // pending count. The asynchronous advance lets React render between presses.
  for (let press = 0; press < 3; press++) {
    add!.click();
    await vi.advanceTimersByTimeAsync(200);
  }
  // 200 ms have passed since the third press; these 50 complete the delay and let the only
  // remaining count go out.
  vi.advanceTimersByTime(50);
  vi.useRealTimers();
  await expect.poll(() => onPreview.mock.calls.length).toBe(2);
  expect(onPreview).toHaveBeenLastCalledWith({ plans: ['a', 'b', 'b', 'b'] });
  discard!.click();
  await expect.element(shown).toHaveTextContent('a / a');

  // Opening copies the applied criteria into the draft again, so the plan has to be there on both
  // sides.
  await press('abrir', 'sumar', 'aplicar', 'abrir');
  await expect.element(shown).toHaveTextContent('a,b / a,b');
});

test('a day still being typed bounds nothing', async () => {
  const onDesde = vi.fn();
  const fields = (desde?: string) => (
    <DateRangeFields idPrefijo="alta" desde={desde} invalido onDesde={onDesde} onHasta={vi.fn()} />
  );
  const screen = await renderScreen(fields());
  await screen.getByLabelText('Desde').fill('2026-12-01');
  expect(onDesde).toHaveBeenLastCalledWith('2026-12-01');
  // The field shows what its owner hands back, so the reported day is returned before the next
  // key, as a screen would do.
  await screen.rerender(fields('2026-12-01'));
  // Deleting one part leaves the date incomplete. The browser then gives an empty value, which
  // must be reported as undefined, not as an empty string.
  await userEvent.keyboard('{Delete}');
  expect(onDesde).toHaveBeenLastCalledWith(undefined);
  await expect.element(screen.getByLabelText('Hasta')).toHaveAccessibleDescription('Revisa el periodo');
});

/**
 * Opens a panel whose count is always 0. The text for no results therefore means that the period
 * is accepted, and "Corrige el periodo para continuar" that it is not.
 */
async function countedFilters() {
  const onApply = vi.fn();
  const screen = await renderScreen(
    <CountedFilters<{ from?: string | undefined; to?: string | undefined }>
      value={{}}
      onApply={onApply}
      onPreviewChange={vi.fn()}
      resultCount={0}
      isCounting={false}
      podar={(criteria) => criteria}
      contar={() => 0}
      hayRangoInvalido={({ from, to }) => isRangeInverted(from, to)}
      uno="socio coincide"
      varios="socios coinciden"
      ninguno="Ningún socio coincide"
    >
      {({ from, to }, patch) => (
        <DateRangeFields
          idPrefijo="alta"
          desde={from}
          hasta={to}
          onDesde={(day) => patch({ from: day })}
          onHasta={(day) => patch({ to: day })}
        />
      )}
    </CountedFilters>,
  );
  const open = () => screen.getByRole('button', { name: 'Filtros' }).click();
  await open();
  return { screen, open, onApply };
}

test('a period whose year has two digits can be corrected, but not applied', async () => {
  const { screen, onApply } = await countedFilters();
  for (const label of ['Desde', 'Hasta']) {
    // To the browser this is a complete date in the year 27. In the first round there is no end
    // yet, so the year alone makes the period invalid.
    await screen.getByLabelText(label).fill('0027-03-31');
    await expect.element(screen.getByText('Corrige el periodo para continuar')).toBeVisible();
    await userEvent.keyboard('{Enter}');
    await expect.element(screen.getByRole('button', { name: 'Aplicar' })).toBeDisabled();
    await screen.getByLabelText(label).fill('2027-03-31');
    await expect.element(screen.getByText('Ningún socio coincide')).toBeVisible();
  }
  expect(onApply).not.toHaveBeenCalled();
  // Both fields now hold the same day, which is a valid period of one day.
  await userEvent.keyboard('{Enter}');
  expect(onApply).toHaveBeenCalledExactlyOnceWith({ from: '2027-03-31', to: '2027-03-31' });
});

test('a day that does not exist, or half of one, is never applied as no limit', async () => {
  const { screen, open, onApply } = await countedFilters();
  const field = (label: string) => screen.getByLabelText(label, { exact: true });
  const [apply, clear] = ['Aplicar', 'Limpiar'].map((name) => screen.getByRole('button', { name, exact: true }));
  const fix = screen.getByText('Corrige el periodo para continuar');
  const count = screen.getByText('Ningún socio coincide');
  // The click near the left edge puts the cursor in the first part of the date, and the digits
  // then run on through the others.
  const type = async (label: string, keys: string) => {
    await field(label).click({ position: { x: 16, y: 20 } });
    await userEvent.keyboard(keys);
  };

  // In the order of the browser's language: a month, a day and a year.
  await type('Hasta', '02312027');
  // There is no 31 February, so the browser's value is empty, the same as for a field nobody
  // filled in. Only its validity tells the two apart.
  await expect.element(fix).toBeVisible();
  await expect.element(apply!).toBeDisabled();
  // This day is valid, but Enter must not apply it while the other field is still wrong.
  await type('Desde', '12292026{Enter}');
  await expect.element(apply!).toBeDisabled();

  await clear!.click();
  await expect.element(count).toBeVisible();
  await expect.element(clear!).toBeDisabled();
  expect(screen.getByText(/^Esa fecha no existe/).query()).toBeNull();
  // The value was empty before clearing too, so this checks that the typed digits themselves are
  // gone.
  expect((field('Hasta').element() as HTMLInputElement).validity.badInput).toBe(false);

  // Half a day, which changes no value, neither typed nor taken back. Enter comes before its key is released.
  await type('Hasta', '{1>}{Enter}{/1}');
  await expect.element(fix).toBeVisible();
  expect(onApply).not.toHaveBeenCalled();
  await type('Hasta', '{Backspace}');
  await expect.element(count).toBeVisible();

  await type('Hasta', '12');
  await expect.element(fix).toBeVisible();
  await userEvent.keyboard('{Escape}');
  // The old panel has to leave the page before the new one is opened, which must not bring back
  // the half-typed month.
  await expect.element(apply!).not.toBeInTheDocument();
  await open();
  await expect.element(count).toBeVisible();
  await type('Hasta', '02312027');
  await expect.element(fix).toBeVisible();
  // Only month and day are typed over; the year 2027 stays from before, which gives 2027-02-28.
  await type('Hasta', '0228');
  await expect.element(count).toBeVisible();
  await userEvent.keyboard('{Enter}');
  expect(onApply).toHaveBeenCalledExactlyOnceWith({ to: '2027-02-28' });
});
