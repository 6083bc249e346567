/*
 * Reads the gym's sending hours from the replica and fills each missing bound from the defaults.
 * The query waits for a gym id.
 */
import type { QueryKey } from '@/common/query-keys';
import { useRecord } from '@/common/replica/use-rows';
import { type AnnouncementWindow, DEFAULT_ANNOUNCEMENT_WINDOW } from '@/common/rules/notices/announcement-guard';
import { useGymContext } from '@/common/session/use-gym-context';

/**
 * Saving the window writes its result under this same key, so both sides must build it here.
 */
export const announcementWindowKey = (gymId: string | null): QueryKey => ['announcementWindow', gymId];

export interface AnnouncementWindowRow {
  announcementWindowStart: number | null;
  announcementWindowEnd: number | null;
}

/** The hours in which the gym sends notices. A bound that can't be read has its default. */
export function useAnnouncementWindow(): AnnouncementWindow & { isRead: boolean } {
  const { gymId } = useGymContext();
  const { data: row } = useRecord<AnnouncementWindowRow>(
    announcementWindowKey(gymId),
    `SELECT announcement_window_start, announcement_window_end FROM "GYM_CONFIGURATIONS"
     WHERE gym_id = ? AND deleted_at IS NULL LIMIT 1`,
    [gymId],
    { enabled: Boolean(gymId) },
  );
  // Each bound falls back by itself, and only when null or undefined: a stored 0 stays 0 and
  // doesn't become the default.
  return {
    start: row?.announcementWindowStart ?? DEFAULT_ANNOUNCEMENT_WINDOW.start,
    end: row?.announcementWindowEnd ?? DEFAULT_ANNOUNCEMENT_WINDOW.end,
    isRead: row !== undefined,
  };
}
