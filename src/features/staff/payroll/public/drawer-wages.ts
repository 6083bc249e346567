/** Wages paid from a cash drawer, as the session's figures and its cut name them. */
import { esDiaValido } from '@/common/days/calendar-days';
import { timeOfDayInZone } from '@/common/days/clock-times';
import { parseDateTime, formatDayLocale } from '@/common/days/date-texts';
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { fromCents, type Pesos, sumCents, sumMoney, toCents } from '@/common/money/cents';
import type { SqlRow } from '@main/bridge/types/db.types';

/** One parameter: the session. */
export const SESSION_WAGE_OUTS_SQL = `
  SELECT t.id, t.amount, t.reason, t.date_time, p.id AS payout_id, p.period_start, p.period_end, p.total_amount,
    p.suggested_amount, p.adjustments, p.difference_reason, e.full_name, e.position_name
  FROM cash_register_transactions t
  LEFT JOIN cash_payroll_payouts p ON p.id = t.related_payroll_payout_id AND p.deleted_at IS NULL
  LEFT JOIN cash_payable_employees e ON e.id = p.employee_id AND e.deleted_at IS NULL
  WHERE t.session_id = ? AND t.transaction_type = 'CASH_OUT' AND t.related_payroll_payout_id <> '' AND t.deleted_at IS NULL
  ORDER BY ${expresionDeInstante('t.date_time', 'DESC')}`;

export interface DrawerPayrollLine {
  id: string;
  /**
   * Empty when the join found no payout that still exists.
   */
  payoutId: string;
  /** "Sueldo · " and the name, where it is known. */
  concepto: string;
  positionName: string | null;
  periodStart: string | null;
  periodEnd: string | null;
  /** What left the drawer. */
  amount: Pesos;
  /** What was agreed. */
  totalAmount: Pesos | null;
  /** Paid beyond the suggestion and the corrections of days already paid. */
  diferencia: Pesos | null;
  differenceReason: string | null;
  dateTime: string;
}

/**
 * Put before the name when a row is mapped and cut off again by wageConceptName, so both must use
 * this one text.
 */
const PREFIX = 'Sueldo · ';

const textOrNull = (value: unknown) => (typeof value === 'string' && value.trim() !== '' ? value : null);
/**
 * Number turns null and an empty text into 0, so these are caught first: an unknown amount must
 * stay unknown and not become a wage of zero.
 */
const numberOrNull = (value: unknown) =>
  value === null || value === undefined || value === '' || !Number.isFinite(Number(value)) ? null : Number(value);

/** What corrections of earlier days added to the wage, in cents. */
function paidCorrections(adjustments: unknown) {
  // Anything unreadable counts as no corrections. A null column becomes the text "null", which
  // parses but is no list, and broken JSON ends in the catch.
  try {
    const entries: unknown = JSON.parse(String(adjustments));
    if (!Array.isArray(entries)) return 0;
    // An entry from 30000 to 42000 adds 12000 cents; a discarded one adds nothing, and a missing
    // bound counts as 0.
    return sumCents(
      entries.map((entry: { c_from?: number; c_to?: number; descartado?: boolean } | null) =>
        entry?.descartado ? 0 : (entry?.c_to ?? 0) - (entry?.c_from ?? 0),
      ),
    );
  } catch {
    return 0;
  }
}

/**
 * The payout and the employee come from left joins and may be null. The concept then falls back to
 * the reason of the movement, and at last to a plain "Sueldo". The difference needs both total and
 * suggestion: 1400 agreed, 1200 suggested and 120 of corrections leave 80. It is worked out in
 * cents to avoid rounding errors of decimals.
 */
export function mapDrawerPayrollRow(row: SqlRow): DrawerPayrollLine {
  const name = textOrNull(row.full_name);
  const total = numberOrNull(row.total_amount);
  const suggested = numberOrNull(row.suggested_amount);
  return {
    id: String(row.id),
    payoutId: textOrNull(row.payout_id) ?? '',
    concepto: name ? PREFIX + name : (textOrNull(row.reason) ?? 'Sueldo'),
    positionName: textOrNull(row.position_name),
    periodStart: textOrNull(row.period_start),
    periodEnd: textOrNull(row.period_end),
    amount: Math.abs(numberOrNull(row.amount) ?? 0),
    totalAmount: total,
    diferencia:
      total === null || suggested === null
        ? null
        : fromCents(toCents(total) - toCents(suggested) - paidCorrections(row.adjustments)),
    differenceReason: textOrNull(row.difference_reason),
    dateTime: textOrNull(row.date_time) ?? '',
  };
}

export const sumWagePayouts = (lines: readonly DrawerPayrollLine[]): Pesos =>
  sumMoney(lines.map(({ amount }) => amount));

/**
 * A concept that came from the reason has no prefix and is returned whole.
 */
export const wageConceptName = ({ concepto }: DrawerPayrollLine): string =>
  concepto.startsWith(PREFIX) ? concepto.slice(PREFIX.length) : concepto;

const DAY_AND_MONTH: Intl.DateTimeFormatOptions = { day: 'numeric', month: 'short' };

/** "1 – 15 mar", "28 feb – 3 mar", "28 dic 2024 – 3 ene 2025". */
export function formatPayPeriodRange(start: string, end: string): string {
  // Texts that are no valid days are shown as they are, since they can't be formatted.
  if (!esDiaValido(start) || !esDiaValido(end)) return `${start} – ${end}`;
  // The year appears only when the period crosses into another one, and then on both ends.
  const options =
    start.slice(0, 4) === end.slice(0, 4) ? DAY_AND_MONTH : { ...DAY_AND_MONTH, year: 'numeric' as const };
  const last = formatDayLocale(end, options);
  if (start === end) return last;
  const isOneMonth = start.slice(0, 7) === end.slice(0, 7);
  // Within one month the start is only its day number, and Number drops the zero of "01".
  // Otherwise it is formatted like the end.
  return `${isOneMonth ? Number(start.slice(8)) : formatDayLocale(start, options)} – ${last}`;
}

/** "Recepcionista · 1 – 15 mar · 18:40 · «Bono»" */
export function describeWagePayout(line: DrawerPayrollLine, zone: string): string {
  const { positionName, periodStart, periodEnd, dateTime, differenceReason } = line;
  const paidAt = parseDateTime(dateTime);
  // Parts that are null or empty are filtered out before joining, so no separator is left without
  // text.
  return [
    positionName,
    periodStart && periodEnd && formatPayPeriodRange(periodStart, periodEnd),
    paidAt && timeOfDayInZone(paidAt, zone),
    differenceReason && `«${differenceReason}»`,
  ]
    .filter(Boolean)
    .join(' · ');
}
