/** Finds out whether somebody already is a member, so that nobody becomes one twice. */
import { ReadError } from '@/common/async/read';
import { userIdsSql } from '@/common/people/people-search';
import { USER_FULL_NAME_SQL } from '@/common/people/user-columns';
import { readRow } from '@/common/replica/read-rows';
import { phoneDigits } from '@/common/text/phone';
import { sqlPhoneDigits } from '@/common/text/search';

export interface KnownMember {
  memberId: string;
  name: string;
}

interface Person {
  /** An account of the gym. */
  userId?: string | null;
  phone?: string;
}

/**
 * The phone finds those whom this computer registered a moment ago and the server doesn't know yet. Throws when it can't
 * be told.
 */
export async function findKnownMember({ userId, phone }: Person): Promise<KnownMember | null> {
  const isThem = userId
    ? 'm.user_id = ?'
    : `m.user_id IN (${userIdsSql(`${sqlPhoneDigits('u.phone')} = ?`)}) AND +u.deleted_at IS NULL`;
  const row = await readRow(
    `SELECT m.id, ${USER_FULL_NAME_SQL} AS name FROM members m JOIN "USERS" u ON u.id = m.user_id
      WHERE ${isThem} AND +m.deleted_at IS NULL LIMIT 1`,
    [userId || phoneDigits(phone ?? '')],
  ).catch((cause: unknown) => {
    throw new ReadError('No se pudo comprobar si ya es socio. Intenta de nuevo.', { cause });
  });
  return row ? { memberId: row.id as string, name: (row.name as string | null) ?? '' } : null;
}
