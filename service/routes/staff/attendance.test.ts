/*
 * Drives the attendance routes of a test gym as its cashier, and the rules route as its owner, and
 * checks the lateness, minutes and status that the server works out. The tests share one store, so
 * each test about shifts hires an employee of its own: an entry closes earlier shifts of the same
 * person. Times are sent with the gym's offset and stored in UTC, which is why expected instants
 * lie six hours later.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { WEEKDAYS } from '@main/powersync/tables/enums';
import { employeeAttendance, employees, employeeSchedules } from '@main/powersync/tables/staff.tables';
import { closeForgottenShifts } from '../../books/attendance';
import { startTestGym } from '../../testing/test-gym';

const { store, as } = await startTestGym();
const cashier = as('cashier');
const gym_id = String(store.get('SELECT id FROM "GYMS"')!.id);

/**
 * Written straight to the store, past the hiring route. Every weekday gets 08:00 to 16:00, so a
 * test may pick any date.
 */
const hired = () => {
  const id = store.insert(employees, { gym_id, user_id: cashier.userId, position: 'Cajero', start_date: '2026-01-01' });
  for (const day_of_week of WEEKDAYS)
    store.insert(employeeSchedules, { employee_id: id, day_of_week, start_time: '08:00', end_time: '16:00' });
  return id;
};

/** The gym is six hours behind UTC. */
const enter = (employeeId: string, workDate: string, time: string) =>
  cashier.call('POST /employee-attendance/clock-in', {
    id: randomUUID(),
    employeeId,
    workDate,
    clockIn: `${workDate}T${time}:00.000-06:00`,
  });

const leave = (id: unknown, clockOut: string) =>
  cashier.call(`POST /employee-attendance/${String(id)}/clock-out`, { clockOut });

test('an entry is judged by the schedule, an exit gives the minutes, and none may come before its entry', async () => {
  const id = hired();
  // Ten minutes are still within the tolerance and eleven are not. `minutesLate` counts from the
  // start of the schedule, not from the end of the tolerance, hence 11 and not 1.
  expect((await enter(id, '2026-03-02', '08:10')).body).toMatchObject({ status: 'PRESENT', minutesLate: 10 });
  const late = (await enter(id, '2026-03-03', '08:11')).body;
  expect(late).toMatchObject({ status: 'LATE', minutesLate: 11, clockIn: '2026-03-03T14:11:00.000Z' });
  // The exit is the same instant as the entry, the nearest case that must fail.
  expect(await leave(late.id, '2026-03-03T08:11:00.000-06:00')).toMatchObject({
    status: 400,
    body: { message: 'La salida debe ser posterior a la entrada' },
  });
  // From 08:11 to 16:41 is 8 h 30 min, or 510 minutes. An ordinary exit leaves the status of the
  // entry alone.
  expect((await leave(late.id, '2026-03-03T16:41:00.000-06:00')).body).toMatchObject({
    status: 'LATE',
    minutesWorked: 510,
  });
});

test('whoever comes after midnight for a night shift is late for it', async () => {
  const employeeId = hired();
  store.run(`UPDATE employee_schedules SET start_time = '22:00', end_time = '06:00' WHERE employee_id = ?`, employeeId);
  // The entry falls on 3 March but belongs to the work day of the 2nd, whose shift began at 22:00:
  // two and a half hours, or 150 minutes.
  const clockIn = '2026-03-03T00:30:00.000-06:00';
  const { body } = await cashier.call('POST /employee-attendance/clock-in', {
    id: randomUUID(),
    employeeId,
    workDate: '2026-03-02',
    clockIn,
  });
  expect(body).toMatchObject({ status: 'LATE', minutesLate: 150 });
});

test('a forgotten shift is closed by the next entry, and takes the real exit when that arrives later', async () => {
  const id = hired();
  const forgotten = (await enter(id, '2026-03-02', '08:30')).body;
  const stored = () => store.find(employeeAttendance, String(forgotten.id));
  // One minute short of twelve hours after the first entry, so that shift stays open.
  await enter(id, '2026-03-02', '20:29');
  expect(stored()).toMatchObject({ clock_out: null });
  await enter(id, '2026-03-03', '08:00');
  // Closed twelve hours after its own entry, not at the moment of the new one: 08:30 plus 12 h is
  // 20:30 at the gym, or 02:30 UTC of the next day.
  expect(stored()).toMatchObject({ status: 'AUTO_CLOSED', clock_out: '2026-03-03T02:30:00.000Z', minutes_worked: 720 });

  await leave(forgotten.id, '2026-03-02T16:30:00.000-06:00');
  // The real exit is earlier than the assumed one and still replaces it. 08:30 to 16:30 makes 480
  // minutes, and the status is again that of an entry half an hour late.
  expect(stored()).toMatchObject({ status: 'LATE', clock_out: '2026-03-02T22:30:00.000Z', minutes_worked: 480 });
});

test('of two exits that desks upload in any order, the last one counts', async () => {
  const { id } = (await enter(hired(), '2026-03-02', '08:00')).body;
  await leave(id, '2026-03-02T16:00:00.000-06:00');
  // The exit of 14:00 arrives second but lies before 16:00, so the eight hours stand; 17:00 then
  // extends them to nine.
  expect((await leave(id, '2026-03-02T14:00:00.000-06:00')).body).toMatchObject({ minutesWorked: 480 });
  expect((await leave(id, '2026-03-02T17:00:00.000-06:00')).body).toMatchObject({ minutesWorked: 540 });
});

test('reception has three days to close a shift before that happens automatically', async () => {
  const id = hired();
  // Nine hours apart, so the second entry does not yet close the first shift.
  const [older, newer] = [await enter(id, '2026-03-02', '16:00'), await enter(id, '2026-03-03', '01:00')];
  // Late on 6 March at the gym, but already the 7th in UTC. The work days lie four and three days
  // back by the gym's calendar, and only the first is closed. Some 94 hours have passed since the
  // newer entry, so 72 elapsed hours are not the measure.
  const now = Date.parse('2026-03-06T23:00:00-06:00');
  const clock = { now: () => now, iso: () => new Date(now).toISOString() };
  closeForgottenShifts({ store, clock, session: { gymId: gym_id, userId: '' } });
  const statusOf = ({ body }: typeof older) => store.find(employeeAttendance, String(body.id))!.status;
  expect([older, newer].map(statusOf)).toEqual(['AUTO_CLOSED', 'PRESENT']);
});

test('a gym has one row of rules: each save merges its fields, and impossible ones are refused', async () => {
  const owner = as('owner');
  const save = (body: object) => owner.call('POST /attendance-config', body);
  await save({ id: randomUUID(), lateToleranceMinutes: 20, holidayMultiplier: 3 });
  // Another id and another field: the earlier values stay, and a deduction of 0 is accepted, since
  // only negative numbers are refused.
  expect((await save({ id: randomUUID(), minimumLateDeduction: 0 })).body).toMatchObject({
    lateToleranceMinutes: 20,
    holidayMultiplier: 3,
    minimumLateDeduction: 0,
    defaultPayPeriod: 'biweekly',
  });
  const impossible = [{ lateToleranceMinutes: -1 }, { holidayMultiplier: 4 }, { geofenceLat: 20.5 }];
  expect(await Promise.all(impossible.map(async (body) => (await save(body)).status))).toEqual([400, 400, 400]);
  // Two different ids were sent with the accepted saves, yet there is a single row.
  expect(store.all('SELECT id FROM attendance_config')).toHaveLength(1);
});
