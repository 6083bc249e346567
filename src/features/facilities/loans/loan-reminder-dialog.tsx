/** Reminds a borrower to bring an item back, with the notice that fits the loan. */
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { QUERY_KEYS } from '@/common/query-keys';
import { useRecord } from '@/common/replica/use-rows';
import { ComposeAnnouncementDialog } from '@/features/people/notices/public/compose-announcement-dialog';
import { useNuboLinkStatusQuery } from '@/features/people/nubo-link/public/nubo-link';
import type { SqlRow } from '@main/bridge/types/db.types';
import { isLoanOverdue, loanReminderSeed, overdueDurationText } from './loan-rules';
import type { ActiveLoanRow } from './use-loans';

/**
 * Starting from a one-row subquery with a left join yields exactly one row even if the user is not
 * in the replica; the phone is then null and the membership is still looked up. Of several
 * memberships that are not deleted, the oldest counts. The unary `+` keeps SQLite from choosing an
 * index on `deleted_at`.
 */
const CONTACT_SQL = `
  SELECT u.phone, (
    SELECT m.id FROM members m WHERE m.user_id = q.uid AND +m.deleted_at IS NULL
    ORDER BY ${expresionDeInstante('m.created_at')} LIMIT 1) AS member_id
  FROM (SELECT ? AS uid) AS q LEFT JOIN "USERS" u ON u.id = q.uid`;

const toContact = (row: SqlRow) => ({
  memberId: row.member_id as string | null,
  phone: row.phone as string | null,
});

/**
 * Null means either that there is no such contact or that it has not been read yet, so callers
 * must look at `isLoading` as well.
 */
function useRecipientContact(userId: string, { enabled = true } = {}) {
  const key = QUERY_KEYS.ANNOUNCEMENTS.RECIPIENT_CONTACT(userId);
  const { data, isLoading } = useRecord(key, CONTACT_SQL, [userId], { enabled, transform: toContact });
  return { memberId: data?.memberId ?? null, phone: data?.phone ?? null, isLoading };
}

interface LoanReminderDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  loan: ActiveLoanRow;
  /** When it was opened: the text must not change while it is being written. */
  now: number;
}

export function LoanReminderDialog({ open, onOpenChange, loan, now }: LoanReminderDialogProps) {
  const { memberId, phone, isLoading } = useRecipientContact(loan.userId, { enabled: open });
  // Waits for the query above: the member's id stays null until the contact has been read.
  const link = useNuboLinkStatusQuery({ memberId: open ? memberId : null });
  const isOverdue = isLoanOverdue(loan.expectedReturnDate, now);
  const { templateId, articulo } = loanReminderSeed(loan.itemName, isOverdue);
  // Opened at 18:00 for a loan due at 16:30, this reads " · vencido hace 1 hora".
  const late = isOverdue ? ` · vencido hace ${overdueDurationText(loan.expectedReturnDate, now)}` : '';
  // Without an item name `contexto` stays null, as the delay alone would describe nothing. A
  // borrower without a membership has no link to wait for, so only the contact query can keep the
  // recipient pending.
  return (
    <ComposeAnnouncementDialog
      open={open}
      onOpenChange={onOpenChange}
      memberId={memberId}
      userId={loan.userId}
      displayName={loan.memberName ?? ''}
      phone={phone}
      canSendToNubo={link.data?.status === 'active' && Boolean(link.data.partnerName)}
      initialTemplateId={templateId}
      articulo={articulo}
      contexto={articulo && articulo + late}
      destinatarioPendiente={isLoading || (memberId !== null && link.isLoading)}
      vinculoDesconocido={link.isLoadingError}
    />
  );
}
