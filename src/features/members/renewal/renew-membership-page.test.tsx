/*
 * Renders the renewal page in a browser with seeded rows, acts on it by keyboard and clicks, and
 * judges it by the visible text, `sessionStorage` and the history. The tests go from choosing a
 * plan and handing it over, through a missing permission, to the notice about a membership already
 * paid here and the cases in which nothing can be renewed. `soldHere` and `refused` build the rows
 * for that notice, which are synced after the page has opened.
 */
import { beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import type { TestRow, TestRows } from '@/common/testing/test-rows';
import { RenewMembershipPage } from './renew-membership-page';

/**
 * 'Anual' comes before 'Mensual' on the page, which the ArrowUp of the first test relies on.
 * 'Promo' is the one plan that is off sale.
 */
const memberships = [
  { id: 'a', name: 'Anual', price: 4900, duration_days: 30 },
  { id: 'm', name: 'Mensual', price: 549.5, duration_days: 30 },
  { id: 'old', name: 'Promo', price: 300, duration_days: 30, is_active: false },
];
const users = [{ id: 'u-ana', name: 'Ana', last_name: 'Ruiz' }];
/**
 * 06:00 UTC is midnight in a zone six hours behind, so the date is 5 March there as well as in
 * UTC.
 */
const ana = { id: 'ana', user_id: 'u-ana', membership_expiration_date: '2025-03-05T06:00:00Z' };

// What one test handed over would otherwise still be there for the next one in the same page.
beforeEach(() => sessionStorage.clear());

async function open(member: TestRow<'members'>, options?: ScreenOptions) {
  const rows = { memberships, users, members: [member] };
  // `options` is spread after `rows`, so a case with `rows: {}` replaces the seeded rows
  // altogether.
  const screen = await renderScreen(<RenewMembershipPage id="ana" />, { rows, ...options });
  // A key that was not written reads as null, because the text 'null' is parsed in its place.
  const handedOver = (key: string) => JSON.parse(sessionStorage.getItem(`pos_preselected_${key}`) ?? 'null') as unknown;
  return { screen, replica: screen.replica, handedOver, address: () => screen.history.at(-1) };
}

test('the current plan is chosen already; another one goes to the point of sale in its place', async () => {
  const { screen, handedOver, address } = await open({
    ...ana,
    membership_status: 'FROZEN',
    current_membership_id: 'm',
  });
  await expect.element(screen.getByRole('radio', { name: 'Mensual' })).toBeChecked();
  await expect.element(screen.getByText('5 de marzo de 2025')).toBeVisible();
  await expect.element(screen.getByText('Venció el')).toBeVisible();
  await expect.element(screen.getByText('Congelada', { exact: true })).toBeVisible();
  // No click comes first: the checked radio already has the focus. ArrowUp moves from 'Mensual' to
  // 'Anual', and Enter submits the form.
  await userEvent.keyboard('{ArrowUp}{Enter}');
  expect(address()).toBe('/sales');
  expect(handedOver('member')).toEqual({
    memberId: 'ana',
    userId: 'u-ana',
    memberName: 'Ana Ruiz',
    needsMembership: true,
  });
  expect(handedOver('membership')).toEqual({
    membershipId: 'a',
    membershipName: 'Anual',
    price: 4900,
    durationDays: 30,
    description: '',
  });
});

test('a plan that is no longer sold is not chosen, and nothing goes on without a choice', async () => {
  const { screen } = await open({ ...ana, current_membership_id: 'old' });
  await expect.element(screen.getByText('Promo')).toBeVisible();
  await expect.element(screen.getByRole('radio', { name: 'Anual' })).not.toBeChecked();
  await expect.element(screen.getByText('Actual', { exact: true })).not.toBeInTheDocument();
  const goOn = screen.getByRole('button', { name: 'Ir al Punto de Venta' });
  await expect.element(goOn).toBeDisabled();
  await screen.getByText('Anual').click();
  await expect.element(goOn).toBeEnabled();
});

test('nobody is sent to a point of sale that they may not open', async () => {
  const { screen } = await open({ ...ana, current_membership_id: 'm' }, { grants: { 'members.renew': 'on' } });
  await expect
    .element(screen.getByRole('button', { name: 'Ir al Punto de Venta' }))
    .toHaveAccessibleDescription(/hace falta el permiso de Punto de Venta/);
  // The history keeps its single entry if Enter leads nowhere.
  await userEvent.keyboard('{Enter}');
  expect(screen.history).toHaveLength(1);
});

/**
 * A completed sale without a folio, which stands for one that the server doesn't have yet. A case
 * overrides `folio` or `user_id` through the spread.
 */
const soldHere = (sale: TestRow<'sales'>): TestRows => ({
  sales: [{ id: 's', user_id: 'u-ana', status: 'COMPLETED', folio: null, ...sale }],
  saleDetails: [{ sale_id: 's', item_type: 'MEMBERSHIP', description: 'Anual' }],
});
/**
 * The first entry's text breaks off in the middle of its JSON, so the read has to get past it to
 * the second. That one mixes a product with the membership, and the notice must name 'Anual', not
 * 'Agua'.
 */
const refused = (status: 'pending' | 'retried', userId = 'u-ana'): TestRows => ({
  uploadDeadLetters: [
    { table_name: 'sales', op_type: 'PUT', status: 'pending', ops_json: '[{"table":"sa' },
    {
      table_name: 'sales',
      op_type: 'PUT',
      status,
      ops_json: [
        { table: 'sales', op: 'PUT', id: 's', opData: { user_id: userId } },
        { table: 'sale_details', op: 'PUT', id: 'w', opData: { item_type: 'PRODUCT', description: 'Agua' } },
        { table: 'sale_details', op: 'PUT', id: 'm', opData: { item_type: 'MEMBERSHIP', description: 'Anual' } },
      ],
    },
  ],
});

// Undefined stands for no notice. In the case 'was refused' the sale is both present without a
// folio and refused, and the text about the refusal has to win.
test.each([
  ['waits for its upload', soldHere({}), 'Ya pagó «Anual». Su vigencia cambiará cuando esa venta llegue al servidor.'],
  ['has arrived', soldHere({ folio: 'QRO-1' }), undefined],
  ['was somebody else’s', soldHere({ user_id: 'u-beto' }), undefined],
  [
    'was refused',
    { ...soldHere({}), ...refused('pending') },
    'Ya pagó «Anual», pero esa venta no llegó al servidor. Pide a quien administra que la revise en Errores de sincronización.',
  ],
  ['was refused and sent again', refused('retried'), undefined],
  ['was somebody else’s, and refused', refused('pending', 'u-beto'), undefined],
])('whoever renews a member is told of a membership paid here whose sale %s', async (_, rows, text) => {
  // Starts as suspended, so that the later change to cancelled brings a new text to wait for.
  const { screen, replica } = await open({ ...ana, status: 'SUSPENDED' });
  await replica.sync(rows);
  // Comes with the same read, so that a missing notice isn't merely late.
  await replica.sync({ members: [{ id: 'ana', status: 'CANCELLED' }] });
  await expect.element(screen.getByText(/^La cuenta de este socio está cancelada/)).toBeVisible();
  await expect.poll(() => screen.getByText(/^Ya pagó/).query()?.textContent).toBe(text);
});

test.each<[string, ScreenOptions, string]>([
  ['without the right to renew', { grants: { 'members.detail': 'on' } }, 'No tienes permisos para renovar membresías'],
  ['without such a member', { rows: {} }, 'No se encontró el miembro'],
  ['when the member cannot be read', { unreadable: ['members'] }, 'No se pudieron leer los datos del socio'],
])('%s nothing can be renewed', async (_, options, text) => {
  const { screen } = await open(ana, options);
  await expect.element(screen.getByText(text)).toBeVisible();
});
