/** What the log of a purchase or maintenance order holds beside an event's text. */
import { type JsonObject, readJsonObject } from '../text/json-values';

export type EventData = JsonObject;

/** Unreadable data counts as none: the entry still shows. */
export const eventDataOf = (data: unknown): EventData => readJsonObject(data) ?? {};

/** Trimmed; null for a blank text and for anything else. */
export const textIn = (value: unknown): string | null => (typeof value === 'string' && value.trim()) || null;
