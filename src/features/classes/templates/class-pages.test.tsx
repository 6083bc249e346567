/*
 * Runs the form and the detail page of a class in a browser, against rows in a replica and a fake
 * server that records what is sent. Each test that needs the server installs it before it renders
 * the screen. Then it acts as a user would and checks both the screen and the recorded writes.
 * Changes from another desk, or the stored result of a write, are played by syncing rows into the
 * replica. The later tests share BOOKED, whose sessions, places and sales are chosen so that each
 * one counts or drops out for its own reason.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { installFakeServer, refusal, writesOf } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, field, press } from '@/common/testing/screen-actions';
import type { TestRow, TestRows } from '@/common/testing/test-rows';
import { NewClassPage } from './class-form-page';
import { TemplateDetailPage } from './template-detail-page';

/**
 * Stored in the older notation, with seconds in the times and the day as a number, so the tests
 * also cover the conversion into form values.
 */
const yoga: TestRow<'classTemplates'> = {
  id: 'yoga',
  name: 'Yoga',
  type: 'yoga',
  instructor_id: 'iris',
  description: 'Suave',
  duration: 60,
  max_capacity: 12,
  frequency: 'weekly',
  week_days: ['1'],
  start_date: '2026-01-05',
  end_date: '2099-06-30',
  start_time: '09:00:00',
  end_time: '10:00:00',
  location: 'Sala 1',
};
/**
 * The instructor's name comes from the user row that the instructor points to, hence both rows.
 * The tax rate is needed for the price check.
 */
const ROWS: TestRows = {
  users: [{ id: 'u-iris', name: 'Iris', last_name: 'Paz' }],
  instructors: [{ id: 'iris', user_id: 'u-iris' }],
  classTemplates: [yoga],
  taxRates: [{ branch_id: 'b1', rate: 0.16, factor_type: 'TASA', valid_from: '2020-01-01' }],
};

/**
 * Works for both kinds of list: only the one of instructors has the search box, and for the others
 * that step is skipped.
 */
async function choose(label: string, option: string) {
  await press(field(label));
  const search = document.querySelector<HTMLInputElement>('[placeholder="Buscar instructor…"]');
  if (search) await userEvent.fill(search, option);
  await page.getByRole('option', { name: option }).click();
}

test('a class is created once, however often it is sent, with everything that is missing told at once', async () => {
  // Kept in a variable that the handler reads at each request, so the test can turn the failing
  // server into a working one halfway.
  let answer = () => refusal(503, 'Mantenimiento');
  const requests = installFakeServer({ 'POST /class-templates': () => answer() });
  const { history } = await renderScreen(<NewClassPage />, { rows: ROWS, path: '/classes/new' });
  await button('Guardar Clase').click();
  for (const text of [
    'El nombre de la clase es requerido',
    'El tipo de clase es requerido',
    'Debes seleccionar un instructor',
    'Selecciona al menos un día de la semana',
  ])
    await expectText(text);

  // The spaces around the name must be gone in the body below.
  await field('Nombre de la Clase *').fill(' Yoga suave ');
  await choose('Tipo de Clase *', 'Yoga');
  await choose('Instructor *', 'Iris Paz');
  // Friday is ticked before Monday on purpose: the body keeps the order of the clicks.
  await button('Viernes').click();
  await button('Lunes').click();
  await field('Equipamiento Necesario').fill('Tapete, Bloque');
  await field('Precio por Inscripción (MXN)').fill('116');
  // The price typed includes the tax: 116 / 1.16 = 100.
  await expectText('$100.00');
  await expectText('IVA 16 % · el de Centro');
  await button('Guardar Clase').click();
  // Exactly one write so far also proves that the empty form sent nothing. The wait must come
  // before the answer is swapped, or the first attempt could already succeed.
  await expect.poll(() => writesOf(requests)).toHaveLength(1);
  answer = () => Response.json({ id: 'x' });
  // The button is enabled again once the refused attempt is over; only then can the second be
  // sent.
  await expect.element(button('Guardar Clase')).toBeEnabled();
  await button('Guardar Clase').click();
  await expect.poll(() => history!.at(-1)).toBe('/classes');

  const [first, second] = writesOf(requests);
  // The retry carries the same id and key as the first attempt, which lets a server recognise it
  // as the same creation.
  expect(second).toEqual(first);
  // The id and the start date differ from run to run, so they are checked apart from the rest.
  const { id, startDate, ...body } = first!.body;
  expect(first!.key).toBe(`crear:class-template:${id}`);
  expect(startDate).toMatch(/^\d{4}-\d{2}-\d{2}$/);
  // Description, location and end date were left empty and must be missing altogether, not null.
  // The duration of 60 comes from the default times.
  expect(body).toEqual({
    branchId: 'b1',
    name: 'Yoga suave',
    type: 'yoga',
    instructorId: 'iris',
    difficulty: 'todos',
    duration: 60,
    maxCapacity: 20,
    equipment: ['Tapete', 'Bloque'],
    frequency: 'weekly',
    weekDays: ['friday', 'monday'],
    startTime: '09:00',
    endTime: '10:00',
    classPrice: 116,
  });
});

test("the first day follows the gym's today, and what was typed meanwhile stays", async () => {
  // Only the date is faked; the real timers keep running, as the waiting in these checks needs
  // them. At 18:00 UTC on 9 March it is already 03:00 on 10 March in Tokyo.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-09T18:00:00Z') });
  // Registered at once, so that the real clock comes back even when a check fails.
  onTestFinished(() => void vi.useRealTimers());
  const { replica } = await renderScreen(<NewClassPage />, { rows: ROWS });
  await expectText('9 de marzo de 2026');
  await field('Nombre de la Clase *').fill('Yoga');
  // The time zone arrives after the name was typed: the untouched start date must move on, the
  // name must not be reset.
  await replica.sync({ gyms: [{ id: 'g1', timezone: 'Asia/Tokyo' }] });
  await expectText('10 de marzo de 2026');
  await expect.element(field('Nombre de la Clase *')).toHaveValue('Yoga');
});

test('who may not create classes is told so, with a way back', async () => {
  // The grant covers the group classes but not the creation of one.
  await renderScreen(<NewClassPage />, { rows: ROWS, grants: { 'classes.group_classes': 'on' } });
  await expectText('No tienes permisos para crear clases');
  await expectText('Necesitas permisos de creación en el módulo de Clases para acceder a esta página.');
});

test('who may create classes but not see their list is led home after saving', async () => {
  installFakeServer({ 'POST /class-templates': () => ({ id: 'x' }) });
  // Without the right to the list of classes, the way after saving leads to the members, the other
  // screen granted here.
  const { history } = await renderScreen(<NewClassPage />, {
    rows: ROWS,
    path: '/classes/new',
    grants: { 'classes.group_classes.new_class': 'on', members: 'on' },
  });
  await field('Nombre de la Clase *').fill('Yoga');
  await choose('Tipo de Clase *', 'Yoga');
  await choose('Instructor *', 'Iris Paz');
  await button('Lunes').click();
  await button('Guardar Clase').click();
  await expect.poll(() => history!.at(-1)).toBe('/members');
});

test('an edit sends only what was changed, null for what was emptied, and can be repeated', async () => {
  const requests = installFakeServer({ 'PATCH /class-templates/yoga': () => ({ id: 'yoga' }) });
  const { replica, history } = await renderScreen(<NewClassPage id="yoga" />, { rows: ROWS });
  await field('Descripción').fill('');
  // From here on the class can't be read. The form must keep what it holds and stay usable, which
  // the next two steps check.
  await replica.failReads('classTemplates');
  await button('Quitar fecha de fin (clase indefinida)').click();
  await expect.element(field('Nombre de la Clase *')).toHaveValue('Yoga');
  // Reading works again before the form is saved.
  replica.repair();
  await button('Guardar Cambios').click();
  await expect.poll(() => history!.at(-1)).toBe('/classes/templates/yoga');
  // Older classes name their days by number.
  await button('Miércoles').click();
  await button('Guardar Cambios').click();
  await expect.poll(() => writesOf(requests)).toHaveLength(2);
  const [first, second] = writesOf(requests);
  // The emptied description and the removed end date go as null; the untouched name, times and
  // price are missing.
  expect(first!.body).toEqual({ description: null, endDate: null });
  expect(first!.key).toMatch(/^actualizar:class-template:yoga:/);
  // The stored "1" was turned into "monday" before Wednesday was added, so the two notations never
  // mix in what is sent.
  expect(second!.body.weekDays).toEqual(['monday', 'wednesday']);
  // A second edit needs a key of its own; with the first one it could be taken for a repetition.
  expect(second!.key).not.toBe(first!.key);
});

test("an edit takes back nothing that another desk changes meanwhile, also where it is sent with the user's change", async () => {
  const requests = installFakeServer({ 'PATCH /class-templates/yoga': () => ({ id: 'yoga' }) });
  const { replica } = await renderScreen(<NewClassPage id="yoga" />, { rows: ROWS });
  await field('Nombre de la Clase *').fill('Yoga suave');
  await button('Miércoles').click();
  await field('Precio por Inscripción (MXN)').fill('50');
  // Touches the name, which the user has changed too, the days, of which the user has added one,
  // and fields the user left alone.
  const elsewhere = { name: 'Otra', max_capacity: 5, frequency: 'biweekly', end_time: '11:00:00' } as const;
  await replica.sync({ classTemplates: [{ ...yoga, ...elsewhere, week_days: ['1', '5'] }] });
  // From 09:00 to the new end at 11:00.
  await expectText('Duración: 120 minutos');
  await expect.element(field('Recurrencia *')).toHaveTextContent('Cada dos semanas');
  await expect.element(button('Viernes')).toHaveAttribute('aria-pressed', 'true');
  // Where both changed the same field, what was typed here stays.
  await expect.element(field('Nombre de la Clase *')).toHaveValue('Yoga suave');
  await button('Guardar Cambios').click();
  await expect.poll(() => writesOf(requests)).toHaveLength(1);
  // Capacity and end time are missing, as only the other desk changed them. The frequency goes
  // along with the days, and with the other desk's value: "weekly" would take its change back. The
  // days are the other desk's Monday and Friday plus the user's Wednesday.
  expect(writesOf(requests)[0]!.body).toEqual({
    name: 'Yoga suave',
    classPrice: 50,
    frequency: 'biweekly',
    weekDays: ['monday', 'friday', 'wednesday'],
  });
});

test('a class is paused from its page, and a refused deletion leaves it there', async () => {
  const requests = installFakeServer({
    'POST /class-templates/yoga/pause': () => ({ id: 'yoga' }),
    'DELETE /class-templates/yoga': () => refusal(409, 'Tiene inscritos'),
  });
  const { replica } = await renderScreen(<TemplateDetailPage id="yoga" />, { rows: ROWS });
  await expectText('09:00 - 10:00');
  await expectText('Iris Paz');
  await button('Pausar Clase').click();
  await expectText('Clase pausada');
  // The stored status changes only with this sync, and with it the button turns into the one for
  // resuming.
  await replica.sync({ classTemplates: [{ ...yoga, status: 'paused' }] });
  await expect.element(button('Reanudar Clase')).toBeEnabled();
  // The focus must not get lost when one button replaces the other.
  await expect.element(button('Reanudar Clase')).toHaveFocus();
  await button('Eliminar Clase').click();
  await button('Eliminar').click();
  await expectText('Tiene inscritos');
  // The dialog closes although the deletion was refused; the reason stays readable on the page.
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
  expect(writesOf(requests).map(({ key }) => key)).toContain('borrar:class-template:yoga');
  // An archived class can't be resumed, so the button has to go.
  await replica.sync({ classTemplates: [{ ...yoga, status: 'archived' }] });
  await expectText('Archivada');
  await expectNoText('Reanudar Clase');
});

test('a double click pauses a class and leaves it paused', async () => {
  const requests = installFakeServer({
    'POST /class-templates/yoga/pause': () => {
      // The handler may use the replica declared further down because it runs only after the
      // click. The sync isn't awaited, so the new status can arrive while the request is still
      // being answered.
      void replica.sync({ classTemplates: [{ ...yoga, status: 'paused' }] });
      return { id: 'yoga' };
    },
    'POST /class-templates/yoga/resume': () => ({ id: 'yoga' }),
  });
  const { replica } = await renderScreen(<TemplateDetailPage id="yoga" />, { rows: ROWS });
  // The delay stretches the double click, so that the status can change between the two clicks and
  // the second could hit the button for resuming.
  await button('Pausar Clase').dblClick({ delay: 400 });
  await expect.element(button('Reanudar Clase')).toBeEnabled();
  // One write in all: the pause, and no resume after it.
  expect(writesOf(requests)).toHaveLength(1);
});

/**
 * The extra fields come last and so override the defaults, as the cancelled session below needs.
 */
const session = (id: string, date: string, more: TestRow<'classSessions'> = {}): TestRow<'classSessions'> => ({
  id,
  template_id: 'yoga',
  date,
  start_time: '09:00:00',
  end_time: '10:00:00',
  ...more,
});
const place = (id: string, session_id: string, user_id: string, status: 'confirmed' | 'cancelled' = 'confirmed') => ({
  id,
  session_id,
  user_id,
  status,
});
/**
 * Four places count for a deletion: p1, p3 and p4 in the coming session and p2 in the cancelled
 * one. p0 is past and p5 is itself cancelled. The sale "own" pays for p1 and p2; "credit" is still
 * unpaid, and "undone" doesn't count because the sale was cancelled.
 */
const BOOKED: TestRows = {
  ...ROWS,
  users: [
    ...ROWS.users!,
    { id: 'ana', name: 'Ana', last_name: 'Gil' },
    { id: 'luis', name: 'Luis', last_name: 'Mora' },
    { id: 'eva', name: 'Eva', last_name: 'Ríos' },
  ],
  classSessions: [
    session('past', '2026-01-05'),
    session('soon', '2099-01-05'),
    session('far', '2099-03-02', { status: 'cancelled' }),
  ],
  classEnrollments: [
    place('p0', 'past', 'eva'),
    place('p1', 'soon', 'ana'),
    place('p2', 'far', 'ana'),
    { ...place('p3', 'soon', 'luis'), status: 'pending' },
    place('p4', 'soon', 'eva'),
    place('p5', 'far', 'eva', 'cancelled'),
  ],
  sales: [{ id: 'own', payment_status: 'paid' }],
  saleDetails: ['p0', 'p1', 'p2'].map((id) => ({
    sale_id: 'own',
    item_type: 'CLASS_ENROLLMENT',
    item_reference_id: id,
  })),
  salesPublic: [
    { id: 'credit', status: 'PENDING', payment_status: 'pending' },
    { id: 'undone', status: 'CANCELLED', payment_status: 'paid' },
  ],
  saleDetailsPublic: [
    { sale_id: 'credit', item_type: 'CLASS_ENROLLMENT', item_reference_id: 'p3' },
    { sale_id: 'undone', item_type: 'CLASS_ENROLLMENT', item_reference_id: 'p4' },
  ],
};

test('before a class is deleted, staff read whose places are lost and who has paid', async () => {
  const { replica } = await renderScreen(<TemplateDetailPage id="yoga" />, { rows: BOOKED });
  await button('Eliminar Clase').click();
  await expectText('4 lugares reservados se quedan sin clase');
  // Ana has two places but is named once, and the names come in alphabetical order.
  await expectText('Avisa a Ana Gil, Eva Ríos y Luis Mora.');
  await expectText('2 ya están pagados: Ana Gil.');
  // An advance, taken at another desk.
  await replica.sync({ salesPublic: [{ id: 'credit', payment_status: 'partial' }] });
  // The advance on "credit" adds the place of Luis: a part payment counts as paid.
  await expectText('3 ya están pagados: Ana Gil, Luis Mora.');
});

test('a class in which somebody has a place is paused only once staff have read who loses it', async () => {
  const requests = installFakeServer({ 'POST /class-templates/yoga/pause': () => ({ id: 'yoga' }) });
  await renderScreen(<TemplateDetailPage id="yoga" />, { rows: BOOKED });
  await button('Pausar Clase').click();
  // The session that was cancelled before is no news.
  await expectText('3 lugares reservados se quedan sin clase');
  await expectText('Avisa a Ana Gil, Eva Ríos y Luis Mora.');
  // Backing out must send nothing and return the focus to the button that opened the dialog.
  await button('Cancelar').click();
  await expect.element(button('Pausar Clase')).toHaveFocus();
  expect(writesOf(requests)).toEqual([]);
  await button('Pausar Clase').click();
  await button('Pausar').click();
  await expectText('Clase pausada');
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
  expect(writesOf(requests)).toHaveLength(1);
});

test('a class whose places cannot be read is not paused unasked', async () => {
  // Keeps the expected warning about the failed read out of the test output.
  vi.spyOn(console, 'warn').mockReturnValue();
  const requests = installFakeServer({});
  await renderScreen(<TemplateDetailPage id="yoga" />, { rows: BOOKED, unreadable: ['classEnrollments'] });
  await button('Pausar Clase').click();
  await expectText(/los lugares reservados/);
  // When it can't be known who would lose a place, the click must neither pause the class nor pass
  // as if nobody were affected.
  expect(writesOf(requests)).toEqual([]);
});

test('in a gym without instructors the form says where to create the first', async () => {
  // Without any rows there is no instructor to choose, so the opened list has to show the way
  // instead.
  await renderScreen(<NewClassPage />, { rows: {}, path: '/classes/new' });
  await press(field('Instructor *'));
  await expectText(/Crea el primero en la pestaña Instructores/);
});
