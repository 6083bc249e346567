/*
 * Checks the gym's day, minute and time zone, both in the hooks and in the readers for code
 * outside components. Every test starts on a fake clock 90.5 seconds before midnight in Mexico
 * City, and time moves only when a test moves it. Rows in a test replica decide the zone, and a
 * sync changes it while a hook is mounted. Each step runs inside `act`, so that the hook has
 * rendered again before its result is compared.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { HOUR_MS, MINUTE_MS } from '../days/time-zones';
import { renderScreenHook } from '../testing/render-screen';
import { openTestReplica, type TestReplica } from '../testing/test-replica';
import { readTimeZoneFor, readTodayForGym, readTodayInGymZone } from './read-gym-days';
import { useClockTick } from './use-clock-tick';
import { useGymTimeZoneState } from './use-gym-time-zone';
import { useMinuteOfDay, useSelectedDate, useTodayDateString } from './use-today';

/**
 * Mexico City is six hours behind UTC, so its 11 March begins at 06:00 UTC.
 */
const MIDNIGHT = Date.parse('2025-03-11T06:00:00Z'); // in America/Mexico_City

// The clock reads 23:58:29.5, off the full minute, so a tick rounded down differs from the plain
// time.
beforeEach(() => void vi.useFakeTimers({ now: MIDNIGHT - 90_500 }));
afterEach(() => void vi.useRealTimers());

/**
 * Returns the step instead of running it, as `act` has to be the one that calls it.
 */
const syncZone = (replica: TestReplica, timezone: string) => async () => {
  await replica.sync({ gyms: [{ id: 'g1', timezone }] });
  // The query cache notifies its observers in the next task.
  await vi.advanceTimersByTimeAsync(0);
};

test("the day rolls over a second after the gym's midnight, and with the gym's zone", async () => {
  const { result, act, replica } = await renderScreenHook(() => ({
    today: useTodayDateString(),
    minute: useMinuteOfDay(),
    selected: useSelectedDate()[0].getDate(),
  }));
  // Now 23:59:30. The first wait for midnight was cut to 60 seconds and has begun anew.
  await act(() => vi.advanceTimersByTime(60_500));
  expect(result.current).toEqual({ today: '2025-03-10', minute: 23 * 60 + 59, selected: 10 });
  // 91.5 seconds in all, which is 00:00:01: exactly when the wait of midnight plus one second
  // ends.
  await act(() => vi.advanceTimersByTime(31_000));
  expect(result.current).toEqual({ today: '2025-03-11', minute: 0, selected: 11 });

  // Tijuana is one hour behind on this date, so 00:00:01 becomes 23:00:01 of the day before. The
  // selected date follows, as nobody has chosen one.
  await act(syncZone(replica, 'America/Tijuana'));
  expect(result.current).toEqual({ today: '2025-03-10', minute: 23 * 60, selected: 10 });
});

test('a computer that slept through midnight shows the new day within a minute', async () => {
  const { result, act } = await renderScreenHook(() => useTodayDateString());
  // Moves the clock without firing a timer, as sleep does. The wait already pending is at most a
  // minute long, so one more minute is enough.
  vi.setSystemTime(MIDNIGHT + 8 * HOUR_MS);
  await act(() => vi.advanceTimersByTime(MINUTE_MS));
  expect(result.current).toBe('2025-03-11');
});

test('a chosen date stays when the day rolls over', async () => {
  const { result, act } = await renderScreenHook(() => useSelectedDate());
  // Nothing is chosen yet, so the function receives today, the 10th, and returns the 7th.
  await act(() => result.current[1]((today) => new Date(today.getFullYear(), today.getMonth(), today.getDate() - 3)));
  await act(() => vi.advanceTimersByTime(3 * MINUTE_MS));
  expect(result.current[0].getDate()).toBe(7);
});

test('the zone is settled once a gym was synced', async () => {
  const { result, act, replica } = await renderScreenHook(() => useGymTimeZoneState(), { rows: { gyms: [] } });
  expect(result.current).toEqual({ zona: 'America/Mexico_City', lista: false });
  await act(async () => {
    await replica.sync({ gyms: [] });
    await vi.advanceTimersByTimeAsync(0);
  });
  // A sync that brings no gym settles nothing: the zone is still the default and may change.
  expect(result.current.lista).toBe(false);
  await act(syncZone(replica, 'America/Cancun'));
  expect(result.current).toEqual({ zona: 'America/Cancun', lista: true });
});

test('the tick pauses while the window is hidden and catches up when it shows', async () => {
  const { result, act } = await renderHook(() => useClockTick(MINUTE_MS));
  // 23:58:29.5 counts as 23:58, the last whole minute.
  expect(result.current).toBe(MIDNIGHT - 2 * MINUTE_MS);
  await act(() => vi.advanceTimersByTime(30_500));
  expect(result.current).toBe(MIDNIGHT - MINUTE_MS);

  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  // Replacing the property sends no event, so the test sends it by hand.
  const turn = () => act(() => void document.dispatchEvent(new Event('visibilitychange')));
  await turn();
  // The clock runs on to 00:04 while the tick stays at 23:59. Showing the window again renews it
  // at once, without waiting for the next minute.
  await act(() => vi.advanceTimersByTime(5 * MINUTE_MS));
  expect(result.current).toBe(MIDNIGHT - MINUTE_MS);
  visibility.mockReturnValue('visible');
  await turn();
  expect(result.current).toBe(MIDNIGHT + 4 * MINUTE_MS);
});

test("outside components: the branch's zone before the employee's before the gym's; only an unknown gym has no today", async () => {
  // The three zones differ, so the answer tells which gym it came from.
  await openTestReplica({
    gyms: [
      { id: 'g1', timezone: 'America/Mexico_City' },
      { id: 'g2', timezone: 'America/Cancun' },
      { id: 'g3', timezone: 'America/Tijuana' },
    ],
    branches: [{ id: 'b', gym_id: 'g2' }],
    employees: [{ id: 'e', gym_id: 'g3' }],
  });
  expect(await readTimeZoneFor({ branchId: 'b', employeeId: 'e' })).toBe('America/Cancun');
  // An unknown branch doesn't end the search: the employee's gym is asked next.
  expect(await readTimeZoneFor({ branchId: 'unknown', employeeId: 'e' })).toBe('America/Tijuana');
  expect(await readTimeZoneFor({})).toBe('America/Mexico_City');
  expect(await readTodayInGymZone()).toBe('2025-03-10');
  // Null and not a day in the default zone, unlike the other readers.
  expect(await readTodayForGym('unknown')).toBeNull();
});
