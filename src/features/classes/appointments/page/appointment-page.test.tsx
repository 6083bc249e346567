/*
 * Drives the appointments page in a browser over a replica filled with rows: the week, the
 * searched and filtered list, the deletion of a specialist, and the guard. The tests render the
 * page, mostly through `open`, act on it as a user would and read what the screen shows. `blocks`
 * and `listed` reduce the calendar and the list to texts that are compared in order. The clock
 * stands still at one moment, on which the shown week, "today" and the 24-hour filter depend.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { installFakeServer, refusal } from '@/common/testing/fake-server';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, openTab, retryRead } from '@/common/testing/screen-actions';
import { appointmentRow, SPECIALIST_ROWS } from '../testing/specialist-rows';
import { AppointmentPage } from './appointment-page';

/** Monday the 9th, 18:30 at the gym. */
const NOW = new Date('2026-03-10T00:30:00Z');

/**
 * Luz is a physiotherapist, which lets the filter by type tell her appointments from Rosa's. Leo
 * and Eva appear as clients through `user_id`, without a member.
 */
const ROWS = {
  ...SPECIALIST_ROWS,
  users: [
    ...SPECIALIST_ROWS.users,
    { id: 'leo', name: 'Leo', last_name: 'Paz' },
    { id: 'eva', name: 'Eva', last_name: 'Paz' },
    { id: 'luz', name: 'Luz', last_name: 'Sol' },
  ],
  specialists: [
    ...SPECIALIST_ROWS.specialists,
    { id: 's2', user_id: 'luz', specialty: 'Rodilla', specialty_type: 'fisioterapeuta' as const, working_hours: {} },
  ],
};

beforeEach(async () => {
  // Only `Date` is faked. Timers keep running, as polling and the page's own waiting need them.
  vi.useFakeTimers({ now: NOW, toFake: ['Date'] });
  localStorage.clear();
});

/**
 * Options are spread last, so `rows` given there would replace all of these instead of adding to
 * them.
 */
const open = (appointments: ReturnType<typeof appointmentRow>[], options: ScreenOptions = {}) =>
  renderScreen(<AppointmentPage />, { rows: { ...ROWS, appointments }, ...options });

const blocks = () =>
  page
    .getByRole('group', { name: 'Citas de la semana' })
    .getByRole('button')
    .elements()
    .map(({ textContent }) => textContent);

/**
 * Takes the client's name, which is the text in front of the specialist's: "Leo PazLuz Sol" gives
 * "Leo Paz". A client whose name contains Rosa or Luz would be cut short, and a row with neither
 * specialist gives undefined.
 */
const listed = () =>
  page
    .getByRole('listitem')
    .elements()
    .map(({ textContent }) => textContent?.match(/^(.+?) ?(?:Rosa|Luz)/)?.[1]);

/**
 * The button's name is matched by its beginning because it gains a count, as in "Filtros (1)",
 * once filters are applied.
 */
async function filter(choose: () => Promise<void>) {
  await page.getByRole('button', { name: /^Filtros/ }).click();
  await choose();
  await button('Aplicar filtros').click();
}

test('the week follows sync and filters, and tells what its hours hide', async () => {
  // The rows come unsorted, and three of the six get no block: `e` lies in the next week, `d` is
  // cancelled, and `c` at 03:00 is outside the hours drawn. Only `c` is counted in the notice
  // about hidden appointments.
  const { replica } = await open([
    appointmentRow('a', '2026-03-15', '23:30', { duration: 60, end_time: '00:30:00' }),
    appointmentRow('b', '2026-03-09', '04:30', { end_time: '05:30:00', duration: 60 }),
    appointmentRow('f', '2026-03-15', '08:00'),
    appointmentRow('c', '2026-03-10', '03:00'),
    appointmentRow('d', '2026-03-11', '10:00', { status: 'cancelled' }),
    appointmentRow('e', '2026-03-16', '10:00'),
  ]);
  // The first is drawn from 05:00 on, which leaves it 40 pixels. The Tab key follows this order.
  await expect
    .poll(blocks)
    .toEqual(['04:30 - 05:30', '08:00 - 08:30', '23:30 - 24:30'].map((time) => `Ana Ruiz${time} · Rosa Mar`));
  await expectText('9 - 15 de marzo, 2026');
  await expectText(/^1 cita queda fuera del rango horario mostrado\./);
  await replica.sync({ users: [{ id: 'ana', name: 'Eva' }] });
  // The open page takes up the synced first name. An end after midnight counts on within the same
  // day here: 23:30 plus 60 minutes reads 24:30.
  await page.getByRole('button', { name: /Eva Ruiz.*24:30/ }).click();
  await expect.element(page.getByRole('link', { name: 'Ver Detalle' })).toHaveAttribute('href', '/appointments/a');

  // All of this week's appointments are with Rosa, so the type of Luz leaves none.
  await filter(async () => {
    await page.getByRole('combobox', { name: 'Tipo de Especialista' }).click();
    await page.getByRole('option', { name: 'Fisioterapeuta' }).click();
  });
  await expectText('Ninguna cita de esta semana coincide con los filtros activos.');
  await page.getByRole('button', { name: 'Filtros (1)' }).click();
  // Clearing applies at once and keeps the popover open, hence the click on "Cancelar" after it.
  await button('Limpiar').click();
  await expectNoText('Ninguna cita de esta semana coincide con los filtros activos.');
  await button('Cancelar').click();

  // A failed read has to show as an error and not as a week without appointments.
  await replica.failReads('appointments');
  await expectText('No se pudieron leer las citas de la semana');
  await expectNoText(/^Sin citas/);
  replica.repair();
  retryRead();
  await expect.poll(blocks).toHaveLength(3);
});

test('the list keeps whoever comes next, by minutes and by kind of specialist, however full the day is', async () => {
  // Together with the five below they make 60, more than the 50 that the unsearched list shows.
  const full = Array.from({ length: 55 }, (_, index) => appointmentRow(`x${index}`, '2026-03-09', '20:00'));
  // The 24 hours run from Monday 18:30 to Tuesday 18:30, both included: `at` and `tomorrow` stay,
  // while `before` and `later` miss by one minute. `last` is too late, and the 55 others are with
  // a specialist of another type.
  await open([
    appointmentRow('at', '2026-03-09', '18:30', { user_id: 'leo', member_id: null, specialist_id: 's2' }),
    appointmentRow('before', '2026-03-09', '18:29', { specialist_id: 's2' }),
    appointmentRow('tomorrow', '2026-03-10', '18:30', { specialist_id: 's2', status: 'confirmed' }),
    appointmentRow('later', '2026-03-10', '18:31', { specialist_id: 's2' }),
    appointmentRow('last', '2026-03-20', '10:00', { user_id: 'eva', member_id: null, specialist_id: 's2' }),
    ...full,
  ]);
  await openTab('Lista de Citas');
  await expect.poll(listed).toHaveLength(50);
  // The last of all, whom the short list leaves out.
  await page.getByPlaceholder('Buscar por nombre...').fill('paz  eva');
  // The words match in any order, and the double space between them doesn't matter.
  await expect.poll(listed).toEqual(['Eva Paz']);
  await page.getByPlaceholder('Buscar por nombre...').fill('');
  await filter(async () => {
    await page.getByRole('combobox', { name: 'Tipo de Especialista' }).click();
    await page.getByRole('option', { name: 'Fisioterapeuta' }).click();
    await page.getByRole('checkbox', { name: 'Próximas 24 horas' }).click();
  });
  await expect.poll(listed).toEqual(['Leo Paz', 'Ana Ruiz']);
  // The filters are still on, yet the text about the search is the one shown.
  await page.getByPlaceholder('Buscar por nombre...').fill('nadie');
  await expectText('Ninguna cita coincide con esa búsqueda');
});

test('in a narrow window the list shows the whole day and time of an appointment', async () => {
  await renderScreen(
    // What the menu leaves of 1024 pixels.
    <div className="w-196">
      <AppointmentPage />
    </div>,
    { rows: { ...ROWS, appointments: [appointmentRow('one', '2026-09-30', '10:00')] } },
  );
  await openTab('Lista de Citas');
  const row = page.getByRole('listitem');
  // Spanish has no longer weekday or month name than these two, so this is the widest date to fit.
  await expect.element(row).toHaveTextContent('miércoles, 30 de septiembre de 2026, 10:00 - 10:30');
  // A span wider inside than its box overflows, but text is lost only where the overflow is
  // hidden, so the next line keeps just those.
  const cut = [...row.element().querySelectorAll('span')].filter((part) => part.scrollWidth > part.clientWidth);
  expect(cut.filter((part) => getComputedStyle(part).overflowX === 'hidden')).toEqual([]);
});

test('a specialist stays until the server has deleted them', async () => {
  // The return type is `unknown` so that the refusal can be replaced by a success further down.
  const answers = { 'DELETE /specialists/s1': (): unknown => refusal(403, 'No tienes permiso') };
  const requests = installFakeServer(answers);
  // The warning counts two: `today`, although 10:00 has passed by 18:30, and `next`. It goes by
  // day, leaves out `past` and ignores the cancelled `off`.
  await open([
    appointmentRow('today', '2026-03-09', '10:00'),
    appointmentRow('next', '2026-04-01', '10:00', { status: 'confirmed' }),
    appointmentRow('past', '2026-03-08', '10:00'),
    appointmentRow('off', '2026-03-10', '10:00', { status: 'cancelled' }),
  ]);
  await openTab('Especialistas');
  await page.getByRole('button', { name: 'Eliminar a Rosa Mar' }).click();
  await expectText(/Tiene 2 pendientes o confirmadas de hoy en adelante.*«Inactivo»/);
  await button('Eliminar').click();
  await expectText('No tienes permiso');
  // After the refusal the dialog is still open, so the same button can try again.
  answers['DELETE /specialists/s1'] = () => ({});
  await button('Eliminar').click();
  await expectText('Especialista Rosa Mar eliminado');
  // One refused and one accepted request; neither click sent a second one.
  expect(requests).toHaveLength(2);
});

test('without rights there is no page, and a tab only for whom it is', async () => {
  await open([], { grants: {} });
  // Without any grant the guard stands in place of the whole page, tabs included.
  await expectText('Permiso Requerido');
  expect(page.getByRole('tab').elements()).toEqual([]);
});
