/** Writes into the replica who works at which company. A member has one link to an agreement, whatever its status. */
import { readTodayInGymZone } from '@/common/clock/read-gym-days';
import { calendarDay, type DayString } from '@/common/days/calendar-days';
import { formatDayShort } from '@/common/days/date-texts';
import { buildDelete, buildInsert } from '@/common/powersync/write-builders';
import { readRow } from '@/common/replica/read-rows';
import { updateRow } from '@/common/replica/update-row';
import { writeLocally } from '@/common/replica/write-locally';
import { verificationExpiryDay } from '@/common/rules/agreements/verification-expiry';
import { signedInUserId } from '@/common/session/session';
import { errorMessageOr, failedResult, refusedResult, type ResultEnvelope } from '@main/bridge/envelope';
import type { ChangesOf } from '@main/powersync/tables/define-table';
import { corporateAgreementMembers } from '@main/powersync/tables/engagement.tables';
import type { CorporateAccreditation } from '@main/powersync/tables/row-types';
import { writeOptionsOf } from '@main/powersync/tables/rows';
import { newRow } from './new-row';

/**
 * `link` and `reverify` both take these three fields and hand them to `verifiedNow`, so a new link
 * and a renewed one are stamped alike. Each is optional: evidence or notes left out are stored as
 * null.
 */
export interface Verification extends Partial<
  Pick<CorporateAccreditation, 'verificationEvidence' | 'verificationNotes'>
> {
  verificationValidDays?: number;
}

export interface AccreditationRequest extends Verification {
  agreementId: string;
  memberId: string;
  employeeNumber?: string | null;
}

interface ExistingAccreditation {
  status: CorporateAccreditation['status'];
  verification_expires_at: string | null;
  agreement_name: string | null;
}

const TABLE = corporateAgreementMembers.name;
const WRITE_OPTIONS = writeOptionsOf(corporateAgreementMembers);
const NOT_LINKED = 'No se pudo acreditar al socio localmente';

/**
 * Finds the link whatever its status, so a suspended or revoked one also blocks a second. The LEFT
 * JOIN still returns the link when its agreement has no row in the replica; the name is then null.
 * The unary plus keeps SQLite from using an index on that column, which leaves `member_id` to
 * drive the search.
 */
const findExistingAccreditation = (agreementId: string, memberId: string) =>
  readRow<ExistingAccreditation>(
    `SELECT l.status, l.verification_expires_at, a.name AS agreement_name
      FROM corporate_agreement_members l LEFT JOIN corporate_agreements a ON a.id = l.agreement_id
      WHERE l.member_id = ? AND +l.agreement_id = ? AND +l.deleted_at IS NULL LIMIT 1`,
    [memberId, agreementId],
  );

/**
 * Status is looked at before the expiry: a withdrawn link is told to be reactivated even when its
 * verification has also run out.
 */
export function duplicateAccreditationMessage(existing: ExistingAccreditation, today: DayString): string {
  const { status, agreement_name: name } = existing;
  const opening = `Este socio ya está acreditado en ${name ? `«${name}»` : 'este convenio'}`;
  if (status !== 'ACTIVE') {
    const state = status === 'SUSPENDED' ? 'suspendida' : 'revocada';
    return `${opening}, pero su acreditación está ${state}. Reactívala desde «Revalidar».`;
  }
  const expiry = calendarDay(existing.verification_expires_at);
  if (!expiry) return `${opening}. Si trae papel nuevo, usa «Revalidar».`;
  // Both are ISO day strings, so comparing them as text follows the calendar. The expiry day
  // itself still counts: with today at 2026-03-10, an expiry of 2026-03-09 has passed and one of
  // 2026-03-10 is valid.
  return expiry < today
    ? `${opening}, pero su verificación venció el ${formatDayShort(expiry)}. Usa «Revalidar» para volver a sellarla.`
    : `${opening}; su verificación vale hasta el ${formatDayShort(expiry)}. Si trae papel nuevo, usa «Revalidar».`;
}

/**
 * Names each field of a verification, even those that end as null. `reverify` depends on this: it
 * wipes the earlier evidence and notes along with the reason and time of a withdrawal.
 */
const verifiedNow = (verification: Verification, today: DayString) => ({
  status: 'ACTIVE' as const,
  // Written only to show at once: the server takes the person from the session that uploads.
  verifiedById: signedInUserId(),
  verifiedAt: new Date().toISOString(),
  verificationEvidence: verification.verificationEvidence ?? null,
  verificationNotes: verification.verificationNotes ?? null,
  verificationExpiresAt: verificationExpiryDay(verification.verificationValidDays, today),
  revokedAt: null,
  revokedReason: null,
});

type Saved = Promise<ResultEnvelope<{ id: string }, null>>;

/**
 * Touches only the columns in `changes`. The answer carries the id and these same changes, not the
 * whole row.
 */
const patch = (id: string, changes: ChangesOf<typeof corporateAgreementMembers>): Saved =>
  updateRow(corporateAgreementMembers, id, changes, {
    data: { id, ...changes },
    failure: 'No se pudo actualizar la acreditación localmente',
  });

/** The verification stays, so that `reverify` brings the same link back. */
const withdrawAs = (status: 'SUSPENDED' | 'REVOKED') => (id: string, reason?: string | null) =>
  patch(id, { status, revokedAt: new Date().toISOString(), revokedReason: reason ?? null });

export const corporateAccreditationsLocalService = {
  // Adds a link only after a lookup finds none. The reads sit inside the `try`, so one that throws
  // ends as a failed result before anything is written, and is not mistaken for a member without a
  // link.
  async link({ agreementId, memberId, employeeNumber = null, ...verification }: AccreditationRequest): Saved {
    try {
      const today = await readTodayInGymZone();
      const existing = await findExistingAccreditation(agreementId, memberId);
      if (existing) return refusedResult(duplicateAccreditationMessage(existing, today), 'BUSINESS_RULE_VIOLATION');
      // The same object feeds the insert and the answer, so the caller gets the id and times that
      // were stored.
      const link = { ...newRow(), agreementId, memberId, employeeNumber, ...verifiedNow(verification, today) };
      return await writeLocally([buildInsert(TABLE, link, WRITE_OPTIONS)], { ...link, deletedAt: null }, NOT_LINKED);
    } catch (error) {
      return failedResult(errorMessageOr(error, NOT_LINKED));
    }
  },

  // Changes the link in place, so its id, agreement, member and employee number stay as they were.
  reverify: async (id: string, verification: Verification): Saved =>
    patch(id, verifiedNow(verification, await readTodayInGymZone())),

  suspend: withdrawAs('SUSPENDED'),
  revoke: withdrawAs('REVOKED'),
  patch,

  // After this the lookup in `link` passes over the row, so the member can be accredited again in
  // the same agreement.
  unlink: (id: string) =>
    writeLocally([buildDelete(TABLE, id)], undefined, 'No se pudo quitar la acreditación localmente'),
};
