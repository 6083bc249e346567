/** When a machine's next preventive service is due, and how pressing that is. */
import { addDaysToDay, type DayString, daysBetween, dayStringInZone } from '@/common/days/calendar-days';
import { DAY_MS, zoneOffsetMsAt } from '@/common/days/time-zones';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { MAINTENANCE_THRESHOLDS } from '@/common/rules/settings/maintenance-thresholds';

/** Days left at which a machine turns red and amber; both count as reached. */
export interface DueThresholds {
  CRITICAL: number;
  WARNING: number;
}

export type DueState = 'overdue' | 'critical' | 'warning' | 'good';

export interface DueInput {
  id: string;
  name: string;
  maintenanceIntervalDays: number | null;
  /** The last service that somebody typed on the record. */
  baselineMaintenanceAt: string | null;
  lastCompletedAt: string | null;
  createdAt: string | null;
  hasOpenOrder: boolean;
}

export interface EquipmentDueStatus {
  id: string;
  name: string;
  /** From here the cycle runs. */
  lastServiceAt: string | null;
  lastServiceSource: 'order' | 'baseline' | 'created' | null;
  nextDueAt: string | null;
  /** Of the gym's calendar; negative when past. */
  daysUntilDue: number | null;
  /** Null without a schedule. */
  status: DueState | null;
  /** The smaller, the more pressing. */
  urgencyScore: number;
  hasOpenOrder: boolean;
}

/** A machine that is being seen to comes after all that aren't. */
const WITH_OPEN_ORDER = 100_000;
const WITHOUT_SCHEDULE = 1_000_000;

/** A hundred years, in days. Far beyond it, the day that results can no longer be written. */
export const LONGEST_INTERVAL = 36_500;

export const defaultMaintenanceThresholds = (): DueThresholds => ({ ...MAINTENANCE_THRESHOLDS.STATUS_THRESHOLDS });

function daysIn(value: unknown): number | null {
  const days = typeof value === 'string' && value.trim() !== '' ? Number(value) : value;
  return typeof days === 'number' && Number.isFinite(days) && days >= 0 ? Math.trunc(days) : null;
}

export function maintenanceThresholdsFromBranch(critical: unknown, warning: unknown): DueThresholds {
  const defaults = MAINTENANCE_THRESHOLDS.STATUS_THRESHOLDS;
  const CRITICAL = daysIn(critical) ?? defaults.CRITICAL;
  return { CRITICAL, WARNING: Math.max(daysIn(warning) ?? defaults.WARNING, CRITICAL + 1) };
}

/** A machine serviced every three days can't warn fifteen days ahead. */
const thresholdsForInterval = ({ CRITICAL, WARNING }: DueThresholds, interval: number): DueThresholds => ({
  CRITICAL: Math.min(CRITICAL, Math.floor((interval * 15) / 100)),
  WARNING: Math.min(WARNING, Math.floor((interval * 40) / 100)),
});

function lastServiceOf({ lastCompletedAt, baselineMaintenanceAt, createdAt }: DueInput) {
  const order = leerMarcaDeTiempo(lastCompletedAt);
  const baseline = leerMarcaDeTiempo(baselineMaintenanceAt);
  if (baseline !== null && baseline > (order ?? -Infinity)) return { at: baseline, source: 'baseline' as const };
  if (order !== null) return { at: order, source: 'order' as const };
  const created = leerMarcaDeTiempo(createdAt);
  return created === null ? null : { at: created, source: 'created' as const };
}

export function computeDueStatus(
  input: DueInput,
  thresholds: DueThresholds,
  today: DayString,
  zone: string,
): EquipmentDueStatus {
  const { id, name, maintenanceIntervalDays, hasOpenOrder } = input;
  const interval = Math.min(maintenanceIntervalDays ?? 0, LONGEST_INTERVAL);
  const last = interval > 0 ? lastServiceOf(input) : null;
  if (!last)
    return {
      id,
      name,
      lastServiceAt: null,
      lastServiceSource: null,
      nextDueAt: null,
      daysUntilDue: null,
      status: null,
      urgencyScore: WITHOUT_SCHEDULE,
      hasOpenOrder,
    };
  // The same time of day, also when the clocks have changed in between.
  const nextInUtc = last.at + interval * DAY_MS;
  const next = nextInUtc + zoneOffsetMsAt(last.at, zone) - zoneOffsetMsAt(nextInUtc, zone);
  const dueDay = addDaysToDay(dayStringInZone(last.at, zone), interval);
  const daysUntilDue = daysBetween(today, dueDay);
  return {
    id,
    name,
    lastServiceAt: new Date(last.at).toISOString(),
    lastServiceSource: last.source,
    nextDueAt: new Date(next).toISOString(),
    daysUntilDue,
    status: stateAt(daysUntilDue, thresholdsForInterval(thresholds, interval)),
    urgencyScore: daysUntilDue + (hasOpenOrder ? WITH_OPEN_ORDER : 0),
    hasOpenOrder,
  };
}

function stateAt(daysLeft: number, { CRITICAL, WARNING }: DueThresholds): DueState {
  if (daysLeft < 0) return 'overdue';
  if (daysLeft <= CRITICAL) return 'critical';
  return daysLeft <= WARNING ? 'warning' : 'good';
}

/** The most pressing first; equals stay in their order. */
export const rankDueStatuses = (
  inputs: readonly DueInput[],
  thresholds: DueThresholds,
  today: DayString,
  zone: string,
): EquipmentDueStatus[] =>
  inputs
    .map((input) => computeDueStatus(input, thresholds, today, zone))
    .sort((first, second) => first.urgencyScore - second.urgencyScore);

export interface MaintenanceDueSummary {
  overdueCount: number;
  criticalCount: number;
  warningCount: number;
  goodCount: number;
  unscheduledCount: number;
}

export function summarizeDueStatuses(list: readonly EquipmentDueStatus[]): MaintenanceDueSummary {
  const summary = { overdueCount: 0, criticalCount: 0, warningCount: 0, goodCount: 0, unscheduledCount: 0 };
  for (const { status } of list) summary[`${status ?? 'unscheduled'}Count`]++;
  return summary;
}

export function dueLabel(daysUntilDue: number | null): string {
  if (daysUntilDue === null) return 'Sin programa';
  if (daysUntilDue === 0) return 'Vence hoy';
  if (daysUntilDue === 1) return 'Vence mañana';
  if (daysUntilDue === -1) return 'Venció ayer';
  return daysUntilDue > 0 ? `Vence en ${daysUntilDue} días` : `Venció hace ${-daysUntilDue} días`;
}
