/**
 * Days already paid from the drawer whose attendance changed afterwards. Each is computed again with the rate, the rules
 * and the week of the payout that paid it; what grew is offered to the next payout.
 */
import { addDaysToDay, type DayString, esDiaValido } from '@/common/days/calendar-days';
import type { Instant } from '@/common/days/time-zones';
import { type Cents, type Pesos, sumCents, toCents } from '@/common/money/cents';
import { parseJsonList } from '@/common/powersync/rows';
import { isJsonObject } from '@/common/text/json-values';
import { isUuid } from '@/common/text/uuid';
import { recordOf } from '@main/powersync/tables/rows';
import { cashPayrollPayouts } from '@main/powersync/tables/staff.tables';
import type { DatedAttendance, DayPayRules } from './period-pay';
import type { ScheduleSlot } from './schedules';
import {
  type CashPayPeriod,
  computeWageSuggestion,
  paidDaysBy,
  parseFrozenSchedules,
  parsePayRules,
  type PayoutDayBasisEntry,
  type PayRules,
  periodDays,
  type WageSuggestion,
} from './wage-suggestion';

/** A correction can be paid for this long after the end of its period. */
export const ADJUSTMENT_WINDOW_DAYS = 31;
/**
 * A candidate whose last day is at most this many days away is marked as its last call.
 */
const ADJUSTMENT_LAST_CALL_DAYS = 7;
export const MAX_ADJUSTMENT_REASON_LENGTH = 300;

/** The correction of one paid day, as a payout stores it: minutes and cents before and after. */
export interface PayoutAdjustmentEntry {
  payout_id: string;
  d: DayString;
  m_from: number;
  m_to: number;
  c_from: Cents;
  c_to: Cents;
  /** Never to be paid. */
  descartado?: true;
  motivo?: string;
}

/**
 * Anything but text becomes an empty reason, which the callers then leave out of the entry.
 */
const reasonOf = (text: unknown) =>
  typeof text === 'string' ? text.trim().slice(0, MAX_ADJUSTMENT_REASON_LENGTH) : '';

/**
 * Checks the form of an entry, not whether its numbers make sense together: that is left to
 * `isValidAdjustment`. The id is stored in lower case so that it matches the keys of
 * `adjustmentKey`.
 */
export function parseAdjustmentEntry(value: unknown): PayoutAdjustmentEntry | null {
  if (!isJsonObject(value)) return null;
  const { payout_id, d, m_from, m_to, c_from, c_to, descartado } = value;
  if (!isUuid(payout_id) || !esDiaValido(d)) return null;
  // `Number.isFinite` converts nothing, so a number stored as text is refused too; the casts below
  // rely on that.
  if (![m_from, m_to, c_from, c_to].every(Number.isFinite)) return null;
  const motivo = reasonOf(value.motivo);
  return {
    payout_id: payout_id.toLowerCase(),
    d,
    m_from: m_from as number,
    m_to: m_to as number,
    c_from: c_from as number,
    c_to: c_to as number,
    ...(descartado === true && { descartado }),
    ...(motivo && { motivo }),
  };
}

/**
 * Minutes and cents must both have grown. 480 to 510 minutes with the same cents is no correction,
 * and neither is a day that lost time.
 */
export const isValidAdjustment = ({ m_from, m_to, c_from, c_to }: PayoutAdjustmentEntry): boolean =>
  [m_from, m_to, c_from, c_to].every(Number.isInteger) && m_from >= 0 && c_from >= 0 && m_to > m_from && c_to > c_from;

const parseAdjustments = (entries: readonly unknown[]): PayoutAdjustmentEntry[] =>
  entries.map(parseAdjustmentEntry).filter((entry) => entry !== null);

/** Discarded entries are among them: a discard settles a day as a payment does. */
export const parsePaidAdjustments = (json: string | null | undefined): PayoutAdjustmentEntry[] =>
  parseAdjustments(parseJsonList<{ invalido?: unknown } | null>(json).filter((entry) => !entry?.invalido)).filter(
    isValidAdjustment,
  );

/**
 * A discarded entry counts 0 here, yet stays in the list. With 50000 to 53000 paid and 40000 to
 * 45000 discarded the sum is 3000.
 */
export const sumAdjustmentCents = (entries: readonly PayoutAdjustmentEntry[]): Cents =>
  sumCents(entries.map(({ c_from, c_to, descartado }) => (descartado ? 0 : c_to - c_from)));

/** From a list or its JSON text. */
export const parseDayBasis = (list: unknown): PayoutDayBasisEntry[] =>
  parseJsonList<unknown>(list).flatMap((entry) => {
    if (!isJsonObject(entry)) return [];
    const { d, m, c } = entry;
    // One unreadable entry is dropped by itself and the rest of the list is kept. The day then has
    // no basis, which later reads as 0 minutes and 0 cents.
    return esDiaValido(d) && Number.isInteger(m) && Number.isInteger(c) ? [{ d, m: m as number, c: c as number }] : [];
  });

/**
 * More minutes win, and more cents decide between equal minutes. On a full tie it returns `a`
 * itself; `computeDayAdjustments` compares the result by identity and depends on that.
 */
const betterDayBasis = (a: PayoutDayBasisEntry, b: PayoutDayBasisEntry): PayoutDayBasisEntry =>
  b.m > a.m || (b.m === a.m && b.c > a.c) ? b : a;

/**
 * Changes the map it is given and returns the same one, so callers that must keep theirs pass a
 * copy. Two entries for a day are not added up: the better one stays.
 */
export function mergeDayBasis(
  basis: Map<DayString, PayoutDayBasisEntry>,
  entries: readonly PayoutDayBasisEntry[],
): Map<DayString, PayoutDayBasisEntry> {
  for (const entry of entries) basis.set(entry.d, betterDayBasis(basis.get(entry.d) ?? entry, entry));
  return basis;
}

/** A period that was paid from the drawer, as the server lists it with the employee. */
export interface RecentCashPeriod {
  id: string;
  period_start: DayString;
  period_end: DayString;
  hourly_rate: number | null;
  /** JSON text or its object. */
  pay_rules: unknown;
  days: PayoutDayBasisEntry[];
  overpaid_cents: Cents | null;
}

/**
 * Keeps a missing number apart from 0: a null rate means that the period can't be computed again,
 * while a rate of 0 could be.
 */
const finiteOrNull = (value: unknown): number | null => (Number.isFinite(value) ? (value as number) : null);

export const parseRecentCashPeriods = (json: unknown): RecentCashPeriod[] =>
  parseJsonList<unknown>(json).flatMap((entry) => {
    if (!isJsonObject(entry)) return [];
    const { id, period_start, period_end, hourly_rate, pay_rules, days, overpaid_cents } = entry;
    // Without an id or valid days a period can't be matched or walked through, so it is left out.
    // A missing rate or missing rules don't exclude it here; such a period is reported later in
    // `periodosSinBase`.
    if (typeof id !== 'string' || !esDiaValido(period_start) || !esDiaValido(period_end)) return [];
    return [
      {
        id: id.toLowerCase(),
        period_start,
        period_end,
        hourly_rate: finiteOrNull(hourly_rate),
        pay_rules: pay_rules ?? null,
        days: parseDayBasis(days),
        overpaid_cents: finiteOrNull(overpaid_cents),
      },
    ];
  });

/** A wage paid from the drawer, as the rules read it. */
export interface WagePayoutRecord {
  id: string;
  employeeId: string;
  periodStart: string;
  periodEnd: string;
  totalAmount: Pesos;
  suggestedAmount: Pesos | null;
  hourlyRate: number | null;
  /** JSON texts. */
  payRules: string | null;
  dayBasis: string | null;
  adjustments: string | null;
  differenceReason: string | null;
  voidedAt: string | null;
}

export function wagePayoutRecordOf(row: Readonly<Record<string, unknown>>): WagePayoutRecord {
  const payout = recordOf(cashPayrollPayouts, row);
  return { ...payout, totalAmount: payout.totalAmount ?? 0 };
}

/** Paid beyond the suggestion and the corrections, or below them; null without a suggestion. */
export function payoutDifferenceCents(payout: {
  totalAmount: Pesos | null;
  suggestedAmount: Pesos | null;
  adjustments: string | null;
}): Cents | null {
  // With 1250 pesos paid, 1000 suggested and corrections of 20000 cents, the difference is 125000
  // - 100000 - 20000 = 5000 cents. It is negative when less was paid.
  if (payout.suggestedAmount === null) return null;
  const corrections = sumAdjustmentCents(parseAdjustments(parseJsonList(payout.adjustments)));
  return toCents(payout.totalAmount ?? 0) - toCents(payout.suggestedAmount) - corrections;
}

export type AdjustmentChoice = 'pagar' | 'despues' | 'nunca';
/** By `adjustmentKey`. */
export type AdjustmentChoices = Readonly<Record<string, AdjustmentChoice | undefined>>;

export interface DayAdjustmentCandidate {
  entrada: PayoutAdjustmentEntry;
  /** The hours are an estimate. */
  autoCerrado: boolean;
  /** The last day on which it can be paid. */
  vence: DayString;
  ultimoPlazo: boolean;
}

/**
 * Both sides of a lookup must build the key here, since the lower case is what makes ids from
 * different sources meet.
 */
export const adjustmentKey = (payoutId: string, day: DayString): string => `${payoutId.toLowerCase()}|${day}`;

/**
 * Without a choice of the cashier, a shift that was closed automatically waits, because its hours
 * are an estimate; the others are paid.
 */
export const adjustmentChoice = (
  { entrada, autoCerrado }: DayAdjustmentCandidate,
  choices: AdjustmentChoices,
): AdjustmentChoice => choices[adjustmentKey(entrada.payout_id, entrada.d)] ?? (autoCerrado ? 'despues' : 'pagar');

/** What a payout stores of the candidates, and what it pays for them. */
export function applyAdjustmentChoices(
  { candidatos }: Pick<DayAdjustments, 'candidatos'>,
  choices: AdjustmentChoices,
  reason: string,
): Pick<DayAdjustments, 'entradas' | 'importeCents'> {
  const motivo = reasonOf(reason);
  const entradas = candidatos.flatMap((candidate): PayoutAdjustmentEntry[] => {
    // "despues" stores nothing, so the day can come up again in a later payout. "nunca" stores the
    // entry as discarded: it adds no money, but it raises what the day counts as settled.
    const choice = adjustmentChoice(candidate, choices);
    if (choice === 'despues') return [];
    return [
      choice === 'pagar' ? candidate.entrada : { ...candidate.entrada, descartado: true, ...(motivo && { motivo }) },
    ];
  });
  return { entradas, importeCents: sumAdjustmentCents(entradas) };
}

interface OverpaidPeriod {
  payoutId: string;
  overpaidCents: Cents;
  motivo: string | null;
}

export interface DayAdjustments {
  /** At most one for a day, by day. */
  candidatos: DayAdjustmentCandidate[];
  /** What is paid when the cashier changes nothing. */
  entradas: PayoutAdjustmentEntry[];
  importeCents: Cents;
  /** Of the periods with candidates, so that nobody pays twice. */
  sobrepagos: OverpaidPeriod[];
  /** Payouts that can't be computed again. */
  periodosSinBase: string[];
}

/**
 * One payout brought to a common form from either source. `schedules` is null when the payout
 * froze no week, and `rate` or `rules` are null when they are unknown.
 */
interface PaidPeriod {
  id: string;
  start: DayString;
  end: DayString;
  rate: number | null;
  rules: PayRules | null;
  schedules: ScheduleSlot[] | null;
  basis: Map<DayString, PayoutDayBasisEntry>;
  overpaidCents: Cents | null;
  reason: string | null;
}

type PeriodSpan = Pick<PaidPeriod, 'id' | 'start' | 'end'>;

/** Settles which of two periods that gave a day the same owns it. */
function isLaterPeriod(current: PeriodSpan, candidate: PeriodSpan): boolean {
  // Days are compared as text, which is also their order in time. The id comes last so that the
  // owner doesn't depend on the order in which the periods were read.
  if (candidate.end !== current.end) return candidate.end > current.end;
  if (candidate.start !== current.start) return candidate.start > current.start;
  return candidate.id > current.id;
}

/** The server's list and the payouts of this replica: the newest ones may be in only one of them. */
function paidPeriodsOf(projection: readonly RecentCashPeriod[], payouts: readonly WagePayoutRecord[]): PaidPeriod[] {
  // Collected before the server's list is read, because that list may still contain a payout that
  // this replica already knows as voided.
  const voided = new Set(payouts.filter(({ voidedAt }) => voidedAt).map(({ id }) => id.toLowerCase()));
  const periods = new Map<string, PaidPeriod>();
  for (const { id, period_start, period_end, hourly_rate, pay_rules, days, overpaid_cents } of projection) {
    if (voided.has(id.toLowerCase())) continue;
    periods.set(id.toLowerCase(), {
      id: id.toLowerCase(),
      start: period_start,
      end: period_end,
      rate: hourly_rate,
      rules: parsePayRules(pay_rules),
      schedules: parseFrozenSchedules(pay_rules),
      basis: mergeDayBasis(new Map(), days),
      overpaidCents: overpaid_cents,
      reason: null,
    });
  }
  // Runs second so that a payout of this replica replaces the server's entry of the same id. Where
  // the payout lacks a rate, rules or a week, the server's value fills in, and the bases of both
  // are merged day by day.
  for (const payout of payouts) {
    const { periodStart, periodEnd, payRules, voidedAt } = payout;
    if (voidedAt || !esDiaValido(periodStart) || !esDiaValido(periodEnd)) continue;
    const id = payout.id.toLowerCase();
    const known = periods.get(id);
    periods.set(id, {
      id,
      start: periodStart,
      end: periodEnd,
      rate: finiteOrNull(payout.hourlyRate) ?? known?.rate ?? null,
      rules: parsePayRules(payRules) ?? known?.rules ?? null,
      schedules: parseFrozenSchedules(payRules) ?? known?.schedules ?? null,
      basis: mergeDayBasis(new Map(known?.basis), parseDayBasis(payout.dayBasis)),
      overpaidCents: payoutDifferenceCents(payout),
      reason: payout.differenceReason?.trim() || null,
    });
  }
  return [...periods.values()];
}

/**
 * Works in two passes. The first finds for each past day the one period that gave it the most,
 * with earlier corrections included; the second computes that day again on that period's terms and
 * offers what grew. Finding the owner first keeps a day that lies in two overlapping periods from
 * being offered twice.
 */
export function computeDayAdjustments(input: {
  hoy: DayString;
  proyeccion: readonly RecentCashPeriod[];
  payouts: readonly WagePayoutRecord[];
  /** For payouts that froze no week. */
  horarios: readonly ScheduleSlot[];
  checadas: readonly DatedAttendance[];
  configBase: DayPayRules;
  zona: string;
  now?: Instant;
}): DayAdjustments {
  const { hoy, proyeccion, payouts, horarios, configBase } = input;
  const corrections = new Map<string, PayoutDayBasisEntry>();
  // Corrections of payouts that weren't voided, under the key of the payout they correct and not
  // of the one that paid them. If a day was corrected more than once, the highest result counts.
  for (const { payout_id, d, m_to, c_to } of payouts
    .filter(({ voidedAt }) => !voidedAt)
    .flatMap(({ adjustments }) => parsePaidAdjustments(adjustments))) {
    const key = adjustmentKey(payout_id, d);
    const entry = { d, m: m_to, c: c_to };
    corrections.set(key, betterDayBasis(corrections.get(key) ?? entry, entry));
  }
  // What the employee has already received for the day, which is the mark a new correction must
  // exceed. A day paid at 480 minutes and later corrected to 510 counts as 510, so computing 510
  // again offers nothing. A day that isn't in the basis counts as 0.
  const receivedFrom = (period: PaidPeriod, day: DayString): PayoutDayBasisEntry => {
    const basis = period.basis.get(day) ?? { d: day, m: 0, c: 0 };
    return betterDayBasis(basis, corrections.get(adjustmentKey(period.id, day)) ?? basis);
  };

  const windowStart = addDaysToDay(hoy, -ADJUSTMENT_WINDOW_DAYS);
  const withoutBasis = new Set<string>();
  /** Who paid each day, and what. */
  const owners = new Map<DayString, { period: PaidPeriod; received: PayoutDayBasisEntry }>();
  for (const period of paidPeriodsOf(proyeccion, payouts)) {
    // On 2025-04-10 the window starts on 2025-03-10. A period that ended that day is still read,
    // and its last day to pay is today; one that ended the day before is skipped.
    if (period.end < windowStart) continue;
    const days = periodDays(period.start, period.end);
    if (!days) withoutBasis.add(period.id);
    for (const day of days ?? []) {
      // Today isn't over, so its attendance may still change. Leaving the loop here needs the days
      // in ascending order.
      if (day >= hoy) break;
      const received = receivedFrom(period, day);
      const owner = owners.get(day);
      // A tie is settled apart, by the later period. Without a tie, `betterDayBasis` returns the
      // very object `received` only if it beats the current owner.
      const isTie = owner?.received.m === received.m && owner.received.c === received.c;
      if (
        !owner ||
        (isTie ? isLaterPeriod(owner.period, period) : betterDayBasis(owner.received, received) === received)
      )
        owners.set(day, { period, received });
    }
  }

  const paidDay = paidDaysBy(input.checadas, horarios, input.zona, input.now);
  const candidatos: DayAdjustmentCandidate[] = [];
  const sobrepagos = new Map<string, OverpaidPeriod>();
  // Sorting the days as text puts the candidates in order of date, whichever period they came
  // from.
  for (const day of [...owners.keys()].sort()) {
    const { period, received } = owners.get(day)!;
    const { id, rate, rules, schedules, overpaidCents, reason } = period;
    // Without the rate and rules of the payout the day is reported and not computed with today's
    // settings, which could show a raise in pay as missing hours.
    if (rate === null || !rules) {
      withoutBasis.add(id);
      continue;
    }
    // The payout's own rules override the current settings, and its frozen week comes before
    // today's schedule, so a later change of either doesn't look like a correction.
    const now = paidDay(day, schedules ?? horarios, rate, { ...configBase, ...rules });
    // The same condition as in `isValidAdjustment`, so a stored entry is accepted when it is read
    // back. A day that now counts less is passed over; nothing is taken back.
    if (now.m <= received.m || now.c <= received.c) continue;
    // Counted from the end of the paid period, not from the day the attendance changed.
    const vence = addDaysToDay(period.end, ADJUSTMENT_WINDOW_DAYS);
    candidatos.push({
      entrada: { payout_id: id, d: day, m_from: received.m, m_to: now.m, c_from: received.c, c_to: now.c },
      autoCerrado: now.wasAutoClosed,
      vence,
      ultimoPlazo: vence <= addDaysToDay(hoy, ADJUSTMENT_LAST_CALL_DAYS),
    });
    // Keyed by payout, so a period with several corrected days is listed once.
    if (overpaidCents !== null && overpaidCents > 0)
      sobrepagos.set(id, { payoutId: id, overpaidCents, motivo: reason });
  }
  // With no choices given, the defaults of `adjustmentChoice` decide what is paid.
  return {
    candidatos,
    ...applyAdjustmentChoices({ candidatos }, {}, ''),
    sobrepagos: [...sobrepagos.values()],
    periodosSinBase: [...withoutBasis],
  };
}

/** An employee of the wages tab, as far as the calculation reads them. */
export interface WageEmployee {
  periodo: CashPayPeriod;
  periodosRecientes: readonly RecentCashPeriod[];
  payouts: readonly WagePayoutRecord[];
}

/** The first day whose attendance the suggestion and the corrections need. */
export function earliestAttendanceDay(employee: WageEmployee | null | undefined, today: DayString): DayString {
  // The latest answer possible. It is also the starting value below, so an employee without
  // periods gets a valid day.
  const yesterday = addDaysToDay(today, -1);
  if (!employee) return yesterday;
  // The window is tested against the end of a period, but the result is its start. On 2025-04-10 a
  // period from 2025-03-03 to 2025-03-10 still counts and moves the answer back to 2025-03-03,
  // before the window itself.
  const windowStart = addDaysToDay(today, -ADJUSTMENT_WINDOW_DAYS);
  const starts = [
    employee.periodo.periodStart,
    ...employee.periodosRecientes
      .filter(({ period_end }) => period_end >= windowStart)
      .map(({ period_start }) => period_start),
    ...employee.payouts
      .filter(({ periodEnd, voidedAt }) => !voidedAt && periodEnd >= windowStart)
      .map(({ periodStart }) => periodStart),
  ];
  // Invalid days must go before the comparison, since as text they could sort ahead of real ones.
  return starts.filter(esDiaValido).reduce((earliest, day) => (day < earliest ? day : earliest), yesterday);
}

interface EmployeeWageInput {
  empleado: WageEmployee;
  horarios: readonly ScheduleSlot[];
  checadas: readonly DatedAttendance[];
  config: DayPayRules;
  zona: string;
  now?: Instant;
}

/** Null unless there is something to pay from the drawer. */
export function wageSuggestionFor(input: EmployeeWageInput & { tarifa: number }): WageSuggestion | null {
  const { empleado, ...rest } = input;
  // The state decides before anything is computed, so a period that isn't payable gives null
  // whatever hours it has.
  const { estado, periodStart, periodEnd } = empleado.periodo;
  return estado === 'pagable' ? computeWageSuggestion({ ...rest, periodStart, periodEnd }) : null;
}

/**
 * Renames the employee's data for `computeDayAdjustments`. Unlike the suggestion it doesn't look
 * at the period's state, so old days can be corrected even when the current period isn't payable.
 */
export const dayAdjustmentsFor = ({
  empleado,
  config,
  ...rest
}: EmployeeWageInput & { hoy: DayString }): DayAdjustments =>
  computeDayAdjustments({
    ...rest,
    proyeccion: empleado.periodosRecientes,
    payouts: empleado.payouts,
    configBase: config,
  });
