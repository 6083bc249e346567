/*
 * Renders the whole member page in a real browser over a replica filled with test rows, and checks
 * what a user would see. Rows are given by table name, either at rendering or later through the
 * replica's sync. The cases cover live updates, tables that can't be read, how a membership's
 * state is told, and the layout in a narrow window.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { READ_FAILED_TEXT } from '@/common/async/read';
import { renderScreen } from '@/common/testing/render-screen';
import type { TestRows } from '@/common/testing/test-rows';
import { MemberListPage } from './member-list-page';

/**
 * One person as two rows, joined by user_id: the name comes from the user, the membership from the
 * member. The last name is the same for all, so "Ana" shows as "Ana Ruiz".
 */
const member = (id: string, name: string): TestRows => ({
  users: [{ id: `u-${id}`, name, last_name: 'Ruiz' }],
  members: [{ id, user_id: `u-${id}` }],
});

beforeEach(async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
});

// The second member arrives after the first is visible, so the page has to refresh by itself.
// "Total Socios2" is the card's label and its number, which adjoin in the text content.
test('a member who is registered at another desk appears in the list and in the total', async () => {
  const screen = await renderScreen(<MemberListPage />, { rows: member('a', 'Ana') });
  await expect.element(screen.getByText('Ana Ruiz')).toBeVisible();
  await screen.replica.sync(member('b', 'Beto'));
  await expect.element(screen.getByText('Beto Ruiz')).toBeVisible();
  await expect.element(screen.container).toHaveTextContent('Total Socios2');
});

// The last check looks once and doesn't wait, so it has to follow the awaited failure texts;
// before them the card might just not be there yet.
test('members that cannot be read show neither as an empty list nor as a total of zero', async () => {
  const screen = await renderScreen(<MemberListPage />, { rows: member('a', 'Ana'), unreadable: ['members'] });
  await expect.element(screen.getByText(READ_FAILED_TEXT)).toBeVisible();
  await expect.element(screen.getByText('No se pudieron leer los totales de socios')).toBeVisible();
  expect(screen.getByText('Total Socios').query()).toBeNull();
});

test('a frozen membership is told from one that runs, which has the same dates', async () => {
  // The expiry lies so far ahead that the result doesn't depend on the day the test runs.
  const dates = { membership_start_date: '2020-01-01', membership_expiration_date: '2999-01-01' };
  const rows = (['ACTIVE', 'FROZEN'] as const).map((status) => ({ id: status, membership_status: status, ...dates }));
  const screen = await renderScreen(<MemberListPage />, { rows: { members: rows } });
  await expect.element(screen.getByText('Congelada')).toBeVisible();
  // An exact match leaves out longer texts that contain the word. A frozen row that also read
  // "Activo" would raise the number.
  expect(screen.getByText('Activo', { exact: true }).elements()).toHaveLength(2);
});

test('in a narrow window the expiry date stands beside the actions, not under them', async () => {
  // The window is sized before rendering, so the table is laid out at this width from the start.
  await page.viewport(1024, 700);
  const dates = { membership_start_date: '2020-01-01', membership_expiration_date: '2999-01-01' };
  const rows: TestRows = {
    users: [{ id: 'u-a', name: 'Ana', email: 'ana.maria.del.carmen@x.mx', phone: '4421234567' }],
    members: [{ id: 'a', user_id: 'u-a', member_number: 'QRO-26-00001', membership_status: 'ACTIVE', ...dates }],
  };
  // What the open menu of the program leaves.
  const screen = await renderScreen(
    <div className="w-187">
      <MemberListPage />
    </div>,
    { rows },
  );
  const expiry = screen.getByText(/^Vence/);
  await expect.element(expiry).toBeVisible();
  const actions = screen.container.querySelector('td[data-pinned]')!;
  // Positions are measured once, without retrying, hence the wait for the date above. The
  // comparison is strict: edges that touch would fail too.
  expect(expiry.element().getBoundingClientRect().right).toBeLessThan(actions.getBoundingClientRect().left);
});
