/**
 * The settings that only the server writes. Its answer goes into the cached read at once, so that every screen has it
 * before the row arrives by sync.
 */
import { useQueryClient } from '@tanstack/react-query';
import { expresionDeInstante } from '@/common/days/instant-clauses';
import type { QueryKey } from '@/common/query-keys';
import type { ReplicaQueryResult } from '@/common/replica/use-replica-query';
import { useRecord } from '@/common/replica/use-rows';
import { useServerAction } from '@/common/server/use-server-action';
import { useGymContext } from '@/common/session/use-gym-context';
import { toast } from '@/common/ui/feedback/toast';
import { okResult } from '@main/bridge/envelope';
import { automaticNoticesKey, type AutomaticNoticesRow } from '../public/use-automatic-notices';
import { gymAnnouncementsService, WORDED_BY_SERVICE } from '../sending/gym-announcements-service';
import { announcementWindowKey, type AnnouncementWindowRow } from '../sending/use-announcement-window';

export function useUpdateAnnouncementWindow() {
  const cache = useQueryClient();
  const { gymId } = useGymContext();
  return useServerAction({
    ...WORDED_BY_SERVICE,
    send: gymAnnouncementsService.updateWindow,
    // Takes the bounds from the server's answer, so the cache holds what was stored even if that
    // differs from what was sent.
    onSuccess({ start, end }) {
      const row: AnnouncementWindowRow = { announcementWindowStart: start, announcementWindowEnd: end };
      // Has to have the shape of the replica's own read, a result with a list of rows, because
      // useAnnouncementWindow reads the same key and takes its row from there.
      cache.setQueryData(announcementWindowKey(gymId), okResult([row]));
      toast.success('Ventana de avisos actualizada');
    },
    onError: ({ message }) => toast.error(message),
  });
}

const memberEmailReplyKey = (gymId: string | null): QueryKey => ['memberEmailReply', gymId];

/**
 * The switch is a number here, as SQLite stores it, and the columns of the configuration are null
 * when the gym has no such row.
 */
interface EmailReplyRow {
  gymEmail: string | null;
  memberEmailReplyEnabled: number | null;
  memberEmailReplyTo: string | null;
}

export function useMemberEmailReply() {
  const { gymId } = useGymContext();
  // Starts from the gym and joins its configuration loosely, so a gym without one still gives a
  // row: isRead becomes true and its own address can be suggested. If several configurations
  // remain undeleted, the one updated last wins.
  const { data: row } = useRecord<EmailReplyRow>(
    memberEmailReplyKey(gymId),
    `SELECT g.email AS gym_email, c.member_email_reply_enabled, c.member_email_reply_to
     FROM "GYMS" g LEFT JOIN "GYM_CONFIGURATIONS" c ON c.gym_id = g.id AND c.deleted_at IS NULL
     WHERE g.id = ? ORDER BY ${expresionDeInstante('c.updated_at')} DESC LIMIT 1`,
    [gymId],
    { enabled: Boolean(gymId) },
  );
  // Both 0 and null count as replies being off.
  return {
    enabled: Boolean(row?.memberEmailReplyEnabled),
    email: row?.memberEmailReplyTo ?? null,
    /** The gym's own address. */
    sugerencia: row?.gymEmail ?? null,
    isRead: row !== undefined,
  };
}

export function useUpdateMemberEmailReply() {
  const cache = useQueryClient();
  const { gymId } = useGymContext();
  return useServerAction({
    ...WORDED_BY_SERVICE,
    send: gymAnnouncementsService.updateEmailReply,
    // An answer without an email means that the address was cleared, and it is cached as null.
    onSuccess({ enabled, email = null }) {
      // The answer doesn't carry the gym's own address, so it is taken over from the cached row.
      // Writing a row without it would make the suggestion vanish until the next read. With
      // nothing cached it becomes null.
      cache.setQueryData<ReplicaQueryResult<EmailReplyRow>>(memberEmailReplyKey(gymId), (cached) => {
        const gymEmail = cached?.data[0]?.gymEmail ?? null;
        // Number turns true into 1 and false into 0, the form in which the query returns the
        // switch.
        return okResult([{ gymEmail, memberEmailReplyEnabled: Number(enabled), memberEmailReplyTo: email }]);
      });
      toast.success('Correo a los socios actualizado');
    },
    onError: ({ message }) => toast.error(message),
  });
}

export function useSaveAutomaticNotices() {
  const cache = useQueryClient();
  const { gymId } = useGymContext();
  return useServerAction({
    ...WORDED_BY_SERVICE,
    send: gymAnnouncementsService.updateAutomaticNotices,
    // Both switches come back together and replace the whole cached row, so an answer can't leave
    // one of them at its former value.
    onSuccess({ membershipReminder, birthdayGreeting }) {
      const row: AutomaticNoticesRow = {
        membershipReminderEnabled: membershipReminder,
        birthdayGreetingEnabled: birthdayGreeting,
      };
      // The key and the row's type come from the hook that reads these settings; a key built here
      // by hand could drift from it, and the card would go on showing the old values until the
      // sync.
      cache.setQueryData(automaticNoticesKey(gymId), okResult([row]));
      toast.success('Avisos automáticos actualizados');
    },
    onError: ({ message }) => toast.error(message),
  });
}
