import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { toDayString } from '@/common/days/calendar-days';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, field, openTab, press } from '@/common/testing/screen-actions';
import { CalendarPage } from './calendar-page';
import { addCategory, eventsAt, FIRST_CATEGORIES, upcomingEvents } from './gym-events';

test('an event opens from the month of its first day; the three views share the current day', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2025-07-02T12:00:00Z') });
  onTestFinished(() => void vi.useRealTimers());
  await renderScreen(<CalendarPage />);
  await expectText('Son eventos de ejemplo: esta pantalla todavía no guarda cambios.');
  await expectText('Julio 2025');
  await press(button('Día festivo'));
  await expectText('Fecha: viernes 25 de julio 2025, 00:00');
  await expect.element(button('Eliminar')).toHaveAttribute('aria-disabled', 'true');
  await press(button('Cerrar los detalles'));
  await expect.element(button('Día festivo')).toHaveFocus();

  await button('Día').click();
  await expectText('Miércoles 2 de julio 2025');
  await button('Semana').click();
  await expectText('30 jun - 6 jul 2025');
  await button('Semana siguiente').click();
  await button('Día').click();
  await expectText('Miércoles 9 de julio 2025');
  await openTab('Próximos Eventos');
  await expectText(/Los socios compiten por equipos/);
  await openTab('Calendario');
  await expectText('Miércoles 9 de julio 2025');
});

test('every month has the events, and the list shows the next time of each', () => {
  expect(eventsAt('2027-02-10').map(({ title }) => title)).toEqual(['Mantenimiento de caminadoras']);
  const days = upcomingEvents(new Date(2026, 11, 18)).map(({ date }) => toDayString(date));
  expect(days).toEqual(['2027-01-15', '2027-01-10', '2027-01-18', '2026-12-25']);
});

test('categories stay while the page is open', async () => {
  await renderScreen(<CalendarPage />);
  await openTab('Categorías');
  await field('Nombre de Categoría').fill('Clase  Especial');
  await press(field('Nombre de Categoría'));
  await expectText('clase-especial');
  await press(button('Eliminar «Promoción»'));
  await openTab('Próximos Eventos');
  await expectText(/Los socios compiten por equipos/);
  await openTab('Categorías');
  await expectText('clase-especial');
  await expectNoText('promotion');
});

test('a new category never gets the id of another, and needs a name', () => {
  const kept = FIRST_CATEGORIES.slice(1);
  const ids = addCategory(kept, 'Nueva', '#000000')!.map(({ id }) => id);
  expect(new Set(ids).size).toBe(4);
  expect(addCategory(kept, '  ', '#000000')).toBeUndefined();
});

test('a role sees only its tabs, and without the right nothing can be created', async () => {
  await renderScreen(<CalendarPage />, { grants: { 'settings.calendar.upcoming': 'on' } });
  await expect.element(page.getByRole('tab', { name: 'Próximos Eventos' })).toBeVisible();
  await expect.element(page.getByRole('tab', { name: 'Categorías' })).not.toBeInTheDocument();
  await expect.element(button('Nuevo Evento')).not.toBeInTheDocument();
});
