/** Staff sign in with their e-mail, so that theirs can be changed but never emptied. */

const RECORDS = ['EMPLOYEES', 'SPECIALISTS', 'INSTRUCTORS'].map(
  (table) => `EXISTS (SELECT 1 FROM "${table}" r WHERE r.user_id = u.id AND +r.deleted_at IS NULL)`,
);

/** A condition on `u`, the person's row: anybody who is more to the gym than a member. */
export const NEEDS_EMAIL_SQL = `(${RECORDS.join(' OR ')} OR EXISTS (
  SELECT 1 FROM user_roles ur JOIN "ROLES" r ON r.id = ur.role_id
  WHERE ur.user_id = u.id AND +ur.deleted_at IS NULL AND r.key <> 'member'))`;

export const EMAIL_NEEDED = 'El personal necesita su correo para entrar.';
