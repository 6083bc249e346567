/** The cashiers' shifts: who works each one, and the opening and closing of its drawer. */
import type { DayString } from '@/common/days/calendar-days';
import { DAY_MS } from '@/common/days/time-zones';
import { UNCLOSED_SESSION_CLAUSE } from '@/common/rules/sales/unclosed-sessions';
import { cashRegisterSessions } from '@main/powersync/tables/cash.tables';
import { countDrawer, cutOf, type CashSession } from '../books/drawer';
import type { Bookkeeper } from '../core/bookkeeper';
import type { DemoBuilder } from './builder';
import { shiftHoursAt, type BranchKey } from './opening-hours';
import type { Cashiers } from './staff';

export interface Shift {
  /** Of its cash session. */
  id: string;
  /** Branch, day and starting minute. */
  key: string;
  branch: BranchKey;
  cashier: string;
  opens: string;
  /** Its last millisecond. */
  ends: string;
}

/** A write that is made at its place in time. */
export interface PlannedEvent {
  at: string;
  by: string;
  write: (keeper: Bookkeeper) => void;
}

/** The shifts that were in progress when the demo was last brought up to date. */
const OPEN_SHIFTS_SETTING = 'demo_open_shifts';
/** A drawer that a user of the demo opened is closed for them after this time. */
const FORGOTTEN_AFTER_MS = DAY_MS;
/** Differences of older cuts have been reconciled. */
const REVIEWED_AFTER_DAYS = 60;

const iso = (instant: number) => new Date(instant).toISOString();

export class Shifts {
  readonly #demo: DemoBuilder;
  readonly #branchIds: Record<BranchKey, string>;
  readonly #cashiers: Cashiers;
  /** Those whose drawer an earlier run opened and that is still open. */
  readonly #continued: Shift[];
  readonly #shifts: Map<string, Shift>;
  readonly #forgotten: CashSession[] = [];
  /** Users with a drawer that they opened themselves: a person may have only one. */
  readonly #unavailable = new Set<string | null>();

  constructor(demo: DemoBuilder, branchIds: Record<BranchKey, string>, cashiers: Cashiers) {
    this.#demo = demo;
    this.#branchIds = branchIds;
    this.#cashiers = cashiers;
    const drawers = demo.store.all<CashSession>(
      `SELECT * FROM cash_register_sessions WHERE ${UNCLOSED_SESSION_CLAUSE} AND deleted_at IS NULL`,
    );
    const saved = JSON.parse(demo.store.setting(OPEN_SHIFTS_SETTING, () => '[]')) as Shift[];
    this.#continued = saved.filter((shift) => drawers.some(({ id, status }) => id === shift.id && status === 'OPEN'));
    this.#shifts = new Map(this.#continued.map((shift) => [shift.key, shift]));
    for (const drawer of drawers) {
      if (this.#continued.some(({ id }) => id === drawer.id)) continue;
      if (demo.now - Date.parse(drawer.opened_at!) > FORGOTTEN_AFTER_MS) this.#forgotten.push(drawer);
      else this.#unavailable.add(drawer.user_id);
    }
  }

  /** The shift that covers that minute; null while the branch is closed. Only shifts asked for here get a drawer. */
  at(branch: BranchKey, day: DayString, minute: number): Shift | null {
    const hours = shiftHoursAt(branch, day, minute);
    if (!hours) return null;
    const key = `${branch} ${day} ${hours.from}`;
    const known = this.#shifts.get(key);
    if (known) return known;
    const demo = this.#demo;
    const opens = Math.max(Date.parse(demo.at(day, hours.from)), demo.since);
    const ends = Date.parse(demo.at(day, hours.to)) - 1;
    // Cancelling a cash sale takes an open drawer of one's own, so the manager always works Centro's current shift.
    // That also leaves the cashier's account free to open a drawer, whatever the hour.
    const isManagers = branch === 'centro' && ends >= demo.now;
    const usual = isManagers ? this.#cashiers.manager : this.#cashiers.of(branch, hours.turn);
    // The evening cashiers have no account to sign in with.
    const cashier = this.#unavailable.has(usual) ? this.#cashiers.of(branch, 'evening') : usual;
    const shift = { id: demo.newId(), key, branch, cashier, opens: iso(opens), ends: iso(ends) };
    this.#shifts.set(key, shift);
    return shift;
  }

  isContinued(shift: Shift): boolean {
    return this.#continued.includes(shift);
  }

  /** Writes the events in time order, each within the opening and closing of its shift's drawer. */
  writeWith(events: readonly PlannedEvent[]): void {
    const demo = this.#demo;
    const shifts = [...this.#shifts.values()];
    const [since, now] = [iso(demo.since), iso(demo.now)];
    const close = (id: string, by: string, at: string): PlannedEvent => ({
      at,
      by,
      write: (keeper) => this.#close(keeper, id),
    });
    // Sorting keeps this order among events of the same instant.
    const all: PlannedEvent[] = [
      ...this.#forgotten.map(({ id, user_id }) => close(id, user_id!, since)),
      // A user of the demo may have gone on selling after the shift's end.
      ...this.#continued.filter(({ ends }) => ends < since).map(({ id, cashier }) => close(id, cashier, since)),
      ...shifts
        .filter((shift) => !this.isContinued(shift))
        .map((shift) => ({ at: shift.opens, by: shift.cashier, write: () => this.#open(shift) })),
      ...events,
      ...shifts
        .filter(({ ends }) => ends >= since && ends < now)
        .map(({ id, cashier, ends }) => close(id, cashier, ends)),
    ];
    for (const { at, by, write } of all.toSorted((a, b) => Number(a.at > b.at) - Number(a.at < b.at)))
      demo.book(by, at, write);
    demo.store.saveSetting(OPEN_SHIFTS_SETTING, JSON.stringify(shifts.filter(({ ends }) => ends >= now)));
  }

  #open({ id, branch, cashier, opens }: Shift) {
    this.#demo.add(cashRegisterSessions, {
      id,
      register_id: 'MAIN-REGISTER',
      user_id: cashier,
      branch_id: this.#branchIds[branch],
      opening_balance: this.#demo.random.pick([500, 500, 500, 800, 1000]),
      opened_at: opens,
      created_at: opens,
    });
  }

  #close(keeper: Bookkeeper, id: string) {
    const { random, store } = this.#demo;
    const drawer = store.find(cashRegisterSessions, id)!;
    const difference = random.weighted([
      [0, 36],
      [random.int(-40, 25), 4],
      [random.int(-250, -60), 0.6],
    ]);
    const counted = Math.max(0, countDrawer(keeper, drawer).expected_closing_balance + difference);
    const closedAt = keeper.clock.iso();
    const isReconciled = difference !== 0 && closedAt < this.#demo.at(this.#demo.daysAgo(REVIEWED_AFTER_DAYS), 0);
    store.update(cashRegisterSessions, id, {
      ...cutOf(keeper, drawer, counted),
      status: isReconciled ? 'RECONCILED' : 'CLOSED',
      closing_notes: difference < -100 ? 'Faltó dinero; se revisa con gerencia' : null,
      reconciled_at: isReconciled ? closedAt : null,
      reconciliation_notes: isReconciled ? 'Revisado con el cajero' : null,
    });
  }
}
