/*
 * Drives the quick registration dialog by keyboard, from a host button that opens it to the calls
 * it makes on the users service and on its caller. Spies set before each test stand for the
 * service and the toasts, and a test overrides an answer before it opens the dialog. Member ids
 * and possible duplicates come from the replica rows instead, so both sources must agree on who
 * Ana is. Keys go to whatever has the focus, which makes the order of the fields and the place of
 * the focus part of what is tested.
 */
import { useState } from 'react';
import { beforeEach, expect, type MockInstance, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { SessionUser } from '@/common/session/auth-state';
import { usersService } from '@/common/session/session';
import { renderScreen } from '@/common/testing/render-screen';
import type { TestRows } from '@/common/testing/test-rows';
import { toast } from '@/common/ui/feedback/toast';
import { errorResult, okResult } from '@main/bridge/envelope';
import { type QuickUser, QuickUserRegistrationDialog } from './public/quick-user-registration-dialog';

/**
 * The answer for a free e-mail. Tests spread it and change only the fields that their case is
 * about.
 */
const NOBODY = { exists: false, user: null, isEmployee: false };
/**
 * Has no member id, so the 'm-ana' that a test expects can only have come from the replica rows.
 */
const ANA = { id: 'ana', name: 'Ana', lastName: 'Paz', email: 'ana@correo.mx', phone: '(442) 111 2233' };

let told: MockInstance<typeof toast.error>;
let checkByEmail: MockInstance<typeof usersService.checkByEmail>;
let create: MockInstance<typeof usersService.create>;

// Unless a test says otherwise, the e-mail is free and the creation succeeds. The created user
// repeats what was sent under the id 'new', which tells it apart from the existing 'ana'.
beforeEach(() => {
  told = vi.spyOn(toast, 'error').mockReturnValue('');
  vi.spyOn(toast, 'success').mockReturnValue('');
  checkByEmail = vi.spyOn(usersService, 'checkByEmail').mockResolvedValue(okResult(NOBODY));
  create = vi
    .spyOn(usersService, 'create')
    .mockImplementation(async (user) => okResult({ ...user, id: 'new' } as unknown as SessionUser));
});

/**
 * The phone is stored as bare digits, while the form writes it as (442) 111 2233. The member row
 * points to the user through user_id.
 */
const ROWS: TestRows = {
  users: [{ id: 'ana', name: 'Ana', last_name: 'Paz', phone: '4421112233' }],
  members: [{ id: 'm-ana', user_id: 'ana' }],
};

/**
 * The host holds the open state, so a test can close the dialog and open the same one again to see
 * what was reset. It starts closed and is opened by a click, as on a real page.
 */
async function open() {
  const created = vi.fn<(user: QuickUser) => void>();
  function Host() {
    const [isOpen, setIsOpen] = useState(false);
    return (
      <>
        <button onClick={() => setIsOpen(true)}>Abrir</button>
        <QuickUserRegistrationDialog
          open={isOpen}
          onOpenChange={setIsOpen}
          onUserCreated={created}
          defaultValues={{ name: 'Eva' }}
        />
      </>
    );
  }
  const screen = await renderScreen(<Host />, { rows: ROWS });
  await screen.getByRole('button', { name: 'Abrir' }).click();
  const dialog = screen.getByRole('dialog', { name: 'Registro Rápido de Usuario' });
  // The dialog takes the focus a frame after it shows; keys typed before that go to the page.
  await expect.element(dialog.getByLabelText('Nombre *')).toHaveFocus();
  return { screen, created, dialog };
}

const { keyboard } = userEvent;

/** From the first field on, which holds "Eva" already. */
const fill = () => keyboard('{Tab}Ruiz{Tab}EVA@correo.mx{Tab}4425556677');

test('a client is registered once by keyboard, under a password that nobody knows, and the form is empty again', async () => {
  const { screen, created, dialog } = await open();
  // Only the name is filled in, so the other three fields each show their message and the focus
  // lands on the first of them, the surname. The typing below goes on from there without a click.
  await keyboard('{Enter}');
  await expect.element(screen.getByText('El apellido debe tener al menos 2 caracteres')).toBeVisible();
  await expect.element(screen.getByText('Ingresa un correo electrónico válido')).toBeVisible();
  await expect.element(screen.getByText('El teléfono debe tener al menos 10 dígitos')).toBeVisible();
  await expect.element(screen.getByLabelText('Apellido *')).toHaveFocus();

  // The second Enter follows at once, perhaps while the first submission is still under way. It
  // must not create a second user, which the count of calls below checks.
  await keyboard('Ruiz{Tab}EVA@correo.mx{Tab}4425556677{Enter}{Enter}');
  await expect.element(dialog).not.toBeInTheDocument();
  expect(created).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ id: 'new', memberId: null }));
  expect(create).toHaveBeenCalledOnce();
  // The password is split off so that the rest can be compared exactly: the e-mail in lower case,
  // 4425556677 written as (442) 555 6677, and null for what the form doesn't ask.
  const { password, ...sent } = create.mock.lastCall![0];
  expect(sent).toEqual({
    name: 'Eva',
    lastName: 'Ruiz',
    email: 'eva@correo.mx',
    phone: '(442) 555 6677',
    birthDate: null,
    gender: null,
    address: null,
    profilePictureUrl: null,
  });
  expect(password).toHaveLength(32);

  // After a success the surname typed before is gone, while the name is back to the default that
  // the host passes.
  await screen.getByRole('button', { name: 'Abrir' }).click();
  await expect.element(screen.getByLabelText('Apellido *')).toHaveValue('');
  await expect.element(screen.getByLabelText('Nombre *', { exact: true })).toHaveValue('Eva');
});

test('whoever has the e-mail is offered, with their member id if they are a member', async () => {
  checkByEmail.mockResolvedValue(okResult({ ...NOBODY, exists: true, user: ANA }));
  const { screen, created } = await open();
  await fill();
  await keyboard('{Enter}');
  // Refusing the account leads back to the form with the e-mail emptied and focused, so the next
  // address can be typed straight away.
  await screen.getByRole('button', { name: 'Usar otro correo' }).click();
  await expect.element(screen.getByLabelText('Correo Electrónico *')).toHaveFocus();
  await expect.element(screen.getByLabelText('Correo Electrónico *')).toHaveValue('');
  await keyboard('ana@correo.mx{Enter}');
  await screen.getByRole('button', { name: 'Usar cuenta existente' }).click();
  await expect.poll(() => created.mock.lastCall?.[0]).toMatchObject({ id: 'ana', memberId: 'm-ana' });
  expect(create).not.toHaveBeenCalled();
});

test('somebody with the same phone or name is shown first; another name brings the question back', async () => {
  // Only the first creation fails. A second one would succeed, so the count at the end of the test
  // matters.
  create.mockResolvedValueOnce(errorResult('NETWORK_ERROR', 'Sin respuesta'));
  const { screen, created } = await open();
  // Gives Ana the phone that fill() types. Eva Ruiz and Ana Paz share nothing else, so the match
  // can only be by phone.
  await screen.replica.sync({ users: [{ id: 'ana', phone: '4425556677' }] });
  await fill();
  await keyboard('{Enter}');
  const question = screen.getByRole('dialog', { name: 'Posible duplicado' });
  await expect.element(question.getByText('4425556677 · mismo teléfono')).toBeVisible();
  await question.getByRole('button', { name: 'Crear de todos modos' }).click();
  // Without an answer nobody can tell whether the server had already created the user, so the
  // message has to say that it may have.
  await expect
    .poll(() => told.mock.lastCall)
    .toEqual([expect.stringContaining('puede que el usuario sí se haya registrado')]);
  await expect.element(screen.getByLabelText('Teléfono *')).toHaveFocus();

  // The duplicate was accepted for Eva Ruiz only. As Eva Rojas the question must come again,
  // though the phone is the same.
  await screen.getByLabelText('Apellido *').fill('Rojas');
  await keyboard('{Enter}');
  await question.getByRole('button', { name: /Ana Paz/ }).click();
  expect(created).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ id: 'ana', memberId: 'm-ana' }));
  // The one call is the one that failed: choosing Ana creates nobody.
  expect(create).toHaveBeenCalledOnce();
});

test.each([
  ['offline', errorResult('NETWORK_ERROR', 'x'), /^No se pudo verificar el correo/],
  ['of a deleted account', okResult({ ...NOBODY, exists: true, deleted: true }), /usuario eliminado/],
])('an e-mail %s makes nobody and keeps what was typed', async (_, answer, message) => {
  // The cast is needed because the two cases answer with different types, a failure and a success.
  checkByEmail.mockResolvedValue(answer as never);
  const { screen } = await open();
  await fill();
  await keyboard('{Enter}');
  await expect.poll(() => told.mock.lastCall?.[0]).toMatch(message);
  // The focus is still where fill() ended, so the dialog neither closed nor moved the user away.
  await expect.element(screen.getByLabelText('Teléfono *')).toHaveFocus();
  expect(create).not.toHaveBeenCalled();
});
