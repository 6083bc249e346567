/** How long a plan lasts, in words. */
import { countOf } from '@/common/text/counts';

const UNITS: [days: number, one: string, many: string][] = [
  [365, 'año', 'años'],
  [30, 'mes', 'meses'],
  [7, 'semana', 'semanas'],
  [1, 'día', 'días'],
];

/** "2 meses" for 60 days and more. */
export function durationLabel(days: number): string {
  const [length, one, many] = UNITS.find(([least]) => days >= least) ?? UNITS.at(-1)!;
  return countOf(Math.floor(days / length), one, many);
}

const PERIOD_NAMES: Readonly<Record<number, string>> = { 7: 'Semanal', 30: 'Mensual', 365: 'Anual' };

/** The short form beside a plan's name. */
export function formatPlanDuration(days: number): string {
  const inMonths = days >= 30 && days < 365;
  return PERIOD_NAMES[days] ?? (inMonths ? countOf(Math.floor(days / 30), 'Mes', 'Meses') : `${days} días`);
}
