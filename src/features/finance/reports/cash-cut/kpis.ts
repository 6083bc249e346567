/** The four headline figures of the cut history, and how each went day by day. */
import { type DayString, dayStringInZone } from '@/common/days/calendar-days';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { fromCents, type Pesos, toCents } from '@/common/money/cents';
import { subtractMoney } from '@/common/rules/sales/drawer-cash';
import type { ChangeSense } from '@/common/ui/display/period-change';
import type { CashSessionsRangeSummary } from '@/features/finance/cash-register/public/cash-range-summary';
import { daysOf, type Period } from './period';

/** A sum for each day. Absent when a row belongs to none of them: the line would disagree with the figure. */
type Series = Pesos[] | undefined;

/**
 * Starts each day of the period at 0 and adds the rows to their days, so a day without rows still
 * has its place. Rows may come in any order.
 */
export function dailySeries<Row>(
  rows: readonly Row[],
  dayOf: (row: Row) => DayString | null,
  valueOf: (row: Row) => Pesos,
  period: Period,
): Series {
  // The map keeps its insertion order, so the values come out by day. Null is allowed in the key
  // type only so that an undated row can be looked up; it is not among the keys.
  const cents = new Map<DayString | null, number>(daysOf(period).map((day) => [day, 0]));
  for (const row of rows) {
    const day = dayOf(row);
    const sum = cents.get(day);
    // Catches both a day outside the period and a null one. The test is against undefined because
    // a sum of 0 is valid.
    if (sum === undefined) return undefined;
    // Whole cents keep the sums exact: three rows of 0.1 make 30 cents, then 0.3.
    cents.set(day, sum + toCents(valueOf(row)));
  }
  return [...cents.values()].map(fromCents);
}

/**
 * The day depends on the zone: 05:45 UTC on the 2nd is still the 1st in Mexico City. Text that
 * can't be read gives null.
 */
export function dayOfInstant(text: string, zone: string): DayString | null {
  const instant = leerMarcaDeTiempo(text);
  return instant === null ? null : dayStringInZone(instant, zone);
}

/**
 * Pairs the values by position, so both series must cover the same period. If either is absent, so
 * is the result.
 */
const minus = (series: Series, other: Series): Series =>
  other && series?.map((value, day) => subtractMoney(value, other[day]!));

/**
 * Returns functions so that a KPI computes just the series it asks for, and an undated session
 * spoils only those that use expenses.
 */
function seriesOf({ dateFrom, dateTo, financials, sessionsList }: CashSessionsRangeSummary, zone: string) {
  // A list that is absent counts as empty and yields 0 on each day.
  const { cobros = [], topupCostByDay = [] } = financials;
  const period = { desde: dateFrom, hasta: dateTo };
  const ofDays = <Row extends { day: DayString }>(rows: readonly Row[], valueOf: (row: Row) => Pesos) =>
    dailySeries(rows, ({ day }) => day, valueOf, period);
  const byCard = () => cobros.filter(({ metodo }) => metodo === 'CARD');
  return {
    // The cost of top-ups is taken off both the gross and the net income, day by day: 100
    // collected with a cost of 10 leaves 90.
    paid: (amount: 'income' | 'netIncome') =>
      minus(
        ofDays(cobros, (row) => row[amount]),
        ofDays(topupCostByDay, ({ cost }) => cost),
      ),
    commission: () => ofDays(byCard(), ({ commission }) => commission),
    // A session's whole expense falls on the day it was opened, even if it closed after midnight.
    expense: () =>
      dailySeries(
        sessionsList,
        ({ openedAt }) => dayOfInstant(openedAt, zone),
        ({ totalExpense }) => totalExpense,
        period,
      ),
  };
}

/**
 * `figure` names the total and `serieDelResumen` derives its daily line from the same summary; the
 * two should describe the same amount.
 */
export interface CashCutKpi {
  title: string;
  figure: 'totalIncome' | 'totalCardCommission' | 'totalExpense' | 'balance';
  tone: 'success' | 'warning' | 'danger' | 'accent';
  sentido: ChangeSense;
  serieDelResumen: (summary: CashSessionsRangeSummary, zone: string) => Series;
  description: string;
}

export const CASH_CUT_KPIS: readonly CashCutKpi[] = [
  {
    title: 'Ingreso Bruto Total',
    figure: 'totalIncome',
    tone: 'success',
    sentido: 'subir-es-bueno',
    serieDelResumen: (summary, zone) => seriesOf(summary, zone).paid('income'),
    description: 'Total de ingresos antes de comisiones',
  },
  {
    title: 'Comisiones TPV',
    figure: 'totalCardCommission',
    tone: 'warning',
    sentido: 'neutro',
    serieDelResumen: (summary, zone) => seriesOf(summary, zone).commission(),
    description: 'Comisiones por pagos con tarjeta',
  },
  {
    title: 'Egresos Totales',
    figure: 'totalExpense',
    tone: 'danger',
    sentido: 'bajar-es-bueno',
    serieDelResumen: (summary, zone) => seriesOf(summary, zone).expense(),
    description: 'Devoluciones y retiros de caja',
  },
  {
    title: 'Balance Neto',
    figure: 'balance',
    tone: 'accent',
    sentido: 'subir-es-bueno',
    // For a day with net income of 100, a top-up cost of 10 and expenses of 30, the balance is 100
    // - 10 - 30 = 60.
    serieDelResumen(summary, zone) {
      const { paid, expense } = seriesOf(summary, zone);
      return minus(paid('netIncome'), expense());
    },
    description: 'Ingreso neto menos egresos',
  },
];
