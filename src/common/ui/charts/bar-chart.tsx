/** Bars side by side or stacked, upright or horizontal. */
import { ChartFrame, type ChartProps, type ChartSeries, type PlottedSeries, plotSeries } from './chart-frame';
import type { ChartLayout } from './chart-layout';
import { isDrawable } from './chart-values';
import { Line } from './line-chart';

/**
 * The union lets the compiler refuse a comparison line on horizontal bars.
 */
type BarChartProps<Row> = ChartProps<Row> & {
  series: readonly ChartSeries<Row>[];
  stacked?: boolean;
} & (
    | { horizontal: true; comparison?: undefined }
    | {
        horizontal?: false;
        /** A dashed line over the bars, such as a typical day. */
        comparison?: ChartSeries<Row>;
      }
  );

export function BarChart<Row>({ series, stacked = false, comparison, ...frame }: BarChartProps<Row>) {
  const plotted = series.map((one, index) => plotSeries(frame.data, one, index));
  // Neutral comes before the spread, so a colour given by the caller wins; dashed comes after it
  // and holds regardless.
  const line = comparison && { ...plotSeries(frame.data, { color: 'neutral', ...comparison }), dashed: true };
  // Computed before drawing, because the frame's extent needs the bar ends: for a stack these are
  // running totals, not single values.
  const bars = frame.data.flatMap((_row, row) => barsOfRow(plotted, row, stacked));
  return (
    <ChartFrame
      {...frame}
      series={line ? [...plotted, line] : plotted}
      extent={bars.map(({ to }) => to)}
      hasLegend={series.length > 1}
    >
      {(layout) => (
        <>
          {bars.map((bar, index) => (
            <path key={index} d={barPath(bar, stacked ? 1 : series.length, layout)} fill={bar.color} />
          ))}
          {line && <Line layout={layout} {...line} />}
        </>
      )}
    </ChartFrame>
  );
}

interface Bar {
  row: number;
  /** Its place among the bars of its row. */
  slot: number;
  /**
   * Start and end in the chart's values, not pixels; unstacked bars start at 0.
   */
  from: number;
  to: number;
  /** False for a stacked segment that another one continues. */
  isOutermost: boolean;
  color: string;
}

/** Positive and negative values are stacked separately, each away from zero. */
function barsOfRow(series: PlottedSeries[], row: number, stacked: boolean): Bar[] {
  // Stacking 3, -2 and 4 gives 0 to 3, 0 to -2 and 3 to 7; the first then loses its outermost mark
  // to the third.
  const bars: Bar[] = [];
  for (const [index, { values, color }] of series.entries()) {
    const value = values[row];
    if (!isDrawable(value) || value === 0) continue;
    // Finds the latest bar on the same side of zero. Zero values were skipped above, so each end
    // has a sign.
    const base = stacked ? bars.findLast(({ to }) => Math.sign(to) === Math.sign(value)) : undefined;
    if (base) base.isOutermost = false;
    const from = base?.to ?? 0;
    bars.push({ row, slot: stacked ? 0 : index, from, to: from + value, isOutermost: true, color });
  }
  return bars;
}

const MAX_THICKNESS = 40;
const CORNER_RADIUS = 3;

/**
 * Bars sit centred on their category. With a band of 100 and two slots, each slot is 34 wide with
 * a gap of 2, so the bars run from -33 to -1 and from 1 to 33 around the centre.
 */
function barPath(bar: Bar, slots: number, { horizontal, band, categoryAt, valueAt }: ChartLayout): string {
  const slotSize = Math.min(MAX_THICKNESS, (band * 0.68) / slots);
  // Thin bars go without a gap, which would eat too much of them.
  const gap = slots > 1 && slotSize > 6 ? 2 : 0;
  const near = categoryAt(bar.row) + (bar.slot - slots / 2) * slotSize + gap / 2;
  const far = near + slotSize - gap;

  const base = valueAt(bar.from);
  // Taken from drawn positions, so it holds whichever way the value axis runs.
  const direction = Math.sign(valueAt(bar.to) - base);
  // At least a pixel, so that a small value does not look like none.
  const length = Math.max(1, Math.abs(valueAt(bar.to) - base));
  // Segments inside a stack stay square to join flush; a short or narrow bar gets a smaller radius
  // so its corners don't overshoot.
  const radius = bar.isOutermost ? Math.min(CORNER_RADIUS, (far - near) / 2, length) : 0;
  const end = base + direction * length;
  const shoulder = end - direction * radius;

  // Swaps the axes, so one outline serves upright and horizontal bars.
  const point = (across: number, along: number) => (horizontal ? `${along},${across}` : `${across},${along}`);
  return (
    `M${point(near, base)} L${point(near, shoulder)} Q${point(near, end)} ${point(near + radius, end)} ` +
    `L${point(far - radius, end)} Q${point(far, end)} ${point(far, shoulder)} L${point(far, base)} Z`
  );
}
