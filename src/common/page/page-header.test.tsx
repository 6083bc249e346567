/*
 * Renders the page heading with different props and checks its ways back, its actions, its
 * greeting and its date. `show` leaves the session as it is, so a test that depends on the user
 * calls `signInWith` first. The tests about time replace only the `Date` object, so that rendering
 * and waiting still run on real timers.
 */
import { expect, test, vi } from 'vitest';
import { signInWith } from '../testing/fake-session';
import { renderScreen } from '../testing/render-screen';
import { PageHeader, type PageHeaderProps } from './page-header';

const show = (props: Partial<PageHeaderProps>) =>
  renderScreen(<PageHeader title="Socio" {...props} />, { session: 'untouched' });

// An empty trail still removes the back button, and the last crumb is no link even though it has
// an address.
test.each<[Partial<PageHeaderProps>, string[]]>([
  [{ backTo: '/members' }, ['Volver']],
  [{ backTo: '/members', backLabel: 'Socios' }, ['Socios']],
  [{ backTo: '/members', backLabel: 'Socios', breadcrumbs: [] }, []],
  [
    {
      breadcrumbs: [
        { label: 'Socios', href: '/members' },
        { label: 'Ana', href: '/members/7' },
      ],
    },
    ['Socios'],
  ],
])('the way back of %j', async (props, names) => {
  signInWith('all');
  const { container } = await show(props);
  const links = [...container.querySelectorAll('a')];
  expect(links.map((link) => link.ariaLabel ?? link.textContent)).toEqual(names);
  // True of an empty list as well, so the case without links rests on the comparison of names
  // above.
  expect(links.every((link) => link.getAttribute('href') === '/members')).toBe(true);
});

test('actions show to those who may use them, and not while they run', async () => {
  // Creating in "pos" is granted but not deleting, so "Cobrar" shows and "Borrar" does not.
  signInWith({ members: 'on' }, { permissions: [{ module: 'pos', accessLevel: 'create', description: null }] });
  const screen = await show({
    actions: [
      { label: 'Registrar', access: 'members.new' },
      { label: 'Anular', access: 'sales.day_sales.cancel_sale' },
      { label: 'Cobrar', permission: { module: 'pos', level: 'create' } },
      { label: 'Borrar', permission: { module: 'pos', level: 'delete' } },
      { label: 'Guardar', loading: true },
    ],
  });
  const names = () =>
    screen
      .getByRole('button')
      .elements()
      .map((button) => button.textContent);
  // "Guardar" asks for no permission and shows, with its label replaced while it loads.
  expect(names()).toEqual(['Cobrar', 'Cargando...']);
  await expect.element(screen.getByRole('button', { name: 'Cargando...' })).toBeDisabled();
});

// The hours sit on the borders: 11 is the last of the morning, while 12 and 19 already belong to
// the next greeting.
test.each([
  [11, 'Buenos días, Laura'],
  [12, 'Buenas tardes, Laura'],
  [19, 'Buenas noches, Laura'],
])('at %i h the greeting is "%s"', async (hour, words) => {
  signInWith('all');
  // Built from local parts, as the greeting reads the local hour, so the result is the same in any
  // time zone.
  vi.useFakeTimers({ now: new Date(2026, 11, 26, hour), toFake: ['Date'] });
  const screen = await show({ showGreeting: true });
  vi.useRealTimers();
  await expect.element(screen.getByRole('heading', { level: 1 })).toHaveTextContent(words);
  expect(screen.getByText('Socio').query()).toBeNull();
});

test("the date is the gym's, not this computer's", async () => {
  // Half past ten at night in Tijuana, past midnight in Mexico City.
  vi.useFakeTimers({ now: Date.parse('2026-12-27T06:30:00Z'), toFake: ['Date'] });
  const screen = await show({ showDate: true });
  await expect.element(screen.getByText('domingo, 27 de diciembre de 2026')).toBeVisible();
  vi.useRealTimers();
});
