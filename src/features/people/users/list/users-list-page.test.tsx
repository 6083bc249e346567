/*
 * Runs the list of users in a real browser against a replica filled with two people. It types into
 * the search field, which has the focus from the start, goes down to the table and opens the
 * person found, without a mouse. Then it makes reads of the users fail and expects an error
 * message.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderScreen } from '@/common/testing/render-screen';
import { UsersListPage } from './users-list-page';

test('a person is found and opened by keyboard; a failed read is not an empty list', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const rows = {
    users: [
      { id: 'ana', name: 'Ana', last_name: 'Ruiz' },
      { id: 'beto', name: 'Beto', last_name: 'Soto', email: null },
    ],
    members: [{ user_id: 'beto' }],
  };
  const inFrame = (
    <div className="flex h-120 flex-col">
      <UsersListPage />
    </div>
  );
  const { replica, history } = await renderScreen(inFrame, { rows });
  await expect.element(page.getByLabelText('Buscar', { exact: true })).toHaveFocus();
  await userEvent.keyboard('sot');
  await expect.element(page.getByText('1 usuario')).toBeVisible();
  // The cells' texts run together: the initials BS, the name, the text for a missing e-mail, and
  // the badge that comes from the row in members.
  await expect.element(page.getByRole('row').last()).toHaveTextContent('BSBeto SotoSin correoSocio');
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect(history.at(-1)).toBe('/users/beto');

  await replica.failReads('users');
  await expect.element(page.getByText('No se pudieron leer los usuarios')).toBeVisible();
});
