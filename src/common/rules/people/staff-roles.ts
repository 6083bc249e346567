/** Which roles make somebody staff. */
import { quotedCodes } from '@/common/text/sql-lists';

/** Members and providers use apps of their own: with such a role alone nobody enters the desk. */
export const OUTSIDE_ROLES: readonly string[] = ['member', 'provider'];

/** A condition on `r`, the role. */
export const IS_STAFF_ROLE = `COALESCE(r.key, '') NOT IN (${quotedCodes(OUTSIDE_ROLES)})`;

/** A new instructor or specialist gets the first of these that the gym has. */
export const INSTRUCTOR_ROLES: readonly string[] = ['trainer', 'receptionist'];
