/*
 * Sends the same dropped write twice as a cashier and reads it back as the owner, to check
 * deduplication, the right to read and the filters of the list.
 */
import { expect, test } from 'vitest';
import { now } from '../../testing/request-bodies';
import { startTestGym } from '../../testing/test-gym';

const { as } = await startTestGym();
const cashier = as('cashier');
const owner = as('owner');

test('drops are kept once for the whole gym and shown to whoever may read reports', async () => {
  const event = {
    reason: 'FIELD_STRIPPED',
    occurredAt: now(),
    clientEventId: 'FIELD_STRIPPED:x:1',
    tableName: 'products',
    opType: 'PATCH',
    rowId: 'p1',
  };
  const send = { replicaId: 'r1', clientType: 'desktop', appVersion: '1.0.0-rc.20', events: [event] };
  await cashier.call('POST /sync-telemetry/drops', send);
  // Only `occurredAt` is new here. The `clientEventId` is the same, so the owner's list must still
  // hold exactly one drop.
  await cashier.call('POST /sync-telemetry/drops', { ...send, events: [{ ...event, occurredAt: now() }] });
  expect((await cashier.call('GET /sync-telemetry/drops')).status).toBe(403);
  const { body } = await owner.call('GET /sync-telemetry/drops?days=7&reason=FIELD_STRIPPED');
  expect(body.data).toEqual([expect.objectContaining({ tableName: 'products', rowId: 'p1', userId: cashier.userId })]);
});
