/** Stored instants on this computer's clock: for what happened on computers, not on the gym's calendar. */
import { formatDayTime, parseDateTime } from './date-texts';

/** "09/03/2025 14:30"; a text that is no date stays as it is. */
export function formatComputerTime(stored: string): string {
  const date = parseDateTime(stored);
  return date ? formatDayTime(date) : stored;
}
