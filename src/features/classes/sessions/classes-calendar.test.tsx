/*
 * Drives the rendered class calendar and its session dialog in a browser, from reading the week to
 * enrolling, charging and cancelling. Screen data comes from seeded rows, which a test changes
 * with sync or repair; writes and plan checks go to a fake server whose recorded requests are then
 * inspected. The clock, the cart and the calendar filters live outside the rendered tree, so hooks
 * around each test set them to a known state. A test that needs answers installs the fake server
 * before rendering, waits for a session's block to appear, and then acts on it.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { MINUTE_MS } from '@/common/days/time-zones';
import { type FakeRequest, installFakeServer, lostAnswer, writesOf } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, retryRead } from '@/common/testing/screen-actions';
import type { TestRow, TestRows } from '@/common/testing/test-rows';
import { usePosCartStore } from '@/features/sales/cart/public/cart-store';
import { removeFromCart } from '@/features/sales/cart/public/change-cart';
import { beginCharge, endCharge } from '@/features/sales/cart/public/charge-lock';
import { CLASS_CALENDAR_DEFAULT_FILTERS, useClassCalendarFilters } from './calendar-filters';
import { ClassesCalendar } from './classes-calendar';

/** Sunday evening at the gym, when it is Monday in UTC. */
const NOW = '2026-03-09T01:00:00Z';

/**
 * Builds a one-hour session of the yoga template with three places. The start must be a two-digit
 * hour: '20' gives 20:00 to 21:00:00, and '08' gives an end of '9:00:00', which the padding turns
 * into '09:00:00'. Whatever is passed in the last argument overrides these defaults.
 */
const session = (id: string, date: string, start: string, more: TestRow<'classSessions'> = {}) => ({
  id,
  template_id: 'yoga',
  date,
  start_time: `${start}:00`,
  end_time: `${Number(start.slice(0, 2)) + 1}:00:00`.padStart(8, '0'),
  max_capacity: 3,
  ...more,
});

/**
 * The gym is six hours behind UTC here, so the clock starts at 19:00 on Sunday 8 March: 'over'
 * begins at that very moment, 'now' an hour later, and 'monday' falls in the next week. Ana is a
 * member; Luis is a user without a member row who already holds a pending place in 'now', so one
 * of its three places is taken from the start.
 */
const ROWS: TestRows = {
  users: [
    { id: 'u-iris', name: 'Iris', last_name: 'Paz' },
    { id: 'u-omar', name: 'Omar', last_name: 'Gil' },
    { id: 'u-ana', name: 'Ana', last_name: 'Ruiz' },
    { id: 'u-luis', name: 'Luis', last_name: 'Mora', email: 'luis@x.mx' },
  ],
  members: [{ id: 'ana', user_id: 'u-ana', member_number: '7' }],
  instructors: [
    { id: 'iris', user_id: 'u-iris' },
    { id: 'omar', user_id: 'u-omar' },
  ],
  classTemplates: [
    { id: 'yoga', name: 'Yoga', type: 'yoga', instructor_id: 'iris', class_price: 150, location: 'Sala 1' },
  ],
  classSessions: [
    session('now', '2026-03-08', '20'),
    session('over', '2026-03-08', '19'),
    session('monday', '2026-03-09', '10', { substitute_instructor_id: 'omar' }),
  ],
  classEnrollments: [
    { id: 'e-luis', session_id: 'now', user_id: 'u-luis', enroll_date: '2026-03-01', status: 'pending' },
  ],
  taxRates: [{ branch_id: 'b1', rate: 0.16, factor_type: 'TASA', valid_from: '2020-01-01' }],
};

/**
 * The path ends in the member's id, not the user's, so this answers for Ana alone.
 */
const ACCESS = 'GET /class-enrollments/member/ana/class-access';
const ENROLL = 'POST /class-enrollments';
/**
 * Returns a new object each time, so a test can spread and alter one plan answer without touching
 * another's.
 */
const covered = () => ({ hasAccess: true, membershipName: 'Plus', monthlyLimit: 8, remainingClasses: 3 });
/**
 * Answers with the id the client sent. Enrolment ids are drawn in the browser, and the tests rely
 * on that to match a request with the row or cart line that follows.
 */
const withId = ({ body }: FakeRequest) => ({ id: body.id });

beforeEach(async () => {
  // Replaces Date and leaves the timers real. Polling and waiting for elements would hang on faked
  // timers, while the calendar still sees a fixed moment that moves when a test sets it.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(NOW) });
  // The cart store is shared by the tests in this module, so a line left by one would otherwise
  // show up in the next one's expectations.
  usePosCartStore.setState({ items: [], lastCheckoutTime: null });
});
afterEach(() => {
  vi.useRealTimers();
  // A search left in the filter store would hide sessions from the next test.
  useClassCalendarFilters.setState({ filters: CLASS_CALENDAR_DEFAULT_FILTERS });
});

/**
 * Looks the element up at the moment of the call and assumes it exists, so callers first poll
 * until the session is drawn. It is called afresh for each use, which avoids holding on to an
 * element that a new render has replaced.
 */
const block = (id: string) => page.elementLocator(document.querySelector(`[data-session="${id}"]`)!);
/**
 * Reads the store outside React, so it can be handed to a poll as it is.
 */
const cart = () => usePosCartStore.getState().items;

/**
 * Brings the dialog to the point where a person is chosen and the next click enrols or charges.
 * The server goes in before the render because choosing a member already asks for their plan. It
 * returns the recorded requests and the screen, whose replica the tests sync later.
 */
async function openSession(id: string, name: string, answers: Parameters<typeof installFakeServer>[0] = {}) {
  const requests = installFakeServer(answers);
  const screen = await renderScreen(<ClassesCalendar />, { rows: ROWS });
  await expect.poll(() => document.querySelector(`[data-session="${id}"]`)).not.toBeNull();
  await block(id).click();
  await choose(name);
  return { requests, screen };
}

/**
 * The typed text and the option's label differ when somebody new is registered: typing «Eva Paz»
 * offers «Registrar a «Eva Paz»». Enter is pressed once the option is visible, since before that
 * there would be nothing to pick.
 */
async function choose(option: string, typed = option) {
  await page.getByPlaceholder('Buscar por nombre, correo o teléfono...').fill(typed);
  await expect.element(page.getByRole('option', { name: option })).toBeVisible();
  await userEvent.keyboard('{Enter}');
}

// The UTC date is already Monday 9 March, so a week worked out in UTC would read 9 - 15. The title
// 2 - 8 proves that the gym's own day decides.
test("the week is the gym's; a substitute stands in for the instructor, and a read that fails shows no empty week", async () => {
  const screen = await renderScreen(<ClassesCalendar />, { rows: ROWS, unreadable: ['classSessions'] });
  await expectText('2 - 8 de marzo, 2026');
  await expectText('No se pudieron leer las clases');
  // The failed read must not look like a week without classes; the error stands in place of the
  // grid.
  expect(document.querySelector('[data-session]')).toBeNull();
  // Mending the source is not enough by itself here: the read is then asked for again, as a user
  // would with the retry button.
  screen.replica.repair();
  retryRead();
  // Two blocks, not three: the read also covers the week after, but 'monday' must stay out of this
  // one.
  await expect.poll(() => document.querySelectorAll('[data-session]')).toHaveLength(2);
  await expect.element(block('now')).toHaveTextContent('Iris Paz');

  await button('Siguiente').click();
  await expect.poll(() => document.querySelectorAll('[data-session="monday"]')).toHaveLength(1);
  await expect.element(block('monday')).toHaveTextContent('Omar Gil');
  // A row that arrives while the calendar is open has to appear without a reload.
  await screen.replica.sync({ classSessions: [session('new', '2026-03-10', '11')] });
  await expect.poll(() => document.querySelector('[data-session="new"]')).not.toBeNull();

  // Sets the store directly, as the search box is not part of this component. The period has
  // sessions, so the text must blame the filters and not say that there are no classes.
  useClassCalendarFilters.getState().setFilter('search', 'zumba');
  await expectText('Ninguna clase de este periodo coincide con los filtros activos.');
});

test.each(['week', 'month'] as const)('a cancelled session is struck through in the %s', async (view) => {
  // 7 March lies both in the week of 2 - 8 and in the month, so the same row serves both views.
  // The session 'now' is the counterexample that must stay unstruck.
  const classSessions = [...ROWS.classSessions!, session('off', '2026-03-07', '10', { status: 'cancelled' })];
  await renderScreen(<ClassesCalendar view={view} />, { rows: { ...ROWS, classSessions } });
  await expect.poll(() => document.querySelector('[data-session="off"]')).not.toBeNull();
  await expect.element(block('off')).toHaveStyle({ textDecorationLine: 'line-through' });
  await expect.element(block('now')).toHaveStyle({ textDecorationLine: 'none' });
});

test('an empty calendar says what to do first, to whoever may', async () => {
  const { unmount } = await renderScreen(<ClassesCalendar />);
  await expectText('Sin clases en este periodo. Prográmalas con «Nueva Clase».');
  // The first calendar has to go before the second is drawn, or its hint would still be on the
  // page when the test expects none.
  await unmount();
  // These grants leave out the right to add a class, so the sentence about planning one disappears
  // and the plain statement stays.
  await renderScreen(<ClassesCalendar />, { grants: { 'classes.group_classes': 'on' } });
  await expectText('Sin clases en este periodo.');
  await expectNoText(/Prográmalas/);
});

// Follows the branch name through three places: the tooltip, the dialog and the cart line. The
// session belongs to the second branch, so a name taken from the first one would be noticed.
test('a session names its branch, but only in a gym with several', async () => {
  installFakeServer({ [ENROLL]: withId });
  const { replica } = await renderScreen(<ClassesCalendar />, {
    rows: {
      ...ROWS,
      branches: [
        { id: 'b1', name: 'Centro' },
        { id: 'b2', name: 'Norte' },
      ],
      classSessions: [session('now', '2026-03-08', '20', { branch_id: 'b2' })],
    },
  });
  await expect.poll(() => document.querySelector('[data-session="now"]')).not.toBeNull();
  await block('now').hover();
  await expectText('Sucursal: Norte');
  await block('now').click();
  await expect.element(page.getByRole('dialog')).toHaveTextContent('Norte');
  await choose('Luis Mora');
  await button('Agregar al carrito').click();
  await expect.poll(cart).toMatchObject([{ branchName: 'Norte' }]);
  // Switching off the other branch leaves one that is active. The session is still held at
  // «Norte», yet the name is no longer worth showing, and the reopened dialog drops it.
  await replica.sync({ branches: [{ id: 'b1', is_active: 0 }] });
  await userEvent.keyboard('{Escape}');
  await block('now').click();
  await expect.element(page.getByRole('dialog')).toHaveTextContent('Iris Paz');
  await expect.element(page.getByRole('dialog')).not.toHaveTextContent('Norte');
});

test('a narrow window opens at today, and only another week or "Hoy" moves it', async () => {
  // The box of w-180 is 720 pixels wide at the usual root size, too narrow for seven full columns,
  // so the grid has to scroll sideways. The larger viewport is put back when the test ends, even
  // if it fails.
  await page.viewport(1024, 700);
  onTestFinished(() => page.viewport(1366, 900));
  const { replica } = await renderScreen(
    <div className="w-180">
      <ClassesCalendar />
    </div>,
    { rows: ROWS },
  );
  const grid = page.getByRole('group', { name: 'Horario de clases' });
  const heading = (day: string) => grid.getByRole('heading', { name: day });
  // Today is Sunday, the last column, so the grid must have scrolled by itself. A ratio of 1 asks
  // for the whole heading; a partly visible one does not count.
  await expect.element(heading('domingo')).toBeInViewport({ ratio: 1 });
  await expect.element(heading('lunes')).not.toBeInViewport({ ratio: 1 });
  // Scrolls back to Monday as a user might. The session synced next redraws the grid, and Monday
  // staying in view proves that new data does not pull it back to today.
  grid.element().scrollLeft = 0;
  await replica.sync({ classSessions: [session('new', '2026-03-08', '11')] });
  await expect.poll(() => document.querySelector('[data-session="new"]')).not.toBeNull();
  await expect.element(heading('lunes')).toBeInViewport({ ratio: 1 });
  await button('Hoy').click();
  await expect.element(heading('domingo')).toBeInViewport({ ratio: 1 });
  // Tomorrow is the first day of the next week.
  await button('Siguiente').click();
  await expect.element(heading('lunes')).toBeInViewport({ ratio: 1 });
});

test('a class that has begun takes nobody, also when it begins while its dialog is open', async () => {
  installFakeServer({});
  await renderScreen(<ClassesCalendar />, { rows: ROWS });
  await expect.poll(() => document.querySelector('[data-session="now"]')).not.toBeNull();
  await block('now').click();
  // Luis has not paid yet, but his pending place counts: one of three is taken and two are left.
  await expectText('2 lugares disponibles');
  await expectText('1/3 inscritos');
  // The class starts at 20:00 in the gym, which is 02:00 UTC, so this is thirty seconds after it
  // began. The faked date stands still by itself, and the event gives the open dialog a cause to
  // look at the clock again.
  vi.setSystemTime('2026-03-09T02:00:30Z');
  document.dispatchEvent(new Event('visibilitychange'));
  await expectText('Esta clase ya comenzó: no admite nuevas inscripciones');
  await expectNoText('Inscribir Participante');
});

test('a member whose plan covers the class is enrolled at once, with one id however often the answer gets lost', async () => {
  // The server's handlers read these two variables at each request, so the test can change the
  // answers halfway without installing a new server.
  let isLost = true;
  let access: object = covered();
  const { requests, screen } = await openSession('now', 'Ana Ruiz', {
    [ACCESS]: () => access,
    [`${ENROLL}/with-membership`]: (request) => (isLost ? lostAnswer() : withId(request)),
  });
  await expectText('Plus • 3 clases restantes este período');
  await button('Confirmar').click();
  await expectText(/No hubo respuesta del servidor/);

  // Closing the dialog in between draws no new id.
  await userEvent.keyboard('{Escape}');
  await block('now').click();
  await choose('Ana Ruiz');
  isLost = false;
  // Repeats the enrolment after the lost answer. The server may have carried out the first
  // request, so a different id here could give Ana two places.
  await button('Confirmar').click();
  // Three classes were left and this one used one, so two remain.
  await expectText('2 clases restantes este período');
  await expect.element(button('Agregar al carrito')).toHaveFocus();
  const [first, second] = writesOf(requests);
  // Comparing the id with itself leaves its value open but pins the other fields, so an additional
  // field with a value would fail the test.
  expect(first!.body).toEqual({ id: first!.body.id, sessionId: 'now', userId: 'u-ana', memberId: 'ana', notes: null });
  // The key is built from the enrolment's id, so a repeated request carries the same key as well
  // as the same id.
  expect([second!.body.id, second!.key]).toEqual([first!.body.id, `crear:class-enrollment:${first!.body.id}`]);

  // The lost attempt took the plan's last class: what the plan paid for is not charged as well.
  isLost = true;
  await choose('Ana Ruiz');
  await expect.element(button('Confirmar')).toBeEnabled();
  // Changed after the button is enabled, so the dialog had checked the plan while it still allowed
  // a class. The check that follows the lost answer then finds none left, which on its own looks
  // like a member who has to pay.
  access = { ...covered(), hasAccess: false, remainingClasses: 0 };
  await button('Confirmar').click();
  await expectText('Límite alcanzado');
  // The third write is the lost attempt. Its row is synced as confirmed under the same id, which
  // lets the dialog recognise the enrolment as its own.
  const { id } = writesOf(requests)[2]!.body;
  await screen.replica.sync({
    classEnrollments: [{ id, session_id: 'now', user_id: 'u-ana', enroll_date: '2026-03-08', status: 'confirmed' }],
  });
  await expectText('Confirmado');
  await button('Agregar al carrito').click();
  await expectText(/no hay nada que cobrar/);
  // Still the three enrolment requests from before: the click on the cart button neither took
  // another place nor added a line.
  expect(writesOf(requests)).toHaveLength(3);
  expect(cart()).toEqual([]);
});

test('Enter chooses a member, waits on the button while their plan is checked, and then enrols them', async () => {
  // The promise runs its callback at once, so the function is assigned before anything can call
  // it. Holding back the answer keeps the plan check pending for as long as the test needs.
  let answer!: (access: object) => void;
  const access = new Promise<object>((resolve) => (answer = resolve));
  const { requests } = await openSession('now', 'Ana Ruiz', {
    [ACCESS]: () => access,
    [`${ENROLL}/with-membership`]: withId,
  });
  await userEvent.keyboard('{Enter}');
  await expect.element(button('Verificando...')).toHaveFocus();
  // The button keeps the focus while the plan is checked, so an impatient second Enter lands on it
  // and must send nothing.
  await userEvent.keyboard('{Enter}');
  expect(writesOf(requests)).toEqual([]);
  // Offline no check would help.
  const network = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  // Changing the property alone tells nobody; the event is what makes listeners read it again. The
  // same holds for the way back online.
  dispatchEvent(new Event('offline'));
  await expect.element(button('Verificando...')).toHaveAccessibleDescription(/^Sin conexión/);
  network.mockRestore();
  dispatchEvent(new Event('online'));
  answer(covered());
  // The same button now carries another label and still has the focus, so the keyboard user goes
  // on without looking for it. The earlier Enter was not saved up: one enrolment is sent in the
  // end.
  await expect.element(button('Confirmar')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expectText('¡Inscripción confirmada!');
  expect(writesOf(requests)).toMatchObject([{ body: { userId: 'u-ana', memberId: 'ana' } }]);
});

test('a member whom the registration recognises takes a place on their plan; somebody new pays', async () => {
  const known = { id: 'u-ana', name: 'Ana', lastName: 'Ruiz', email: 'ana@x.mx' };
  // The addresses are encoded in the path, so @ appears as %40. Ana's is known and returns her
  // account; Eva's is free, and the request that creates her is answered with a fixed id.
  const requests = installFakeServer({
    [ACCESS]: covered,
    [`${ENROLL}/with-membership`]: withId,
    'GET /users/check-email/ana%40x.mx': () => ({ exists: true, user: known, isEmployee: false }),
    'GET /users/check-email/eva%40x.mx': () => ({ exists: false, user: null, isEmployee: false }),
    'POST /users': ({ body }) => ({ ...body, id: 'u-eva' }),
  });
  await renderScreen(<ClassesCalendar />, { rows: ROWS });
  await expect.poll(() => document.querySelector('[data-session="now"]')).not.toBeNull();
  await block('now').click();
  // Starts from the search, where an unknown name is offered for registration, and fills in the
  // required contact details.
  const register = async (name: string, email: string) => {
    await choose(`Registrar a «${name}»`, name);
    const dialog = page.getByRole('dialog', { name: 'Registrar Nuevo Cliente' });
    await dialog.getByLabelText('Correo Electrónico *').fill(email);
    await dialog.getByLabelText('Teléfono *').fill('4425556677');
    await dialog.getByRole('button', { name: 'Registrar Usuario' }).click();
  };
  await register('Anna Ruis', 'ana@x.mx');
  await button('Usar cuenta existente').click();
  await expectText('Incluido en su membresía');
  await button('Confirmar').click();
  await expectText('¡Inscripción confirmada!');
  // One write in all: using the existing account created no second user. The member id was not in
  // the server's answer about the address, so it was found through her user id.
  expect(writesOf(requests)).toMatchObject([{ body: { userId: 'u-ana', memberId: 'ana' } }]);

  await register('Eva Paz', 'eva@x.mx');
  // Eva has no row in the replica yet, but the account just created is enough to charge her.
  await expectText('Usuario sin membresía - se agregará al carrito para cobro');
  await expect.element(button('Agregar al carrito')).toBeEnabled();
});

// Follows a paid place from the request that reserves it, through the cart line that carries its
// id, to the cancellation that removes both.
test('anybody else pays: the place waits in the cart, and leaves it with the enrolment', async () => {
  const { requests, screen } = await openSession('now', 'Ana Ruiz', {
    [ACCESS]: () => ({ hasAccess: false, reason: 'Membership expired' }),
    [ENROLL]: withId,
  });
  await expectText('Membresía expirada');
  await expectText('Si va a renovar, cobra antes la membresía: puede incluir esta clase.');
  await button('Agregar al carrito').click();
  await expectText('1 inscripción pendiente en el carrito');
  const [line] = cart();
  // The price includes the tax: 150 / 1.16 = 129.31, with the rate of 0.16 taken from the seeded
  // row.
  expect(line).toMatchObject({ price: 150, basePrice: 129.31, taxRate: 0.16, itemType: 'CLASS_ENROLLMENT' });
  const { id } = writesOf(requests)[0]!.body;
  expect(line!.classEnrollmentData).toMatchObject({ enrollmentId: id, sessionId: 'now', memberId: 'ana' });

  await screen.replica.sync({
    classEnrollments: [{ id, session_id: 'now', user_id: 'u-ana', enroll_date: '2026-03-08', status: 'pending' }],
  });
  const cancel = async () => {
    await button('Cancelar inscripción de Ana Ruiz').click();
    await button('Cancelar inscripción').click();
  };
  // While the cart is being charged the place stays.
  beginCharge();
  await cancel();
  await expectText(/Espera a que termine el cobro/);
  endCharge();
  expect(writesOf(requests)).toHaveLength(1);
  // The path contains the id drawn by the browser, so the route can be set up no earlier than
  // after the enrolment.
  installFakeServer({ [`POST /class-enrollments/${id}/cancel`]: () => ({ id }) });
  await cancel();
  await expect.poll(cart).toEqual([]);
});

// The place is reserved first and the cart line comes second, so the second step can fail on its
// own. The place must then be cancelled, or it would stay taken with nobody being charged for it.
test('a place that the cart did not take is given back', async () => {
  const answers: Parameters<typeof installFakeServer>[0] = {
    [ACCESS]: () => ({ hasAccess: false }),
    [ENROLL](request) {
      // Starts a charge while the enrolment is being answered, so the cart is locked by the time
      // the line should go in. The cancel route is added to the same answers object, because the
      // id is known from this request on.
      beginCharge();
      answers[`${ENROLL}/${request.body.id}/cancel`] = () => ({});
      return withId(request);
    },
  };
  const { requests } = await openSession('now', 'Ana Ruiz', answers);
  await button('Agregar al carrito').click();
  await expectText(/El lugar quedó libre otra vez/);
  endCharge();
  // The enrolment and its cancellation.
  expect(writesOf(requests)).toHaveLength(2);
  expect(cart()).toEqual([]);
});

// Runs the same story through both ways of charging an existing place: the button beside Luis in
// the list, and choosing him in the search again.
test.each([
  ['in the list', () => button('Agregar al carrito la inscripción de Luis Mora').click()],
  [
    'chosen again',
    async () => {
      // Whoever was refused stays chosen.
      if (!page.getByText('Usuario sin membresía').query()) await choose('Luis Mora');
      await button('Agregar al carrito').click();
    },
  ],
])('whoever kept a place when its sale was cancelled pays for it, and keeps it anyway: %s', async (_, add) => {
  const requests = installFakeServer({});
  const line = { item_type: 'CLASS_ENROLLMENT', item_reference_id: 'e-luis' } as const;
  const { replica } = await renderScreen(<ClassesCalendar />, {
    rows: {
      ...ROWS,
      sales: [{ id: 'first', status: 'CANCELLED' }],
      saleDetails: [{ ...line, sale_id: 'first' }],
      salesPublic: [{ id: 'second', status: 'PENDING' }],
      saleDetailsPublic: [{ ...line, sale_id: 'second' }],
    },
  });
  await expect.poll(() => document.querySelector('[data-session="now"]')).not.toBeNull();
  await block('now').click();
  await add();
  await expectText('Esta inscripción ya está en una venta.');
  expect(cart()).toEqual([]);
  await replica.sync({ salesPublic: [{ id: 'second', status: 'CANCELLED' }] });
  await add();
  await expectText('1 inscripción pendiente en el carrito');
  // Adding the same enrolment twice must not charge it twice, so the cart still holds one line
  // afterwards.
  await add();
  await expectText('Esta inscripción ya está en el carrito.');
  expect(cart()).toMatchObject([{ price: 150, classEnrollmentData: { enrollmentId: 'e-luis', userId: 'u-luis' } }]);
  // The till drops a line that waits too long.
  const { id } = cart()[0]!;
  // It is then 19:31 in the gym, still before the class at 20:00, so the line has grown too old
  // while the class can still be joined.
  vi.setSystemTime(Date.now() + 31 * MINUTE_MS);
  await add();
  // A list with a single false means exactly one line, and not the old one: the expired line was
  // replaced instead of blocking the new one or staying beside it.
  await expect.poll(() => cart().map((one) => one.id === id)).toEqual([false]);
  await button('Ir al Punto de Venta').click();
  // The till doesn't call what was just added an earlier cart.
  expect(sessionStorage.getItem('pos_silent_entry')).toBe('1');
  // Luis had his place before the cart knew of it, so removing the line must not cancel the
  // enrolment. The empty list of writes below proves that it was left alone.
  await removeFromCart(cart()[0]!.id);
  expect(cart()).toEqual([]);
  expect(writesOf(requests)).toEqual([]);
});

test('whoever takes back a place is told when it was paid for', async () => {
  installFakeServer({});
  const { replica } = await renderScreen(<ClassesCalendar />, { rows: ROWS });
  await expect.poll(() => document.querySelector('[data-session="now"]')).not.toBeNull();
  await block('now').click();
  await button('Cancelar inscripción de Luis Mora').click();
  await expect.element(button('Cancelar inscripción')).toBeEnabled();
  await expectNoText('Ya tiene un pago en caja');
  // The payment arrives while the question is already on the screen, so the warning has to follow
  // the data and not just the state at the time of opening.
  await replica.sync({
    salesPublic: [{ id: 'v1', status: 'COMPLETED', payment_status: 'paid' }],
    saleDetailsPublic: [{ sale_id: 'v1', item_type: 'CLASS_ENROLLMENT', item_reference_id: 'e-luis' }],
  });
  await expectText('Ya tiene un pago en caja');
});

test('a place that waits to be paid is given up before the plan can cover it', async () => {
  const { requests, screen } = await openSession('now', 'Ana Ruiz', { [ACCESS]: covered });
  const place = { id: 'e-ana', session_id: 'now', user_id: 'u-ana', enroll_date: '2026-03-01' } as const;
  // Ana's pending row arrives after she was chosen and her plan found to cover the class, so the
  // button still offers to confirm. The click itself has to notice the row and refuse before
  // anything is sent.
  await screen.replica.sync({ classEnrollments: [{ ...place, status: 'pending' }] });
  await expect.element(button('Cancelar inscripción de Ana Ruiz')).toBeVisible();
  await button('Confirmar').click();
  await expectText(/^Ya tiene un lugar pendiente de pago en esta clase\./);
  expect(writesOf(requests)).toEqual([]);
});

// Charging needs a right that these grants lack. The two buttons that would fill the cart say so
// in their description, while the one that uses a plan carries no such reason.
test('without the point of sale only what a plan covers can be given', async () => {
  installFakeServer({ [ACCESS]: covered });
  await renderScreen(<ClassesCalendar />, {
    rows: ROWS,
    grants: { classes: 'on', 'classes.group_classes.calendar.enroll': 'on' },
  });
  await expect.poll(() => document.querySelector('[data-session="now"]')).not.toBeNull();
  await block('now').click();
  const reason = /hace falta el permiso de Punto de Venta/;
  const charge = button('Agregar al carrito la inscripción de Luis Mora');
  await expect.element(charge).toHaveAccessibleDescription(reason);
  await choose('Ana Ruiz');
  await expect.element(button('Confirmar')).not.toHaveAccessibleDescription(reason);
  await button('Quitar cliente').click();
  await choose('Luis Mora');
  await expect.element(button('Agregar al carrito')).toHaveAccessibleDescription(reason);
});
