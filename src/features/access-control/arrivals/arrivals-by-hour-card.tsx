/** Today's arrivals in each hour, with a line for a typical day. */
import type { DayString } from '@/common/days/calendar-days';
import { twoDigits } from '@/common/days/clock-times';
import { formatDayLocale } from '@/common/days/date-texts';
import { BarChart } from '@/common/ui/charts/bar-chart';
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import type { AfluenciaSummary } from './compute-arrivals';

interface ArrivalsByHourCardProps {
  afluencia: AfluenciaSummary;
  /**
   * The day that `afluencia` was counted for, not simply the current date: the weekday named in
   * the text comes from it, so a mismatch would label the typical line with the wrong day.
   */
  dia: DayString;
}

const TITLE = 'Llegadas por hora';
const BARS = 'Barras: llegadas de hoy (cada persona cuenta una vez, en la hora de su primera entrada).';

export function ArrivalsByHourCard({ afluencia, dia }: ArrivalsByHourCardProps) {
  const { llegadasHoy, tipico } = afluencia;
  const weekday = formatDayLocale(dia, { weekday: 'long' });
  // Spanish weekdays that end in "s" have the same plural, so "martes" stays as it is while
  // "sábado" becomes "sábados".
  const weekdays = weekday.endsWith('s') ? weekday : `${weekday}s`;
  // Without a typical day the sentence takes the singular `weekday`, because "ningún" needs it.
  const line = tipico
    ? `Línea: un día típico, el promedio de los 4 ${weekdays} anteriores.`
    : `Aún no hay día típico: ningún ${weekday} de las 4 semanas anteriores tiene entradas.`;
  // The array index is the hour. Averages are rounded to one decimal, so 0.25 gives
  // Math.round(2.5) / 10 = 0.3. A null `tipico` passes through `&&` as null, and the chart then
  // gets no comparison at all.
  const hours = llegadasHoy.map((today, hour) => ({
    label: twoDigits(hour),
    today,
    typical: tipico && Math.round(tipico[hour]! * 10) / 10,
  }));
  return (
    <Card aria-label={TITLE}>
      <CardHeader className="flex-col">
        <CardTitle>{TITLE}</CardTitle>
        <CardDescription>
          {BARS} {line}
        </CardDescription>
      </CardHeader>
      <CardContent>
        <BarChart
          label={TITLE}
          data={hours}
          category={({ label }) => label}
          categoryTitle={({ label }) => `${label}:00 h`}
          series={[{ name: 'Hoy', value: ({ today }) => today }]}
          comparison={tipico ? { name: 'Día típico', value: ({ typical }) => typical } : undefined}
          className="h-72"
        />
      </CardContent>
    </Card>
  );
}
