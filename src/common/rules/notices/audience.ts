/** Who would receive a notice through the member app, as the server answers it. */

export type SkipReason = 'NO_NUBO_LINK' | 'QUOTA_EXHAUSTED' | 'NOT_IN_GYM';

/** Each follows a count. */
export const SKIP_REASON_LABELS: Record<SkipReason, string> = {
  NO_NUBO_LINK: 'que no tienen Nubo vinculado',
  QUOTA_EXHAUSTED: 'que ya recibieron sus avisos de esta semana',
  NOT_IN_GYM: 'que no pertenecen a este gimnasio',
};

export interface AnnouncementAudiencePreview {
  /** User ids. */
  eligible: string[];
  total: number;
  skipped: Partial<Record<SkipReason, number>>;
  /** When the first of those held back by the quota may receive again. */
  quotaResetsAt: string | null;
  /** More are eligible than one send may carry: `eligible` has only the first. */
  truncated: boolean;
}
