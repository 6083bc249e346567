/** What a membership status does to the member's person on the terminals. */
import { factOf, isOneOf } from '@/common/text/codes';
import { quotedCodes } from '@/common/text/sql-lists';
import { MEMBERSHIP_STATUSES, type MembershipStatus } from '@main/powersync/tables/enums';

/** "BORRAR" deletes the person. "CENTINELA" refuses entry with a window in the past, which keeps the fingerprints. */
export type CutAction = 'BORRAR' | 'CENTINELA';

/** An expired or pending member needs no cut: their own window keeps the door closed. */
const CUTS: Partial<Record<MembershipStatus, CutAction>> = {
  CANCELLED: 'BORRAR',
  FROZEN: 'CENTINELA',
  SUSPENDED: 'CENTINELA',
};

export const accionDeCorte = (membershipStatus: string | null | undefined): CutAction | null =>
  factOf(CUTS, membershipStatus) ?? null;

/** The members with a cut, over the alias m. */
export const IS_CUT = `m.membership_status IN (${quotedCodes(Object.keys(CUTS))})`;

/** Those who have neither a cut nor a membership that may admit them. */
export const IS_NEITHER_CUT_NOR_ACTIVE = `COALESCE(m.membership_status, '') IN (${quotedCodes([
  '',
  ...MEMBERSHIP_STATUSES.filter((status) => status !== 'ACTIVE' && !accionDeCorte(status)),
])})`;

/** What a status means for entry that only a newer server knows can't be told: the terminals keep what they have. */
export const isUnknownStatus = (membershipStatus: string | null): boolean =>
  Boolean(membershipStatus) && !isOneOf(MEMBERSHIP_STATUSES, membershipStatus);

/** Over the alias m. Another status, which a newer server may send, keeps nobody out who has paid. */
export const IS_ACCOUNT_SUSPENDED = "m.status IN ('SUSPENDED', 'CANCELLED')";

/**
 * The status that decides about entry, over the alias m: an account that is suspended or cancelled lets nobody in,
 * whatever membership it has. An expired one counts too, because its renewal may be on its way.
 */
export const ENTRY_STATUS = `CASE WHEN ${IS_ACCOUNT_SUSPENDED} AND m.membership_status NOT IN ('CANCELLED', 'FROZEN')
  THEN 'SUSPENDED' ELSE m.membership_status END`;
