/** What the log of a purchase or maintenance order holds beside an event's text. */

export type EventData = Readonly<Record<string, unknown>>;

export const isEventData = (value: unknown): value is EventData =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Unreadable data counts as none: the entry still shows. */
export function eventDataOf(data: unknown): EventData {
  if (typeof data !== 'string') return isEventData(data) ? data : {};
  try {
    const parsed: unknown = JSON.parse(data);
    return isEventData(parsed) ? parsed : {};
  } catch {
    return {};
  }
}

/** Trimmed; null for a blank text and for anything else. */
export const textIn = (value: unknown): string | null => (typeof value === 'string' && value.trim()) || null;
