/** What of a sale only the server can do, above all undo it. The changed rows come back with the sync. */
import { isNow } from '@/common/replica/synced-outcome';
import { pathOf, withKey } from '@/common/rest/api-client';
import { toRemoteError } from '@/common/rest/api-result';
import { errorCodeOf, serverMessageOf } from '@/common/rest/http-error';
import type { HttpAnswer } from '@/common/rest/http-request';
import { createApiClient } from '@/common/session/session';
import type { EnvelopeError, ResultEnvelope } from '@main/bridge/envelope';
import { sales } from '@main/powersync/tables/sales.tables';

const client = createApiClient('/sales');

/** The code is the HTTP status as text, or why no answer came. A refusal without a reason has `failureText`. */
async function resultOf(
  request: () => Promise<HttpAnswer<unknown>>,
  failureText: string,
): Promise<ResultEnvelope<unknown, null>> {
  try {
    return { success: true, data: (await request()).data };
  } catch (error) {
    const { status, message } = toRemoteError(error, failureText);
    const reason = status === undefined ? message : (serverMessageOf(error) ?? failureText);
    return { success: false, data: null, error: { code: errorCodeOf(error), message: reason, status } };
  }
}

/** The number that the server chose for the sale was taken meanwhile. */
const isFolioConflict = ({ status, message }: EnvelopeError) => status === 409 && /folio/i.test(message);

export const salesRemoteService = {
  /** For whoever needs the server's answer at once; sales at the counter are recorded on this computer. */
  async create(body: object): Promise<ResultEnvelope<unknown, null>> {
    const attempt = () => resultOf(() => client.post('', body, withKey()), 'Failed to create sale');
    const answer = await attempt();
    return !answer.success && isFolioConflict(answer.error) ? attempt() : answer;
  },
  update: (id: string, body: object) =>
    resultOf(() => client.patch(pathOf(id), body, withKey()), 'Failed to update sale'),
  cancel(id: string, reason?: string, cancelReservations = false) {
    const body = { ...(reason && { reason }), ...(cancelReservations && { cancelReservations }) };
    const isCancelled = isNow(sales, id, { status: 'CANCELLED' });
    return resultOf(
      () => client.post(pathOf(id, '/cancel'), body, withKey(undefined, isCancelled)),
      'Failed to cancel sale',
    );
  },
};
