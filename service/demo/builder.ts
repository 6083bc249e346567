/** What every part of the demo gym is built with: chance, the gym's calendar, and the rows that others point to. */
import { addDaysToDay, dayStringInZone, zonedDayStartUtc, type DayString } from '@/common/days/calendar-days';
import { DEFAULT_TIME_ZONE } from '@/common/days/time-zones';
import { formatPhone } from '@/common/text/phone';
import type { TableDefinition } from '@main/powersync/tables/define-table';
import type { Bookkeeper } from '../core/bookkeeper';
import type { RowInput } from '../core/rows';
import type { Store } from '../core/store';
import { Random } from './random';

const ZONE = DEFAULT_TIME_ZONE;
const MINUTE_MS = 60_000;

export class DemoBuilder {
  readonly store: Store;
  readonly random = new Random(20_240_117);
  readonly now: number;
  readonly today: DayString;
  readonly gymId: string;
  /** The moment that is being written down. */
  #moment: number;
  readonly #phones = new Set<string>();

  constructor(store: Store, now: number) {
    this.store = store;
    this.now = now;
    this.#moment = now;
    this.today = dayStringInZone(now, ZONE);
    this.gymId = this.random.uuid();
  }

  /** Fills the store; the demo's rows have seeded ids and the times at which they came about. */
  fill(work: () => void): void {
    this.store.fill({ newId: () => this.random.uuid(), now: () => new Date(this.#moment).toISOString() }, work);
  }

  /** Lets somebody write in the gym's books, as the service would have at that moment. */
  book<T>(userId: string, at: string, write: (keeper: Bookkeeper) => T): T {
    this.#moment = Date.parse(at);
    const clock = { now: () => this.#moment, iso: () => new Date(this.#moment).toISOString() };
    const result = write({ store: this.store, clock, session: { gymId: this.gymId, userId } });
    this.#moment = this.now;
    return result;
  }

  /** A row of the gym; `created_at` is when it came about. */
  add<T extends TableDefinition>(table: T, values: RowInput<T>): string {
    const { created_at } = values as { created_at?: string };
    return this.store.insert(table, {
      ...('gym_id' in table.columns && { gym_id: this.gymId }),
      ...(created_at && { updated_at: created_at }),
      ...values,
    });
  }

  /** A number of the right length that no telephone has: those of the region never go on with a 0. */
  phone(): string {
    const phone = formatPhone(`4420${this.random.int(100_000, 999_999)}`);
    if (this.#phones.has(phone)) return this.phone();
    this.#phones.add(phone);
    return phone;
  }

  /** Days before today; negative ones lie ahead. */
  daysAgo(days: number): DayString {
    return addDaysToDay(this.today, -days);
  }

  /** An instant of a day of the gym, "18:30" or minutes after midnight. */
  at(day: DayString, time: string | number): string {
    const minutes = typeof time === 'number' ? time : Number(time.slice(0, 2)) * 60 + Number(time.slice(3, 5));
    return new Date(zonedDayStartUtc(day, ZONE) + Math.round(minutes * MINUTE_MS)).toISOString();
  }

  /** Like `at`, for what has happened already: today's evening becomes now. */
  atOrNow(day: DayString, time: string | number): string {
    const instant = this.at(day, time);
    return this.isPast(instant) ? instant : new Date(this.now).toISOString();
  }

  isPast(instant: string): boolean {
    return Date.parse(instant) <= this.now;
  }
}
