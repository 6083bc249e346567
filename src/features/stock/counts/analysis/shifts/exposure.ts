/**
 * For how much of a window each person was there, so that a manager knows whom to ask first. It names no culprit, and
 * ranks nobody where the records can't tell people apart.
 */
import { MINUTE_MS } from '@/common/days/time-zones';
import { compareSpanish } from '@/common/text/collation';
import type { CountReconciliation, HarmlessReason } from '../reconcile-difference';
import { type Corroboration, CORROBORATIONS, type ShiftTimeline } from './shift-timeline';

export interface ExposurePerson {
  userId: string;
  userName: string | null;
  /** Of the time in which somebody was there, 0 to 1. Time with several people is shared among them. */
  share: number;
  minutes: number;
  soloMinutes: number;
  /** The strongest seen. */
  corroboration: Corroboration;
  hasOffHoursPresence: boolean;
}

export type ExposureReason =
  | HarmlessReason
  | 'NO_SHIFT_DATA'
  | 'LOW_COVERAGE'
  | 'NO_PEOPLE'
  | 'LATE_SYNCED_SALES'
  | 'WEAK_SEPARATION';

export interface ShiftExposure {
  /** Ranked. */
  people: ExposurePerson[];
  uncoveredHours: number;
  attributableHours: number;
  daysWithoutAnySource: number;
  /** `TIED` lists people without ranking them. */
  signal: 'NONE' | 'TIED' | 'EXPOSURE_ONLY';
  reason: ExposureReason | null;
  hasSeparation: boolean;
}

const LOW_COVERAGE_RATIO = 0.4;
const WEAK_SEPARATION_GAP = 0.15;

function rankPeople({ segments, attributableMinutes }: ShiftTimeline): ExposurePerson[] {
  const people = new Map<string, ExposurePerson>();
  for (const { startMs, endMs, present } of segments) {
    const known = present.filter(({ userId }) => userId);
    const minutes = (endMs - startMs) / MINUTE_MS;
    for (const { userId, userName, corroboration } of known) {
      const person = people.get(userId) ?? {
        userId,
        userName: null,
        share: 0,
        minutes: 0,
        soloMinutes: 0,
        corroboration,
        hasOffHoursPresence: false,
      };
      people.set(userId, person);
      person.userName ||= userName;
      person.minutes += minutes / known.length;
      if (known.length === 1) person.soloMinutes += minutes;
      if (CORROBORATIONS.indexOf(corroboration) > CORROBORATIONS.indexOf(person.corroboration))
        person.corroboration = corroboration;
      person.hasOffHoursPresence ||= corroboration === 'OFF_HOURS_PRESENCE';
    }
  }
  return [...people.values()]
    .map((person) => ({ ...person, share: person.minutes / attributableMinutes }))
    .sort((a, b) => b.share - a.share || compareSpanish(a.userName ?? '', b.userName ?? ''));
}

/** Without a reconciliation there is nothing to ask anybody about. */
export function computeExposure(
  timeline: ShiftTimeline,
  windowDays: number,
  reconciliation: Pick<CountReconciliation, 'signal' | 'reason' | 'flags'> | null,
): ShiftExposure {
  const { attributableMinutes, uncoveredMinutes, daysWithoutAnySource } = timeline;
  const answer = (
    signal: ShiftExposure['signal'],
    reason: ExposureReason | null,
    people: ExposurePerson[] = [],
  ): ShiftExposure => ({
    people,
    uncoveredHours: uncoveredMinutes / 60,
    attributableHours: attributableMinutes / 60,
    daysWithoutAnySource,
    signal,
    reason,
    hasSeparation: signal === 'EXPOSURE_ONLY',
  });

  if (reconciliation?.signal !== 'REVIEW') return answer('NONE', reconciliation?.reason ?? null);
  if (attributableMinutes === 0) return answer('NONE', 'NO_SHIFT_DATA');
  if (windowDays > 0 && daysWithoutAnySource / windowDays > LOW_COVERAGE_RATIO) return answer('NONE', 'LOW_COVERAGE');
  const people = rankPeople(timeline);
  const [first, second] = people;
  if (!first) return answer('NONE', 'NO_PEOPLE');
  if (reconciliation.flags.includes('LATE_SYNCED_SALES')) return answer('TIED', 'LATE_SYNCED_SALES', people);
  if (second && first.share - second.share < WEAK_SEPARATION_GAP) return answer('TIED', 'WEAK_SEPARATION', people);
  return answer('EXPOSURE_ONLY', null, people);
}

/** Where nobody stands out, the order must not suggest otherwise. */
export const peopleInOrder = ({ people, hasSeparation }: ShiftExposure): ExposurePerson[] =>
  hasSeparation ? people : people.toSorted((a, b) => compareSpanish(a.userName ?? '', b.userName ?? ''));
