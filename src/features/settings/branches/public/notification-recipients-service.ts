/** Who gets a branch's reports by e-mail. The server keeps the list; its rows come back by sync. */
import { restCall } from '@/common/server/rest-calls';
import { createApiClient } from '@/common/session/session';
import type { ResultEnvelope } from '@main/bridge/envelope';

export type NotificationReportType = 'CASH_CUT' | 'ACCESS_ALERT';

export interface NotificationRecipientRequest {
  branchId: string;
  email: string;
  name?: string;
  reportTypes: NotificationReportType[];
}

const client = createApiClient('/branch-notification-recipients');

export const branchNotificationRecipientsService = {
  create: (request: NotificationRecipientRequest) =>
    restCall<{ id: string }>(client, 'post', '', request, 'Failed to create notification recipient'),

  update: (id: string, patch: { reportTypes: NotificationReportType[] } | { isActive: boolean }) =>
    restCall<{ id: string }>(client, 'patch', `/${id}`, patch, 'Failed to update notification recipient'),

  async delete(id: string): Promise<ResultEnvelope<{ message: string }, { message: string }>> {
    const answer = await restCall(client, 'delete', `/${id}`, undefined, 'Failed to delete notification recipient');
    return { ...answer, data: { message: answer.success ? 'Notification recipient deleted' : '' } };
  },
};
