/** For how many days an expired member stays on a terminal that is running out of room. */
import { gymConfigurations } from '@main/powersync/tables/gym.tables';

export const DEFAULT_RETENTION_DAYS = gymConfigurations.columns.terminal_retention_days.default;
export const MAX_RETENTION_DAYS = 3650;

/** Null unless the text is a whole number of days within the limits, written with digits only. */
export function parseRetentionDays(text: string): number | null {
  const digits = text.trim();
  return /^\d+$/.test(digits) && Number(digits) <= MAX_RETENTION_DAYS ? Number(digits) : null;
}
