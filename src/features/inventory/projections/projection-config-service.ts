/** Saves a branch's projection settings on the server; they come back with the sync. */
import { type IdempotencyKey, pathOf } from '@/common/rest/api-client';
import { restCall } from '@/common/server/rest-calls';
import { createApiClient } from '@/common/session/session';

const client = createApiClient('/inventory-projection-config');

export const projectionConfigService = {
  upsert: (branchId: string, body: object, key?: IdempotencyKey) =>
    restCall(client, 'put', pathOf(branchId), body, 'Failed to save projection config', key),
};
