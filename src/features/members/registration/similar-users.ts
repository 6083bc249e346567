/** Who of the gym's people may be the one that is about to be registered again. */
import { PEOPLE_SQL, type PersonRow, toPersonRow, userIdsSql } from '@/common/people/people-search';
import { USER_FULL_NAME_SQL } from '@/common/people/user-columns';
import { readRows } from '@/common/replica/read-rows';
import { sqlSpanishOrder } from '@/common/text/collation';
import { phoneDigits } from '@/common/text/phone';
import { globExactly, sqlPhoneDigits } from '@/common/text/search';
import type { SqlValue } from '@main/bridge/types/db.types';

export interface SimilarUser extends PersonRow {
  matchedBy: 'phone' | 'name';
}

const HAS_PHONE = `${sqlPhoneDigits('u.phone')} = ?`;

const SIMILAR_USERS_SQL = `${PEOPLE_SQL}
  WHERE u.id IN (${userIdsSql(`${HAS_PHONE} OR ${USER_FULL_NAME_SQL} GLOB ?`)}) AND +u.deleted_at IS NULL
  ORDER BY ${HAS_PHONE} DESC, ${sqlSpanishOrder('u.name')} LIMIT 5`;

/** A part of a phone or an empty name matches nobody. */
function similarUsersParams(phone: string, fullName: string): SqlValue[] {
  const digits = phoneDigits(phone);
  const whole = digits.length === 10 ? digits : null;
  return [whole, globExactly(fullName.trim()) || null, whole];
}

/** Asked when the form is sent: what follows the typing may still be a word behind. Nobody when it can't be told. */
export async function findSimilarUsers(phone: string, fullName: string): Promise<SimilarUser[]> {
  const rows = await readRows(SIMILAR_USERS_SQL, similarUsersParams(phone, fullName)).catch(() => []);
  return rows.map(toPersonRow).map((person) => ({
    ...person,
    matchedBy: phoneDigits(person.phone ?? '') === phoneDigits(phone) ? 'phone' : 'name',
  }));
}
