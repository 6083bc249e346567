/*
 * Runs the hours popover in a browser and checks which hours reach the callback and what the
 * fields show. `open` renders it, presses its trigger and hands back the helpers that the tests
 * share. Hours are chosen by their label, such as "08:00", while the callback is expected to get
 * plain numbers.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { userEvent } from 'vitest/browser';
import { toast } from '../feedback/toast';
import { CalendarHoursPopover } from './calendar-hours-popover';

async function open(start: number, end: number) {
  const onChange = vi.fn();
  const popover = (from: number, to: number) => (
    <CalendarHoursPopover currentStartHour={from} currentEndHour={to} onSettingsChange={onChange} />
  );
  const screen = await render(popover(start, end));
  const press = (name: string) => screen.getByRole('button', { name }).click();
  const choose = async (label: string, hour: string) => {
    await screen.getByRole('combobox', { name: label }).click();
    await screen.getByRole('option', { name: hour }).click();
  };
  await press('Configuración');
  // `update` renders the same popover with other hours, as a calendar does once its own have
  // changed; the component's state survives it.
  return { screen, onChange, press, choose, update: (from: number, to: number) => screen.rerender(popover(from, to)) };
}

test('a range that ends before it begins is refused and stays to be mended', async () => {
  const told = vi.spyOn(toast, 'error').mockReturnValue('');
  const { onChange, press, choose } = await open(8, 20);
  await choose('Hora de fin', '08:00');
  await press('Guardar');
  expect(told).toHaveBeenCalledExactlyOnceWith('La hora de inicio debe ser menor que la hora de fin');
  expect(onChange).not.toHaveBeenCalled();
  // The refused end of 8 is still in the draft, so mending the start alone gives 0 to 8.
  await choose('Hora de inicio', '00:00');
  await press('Guardar');
  expect(onChange).toHaveBeenCalledExactlyOnceWith(0, 8);
});

test('the draft lasts until the calendar has other hours', async () => {
  const { screen, onChange, press, choose, update } = await open(8, 20);
  const end = screen.getByRole('combobox', { name: 'Hora de fin' });
  await choose('Hora de fin', '22:00');
  // The first press closes the popover and the second opens it again.
  await press('Configuración');
  await press('Configuración');
  await expect.element(end).toHaveTextContent('22:00');
  // Hours that differ from those the draft began with replace it, so 22:00 gives way to 21:00.
  await update(9, 21);
  await expect.element(end).toHaveTextContent('21:00');
  await press('Restablecer');
  expect(onChange).toHaveBeenCalledExactlyOnceWith(5, 23);
});

test('after the last hour Enter saves, and resets nothing', async () => {
  const { screen, onChange, choose } = await open(6, 20);
  await choose('Hora de fin', '21:00');
  // This Enter only moves the focus on to "Guardar"; the next one presses it. Had the focus gone
  // to "Restablecer", the callback would get 5 and 23.
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByRole('button', { name: 'Guardar' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  expect(onChange).toHaveBeenCalledExactlyOnceWith(6, 21);
});
