/** The notices sent from this computer in the last 24 hours, so that nobody is told the same thing twice. */
import { create } from 'zustand';
import { createJSONStorage, persist } from 'zustand/middleware';
import { DAY_MS } from '@/common/days/time-zones';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { isPreviewActive } from '@/common/preview/preview-writes';
import { windowStorage } from '@/common/session/text-storage';

export type AnnouncementChannel = 'nubo' | 'whatsapp';

export interface RecentAnnouncement {
  userId: string;
  sentAt: string;
  channel: AnnouncementChannel;
}

const RECENT_ANNOUNCEMENT_WINDOW_MS = DAY_MS;
const MAX_RECENT_ANNOUNCEMENTS = 40;

function pruneRecentAnnouncements(list: readonly RecentAnnouncement[]): RecentAnnouncement[] {
  const limit = Date.now() - RECENT_ANNOUNCEMENT_WINDOW_MS;
  return list
    .filter(({ sentAt }) => (leerMarcaDeTiempo(sentAt) ?? -Infinity) >= limit)
    .slice(0, MAX_RECENT_ANNOUNCEMENTS);
}

export function lastAnnouncementFor(list: readonly RecentAnnouncement[], userId: string): RecentAnnouncement | null {
  return pruneRecentAnnouncements(list).find((entry) => entry.userId === userId) ?? null;
}

interface RecentAnnouncementsState {
  /** Newest first. */
  recent: RecentAnnouncement[];
  record: (entry: RecentAnnouncement) => void;
  lastFor: (userId: string) => RecentAnnouncement | null;
}

function entriesOf(stored: unknown): RecentAnnouncement[] {
  const list = (stored as { recent?: unknown } | undefined)?.recent;
  return Array.isArray(list) ? list.filter((entry) => typeof entry?.sentAt === 'string') : [];
}

export const useRecentAnnouncementsStore = create<RecentAnnouncementsState>()(
  persist(
    (set, get) => ({
      recent: [],
      record(entry) {
        if (!isPreviewActive()) set({ recent: pruneRecentAnnouncements([entry, ...get().recent]) });
      },
      lastFor: (userId) => lastAnnouncementFor(get().recent, userId),
    }),
    {
      name: 'announcement-recent-storage',
      version: 1,
      // A full storage must not make a notice that was sent look failed.
      storage: createJSONStorage(() => windowStorage),
      partialize: ({ recent }) => ({ recent }),
      migrate: () => ({ recent: [] }),
      merge: (stored, current) => ({ ...current, recent: entriesOf(stored) }),
    },
  ),
);

/** Setting the state also stores the shorter list. */
function dropExpired() {
  const { recent } = useRecentAnnouncementsStore.getState();
  const kept = pruneRecentAnnouncements(recent);
  if (kept.length < recent.length && !isPreviewActive()) useRecentAnnouncementsStore.setState({ recent: kept });
}

// The first load has finished by now: it is synchronous.
dropExpired();
useRecentAnnouncementsStore.persist.onFinishHydration(dropExpired);
