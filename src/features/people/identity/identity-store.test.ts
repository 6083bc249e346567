/*
 * Drives the identity store as the form would, with two mocks in place of the server: fields are
 * typed and left, the dialog is answered and the form is sent. Several tests hold an answer back
 * to fix the order in which typing, linking and answers meet, because the store must drop what
 * arrives too late. The last table tests the field rules alone, with a fixed today.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { errorResult, okResult } from '@main/bridge/envelope';
import {
  createIdentityStore,
  IDENTITY_CONFLICT_TEXT,
  type IdentitySectionOptions,
  type UserExistsCheck,
} from './identity-store';
import { type IdentityField, validateIdentity } from './public/identity-rules';

const NOBODY: UserExistsCheck = { exists: false, user: null, isEmployee: false };
/**
 * An account that can be linked. It has no last name, and `rest` can blank other fields with null,
 * which decides whether linking replaces what was typed.
 */
const knows = (id: string, rest: object = {}): UserExistsCheck => ({
  exists: true,
  isEmployee: false,
  user: {
    id,
    name: 'Ana',
    lastName: null,
    email: 'ana@b.mx',
    phone: '5551112233',
    birthDate: '1990-05-06T00:00:00Z',
    ...rest,
  },
});

const ALL: IdentityField[] = ['firstName', 'lastName', 'email', 'phone', 'birthDate', 'gender', 'address', 'colonyId'];
/**
 * The e-mail and the address are collected but not required.
 */
const options: IdentitySectionOptions = {
  mode: 'create',
  collectFields: ALL,
  requiredFields: ['firstName', 'lastName', 'phone', 'birthDate', 'gender', 'colonyId'],
};

const server = { email: vi.fn(), phone: vi.fn() };
let identity: ReturnType<typeof createIdentityStore>;
const state = () => identity.store.getState();
/** Lets the answer of a check that nobody waits for arrive. */
const settled = () => new Promise((resolve) => setTimeout(resolve));

// Each test starts with both identifiers typed and unknown to the server. Typing alone asks
// nothing, so the call counts start at zero.
beforeEach(() => {
  server.email.mockReset().mockResolvedValue(okResult(NOBODY));
  server.phone.mockReset().mockResolvedValue(okResult(NOBODY));
  identity = createIdentityStore(server, { options, hoy: '2026-12-26' });
  identity.setField('email', 'ana@b.mx');
  identity.setField('phone', '(555) 111 2233');
});

test('an e-mail is asked about once until it changes, and again after a failure', async () => {
  // The first answer fails, so the text isn't noted as checked and the second leaving asks again.
  // That one succeeds, and the third finds the text already checked: two calls for three leavings.
  server.email.mockResolvedValueOnce(errorResult('NETWORK_ERROR', 'x'));
  for (const _ of [1, 2, 3]) {
    identity.onLeavingEmail();
    await settled();
  }
  expect(server.email).toHaveBeenCalledTimes(2);
  // Without a dot after the @ the text doesn't have the shape of an e-mail, so the check ends
  // before the server is asked.
  identity.setField('email', 'sin-punto@b');
  identity.onLeavingEmail();
  expect(server.email).toHaveBeenCalledTimes(2);
});

test('an account that exists is offered until it is linked; the colony survives the unlinking', async () => {
  server.email.mockResolvedValue(okResult(knows('u1')));
  identity.setField('address', 'Calle 1');
  identity.setField('colonyId', 'c1');
  identity.onLeavingEmail();
  await settled();
  expect(state().dialog).toEqual({ open: true, identifier: 'ana@b.mx', identifierType: 'email' });

  // Closing the dialog is no answer. Sending the form asks again, even about a checked text, and
  // the dialog comes back.
  identity.dialogActions.onOpenChange(false);
  expect(await identity.ensureResolvedOnSubmit()).toMatchObject({ ok: false, message: /ya pertenece a un usuario/ });
  expect(state().dialog.open).toBe(true);

  // Only what the account has is copied: its birth date is cut to the day, and the typed address
  // stays because the account has none.
  identity.dialogActions.onUseExisting();
  expect(state().values).toMatchObject({ firstName: 'Ana', birthDate: '1990-05-06', address: 'Calle 1' });
  // The account has no last name, and its fields are closed here.
  expect(identity.validate()).toBe(true);
  // Once an account is linked, sending needs no further question to the server.
  const asked = server.email.mock.calls.length;
  expect(await identity.ensureResolvedOnSubmit()).toEqual({ ok: true, userId: 'u1' });
  expect(server.email).toHaveBeenCalledTimes(asked);

  // Everything that may have come from the account is emptied. The colony is never copied from it,
  // so it is kept.
  identity.unlink();
  expect(state()).toMatchObject({
    selectedUserId: '',
    values: { firstName: '', email: '', address: '', colonyId: 'c1' },
  });
});

test('a correction takes back the question about the former text', async () => {
  server.phone.mockResolvedValue(okResult(knows('u1')));
  identity.onLeavingPhone();
  await settled();
  // Another field leaves the question standing; only a change of the phone itself closes it.
  identity.setField('firstName', 'Mora');
  expect(state().dialog).toMatchObject({ open: true, identifierType: 'phone' });
  identity.setField('phone', '(555) 111 2234');
  expect(state().dialog.open).toBe(false);
});

test('while the question about a phone stands, the e-mail can change, and the account can still be linked', async () => {
  server.phone.mockResolvedValue(okResult(knows('u1')));
  identity.onLeavingPhone();
  await settled();
  // A new e-mail normally drops the account found. Here it must not, since the open question is
  // about the phone and linking needs that account, whose own e-mail then replaces the typed one.
  identity.setField('email', 'eva@b.mx');
  identity.dialogActions.onUseExisting();
  expect(state()).toMatchObject({ selectedUserId: 'u1', values: { email: 'ana@b.mx' }, dialog: { open: false } });
});

test('the answer about an e-mail that has been corrected meanwhile changes nothing', async () => {
  server.email.mockResolvedValue(okResult(knows('u1')));
  identity.onLeavingEmail();
  // The answer is still on its way when the text changes. It is compared with the field on arrival
  // and dropped.
  identity.setField('email', 'eva@b.mx');
  await settled();
  expect(state()).toMatchObject({ existingUserData: null, dialog: { open: false } });
});

test('the answer about an e-mail comes too late for whoever was linked by phone meanwhile', async () => {
  // The account has no e-mail, so linking leaves the typed one in place. The late answer therefore
  // still matches the field, and only the check for a linked person can stop it.
  server.phone.mockResolvedValue(okResult(knows('u1', { email: null })));
  let answerEmail = (_: unknown) => {};
  server.email.mockReturnValue(new Promise((resolve) => (answerEmail = resolve)));
  identity.onLeavingEmail();
  identity.onLeavingPhone();
  await settled();
  identity.dialogActions.onUseExisting();
  answerEmail(okResult(knows('u2')));
  await settled();
  expect(state()).toMatchObject({ existingUserData: { user: { id: 'u1' } }, dialog: { open: false } });
});

test('a phone of somebody else than the linked person stops the form until it changes', async () => {
  // The linked account has no phone, so the typed one stays and its late answer counts. It names
  // u2 while u1 is linked, which is the conflict.
  server.email.mockResolvedValue(okResult(knows('u1', { phone: null })));
  let answerPhone = (_: unknown) => {};
  server.phone.mockReturnValue(new Promise((resolve) => (answerPhone = resolve)));
  identity.onLeavingEmail();
  identity.onLeavingPhone();
  await settled();
  identity.dialogActions.onUseExisting();
  answerPhone(okResult(knows('u2')));
  await settled();
  expect(state().conflictError).toBe(IDENTITY_CONFLICT_TEXT);
  expect(await identity.ensureResolvedOnSubmit()).toMatchObject({ ok: false, message: IDENTITY_CONFLICT_TEXT });
  // The conflict was about the former phone, so any change of it, even to nothing, lifts the
  // refusal.
  identity.setField('phone', '');
  expect(state().conflictError).toBe('');
});

// An account without a user can't be linked, so the e-mail is blocked. The phone is asked about
// only after the e-mail has passed, which it does in the phone rows because the server still knows
// nobody by it.
test.each<[string, 'email' | 'phone', unknown, RegExp]>([
  ['deleted', 'email', okResult({ ...NOBODY, exists: true, deleted: true }), /usuario eliminado/],
  ['of another gym', 'email', okResult({ ...NOBODY, exists: true }), /ya está en uso/],
  ['unknown for want of a connection', 'email', errorResult('NETWORK_ERROR', 'x'), /verificar el correo/],
  ['unknown for want of a connection', 'phone', errorResult('NETWORK_ERROR', 'x'), /verificar el teléfono/],
  ['somebody’s', 'phone', okResult(knows('u2')), /^Este teléfono ya pertenece/],
])('%s: the %s is refused', async (_, identifier, answer, message) => {
  server[identifier].mockResolvedValue(answer);
  expect(await identity.ensureResolvedOnSubmit()).toMatchObject({ ok: false, userId: null, message });
});

// Ages count on 26 December 2026: born on 2010-12-26 is 16 that day, and one day later is still
// 15. 1926-12-26 gives 100, and 1925-12-26 gives 101. Days that don't exist, such as 30 February,
// get the same message as an age out of range.
test.each<[IdentityField, string, RegExp | null]>([
  ['firstName', ' A ', /al menos 2/],
  ['firstName', 'María José', null],
  ['firstName', 'Ana2', /solo puede contener letras/],
  ['lastName', 'x'.repeat(101), /100 caracteres/],
  ['email', 'ana@b', /válido/],
  ['email', '', null],
  ['phone', '(555) 123 4', /10 dígitos/],
  ['phone', '', /10 dígitos/],
  ['birthDate', '', /requerida/],
  ['birthDate', '2010-12-27', /entre 16 y 100/],
  ['birthDate', '2010-12-26', null],
  ['birthDate', '1926-12-26', null],
  ['birthDate', '1925-12-26', /entre 16 y 100/],
  ['birthDate', '1990-02-30', /entre 16 y 100/],
  ['birthDate', '1990-13-45', /entre 16 y 100/],
  ['birthDate', '2030-01-01', /entre 16 y 100/],
  ['gender', '', /género/],
  ['address', '', null],
  ['address', 'x'.repeat(256), /255/],
  ['colonyId', '', /requerida/],
])('%s %j: %s', (field, text, message) => {
  // Only the field under test is collected, so the other blank fields can't make the result
  // invalid.
  const values = { ...state().values, [field]: text };
  const { errors, isValid } = validateIdentity(values, {
    collect: [field],
    required: options.requiredFields,
    hoy: '2026-12-26',
  });
  expect(isValid).toBe(message === null);
  // A null message means that the field must have no error text at all.
  expect(errors[field] ?? '').toMatch(message ?? /^$/);
});
