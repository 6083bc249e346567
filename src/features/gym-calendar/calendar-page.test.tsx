/*
 * Checks the gym's calendar in two ways: some tests render CalendarPage and act on it through its
 * visible labels, others call upcomingEvents, eventsAt and addCategory directly. The direct calls
 * get their day or list as arguments, so they need neither a screen nor a fake clock. In the tests
 * of the screen the steps build on each other: a day or category set early must still be there
 * after other tabs were opened. Moving or leaving out a step therefore changes what the later ones
 * expect.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { type DayString, toDayString } from '@/common/days/calendar-days';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, field, openTab, press } from '@/common/testing/screen-actions';
import { CalendarPage } from './calendar-page';
import { addCategory, eventsAt, FIRST_CATEGORIES, upcomingEvents } from './gym-events';

test('an event opens from the month of its first day; the three views share the current day', async () => {
  // Set before the page is rendered, since the page takes its current day from the clock. Noon in
  // UTC is 2 July in the zones from UTC-12 to UTC+11, so the test does not depend on where it
  // runs. Only Date is faked, which leaves the timers behind clicks and waits running.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2025-07-02T12:00:00Z') });
  onTestFinished(() => void vi.useRealTimers());
  await renderScreen(<CalendarPage />);
  await expectText('Son eventos de ejemplo: esta pantalla todavía no guarda cambios.');
  await expectText('Julio 2025');
  await press(button('Día festivo'));
  await expectText('Fecha: sábado 12 de julio 2025, 00:00');
  await expect.element(button('Eliminar')).toHaveAttribute('aria-disabled', 'true');
  await press(button('Cerrar los detalles'));
  // Closing has to return the focus to the badge that opened the details.
  await expect.element(button('Día festivo')).toHaveFocus();

  await button('Día').click();
  // Still 2 July: opening the event of the 12th did not move the current day.
  await expectText('Miércoles 2 de julio 2025');
  await button('Semana').click();
  await expectText('30 jun - 6 jul 2025');
  // One step in the week view moves seven days, from Wednesday 2 July to Wednesday 9 July, and the
  // day view then takes that day over.
  await button('Semana siguiente').click();
  await button('Día').click();
  await expectText('Miércoles 9 de julio 2025');
  await openTab('Próximos Eventos');
  await expectText(/Los socios compiten por equipos/);
  await openTab('Calendario');
  await expectText('Miércoles 9 de julio 2025');
});

// Today is 27 December 2026, so the coming events run over the end of the year. Each also stands
// in the other months on its day of the month: 1 December has the one of 1 January although it is
// already past, and February, which has no 30th, shows that event on the 28th.
test('the calendar has the coming events, and each of them in every month', () => {
  // Months count from 0 in Date, so 11 is December.
  const days = upcomingEvents(new Date(2026, 11, 27)).map(({ date }) => toDayString(date));
  expect(days).toEqual(['2026-12-30', '2027-01-01', '2027-01-03', '2027-01-06']);
  const titleOn = (day: DayString) => eventsAt(day, '2026-12-27').map(({ title }) => title);
  expect(titleOn('2027-01-01')).toEqual(['Mantenimiento de caminadoras']);
  expect(titleOn('2026-12-01')).toEqual(['Mantenimiento de caminadoras']);
  // The 30th of February.
  expect(titleOn('2027-02-28')).toEqual(['Inscripción a mitad de precio']);
});

test('categories stay while the page is open', async () => {
  await renderScreen(<CalendarPage />);
  await openTab('Categorías');
  await field('Nombre de Categoría').fill('Clase  Especial');
  // Submits the form from the name field, without its button. The two spaces in the name must give
  // a single hyphen in the key.
  await press(field('Nombre de Categoría'));
  await expectText('clase-especial');
  await press(button('Eliminar «Promoción»'));
  await openTab('Próximos Eventos');
  // The event is still listed after its category was deleted on the other tab.
  await expectText(/Los socios compiten por equipos/);
  await openTab('Categorías');
  await expectText('clase-especial');
  // The key of the deleted category, which the table would show if the deletion had been lost with
  // the change of tab.
  await expectNoText('promotion');
});

test('a new category never gets the id of another, and needs a name', () => {
  // Without its first category the list is shorter than the ids given out so far, so an id counted
  // from its length could meet one in use. Three kept and one new make the 4 different ids below.
  const kept = FIRST_CATEGORIES.slice(1);
  const ids = addCategory(kept, 'Nueva', '#000000')!.map(({ id }) => id);
  expect(new Set(ids).size).toBe(4);
  expect(addCategory(kept, '  ', '#000000')).toBeUndefined();
});

test('a role sees only its tabs, and without the right nothing can be created', async () => {
  await renderScreen(<CalendarPage />, { grants: { 'settings.calendar.upcoming': 'on' } });
  // Waits for the screen first. The two checks for absence after it would also pass on a page that
  // has not been drawn yet.
  await expect.element(page.getByRole('tab', { name: 'Próximos Eventos' })).toBeVisible();
  await expect.element(page.getByRole('tab', { name: 'Categorías' })).not.toBeInTheDocument();
  await expect.element(button('Nuevo Evento')).not.toBeInTheDocument();
});
