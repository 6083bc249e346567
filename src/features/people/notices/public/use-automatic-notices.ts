/** The notices that the server sends by itself: which the gym has switched on, and whether the member app takes them. */
import { useQuery } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { HOUR_MS, MINUTE_MS } from '@/common/days/time-zones';
import type { QueryKey } from '@/common/query-keys';
import { useRecord } from '@/common/replica/use-rows';
import { datosOError } from '@/common/server/server-error';
import { useGymContext } from '@/common/session/use-gym-context';
import { type AutomaticNotices, gymAnnouncementsService } from '../sending/gym-announcements-service';

export const automaticNoticesKey = (gymId: string | null): QueryKey => ['automaticNotices', gymId];

export interface AutomaticNoticesRow {
  membershipReminderEnabled: number | boolean | null;
  birthdayGreetingEnabled: number | boolean | null;
}

interface StoredAutomaticNotices extends AutomaticNotices {
  isLoading: boolean;
  /** False until the stored values are there: the notices then only seem to be on. */
  isRead: boolean;
}

export function useAutomaticNotices(): StoredAutomaticNotices {
  const { gymId } = useGymContext();
  const { data: row, isLoading } = useRecord<AutomaticNoticesRow>(
    automaticNoticesKey(gymId),
    `SELECT membership_reminder_enabled, birthday_greeting_enabled FROM "GYM_CONFIGURATIONS"
     WHERE gym_id = ? AND deleted_at IS NULL ORDER BY ${expresionDeInstante('updated_at')} DESC LIMIT 1`,
    [gymId],
    { enabled: Boolean(gymId) },
  );
  return {
    membershipReminder: Boolean(row?.membershipReminderEnabled ?? true),
    birthdayGreeting: Boolean(row?.birthdayGreetingEnabled ?? true),
    isLoading,
    isRead: row !== undefined,
  };
}

/** A desk that has lost the server for longer stops claiming that the notices are available. */
const TRUSTED_MS = HOUR_MS;

export function useDisponibilidadDeAvisos() {
  const { gymId } = useGymContext();
  const { data, dataUpdatedAt, isLoading } = useQuery({
    queryKey: ['automaticNotices', 'disponibilidad', gymId],
    async queryFn() {
      const answer = await gymAnnouncementsService.getAutomaticNotices();
      return datosOError(answer, 'No se pudo leer el estado de los avisos').partner ?? null;
    },
    enabled: Boolean(gymId),
    staleTime: 60_000,
    refetchInterval: 5 * MINUTE_MS,
    retry: 1,
  });

  const [checkedAt, setCheckedAt] = useState(Date.now);
  const trustedUntil = dataUpdatedAt + TRUSTED_MS;
  useEffect(() => {
    const timer = setTimeout(() => setCheckedAt(Date.now()), trustedUntil + 1000 - Date.now());
    return () => clearTimeout(timer);
  }, [trustedUntil]);

  return { disponibilidad: checkedAt < trustedUntil ? (data ?? null) : null, isLoading };
}
