/** Finds the user who already has an e-mail or a phone, so that one person keeps one account. */
import { phoneDigits } from '@/common/text/phone';
import { employees } from '@main/powersync/tables/staff.tables';
import { users } from '@main/powersync/tables/users.tables';
import { recordOf } from '../../core/resources';
import { route, type Call } from '../../core/routes';
import type { RowOf } from '../../core/rows';
import { accountRole } from '../../core/staff-roles';

type User = RowOf<typeof users>;

/**
 * Properties of the record that `recordOf` gives; others of the user stay out of the response.
 */
const SHOWN = ['id', 'name', 'lastName', 'email', 'phone', 'birthDate', 'gender', 'address'];

/** For a deleted user or one of another gym, the response says only that they exist. */
function answerOn(call: Call, user: User | undefined) {
  if (!user) return { exists: false, user: null, isEmployee: false };
  // `deleted` is true for a deleted user of whichever gym, and false for a live one of another
  // gym.
  if (user.gym_id !== call.session.gymId || user.deleted_at)
    return { exists: true, user: null, isEmployee: false, deleted: user.deleted_at !== null };
  // An employment that is inactive or deleted doesn't count, so such a user is reported as no
  // employee.
  const employee = call.store.get<RowOf<typeof employees>>(
    'SELECT * FROM "EMPLOYEES" WHERE user_id = ? AND is_active = 1 AND deleted_at IS NULL',
    user.id,
  );
  const record = recordOf(users, user);
  // Spreading undefined adds nothing, so `employeePosition` is absent for someone who isn't an
  // employee.
  return {
    exists: true,
    user: Object.fromEntries(SHOWN.map((property) => [property, record[property]])),
    isEmployee: employee !== undefined,
    ...(employee && { employeePosition: employee.position }),
    deleted: false,
    rolDeLaCuenta: accountRole(call.store, user.id),
  };
}

/**
 * The e-mail is sought in all gyms, and its ORDER BY puts live users (0) before deleted ones (1),
 * so a live account wins over a deleted one with the same address. The phone is sought only among
 * the gym's live users.
 */
export default [
  route('GET /users/check-email/:email', 'any-staff', (call) =>
    answerOn(
      call,
      call.store.get<User>(
        'SELECT * FROM "USERS" WHERE lower(email) = ? ORDER BY deleted_at IS NOT NULL',
        call.params.email!.trim().toLowerCase(),
      ),
    ),
  ),
  route('GET /users/check-phone/:phone', 'any-staff', (call) => {
    const digits = phoneDigits(call.params.phone!);
    const known = call.store.all<User>(
      'SELECT * FROM "USERS" WHERE gym_id = ? AND phone IS NOT NULL AND deleted_at IS NULL',
      call.session.gymId,
    );
    // Compares digits with digits, so spacing or punctuation in a stored phone doesn't hide its
    // owner. If the request has no digits, the answer is that nobody has it.
    return answerOn(call, digits ? known.find(({ phone }) => phoneDigits(phone!) === digits) : undefined);
  }),
];
