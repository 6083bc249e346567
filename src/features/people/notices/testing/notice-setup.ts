/** What the component tests of notices share. */
import { onTestFinished, vi } from 'vitest';
import type { AnnouncementAudiencePreview } from '@/common/rules/notices/audience';
import { useRecentAnnouncementsStore } from '../public/recent-announcements';

export const PREVIEW = 'POST /gym-announcements/preview';
export const SEND = 'POST /gym-announcements';

export const audience = (eligible: string[], changes: Partial<AnnouncementAudiencePreview> = {}) => ({
  eligible,
  total: eligible.length,
  skipped: {},
  quotaResetsAt: null,
  truncated: false,
  ...changes,
});

/** "21:05" on the gym's clock, on Monday 10 August. Timers stay real. */
export function setGymTime(time: string): void {
  vi.setSystemTime(new Date(`2026-08-10T${time}-06:00`));
  onTestFinished(() => void vi.useRealTimers());
}

/** Noon, and nothing sent from this computer. */
export function startNoticeTest(): void {
  setGymTime('12:00');
  useRecentAnnouncementsStore.setState({ recent: [] });
}

/** As the main process does where the installation has the setting on. */
export function turnOnMemberApp(): void {
  const meta = Object.assign(document.createElement('meta'), { name: 'nubo-gym-announcements', content: 'true' });
  document.head.append(meta);
  onTestFinished(() => meta.remove());
}

export const recentSends = () =>
  useRecentAnnouncementsStore.getState().recent.map(({ userId, channel }) => `${userId} ${channel}`);
