/** The gym's current day and minute for screens, which roll over by themselves. */
import { useCallback, useMemo, useState, useSyncExternalStore } from 'react';
import { addDaysToDay, type DayString, parseDay, todayInZone, zonedDayStartUtc } from '../days/calendar-days';
import { minuteOfDayInZone } from '../days/clock-times';
import { useClockTick } from './use-clock-tick';
import { useGymTimeZone } from './use-gym-time-zone';

/** Timers stand still while the computer sleeps: whoever opens it in the morning must not wait for last night's. */
const LONGEST_WAIT_MS = 60_000;

export function useTodayDateString(): DayString {
  const zone = useGymTimeZone();
  const followClock = useCallback(
    (onChange: () => void) => {
      let timer: ReturnType<typeof setTimeout>;
      const waitForMidnight = () => {
        const midnight = zonedDayStartUtc(addDaysToDay(todayInZone(zone), 1), zone);
        const left = midnight + 1000 - Date.now();
        timer = setTimeout(
          () => {
            onChange();
            waitForMidnight();
          },
          Math.min(left, LONGEST_WAIT_MS),
        );
      };
      waitForMidnight();
      return () => clearTimeout(timer);
    },
    [zone],
  );
  return useSyncExternalStore(followClock, () => todayInZone(zone));
}

/** Today as a date of this computer's calendar, the same object all day long. */
export function useTodayDate(): Date {
  const today = useTodayDateString();
  return useMemo(() => parseDay(today), [today]);
}

/** Minutes since the gym's midnight. */
export function useMinuteOfDay(): number {
  return minuteOfDayInZone(useClockTick(60_000), useGymTimeZone());
}

/** A date the user picks; until then it is today, also after midnight. */
export function useSelectedDate(): [Date, (next: Date | ((current: Date) => Date)) => void] {
  const today = useTodayDate();
  const [chosen, setChosen] = useState<Date | null>(null);
  const choose = useCallback(
    (next: Date | ((current: Date) => Date)) =>
      setChosen((current) => (typeof next === 'function' ? next(current ?? today) : next)),
    [today],
  );
  return [chosen ?? today, choose];
}
