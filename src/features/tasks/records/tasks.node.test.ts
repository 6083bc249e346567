/*
 * Runs the generation and the local writes against a replica in memory, then reads its tables with
 * plain SQL to see what was really stored. A new replica is registered before each test, so no
 * rows pass from one to the next. Rows that a test takes as given are put in directly, while the
 * step under test goes through the service. Days are passed in as text, so the results don't
 * depend on the date of the run.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { addDaysToDay } from '@/common/days/calendar-days';
import { setPreviewLabel } from '@/common/preview/preview-writes';
import { type PowerSyncAdapter, registerReplicaAdapter } from '@/common/replica/adapter';
import { useAuthStore } from '@/common/session/session';
import { createMemoryReplica } from '@main/powersync/testing/memory-replica';
import { isTaskDueOn } from './recurrence';
import { generateDailyTaskInstances } from './task-generation';
import { tasksWritesLocal } from './tasks-local-service';

let replica: ReturnType<typeof createMemoryReplica>;

beforeEach(() => {
  replica = createMemoryReplica();
  registerReplicaAdapter(replica.adapter as PowerSyncAdapter);
  useAuthStore.setState({ currentGymContext: { gymId: 'gym', branchId: null, role: null } });
  vi.spyOn(console, 'log').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();

  // Ana holds both roles, so a template of 'old' can be left out for one reason alone: the role is
  // inactive.
  replica.put('ROLES', { id: 'desk', key: 'receptionist', name: 'Recepción', is_active: 1 });
  replica.put('ROLES', { id: 'old', key: 'old', name: 'Old', is_active: 0 });
  for (const role_id of ['desk', 'old']) replica.put('user_roles', { id: role_id, user_id: 'ana', role_id });
});

/**
 * By default a daily task of Ana's that is due on the days used here. The id is also the title, so
 * that results can be read by name; `more` replaces single columns.
 */
const template = (id: string, more = {}) =>
  replica.put('task_templates', {
    id,
    gym_id: 'gym',
    title: id,
    recurrence_type: 'DAILY',
    assignment_type: 'USER',
    assigned_user_id: 'ana',
    start_date: '2026-01-01',
    is_active: 1,
    priority: 'LOW',
    ...more,
  });
/**
 * Weekday 1 and day 9 of the month, which the recurrence cases below count on.
 */
const MONDAY = '2026-03-09';
const generate = (userId = 'ana', date = MONDAY) => generateDailyTaskInstances({ userId, gymId: 'gym', date });
const tasks = (columns = 'title') =>
  replica.db.prepare(`SELECT ${columns} FROM task_instances ORDER BY title, id`).all() as Record<string, unknown>[];

// The start date is MONDAY in every case, so 'NONE' is due on that day alone. '["1"]' is valid
// JSON, but its text entry is filtered out; 'monday' can't be parsed and counts as not due instead
// of throwing.
test.each([
  ['NONE', null, MONDAY, true],
  ['NONE', null, '2026-03-10', false],
  ['WEEKLY', '[1,3]', MONDAY, true],
  ['WEEKLY', '[0,2]', MONDAY, false],
  ['WEEKLY', '["1"]', MONDAY, false],
  ['WEEKLY', 'monday', MONDAY, false],
  ['MONTHLY', '[9]', MONDAY, true],
  ['MONTHLY', '[31]', '2026-04-30', false],
] as const)('%s %s on %s: %s', (type, days, day, isDue) => {
  expect(isTaskDueOn(type, days, MONDAY, day)).toBe(isDue);
});

test('two runs at once make each task of the user once', async () => {
  template('mine');
  template('of my role', { assignment_type: 'ROLE', assigned_user_id: null, assigned_role_id: 'desk' });
  template('of a former role', { assignment_type: 'ROLE', assigned_user_id: null, assigned_role_id: 'old' });
  template("somebody else's", { assigned_user_id: 'luis' });
  template('not begun', { start_date: '2026-03-10' });
  template('over', { end_date: '2026-03-08' });
  template('inactive', { is_active: 0 });
  // The second run waits for the first and then finds its two tasks, hence 0. Without the queue
  // both could read before either had written, and make the tasks twice.
  expect(await Promise.all([generate(), generate()])).toEqual([2, 0]);
  expect(tasks()).toEqual([{ title: 'mine' }, { title: 'of my role' }]);
  expect(await generate('luis')).toBe(1);
});

test('in "Ver como" nothing is made, and nothing is refused', async () => {
  template('mine');
  setPreviewLabel('Cajero');
  try {
    expect(await generate()).toBe(0);
  } finally {
    // The label outlives the test, as `beforeEach` doesn't reset it: left on, it would stop the
    // generation in the tests that follow.
    setPreviewLabel(null);
  }
  expect(tasks()).toEqual([]);
});

test('an edited template renames its pending tasks only', async () => {
  template('Abrir');
  await generate();
  await generate('ana', '2026-03-10');
  // Both tasks have the same title, so their random ids decide which comes first. Either day will
  // do here.
  const [first] = tasks('id') as { id: string }[];
  await tasksWritesLocal.updateInstanceStatus(first!.id, 'COMPLETED', 'ana');
  // Null counts as a change and is copied to the pending task, whereas an absent field is not. The
  // recurrence days stay with the template, which stores the list as JSON text.
  await tasksWritesLocal.updateTemplate('Abrir', { title: 'Abrir puertas', description: null, recurrenceDays: [1] });
  expect(tasks('title, status').map((task) => Object.values(task).join(' '))).toEqual([
    'Abrir COMPLETED',
    'Abrir puertas PENDING',
  ]);
  expect(replica.db.prepare('SELECT title, recurrence_days FROM task_templates').get()).toEqual({
    title: 'Abrir puertas',
    recurrence_days: '[1]',
  });
});

test('a thousand pending tasks are no single upload, and the day at hand is renamed first', async () => {
  template('Abrir');
  for (let day = 0; day < 60; day++)
    replica.put('task_instances', {
      id: `task ${day}`,
      title: 'Abrir',
      template_id: 'Abrir',
      scheduled_date: addDaysToDay(MONDAY, -day),
      status: 'PENDING',
    });
  await tasksWritesLocal.updateTemplate('Abrir', { title: 'Abrir puertas' });
  expect(new Set(tasks().map(({ title }) => title))).toEqual(new Set(['Abrir puertas']));
  const uploads = replica.db
    .prepare(
      `SELECT count(*) AS size, sum(data ->> 'id' = 'task 0') AS today FROM ps_crud GROUP BY tx_id ORDER BY tx_id`,
    )
    .all() as { size: number; today: number }[];
  // The 60 tasks go in batches of 25, 25 and 10; a single transaction would have the size 60.
  expect(Math.max(...uploads.map(({ size }) => size))).toBeLessThan(30);
  // Position 0 is the change of the template itself, which is saved before the first batch.
  expect(uploads.findIndex(({ today }) => today === 1)).toBe(1);
});

test('a template that another desk deleted is not changed, nor are its tasks', async () => {
  template('Abrir', { deleted_at: '2026-03-09T18:00:00Z' });
  replica.put('task_instances', { id: 't', title: 'Abrir', template_id: 'Abrir', status: 'PENDING' });
  const answer = await tasksWritesLocal.updateTemplate('Abrir', { title: 'Abrir puertas' });
  // The refused change of the template also ends the call before its tasks are touched, although
  // 't' is pending and not deleted.
  expect(answer.success).toBe(false);
  expect(tasks()).toEqual([{ title: 'Abrir' }]);
});

test('unticking a task that two computers made resets both, and no other', async () => {
  const task = (id: string, more = {}) =>
    replica.put('task_instances', {
      id,
      title: id,
      template_id: 't',
      scheduled_date: MONDAY,
      assigned_user_id: 'ana',
      status: 'COMPLETED',
      completed_at: '2026-03-09T15:00:00Z',
      completed_by_user_id: 'ana',
      ...more,
    });
  // 'a' and 'b' agree in template, day and user, which makes them twins. The next two rows each
  // differ in one of these.
  task('a');
  task('b');
  task("somebody else's", { assigned_user_id: 'luis' });
  task('yesterday', { scheduled_date: '2026-03-08' });
  // In SQL null doesn't equal null, so tasks without a template are no twins, not even of
  // themselves. 'own' is reset because the statement also names its id directly.
  task('own', { template_id: null });
  task('own too', { template_id: null });
  await tasksWritesLocal.updateInstanceStatus('a', 'PENDING');
  await tasksWritesLocal.updateInstanceStatus('own', 'PENDING');
  const pending = replica.db
    .prepare("SELECT id FROM task_instances WHERE status = 'PENDING' AND completed_at IS NULL ORDER BY id")
    .all();
  expect(pending).toEqual([{ id: 'a' }, { id: 'b' }, { id: 'own' }]);
});
