/** What every generator of demo data uses: random numbers, the gym's calendar, and ways to write rows. */
import { randomUUID } from 'node:crypto';
import {
  addDaysToDay,
  daysBetween,
  dayStringInZone,
  zonedDayStartUtc,
  type DayString,
} from '@/common/days/calendar-days';
import { DEFAULT_TIME_ZONE, MINUTE_MS } from '@/common/days/time-zones';
import { formatPhone } from '@/common/text/phone';
import type { TableDefinition } from '@main/powersync/tables/define-table';
import type { Bookkeeper } from '../core/bookkeeper';
import type { RowInput } from '../core/rows';
import type { Store } from '../core/store';
import { Random } from './random';

const ZONE = DEFAULT_TIME_ZONE;
const SEED = 20_240_117;

/** The demo gym's day of an instant. */
export const demoDay = (instant: number): DayString => dayStringInZone(instant, ZONE);

export class DemoBuilder {
  readonly store: Store;
  readonly random: Random;
  readonly now: number;
  /** The gym already has its records up to this instant; 0 for a new gym. */
  readonly since: number;
  readonly today: DayString;
  readonly gymId: string;
  /** The time of the event that is being written. */
  #moment: number;
  readonly #phones = new Set<string>();

  /** With `existing`, adds to a gym that was generated earlier. */
  constructor(store: Store, now: number, existing?: { gymId: string; since: number }) {
    this.store = store;
    this.now = now;
    this.since = existing?.since ?? 0;
    this.random = new Random(SEED + this.since);
    this.#moment = now;
    this.today = demoDay(now);
    this.gymId = existing?.gymId ?? this.newId();
  }

  /** A new gym has the same ids every time. Seeded ids added later could repeat one of them. */
  newId(): string {
    return this.since === 0 ? this.random.uuid() : randomUUID();
  }

  /** Fills an empty store. Rows get seeded ids, and the time of their event as default timestamps. */
  fill(work: () => void): void {
    this.store.fill({ newId: () => this.newId(), now: () => new Date(this.#moment).toISOString() }, work);
  }

  /** Runs the service's own bookkeeping as that user and at that time. */
  book<T>(userId: string, at: string, write: (keeper: Bookkeeper) => T): T {
    this.#moment = Date.parse(at);
    const clock = { now: () => this.#moment, iso: () => new Date(this.#moment).toISOString() };
    const result = write({ store: this.store, clock, session: { gymId: this.gymId, userId } });
    this.#moment = this.now;
    return result;
  }

  /** Inserts a row of the gym and returns its id. `updated_at` follows `created_at`. */
  add<T extends TableDefinition>(table: T, values: RowInput<T>): string {
    const { created_at } = values as { created_at?: string };
    return this.store.insert(table, {
      ...('gym_id' in table.columns && { gym_id: this.gymId }),
      ...(created_at && { updated_at: created_at }),
      ...values,
    });
  }

  /** A unique number that belongs to nobody: real ones never have a 0 after the area code. */
  phone(): string {
    const phone = formatPhone(`4420${this.random.int(100_000, 999_999)}`);
    if (this.#phones.has(phone)) return this.phone();
    this.#phones.add(phone);
    return phone;
  }

  /** Days before today; a negative number gives a future day. */
  daysAgo(days: number): DayString {
    return addDaysToDay(this.today, -days);
  }

  /** The days that still lack records, oldest first and ending today, going back at most `limit` days. */
  daysToFill(limit: number): DayString[] {
    const first = Math.min(limit, daysBetween(demoDay(this.since), this.today));
    return Array.from({ length: first + 1 }, (_, index) => this.daysAgo(first - index));
  }

  /** An instant of a day of the gym, "18:30" or minutes after midnight. */
  at(day: DayString, time: string | number): string {
    const minutes = typeof time === 'number' ? time : Number(time.slice(0, 2)) * 60 + Number(time.slice(3, 5));
    return new Date(zonedDayStartUtc(day, ZONE) + Math.round(minutes * MINUTE_MS)).toISOString();
  }

  /** Like `at`, for something that has already happened: a future time becomes now. */
  atOrNow(day: DayString, time: string | number): string {
    const instant = this.at(day, time);
    return this.isPast(instant) ? instant : new Date(this.now).toISOString();
  }

  /** Minutes from today's midnight to the instant; negative for an earlier day. */
  minuteOfToday(instant: number): number {
    return (instant - zonedDayStartUtc(this.today, ZONE)) / MINUTE_MS;
  }

  isPast(instant: string): boolean {
    return Date.parse(instant) <= this.now;
  }

  /** Whether that whole minute lies between `since` and `now`, so that an event in it is to be written. */
  isToFill(day: DayString, minute: number): boolean {
    const start = zonedDayStartUtc(day, ZONE) + minute * MINUTE_MS;
    return start >= this.since && start + MINUTE_MS <= this.now;
  }
}
