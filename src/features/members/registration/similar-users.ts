/** Who of the gym's people may be the one that is about to be registered again. */
import { PEOPLE_SQL, type PersonRow, toPersonRow, userIdsSql } from '@/common/people/people-search';
import { USER_FULL_NAME_SQL } from '@/common/people/user-columns';
import { readRows } from '@/common/replica/read-rows';
import { sqlSpanishOrder } from '@/common/text/collation';
import { phoneDigits } from '@/common/text/phone';
import { globExactly, sqlPhoneDigits, wordsOf } from '@/common/text/search';

export interface SimilarUser extends PersonRow {
  matchedBy: 'phone' | 'name';
}

const HAS_PHONE = `${sqlPhoneDigits('u.phone')} = ?`;

/** The same words and no others: last names are also typed first, and some have two blanks between them. */
function hasSameName(fullName: string) {
  const words = wordsOf(fullName.normalize('NFC'));
  const hasWords = words.map(() => `' ' || ${USER_FULL_NAME_SQL} || ' ' GLOB ?`);
  return {
    clause: [`length(REPLACE(${USER_FULL_NAME_SQL}, ' ', '')) = ?`, ...hasWords].join(' AND '),
    params: [words.join('').length || null, ...words.map((word) => `* ${globExactly(word)} *`)],
  };
}

/** A part of a phone or an empty name matches nobody. */
function similarUsersStatement(phone: string, fullName: string) {
  const digits = phoneDigits(phone);
  const whole = digits.length === 10 ? digits : null;
  const sameName = hasSameName(fullName);
  return {
    sql: `${PEOPLE_SQL}
      WHERE u.id IN (${userIdsSql(`${HAS_PHONE} OR ${sameName.clause}`)}) AND +u.deleted_at IS NULL
      ORDER BY ${HAS_PHONE} DESC, ${sqlSpanishOrder('u.name')} LIMIT 5`,
    params: [whole, ...sameName.params, whole],
  };
}

/** Asked when the form is sent: what follows the typing may still be a word behind. Nobody when it can't be told. */
export async function findSimilarUsers(phone: string, fullName: string): Promise<SimilarUser[]> {
  const { sql, params } = similarUsersStatement(phone, fullName);
  const rows = await readRows(sql, params).catch(() => []);
  const digits = phoneDigits(phone);
  return rows.map(toPersonRow).map((person) => ({
    ...person,
    matchedBy: digits !== '' && phoneDigits(person.phone ?? '') === digits ? 'phone' : 'name',
  }));
}
