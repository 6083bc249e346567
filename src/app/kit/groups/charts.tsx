/** Bar, line and ring charts, with ordinary and with difficult data. */
import { MASKED_AMOUNT } from '@/common/money/money-display';
import { BarChart } from '@/common/ui/charts/bar-chart';
import { type ChartValue, MONEY_FORMAT } from '@/common/ui/charts/chart-values';
import { LineChart } from '@/common/ui/charts/line-chart';
import { RingChart } from '@/common/ui/charts/ring-chart';
import { type KitGroup, Section } from '../section';

/** Varied, but the same on every load. */
const vary = (index: number, salt: number) => Math.abs(Math.sin((index + 1) * salt * 12.9898));

/**
 * The sine factor stays between 0 and 1, so cash falls in 4000–8800, card in 6000–12,000 and
 * transfer in 1000–3200. Each column has its own salt, otherwise the three would rise and fall
 * together. Day 1 has a cash factor of about 0.411, giving 4000 + 1972 = 5972.
 */
const DAYS = Array.from({ length: 25 }, (_, index) => ({
  day: index + 1,
  cash: Math.round(4000 + vary(index, 1) * 4800),
  card: Math.round(6000 + vary(index, 2) * 6000),
  transfer: Math.round(1000 + vary(index, 3) * 2200),
}));

/**
 * Day 3 gets the short category '3' and the longer title '3 de diciembre'. Stacked, a day adds up
 * to between 11,000 and 24,000.
 */
const PaymentsByDay = () => (
  <Section title="Cobros por día" note="barras apiladas">
    <BarChart
      stacked
      label="Cobros por día"
      data={DAYS}
      category={({ day }) => String(day)}
      categoryTitle={({ day }) => `${day} de diciembre`}
      format={MONEY_FORMAT}
      series={[
        { name: 'Efectivo', value: (row) => row.cash },
        { name: 'Tarjeta', value: (row) => row.card },
        { name: 'Transferencia', value: (row) => row.transfer },
      ]}
    />
  </Section>
);

/**
 * The Productos tooltip is typed by hand and repeats the amount, so it must be edited together
 * with the value. The longest name sits on the smallest slice, 9800 of 467,440.5, or about 2%.
 */
const IncomeByType = () => (
  <Section title="De dónde vino" note="anillo">
    <RingChart
      label="Ingresos por tipo"
      className="min-h-64"
      format={MONEY_FORMAT}
      slices={[
        { name: 'Membresías', value: 313_200 },
        { name: 'Productos', value: 89_140.5, tooltip: '$89,140.50 (912 ventas)' },
        { name: 'Visitas', value: 41_000 },
        { name: 'Casilleros', value: 14_300 },
        { name: 'Inscripciones a clases especiales de fin de semana y talleres', value: 9800 },
      ]}
    />
  </Section>
);

/**
 * Matched to the typical counts by position, starting at hour 05. It has 15 entries against 18, so
 * it ends at hour 19, and today is undefined for 20, 21 and 22, like a day still in progress.
 */
const TODAY = [14, 33, 68, 45, 36, 31, 18, 16, 17, 16, 23, 33, 58, 81, 68];
/**
 * The index gives the hour: 0 becomes '05' and 17 becomes '22'. Index 13 is hour 18, with 81 today
 * against a typical 76. Inserting a number in the middle of either list shifts all later hours.
 */
const HOURS = [11, 34, 63, 51, 39, 28, 19, 16, 18, 15, 21, 34, 56, 76, 68, 46, 24, 9].map((typical, index) => ({
  hour: String(index + 5).padStart(2, '0'),
  today: TODAY[index],
  typical,
}));

/**
 * The height comes from the caller through className, which is required.
 */
export const ArrivalsChart = ({ className }: { className: string }) => (
  <BarChart
    label="Entradas por hora"
    className={className}
    data={HOURS}
    category={({ hour }) => `${hour} h`}
    series={[{ name: 'Hoy', value: (row) => row.today }]}
    comparison={{ name: 'Día típico', value: (row) => row.typical }}
  />
);

const Arrivals = () => (
  <Section title="Entradas de hoy" note="por hora, contra un sábado típico">
    <ArrivalsChart className="h-40" />
  </Section>
);

/**
 * Object.entries keeps the written order because no key looks like an integer. The same rows are
 * reused under 'Nombres largos' in DIFFICULT, so a change here alters both places.
 */
const POSITIONS = Object.entries({
  Entrenador: 12,
  Recepción: 7,
  Limpieza: 4,
  'Coordinación de clases grupales y eventos': 2,
  Gerencia: 1,
});

const Positions = () => (
  <Section title="Distribución por puesto" note="barras horizontales">
    <BarChart
      horizontal
      label="Empleados por puesto"
      className="h-40"
      data={POSITIONS}
      category={([position]) => position}
      series={[{ name: 'Total', value: ([, count]) => count }]}
    />
  </Section>
);

/**
 * Expenses can exceed gross, which gives the grouped chart its negative bars. For 'ago', gross is
 * about 298,700 and expenses about 395,300, so net is about -96,700.
 */
const MONTHS = ['jul', 'ago', 'sep', 'oct', 'nov', 'dic'].map((month, index) => {
  const [gross, expenses] = [
    Math.round(250_000 + vary(index, 4) * 200_000),
    Math.round(200_000 + vary(index, 5) * 220_000),
  ];
  // Net is taken from the already rounded figures, so it matches the other two exactly.
  return { month, gross, expenses, net: gross - expenses };
});

const Trend = () => (
  <Section title="Tendencia" note="área, línea y línea punteada">
    <LineChart
      label="Tendencia financiera"
      data={MONTHS}
      category={({ month }) => `${month} 2026`}
      format={MONEY_FORMAT}
      series={[
        { name: 'Ingreso bruto', value: (row) => row.gross, look: 'area', color: 'success' },
        { name: 'Ingreso neto', value: (row) => row.net, color: 'chart-1' },
        { name: 'Gastos registrados', value: (row) => row.expenses, look: 'dashed', color: 'danger' },
      ]}
    />
  </Section>
);

const Grouped = () => (
  <Section title="Por mes" note="barras agrupadas, con valores negativos">
    <BarChart
      label="Resultado por mes"
      data={MONTHS}
      category={({ month }) => month}
      format={MONEY_FORMAT}
      series={[
        { name: 'Ingresos', value: (row) => row.gross },
        { name: 'Gastos', value: (row) => row.expenses },
        { name: 'Utilidad', value: (row) => row.net },
      ]}
    />
  </Section>
);

/**
 * Formats in the local time zone, and the dates below are built as local midnights, so the two
 * agree on the day.
 */
const dayOfYear = new Intl.DateTimeFormat('es-MX', { day: 'numeric', month: 'short' });
/**
 * The Date constructor carries extra days into later months: index 31 asks for January 32 and gets
 * February 1. 2026 has 365 days, so the last row is December 31. The base climbs by 20 a day, from
 * 9000 to 16,280, with up to 6000 added. Without the tuple return type, each row would widen to an
 * array of string or number.
 */
const YEAR = Array.from({ length: 365 }, (_, index): [string, number] => [
  dayOfYear.format(new Date(2026, 0, index + 1)),
  Math.round(9000 + index * 20 + vary(index, 6) * 6000),
]);

/**
 * Each key serves as heading, React key and part of both chart labels. The sets probe the scale:
 * all zeros give a maximum of 0, a single point gives no span, and a fully masked set has no
 * number to scale by. 'Una cifra oculta' puts the masked value between real ones, so its
 * neighbours must still draw.
 */
const DIFFICULT: Record<string, [string, ChartValue][]> = {
  'Todo en cero': Object.entries({ lun: 0, mar: 0, mié: 0 }),
  'Un solo punto': [['26 dic', 1500]],
  'Nombres largos': POSITIONS,
  'Un año de días': YEAR,
  'Una cifra oculta': Object.entries({ lun: 900, mar: 1200, mié: MASKED_AMOUNT, jue: 700 }),
  'Todas ocultas': Object.entries({ lun: MASKED_AMOUNT, mar: MASKED_AMOUNT }),
};

/**
 * Each set is drawn as bars and as an area from the same rows. The six sets fill two rows of the
 * three-column grid, and the three rings fill the third: a zero total, a negative slice and a
 * masked slice.
 */
const DifficultData = () => (
  <Section wide title="Datos difíciles">
    <div className="grid grid-cols-3 gap-x-6 gap-y-3">
      {Object.entries(DIFFICULT).map(([name, data]) => {
        // Built outside the JSX, so the category parameter needs its type spelled out; it is taken
        // from the row tuple of data. Both charts spread this object first and then add their own
        // label and series.
        const props = { data, format: MONEY_FORMAT, className: 'h-32', category: ([day]: (typeof data)[0]) => day };
        return (
          <div key={name} className="flex flex-col gap-2">
            <h3 className="font-medium">{name}</h3>
            <BarChart {...props} label={`${name}, barras`} series={[{ name: 'Ventas', value: (row) => row[1] }]} />
            <LineChart
              {...props}
              label={`${name}, área`}
              series={[{ name: 'Ventas', value: (row) => row[1], look: 'area' }]}
            />
          </div>
        );
      })}
      {Object.entries({
        'Anillo en cero': { Completadas: 0, Pendientes: 0 },
        'Anillo con un negativo': { Membresías: 1_250_300, Recargas: -40 },
        'Anillo con una cifra oculta': { Renta: 18_000, Nómina: MASKED_AMOUNT },
      }).map(([label, values]) => (
        <RingChart
          key={label}
          label={label}
          format={MONEY_FORMAT}
          slices={Object.entries(values).map(([name, value]) => ({ name, value }))}
        />
      ))}
    </div>
  </Section>
);

export const group: KitGroup = {
  title: 'Gráficas',
  sections: [PaymentsByDay, IncomeByType, Arrivals, Positions, Trend, Grouped, DifficultData],
};
