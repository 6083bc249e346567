/*
 * Runs the order queries on an in-memory replica and turns the rows into views, to check which
 * orders a branch sees, in what order, and which amounts are masked. The rows are set up once and
 * shared by all the tests, so a new row can change the results of each. Order ids are single
 * characters, which lets a whole list be compared as one string.
 */
import { expect, test } from 'vitest';
import { MASKED_AMOUNT } from '@/common/money/money-display';
import type { SqlValue } from '@main/bridge/types/db.types';
import { createMemoryReplica } from '@main/powersync/testing/memory-replica';
import { eventViewOf, ORDER_QUERIES, orderViewOf } from './order-rows';

const AT = '2026-03-09T18:00:00.000Z';
const replica = createMemoryReplica();
const read = (sql: string, ...params: SqlValue[]) => replica.db.prepare(sql).all(params) as Record<string, SqlValue>[];

const machine = (id: string, branch_id: string | null, more = {}) =>
  replica.put('equipment', { id, branch_id, name: id, category: 'CARDIO', ...more });
const order = (id: string, equipment_id: string, more = {}) =>
  replica.put('maintenance_orders', {
    id,
    equipment_id,
    type: 'CORRECTIVE',
    status: 'REQUESTED',
    requested_at: AT,
    ...more,
  });

machine('here', 'b1');
machine('anywhere', null);
machine('elsewhere', 'b2');
machine('gone', 'b1', { deleted_at: AT });
replica.put('maintenance_providers', { id: 'p', name: 'Arturo', phone: '1', user_id: 'u' });
const finished = { status: 'COMPLETED', completed_by: 'PROVIDER', completed_at: AT, provider_id: 'p' };
order('1', 'here');
// Later, but its text sorts before.
order('2', 'anywhere', { requested_at: '2026-03-09 18:00:01Z', status: 'IN_PROGRESS' });
order('3', 'elsewhere');
// No machine has this id, so the query has to keep an order whose join finds nothing.
order('4', 'not in the replica');
order('5', 'gone', { ...finished, requested_at: '2026-03-01 00:00:00+00' });
// Differs from order 5 in having an expense, and the next one in being completed by staff; each is
// enough to leave it out of what is to be settled.
order('6', 'here', { ...finished, requested_at: '2026-02-01 00:00:00+00', expense_id: 'e' });
order('7', 'here', { ...finished, requested_at: '2026-01-01 00:00:00+00', completed_by: 'STAFF' });
order('8', 'here', { deleted_at: AT });
// The only order with a row of costs. A row with a null cost differs from no row at all: the first
// means no amount, the second that the amounts didn't arrive.
replica.put('maintenance_order_costs', { id: '1', cost: null, reported_amount: 0, created_at: AT });
for (const [id, order_id] of [
  ['a', '5'],
  ['b', '1'],
  ['c', '3'],
] as const)
  replica.put('maintenance_order_events', {
    id,
    order_id,
    kind: 'COMMENT',
    actor_kind: 'STAFF',
    created_at: AT,
    data_public: '{"actorName":"Ana"}',
  });
replica.put('maintenance_order_event_amounts', { id: 'b', amount: 5, data: '{"total":5}', created_at: AT });

/**
 * The second half admits machines in no branch, and also orders without a machine, whose joined
 * branch is null.
 */
const HERE = 'AND (e.branch_id = ? OR e.branch_id IS NULL)';
const idsOf = (rows: readonly Record<string, SqlValue>[]) => rows.map(({ id }) => id).join('');

test('a branch sees the orders of its machines, and those whose machine is in no branch or missing', () => {
  const orders = read(ORDER_QUERIES.list(HERE), 'b1').map(orderViewOf);
  // Latest first: 2 was requested one second after 1 and 4, though its text has a space where
  // theirs has a "T" and so would sort as earlier. Order 3 belongs to the other branch and 8 is
  // deleted.
  expect(orders.map(({ id }) => id).join('')).toBe('214567');
  expect(idsOf(read(ORDER_QUERIES.list('')))).toBe('2134567');
  // Orders 1, 2 and 4; the remaining ones of the branch are completed.
  expect(read(ORDER_QUERIES.openCount(HERE), 'b1')).toEqual([{ count: 3 }]);
  expect(read(ORDER_QUERIES.openEquipment(HERE), 'b1')).toHaveLength(3);
  // The id goes before the branch, as the filter comes later in the query. Knowing the id of
  // another branch's order isn't enough to read it.
  expect(idsOf(read(ORDER_QUERIES.one(HERE), '3', 'b1'))).toBe('');
});

test('only finished work without an expense is left to settle', () => {
  expect(read(ORDER_QUERIES.toSettle(HERE), 'b1').map(orderViewOf)).toMatchObject([
    { id: '5', equipmentName: null, providerName: 'Arturo', providerUserId: 'u' },
  ]);
});

test('amounts that did not arrive are masked, empty ones are none', () => {
  const [first] = read(ORDER_QUERIES.one(''), '1').map(orderViewOf);
  const [second] = read(ORDER_QUERIES.one(''), '2').map(orderViewOf);
  expect([first, second]).toMatchObject([
    { costo: null, reportado: 0, costosVisibles: true },
    { costo: MASKED_AMOUNT, reportado: MASKED_AMOUNT, costosVisibles: false },
  ]);
  // Event c is left out with its order's branch. Event b has a row of amounts, whose data replaces
  // the public one; event a has none, so it keeps the public data and its amount is masked.
  expect(read(ORDER_QUERIES.attentionEvents(HERE), 'b1').map(eventViewOf)).toMatchObject([
    { orderId: '5', amount: MASKED_AMOUNT, data: '{"actorName":"Ana"}' },
    { orderId: '1', amount: 5, data: '{"total":5}' },
  ]);
});
