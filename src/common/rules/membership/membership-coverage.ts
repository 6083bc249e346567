/**
 * Where a newly bought membership period goes among those a member has, and which one governs today. The backend creates
 * the periods with it; the desk grants entry with it before they arrive.
 */
import {
  addDaysToDay,
  type DayString,
  daysBetween,
  dayStringInZone,
  esDiaValido,
  todayInZone,
} from '@/common/days/calendar-days';
import { compareInstants, leerMarcaDeTiempo, toIsoInstant } from '@/common/days/timestamps';
import type { MembershipPeriod } from '@main/powersync/tables/row-types';

type PeriodDays = Pick<MembershipPeriod, 'startDate' | 'expirationDate' | 'status'>;

/** Both days included. */
interface CoverageSpan<Period> {
  period: Period;
  start: DayString;
  end: DayString;
}

/** The validity that a paid membership gives until the server's own period arrives. Text order is date order. */
export interface VigenciaProvisional {
  startDate: DayString;
  /** First day of the unbroken coverage that leads into the period. */
  coverageStartDate: DayString;
  expirationDate: DayString;
}

/** The day of a date text; null for a text without one, or with one that no calendar has. */
export function normalizeDay(text: string | null | undefined): DayString | null {
  const day = text?.slice(0, 10);
  if (!esDiaValido(day)) return null;
  return toIsoInstant(day)?.startsWith(day) ? day : null;
}

const later = (a: DayString, b: DayString) => (a > b ? a : b);

function spansOf<Period extends PeriodDays>(
  periods: readonly Period[],
  counts: (status: string) => boolean,
): CoverageSpan<Period>[] {
  return periods
    .flatMap((period) => {
      const [start, end] = [normalizeDay(period.startDate), normalizeDay(period.expirationDate)];
      return start && end && start <= end && counts(period.status) ? [{ period, start, end }] : [];
    })
    .sort((a, b) => a.start.localeCompare(b.start) || b.end.localeCompare(a.end));
}

const occupies = (status: string) => status === 'ACTIVE' || status === 'FROZEN';

/**
 * The spans that follow one another without a free day, from the first on. `known` spans count as joined whatever lies
 * between them: they all cover the same day.
 */
function runOf<Period>(spans: readonly CoverageSpan<Period>[], known: number) {
  let count = known;
  let end = spans.slice(0, known).reduce((latest, span) => later(latest, span.end), '');
  for (let span = spans[count]; span && span.start <= addDaysToDay(end, 1); span = spans[++count])
    end = later(end, span.end);
  return { run: spans.slice(0, count), end };
}

const countWhile = <T>(list: readonly T[], holds: (item: T) => boolean) => {
  const first = list.findIndex((item) => !holds(item));
  return first < 0 ? list.length : first;
};

export interface PlacedPeriod<Period> {
  startDate: DayString;
  expirationDate: DayString;
  /** The other periods afterwards: prepaid ones that would overlap it begin later. */
  periods: Period[];
}

/** After what covers today without a gap, else from today on. Whoever buys 30 days trains until the 30th day after. */
export function placeNewPeriod<Period extends PeriodDays>(
  periods: readonly Period[],
  durationDays: number,
  today: DayString,
): PlacedPeriod<Period> {
  const spans = spansOf(periods, occupies).filter(({ end }) => end >= today);
  const current = countWhile(spans, ({ start }) => start <= today);
  const covered = current > 0 ? runOf(spans, current).end : null;
  const startDate = covered ? addDaysToDay(covered, 1) : today;
  const expirationDate = addDaysToDay(startDate, durationDays);

  const moved = new Map<Period, Period>();
  let last = expirationDate;
  let ahead = spans.filter(({ start }) => start > (covered ?? today));
  while (ahead[0] && ahead[0].start <= addDaysToDay(last, 1)) {
    const { run, end } = runOf(ahead, 1);
    const days = daysBetween(ahead[0].start, addDaysToDay(last, 1));
    if (days > 0)
      for (const span of run)
        moved.set(span.period, {
          ...span.period,
          startDate: addDaysToDay(span.start, days),
          expirationDate: addDaysToDay(span.end, days),
        });
    last = later(last, addDaysToDay(end, days));
    ahead = ahead.slice(run.length);
  }
  return { startDate, expirationDate, periods: periods.map((period) => moved.get(period) ?? period) };
}

type DatedPeriod = PeriodDays & Pick<MembershipPeriod, 'createdAt'>;

function latestOf<Period extends DatedPeriod>(periods: readonly Period[]): Period {
  const expiry = (period: Period) => normalizeDay(period.expirationDate) ?? '';
  const isLater = (a: Period, b: Period) =>
    expiry(a) === expiry(b) ? compareInstants(a.createdAt, b.createdAt) > 0 : expiry(a) > expiry(b);
  return periods.reduce((latest, period) => (isLater(period, latest) ? period : latest));
}

/** Past periods count too, so that a member who renews without a gap keeps their first day. */
function chainCoverageStart(periods: readonly PeriodDays[], governing: PeriodDays, today: DayString): DayString | null {
  const start = normalizeDay(governing.startDate);
  if (!start) return null;
  const counts = (status: string) => status !== 'CANCELLED' && status !== 'PENDING';
  return spansOf(periods, counts)
    .filter((span) => span.start <= start && (span.period.status !== 'EXPIRED' || span.end < today))
    .reverse()
    .reduce((first, span) => (span.start < first && span.end >= addDaysToDay(first, -1) ? span.start : first), start);
}

export interface GoverningPeriod<Period> {
  period: Period;
  coverageStartDate: DayString | null;
}

/** The period that decides the member's status today; null for someone who never had one. */
export function governingPeriod<Period extends DatedPeriod>(
  periods: readonly Period[],
  today: DayString,
): GoverningPeriod<Period> | null {
  if (periods.length === 0) return null;
  const governedBy = (candidates: readonly Period[]) => {
    const period = latestOf(candidates);
    return { period, coverageStartDate: chainCoverageStart(periods, period, today) };
  };

  // A freeze holds everything back, also one that is still to come.
  const frozen = periods.filter(
    ({ status, expirationDate }) => status === 'FROZEN' && (normalizeDay(expirationDate) ?? '') >= today,
  );
  if (frozen.length > 0) return governedBy(frozen);

  const active = spansOf(periods, (status) => status === 'ACTIVE').filter(({ end }) => end >= today);
  if (active[0]) {
    const current = countWhile(active, ({ start }) => start <= today);
    const run = runOf(active, Math.max(1, current)).run.map(({ period }) => period);
    return current > 0 ? governedBy(run) : { period: latestOf(run), coverageStartDate: active[0].start };
  }

  const waiting = periods.filter(({ status }) => status === 'SUSPENDED' || status === 'PENDING');
  return governedBy(waiting.length > 0 ? waiting : periods);
}

export interface MembershipActivationInput {
  historial: readonly MembershipPeriod[];
  /** Of each period sold, in order. */
  durationDays: number | readonly number[];
  /** The sale just made: once its period is in the history, nothing is added to it. */
  saleId?: string | undefined;
  timeZone: string;
  /** By default today in the zone. */
  hoy?: DayString | undefined;
}

/** The member's validity after a sale; null when it doesn't let them in today, as during a freeze. */
export function computeMembershipActivation(input: MembershipActivationInput): VigenciaProvisional | null {
  const { historial, durationDays, saleId, timeZone, hoy = todayInZone(timeZone) } = input;
  let periods = [...historial];
  const isKnown = saleId !== undefined && periods.some((period) => period.saleId === saleId);
  if (!isKnown)
    [durationDays].flat().forEach((days, index) => {
      const { periods: others, startDate, expirationDate } = placeNewPeriod(periods, days, hoy);
      const id = `venta-en-curso-${index}`;
      const createdAt = new Date().toISOString();
      periods = [...others, { id, startDate, expirationDate, status: 'ACTIVE', createdAt, saleId: saleId ?? null }];
    });

  const governing = governingPeriod(periods, hoy);
  if (governing?.period.status !== 'ACTIVE') return null;
  const { period, coverageStartDate } = governing;
  const [startDate, expirationDate] = [normalizeDay(period.startDate), normalizeDay(period.expirationDate)];
  const letsIn = coverageStartDate && coverageStartDate <= hoy && expirationDate && expirationDate >= hoy;
  return startDate && letsIn ? { startDate, coverageStartDate, expirationDate } : null;
}

/** Where the member's current period began: of the periods that cover the day, the latest start. */
export function latestCoveringStart(periods: readonly PeriodDays[], day: DayString): DayString | null {
  return spansOf(periods, occupies).findLast(({ start, end }) => start <= day && end >= day)?.start ?? null;
}

export interface PurchasedPeriod extends PeriodDays {
  /** The instant of its sale. */
  compradoEl: string | null;
}

/** The periods that count and follow one another without a free day, across today. */
function chainCovering<Period extends PeriodDays>(periods: readonly Period[], today: DayString) {
  let spans = spansOf(periods, (status) => status !== 'CANCELLED' && status !== 'PENDING').filter(
    ({ period, end }) => period.status !== 'EXPIRED' || end < today,
  );
  while (spans[0] && spans[0].start <= today) {
    const { run, end } = runOf(spans, 1);
    if (end >= today) return run;
    spans = spans.slice(run.length);
  }
  return [];
}

/**
 * The start of the period that was running when the member last paid, so that an early renewal adds to what they had.
 * Never later than the start of the current period; null without one.
 */
export function purchaseAnchoredStart(
  periods: readonly PurchasedPeriod[],
  today: DayString,
  zone: string,
): DayString | null {
  const current = latestCoveringStart(periods, today);
  const chain = chainCovering(periods, today);
  const purchases = chain.flatMap(({ period }) => leerMarcaDeTiempo(period.compradoEl) ?? []);
  if (!current || purchases.length === 0) return current;
  const bought = dayStringInZone(Math.max(...purchases), zone);
  const running = bought < today && chain.findLast(({ start, end }) => start <= bought && end >= bought);
  return running && running.start < current ? running.start : current;
}
