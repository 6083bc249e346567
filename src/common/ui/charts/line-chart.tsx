/** Lines and areas over evenly spaced categories, such as days. */
import { area, curveMonotoneX } from 'd3-shape';
import { ChartFrame, type ChartProps, type ChartSeries, type PlottedSeries, plotSeries } from './chart-frame';
import type { ChartLayout } from './chart-layout';
import { type ChartValue, isDrawable } from './chart-values';

export interface LineSeries<Row> extends ChartSeries<Row> {
  /** A line with dots by default. */
  look?: 'line' | 'area' | 'dashed';
}

export function LineChart<Row>({ series, ...frame }: ChartProps<Row> & { series: readonly LineSeries<Row>[] }) {
  const lines = series.map((one, index) => ({
    ...plotSeries(frame.data, one, index),
    dashed: one.look === 'dashed',
    filled: one.look === 'area',
  }));
  return (
    <ChartFrame {...frame} series={lines} hasLegend={lines.length > 1}>
      {(layout) => lines.map((line, index) => <Line key={index} layout={layout} {...line} />)}
    </ChartFrame>
  );
}

/** Below this spacing dots would hide the line. */
const MIN_DOT_SPACING = 16;

export function Line({
  layout,
  values,
  color,
  dashed,
  filled,
}: PlottedSeries & { layout: ChartLayout; filled?: boolean }) {
  const { categoryAt, valueAt, band } = layout;
  // A monotone curve never swings beyond the values, so it shows no loss or peak that did not happen.
  const shape = area<ChartValue>()
    .curve(curveMonotoneX)
    .defined(isDrawable)
    .x((_value, index) => categoryAt(index))
    .y0(valueAt(0))
    .y1((value) => valueAt(value as number));
  const hasDots = !dashed && !filled && band >= MIN_DOT_SPACING;
  // A value without neighbours has no line, and would be invisible without a dot.
  const isAlone = (index: number) => !isDrawable(values[index - 1]) && !isDrawable(values[index + 1]);
  return (
    <g fill={color}>
      {filled && <path d={shape(values) ?? undefined} fillOpacity={0.14} />}
      <path
        d={shape.lineY1()(values) ?? undefined}
        fill="none"
        stroke={color}
        strokeWidth={dashed || band < 4 ? 1.5 : 2}
        strokeDasharray={dashed ? '4 4' : undefined}
        strokeLinejoin="round"
      />
      {values.map(
        (value, index) =>
          isDrawable(value) &&
          (hasDots || isAlone(index)) && <circle key={index} cx={categoryAt(index)} cy={valueAt(value)} r={3} />,
      )}
    </g>
  );
}
