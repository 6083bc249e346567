/** The two server actions behind every notice for the member app. */
import { useServerAction } from '@/common/server/use-server-action';
import { toast } from '@/common/ui/feedback/toast';
import { useRecentAnnouncementsStore } from '../public/recent-announcements';
import { gymAnnouncementsService, WORDED_BY_SERVICE } from './gym-announcements-service';

export const useAnnouncementAudiencePreview = () =>
  useServerAction({
    ...WORDED_BY_SERVICE,
    send: gymAnnouncementsService.previewAudience,
    key: 'none',
    // The ids joined with commas stand for the target: ['a', 'b'] gives "a,b", and the same users
    // in another order give a different string.
    targetOf: (userIds) => userIds.join(),
  });

export const useSendAnnouncementMutation = () =>
  useServerAction({
    ...WORDED_BY_SERVICE,
    send: gymAnnouncementsService.send,
    // The users come from what was sent, not from the server's answer, so a failed send records
    // nothing.
    onSuccess(_, { userIds }) {
      const { record } = useRecentAnnouncementsStore.getState();
      // Taken once before the loop, so all users of one notice share the same time.
      const sentAt = new Date().toISOString();
      for (const userId of userIds) record({ userId, sentAt, channel: 'nubo' });
      toast.success('Aviso enviado');
    },
    onError: ({ message }) => toast.error(message),
  });
