/** The gym's time zone for screens: live, so that a change on the server reaches them without a reload. */
import { GYM_ZONE_QUERY } from '../days/gym-zone-queries';
import { DEFAULT_TIME_ZONE, normalizeTimeZone } from '../days/time-zones';
import { useRecord } from '../replica/use-rows';

export interface GymTimeZoneState {
  zona: string;
  /** False while the zone may still turn out to be another one: not read yet, or the gym hasn't been synced yet. */
  lista: boolean;
}

export function useGymTimeZoneState(): GymTimeZoneState {
  const { data: gym, error } = useRecord<{ timezone: string | null }>(['common', 'gym-timezone'], GYM_ZONE_QUERY);
  return {
    zona: gym ? normalizeTimeZone(gym.timezone) : DEFAULT_TIME_ZONE,
    lista: Boolean(gym || error),
  };
}

export function useGymTimeZone(): string {
  return useGymTimeZoneState().zona;
}
