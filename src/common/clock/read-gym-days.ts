/** The gym's zone and today for code outside components. Only `readTodayForGym` ever says that it doesn't know. */
import { type DayString, todayInZone } from '../days/calendar-days';
import {
  GYM_ZONE_BY_BRANCH_QUERY,
  GYM_ZONE_BY_EMPLOYEE_QUERY,
  GYM_ZONE_BY_ID_QUERY,
  GYM_ZONE_QUERY,
} from '../days/gym-zone-queries';
import { DEFAULT_TIME_ZONE, normalizeTimeZone } from '../days/time-zones';
import { readRow } from '../replica/read-rows';

/** Null when no gym was found or the read failed. */
async function readZone(sql: string, id?: string): Promise<string | null> {
  try {
    const gym = await readRow(sql, id === undefined ? [] : [id]);
    return gym ? normalizeTimeZone(gym.timezone) : null;
  } catch {
    return null;
  }
}

export async function readGymTimeZone(): Promise<string> {
  return (await readZone(GYM_ZONE_QUERY)) ?? DEFAULT_TIME_ZONE;
}

export interface ZoneOwner {
  branchId?: string | null;
  employeeId?: string | null;
}

/** The zone of the branch's gym, else of the employee's, else of the replica's gym. */
export async function readTimeZoneFor({ branchId, employeeId }: ZoneOwner): Promise<string> {
  return (
    (branchId && (await readZone(GYM_ZONE_BY_BRANCH_QUERY, branchId))) ||
    (employeeId && (await readZone(GYM_ZONE_BY_EMPLOYEE_QUERY, employeeId))) ||
    readGymTimeZone()
  );
}

export async function readTodayInGymZone(): Promise<DayString> {
  return todayInZone(await readGymTimeZone());
}

export async function readTodayFor(owner: ZoneOwner): Promise<DayString> {
  return todayInZone(await readTimeZoneFor(owner));
}

export async function readTodayForGym(gymId: string): Promise<DayString | null> {
  const zone = await readZone(GYM_ZONE_BY_ID_QUERY, gymId);
  return zone && todayInZone(zone);
}
