/*
 * Runs loadShiftTimeline against an in-memory replica, so that its SQL, the check of its
 * preconditions and the building of the timeline are tried together. Before each test a new
 * replica is registered and filled with people, cash sessions and sales; the first test adds
 * clock-ins and door entries. The second spies on the adapter's queries, both to make one source
 * fail and to count the reads.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { registerReplicaAdapter } from '@/common/replica/adapter';
import { authTokenService } from '@/common/session/session';
import { createMemoryReplica } from '@main/powersync/testing/memory-replica';
import { loadShiftTimeline } from './load-shift-timeline';

const START = '2026-03-02T18:00:00.000Z';
const END = '2026-03-04T18:00:00.000Z';
const NOW = Date.parse('2026-03-20T18:00:00Z');

let replica = createMemoryReplica();

/**
 * Only the middle part, where a JWT carries its claims, is filled.
 */
const tokenWith = (claims: object) => `.${Buffer.from(JSON.stringify(claims)).toString('base64url')}.`;

beforeEach(() => {
  vi.restoreAllMocks();
  vi.spyOn(authTokenService, 'getToken').mockReturnValue(tokenWith({ perm_cash_cut: 'true' }));
  replica = createMemoryReplica();
  registerReplicaAdapter(replica.adapter);
  replica.put(
    'USERS',
    { id: 'ana', name: 'Ana', last_name: 'Ruiz' },
    { id: 'beto', name: 'Beto', last_name: '' },
    { id: 'dora', name: 'Dora' },
    { id: 'member', name: 'Socio' },
  );
  // Dora is the only employee. The door query starts from the employees, so it leaves 'member'
  // out.
  replica.put('EMPLOYEES', { id: 'e-dora', user_id: 'dora' });
  // 'old' ends before the window and only sets how far back the history reaches. 'c' opens half a
  // second after 14:00, which the timeline rounds up to 14:00:01.
  replica.put(
    'cash_register_sessions',
    { id: 'old', user_id: 'ana', opened_at: '2026-03-01 14:00:00Z', closed_at: '2026-03-01 20:00:00Z' },
    { id: 'c', user_id: 'ana', opened_at: '2026-03-03 14:00:00.5Z', closed_at: '2026-03-03 20:00:00Z' },
  );
  replica.put(
    'sales',
    { id: 's0', session_id: 'old', cashier_user_id: 'ana', created_at: '2026-03-01T15:00:00.000Z' },
    { id: 's1', session_id: 'c', cashier_user_id: 'beto', created_at: '2026-03-03T16:00:00.000Z' },
    // Ordered before the session began, and paid in it.
    { id: 's2', session_id: 'c', cashier_user_id: 'beto', created_at: '2026-03-03T10:00:00.000Z' },
  );
  // Counts Beto's second sale at 17:00. At 10:00 it would precede the session and leave him one
  // sale, too few for a handover.
  replica.put('sale_payments', { sale_id: 's2', payment_date_time: '2026-03-03 17:00:00Z' });
});

const load = () => loadShiftTimeline(START, END, NOW);

test('drawers, sales, clock-ins and the door tell who was there', async () => {
  replica.put('employee_attendance', { employee_id: 'e-dora', clock_in: '2026-03-03T08:00:00-06:00' });
  // Without a clock-out, Dora's 14:00Z clock-in (08:00 at -06:00) ends at 16:00.
  replica.put('attendance_config', { auto_clock_out_after_hours: 2 });
  replica.put(
    'GYM_ACCESS_LOGS',
    { user_id: 'dora', entry_time: '2026-03-03T22:00:00.000Z', exit_time: '2026-03-03T23:00:00.000Z' },
    { user_id: 'member', entry_time: '2026-03-03T14:00:00.000Z' },
  );
  const { timeline, preconditions } = await load();
  expect(preconditions).toEqual({ ok: true, failure: null, replicaHorizonAt: '2026-03-01T15:00:00.000Z' });
  // Seconds are cut off, so two rows read 14:00: Dora's one second alone, then the stretch from
  // 14:00:01 with the drawer open.
  expect(
    timeline.segments.map(({ startMs, present }) => [
      new Date(startMs).toISOString().slice(8, 16),
      ...present.map(({ userName, corroboration }) => `${userName} ${corroboration}`),
    ]),
  ).toEqual([
    ['03T14:00', 'Dora OFF_HOURS_PRESENCE'],
    ['03T14:00', 'Ana Ruiz SOLO_OPENER', 'Dora ATTENDANCE'],
    ['03T16:00', 'Beto HANDOVER'],
    ['03T22:00', 'Dora OFF_HOURS_PRESENCE'],
  ]);
});

test('nobody is named where the history doesn’t reach back, is not sent, or can’t be read', async () => {
  const { query } = replica.adapter;
  const reads = vi
    .spyOn(replica.adapter, 'query')
    .mockImplementation((sql, params) => query(sql.includes('GYM_ACCESS_LOGS') ? 'SELECT nothing' : sql, params));
  await expect(load()).rejects.toThrow('syntax error');

  reads.mockClear();
  // Leaves 'c' as the earliest session, which began after START.
  replica.remove('cash_register_sessions', 'old');
  expect(await load()).toMatchObject({
    timeline: { segments: [] },
    preconditions: { ok: false, failure: 'REPLICA_HORIZON', replicaHorizonAt: '2026-03-03T14:00:00.000Z' },
  });
  vi.spyOn(authTokenService, 'getToken').mockReturnValue(undefined as never);
  expect((await load()).preconditions).toMatchObject({ failure: 'REPLICA_SCOPE', replicaHorizonAt: null });
  // One read per load: the horizon is queried before the claim is checked, and a failed
  // precondition returns before the other reads.
  expect(reads).toHaveBeenCalledTimes(2);
});
