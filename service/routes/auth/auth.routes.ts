/** Signing in and out, renewing a session, changing one's password. */
import { randomUUID } from 'node:crypto';
import { compareSync } from 'bcryptjs';
import { isLongEnough, MIN_PASSWORD_LENGTH } from '@/common/rules/people/password-length';
import { users } from '@main/powersync/tables/users.tables';
import { recordSignIn, type SignIn } from '../../books/sign-ins';
import { Refusal, unauthorized } from '../../core/errors';
import { requireOnly } from '../../core/fields';
import { textOrNull } from '../../core/http';
import { credentialOf, setPassword } from '../../core/passwords';
import { recordOf } from '../../core/resources';
import { publicRoute, route } from '../../core/routes';
import type { RowOf } from '../../core/rows';

/**
 * Missing, empty and non-text values get the same refusal. Blanks are kept, so a password of
 * spaces reaches the comparison unchanged.
 */
const textOf = (body: Record<string, unknown>, property: string): string => {
  const value = body[property];
  if (typeof value !== 'string' || value === '') throw new Refusal(400, [`${property} should not be empty`]);
  return value;
};

export default [
  publicRoute('POST /auth/login', ({ body, store, identity, clock, header, address }) => {
    requireOnly(body, 'email', 'password', 'clientType', 'appVersion');
    // Trimmed and in lower case, to match the lower(email) of the query; the password is left
    // exactly as typed.
    const email = textOf(body, 'email').trim().toLowerCase();
    const password = textOf(body, 'password');
    const user = store.get<RowOf<typeof users>>(
      'SELECT * FROM "USERS" WHERE lower(email) = ? AND deleted_at IS NULL',
      email,
    );
    // An unknown email and an account without a password end in the same answer as a wrong
    // password, so the reply doesn't tell which emails exist.
    const hash = user && credentialOf(store, user.id)?.password_hash;
    if (!user || !hash) throw new Refusal(401, 'Invalid credentials');
    const device = {
      clientType: textOrNull(body.clientType),
      appVersion: textOrNull(body.appVersion),
      installationId: header('X-Instance-Id'),
      deviceName: header('X-Device-Name'),
    };
    // Attempts are recorded for known accounts only, as the record needs a user id. One that opens
    // no session gets a random id.
    const log = (outcome: SignIn['outcome'], id: string = randomUUID()) =>
      recordSignIn(store, {
        id,
        user_id: user.id,
        started_at: clock.iso(),
        outcome,
        installation_id: device.installationId,
        device: device.deviceName,
        client_type: device.clientType,
        app_version: device.appVersion,
        ip: address,
      });
    const isRight = compareSync(password, hash);
    // The password is compared first, so that only somebody who knows it learns that the account
    // is inactive.
    if (!isRight || !identity.isAdmitted(user.id)) {
      log(isRight ? 'inactive' : 'wrong_password');
      // Returned, not thrown: a thrown refusal undoes what the call has written, and the record of
      // the failed attempt must stay.
      return new Refusal(401, isRight ? 'Account is inactive' : 'Invalid credentials');
    }
    const tokens = identity.open(user.id, device);
    // The record takes the id of the session just opened, read back from its token, so the two can
    // be matched.
    log('ok', identity.read(tokens.accessToken).sessionId);
    return { ...tokens, user: recordOf(users, user) };
  }),
  publicRoute('POST /auth/refresh', ({ body, identity }) => {
    requireOnly(body, 'refreshToken');
    return identity.renew(textOf(body, 'refreshToken'));
  }),
  publicRoute('POST /auth/validate', ({ body, identity, store }) => {
    requireOnly(body, 'token');
    // The user is whoever the token names; these public routes have no session to take it from.
    const { userId } = identity.read(textOf(body, 'token'));
    return recordOf(users, store.find(users, userId)!);
  }),
  publicRoute('POST /auth/logout', ({ body, identity }) => {
    requireOnly(body, 'token');
    identity.end(textOf(body, 'token'));
    return { message: 'Sesión cerrada' };
  }),

  route('POST /auth/change-password', 'any-staff', ({ body, session, store }) => {
    requireOnly(body, 'currentPassword', 'newPassword');
    const current = textOf(body, 'currentPassword');
    const next = textOf(body, 'newPassword');
    const hash = credentialOf(store, session.userId)?.password_hash;
    if (!hash) throw unauthorized();
    // A valid session isn't enough: whoever finds a desk left signed in still needs the current
    // password.
    if (!compareSync(current, hash)) throw new Refusal(400, 'La contraseña actual no es correcta');
    if (!isLongEnough(next))
      throw new Refusal(400, `La nueva contraseña debe tener al menos ${MIN_PASSWORD_LENGTH} caracteres`);
    setPassword(store, session.userId, next);
    // Lifts the demand for a new password, now that one was chosen.
    store.update(users, session.userId, { must_change_password: false });
    // Read again after the update, so the answer carries the lifted flag.
    return recordOf(users, store.find(users, session.userId)!);
  }),
];
