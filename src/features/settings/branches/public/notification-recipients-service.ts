/** Who gets a branch's reports by e-mail. The server keeps the list; its rows come back by sync. */
import { restCall, restDelete } from '@/common/server/rest-calls';
import { createApiClient } from '@/common/session/session';
import type { ResultEnvelope } from '@main/bridge/envelope';
import { branchNotificationRecipients } from '@main/powersync/tables/gym.tables';

export type NotificationReportType = 'CASH_CUT' | 'ACCESS_ALERT';

export interface NotificationRecipientRequest {
  branchId: string;
  email: string;
  name?: string;
  reportTypes: NotificationReportType[];
}

/**
 * The paths below are relative to this one, so `create` posts to the address itself and `update`
 * adds the id.
 */
const client = createApiClient('/branch-notification-recipients');

export const branchNotificationRecipientsService = {
  create: (request: NotificationRecipientRequest) =>
    restCall<{ id: string }>(client, 'post', '', request, 'Failed to create notification recipient'),

  // Takes the report types or the active flag. The branch and the e-mail address aren't part of a
  // patch.
  update: (id: string, patch: { reportTypes: NotificationReportType[] } | { isActive: boolean }) =>
    restCall<{ id: string }>(client, 'patch', `/${id}`, patch, 'Failed to update notification recipient'),

  // Passes on what `restDelete` answers, but puts a message in place of its data: a fixed text on
  // success and an empty one otherwise. As data is there in both cases, callers must go by
  // `success`.
  async delete(id: string): Promise<ResultEnvelope<{ message: string }, { message: string }>> {
    const failure = 'Failed to delete notification recipient';
    const answer = await restDelete(client, branchNotificationRecipients, id, failure);
    return { ...answer, data: { message: answer.success ? 'Notification recipient deleted' : '' } };
  },
};
