/** When an event happened: by the terminal's clock if that is believable, else when it arrived. */
import { esDiaValido, parseDay } from '@/common/days/calendar-days';

/** A terminal that lost its clock starts again years before this. */
export const EVENT_TIME_FLOOR = Date.UTC(2020, 0, 1);
const EVENT_TIME_MAX_AHEAD_MS = 120_000;

export interface NormalizedEventTime {
  /** Milliseconds since the epoch. */
  instant: number;
  isoUtc: string;
  source: 'device' | 'reception';
  /** How long the event waited in the terminal; 0 when that is unknown. */
  backlogMs: number;
  rejectionReason?: 'ausente' | 'no-parseable' | 'muy-antigua' | 'en-el-futuro';
}

/** Terminals send an offset. A time without one is read on this computer's clock, and a date alone as UTC. */
const readTerminalTime = (text: string) => parseDay(esDiaValido(text) ? `${text}T00:00:00Z` : text).getTime();

export function normalizeEventTime(terminalTime: string | undefined, receivedAt: number): NormalizedEventTime {
  const atReception = (rejectionReason: NormalizedEventTime['rejectionReason']): NormalizedEventTime => ({
    instant: receivedAt,
    isoUtc: new Date(receivedAt).toISOString(),
    source: 'reception',
    backlogMs: 0,
    rejectionReason,
  });
  if (!terminalTime) return atReception('ausente');
  const instant = readTerminalTime(terminalTime);
  if (Number.isNaN(instant)) return atReception('no-parseable');
  if (instant < EVENT_TIME_FLOOR) return atReception('muy-antigua');
  if (instant - receivedAt > EVENT_TIME_MAX_AHEAD_MS) return atReception('en-el-futuro');
  return {
    instant,
    isoUtc: new Date(instant).toISOString(),
    source: 'device',
    backlogMs: Math.max(0, receivedAt - instant),
  };
}
