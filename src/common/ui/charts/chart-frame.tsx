/** What bar and line charts share: size, axes, legend, tooltip and the table that screen readers get instead. */
import { type CSSProperties, type PointerEvent, type ReactNode, useEffect, useState } from 'react';
import { isMaskedAmount } from '../../money/money-display';
import { mergeClassNames } from '../class-names';
import { MaskedFigure } from '../display/masked-figure';
import { useElementSize } from '../hooks/use-element-size';
import { type ChartColor, cssColor } from './chart-colors';
import { AXIS_HEIGHT, type ChartLayout, horizontalLayout, verticalLayout } from './chart-layout';
import { ChartTooltip, Swatch } from './chart-tooltip';
import { type ChartValue, COUNT_FORMAT, isDrawable, type ValueFormat, valueText } from './chart-values';
import { useActivePoint } from './use-active-point';

export interface ChartSeries<Row> {
  name: string;
  value: (row: Row) => ChartValue;
  /** By default the next colour of the accent. */
  color?: ChartColor;
}

export interface ChartProps<Row> {
  /** The accessible name. */
  label: string;
  data: readonly Row[];
  /** A row's label on the axis. */
  category: (row: Row) => string;
  /** Its longer name in the tooltip and the text alternative. */
  categoryTitle?: (row: Row) => string;
  /** `COUNT_FORMAT` by default. */
  format?: ValueFormat;
  /** Sets the height: `h-64` by default. */
  className?: string;
}

/** A series with its values read and its colour chosen. */
export interface PlottedSeries {
  name: string;
  color: string;
  values: ChartValue[];
  dashed?: boolean;
}

export const plotSeries = <Row,>(data: readonly Row[], series: ChartSeries<Row>, index = 0): PlottedSeries => ({
  name: series.name,
  color: cssColor(series.color, index),
  values: data.map(series.value),
});

interface ChartFrameProps<Row> extends ChartProps<Row> {
  series: PlottedSeries[];
  /** Further values that the axis must reach: the ends of stacked bars. */
  extent?: number[];
  horizontal?: boolean;
  hasLegend: boolean;
  /** Draws the SVG marks. */
  children: (layout: ChartLayout) => ReactNode;
}

const MIN_ROW_HEIGHT = 22;

export function ChartFrame<Row>(props: ChartFrameProps<Row>) {
  const { label, data, series, extent = [], horizontal, hasLegend, format = COUNT_FORMAT, children } = props;
  const [sizeRef, size] = useElementSize();
  const categories = data.map(props.category);
  const titles = props.categoryTitle ? data.map(props.categoryTitle) : categories;
  const values = series.flatMap((one) => one.values);
  const drawable = values.filter(isDrawable);
  const hasMasked = values.some(isMaskedAmount);
  const className = mergeClassNames('relative flex h-64 min-h-min min-w-0 flex-col gap-2', props.className);

  if (hasMasked && drawable.length === 0)
    return (
      <figure aria-label={label} className={className}>
        <MaskedFigure className="m-auto font-display text-2xl text-secondary" />
      </figure>
    );

  const input = size && { size, categories, values: [...drawable, ...extent], formatTick: format.short };
  const layout = input && (horizontal ? horizontalLayout(input) : verticalLayout(input));
  return (
    <figure aria-label={label} className={className}>
      <div
        ref={sizeRef}
        className="relative flex-1"
        // Horizontal bars are told apart only by their labels, so the chart grows instead of dropping some.
        style={{ minHeight: AXIS_HEIGHT + (horizontal ? data.length : 2) * MIN_ROW_HEIGHT }}
      >
        {layout && (
          <div className="absolute" style={layout.plot}>
            <Axes layout={layout} categories={categories} format={format} />
            <svg aria-hidden className="absolute size-full overflow-visible">
              {children(layout)}
            </svg>
            <Cursor label={label} layout={layout} titles={titles} series={series} format={format} />
          </div>
        )}
      </div>
      {hasLegend && <Legend series={series} />}
      {hasMasked && (
        <p className="text-center text-xs text-secondary">Incompleta: las cifras ocultas no aparecen en la gráfica.</p>
      )}
      <TextAlternative label={label} titles={titles} series={series} format={format} />
    </figure>
  );
}

function Axes({ layout, categories, format }: { layout: ChartLayout; categories: string[]; format: ValueFormat }) {
  const { horizontal, plot, ticks, labelled, labelWidth, valueAt, categoryAt } = layout;
  const tickLabels = ticks.map((tick) => ({ at: valueAt(tick), text: format.short(tick) }));
  const categoryLabels = labelled.map((index) => ({ at: categoryAt(index), text: categories[index] }));
  const [atLeft, below] = horizontal ? [categoryLabels, tickLabels] : [tickLabels, categoryLabels];
  return (
    <div aria-hidden className="text-xs text-secondary tabular-nums *:absolute">
      {ticks.map((tick) => (
        <div
          key={tick}
          className={mergeClassNames(
            horizontal ? 'h-full w-px' : 'h-px w-full',
            tick === 0 ? 'bg-line-strong' : 'bg-line',
          )}
          style={{ [horizontal ? 'left' : 'top']: Math.round(valueAt(tick)) }}
        />
      ))}
      {atLeft.map(({ at, text }, index) => (
        <span
          key={index}
          className="right-full -translate-y-1/2 truncate pr-2"
          style={{ top: at, maxWidth: plot.left }}
        >
          {text}
        </span>
      ))}
      {below.map(({ at, text }, index) => (
        <span
          key={index}
          className="top-full -translate-x-1/2 truncate px-0.5 pt-1.5"
          style={{ left: at, maxWidth: labelWidth }}
        >
          {text}
        </span>
      ))}
    </div>
  );
}

interface TableProps {
  label: string;
  titles: string[];
  series: PlottedSeries[];
  format: ValueFormat;
}

const TOOLTIP_GAP = 6;

/** Beside the band, on the side that has more room. */
function tooltipPosition({ horizontal, plot, band }: ChartLayout, index: number): CSSProperties {
  const length = horizontal ? plot.height : plot.width;
  const start = index * band;
  const [after, before] = [start + band + TOOLTIP_GAP, length - start + TOOLTIP_GAP];
  const isInFirstHalf = start + band / 2 <= length / 2;
  // Beside a very wide band it would leave the chart.
  if (band > length / 3)
    return horizontal ? { top: start, right: 0 } : { top: 0, [isInFirstHalf ? 'left' : 'right']: 0 };
  if (horizontal) return isInFirstHalf ? { right: 0, top: after } : { right: 0, bottom: before };
  return isInFirstHalf ? { top: 0, left: after } : { top: 0, right: before };
}

/** A component of its own, so that moving the pointer renders neither the marks nor the table again. */
function Cursor({ label, layout, titles, series, format }: TableProps & { layout: ChartLayout }) {
  const { horizontal, band } = layout;
  const { active, setActive, targetProps } = useActivePoint(label, titles.length);

  function onPointerMove({ currentTarget, clientX, clientY }: PointerEvent) {
    const { left, top } = currentTarget.getBoundingClientRect();
    setActive(Math.max(0, Math.floor((horizontal ? clientY - top : clientX - left) / band)));
  }

  const contentOf = (index: number) => ({
    title: titles[index]!,
    rows: series.map((one) => ({ ...one, text: valueText(one.values[index], format) })),
    position: tooltipPosition(layout, index),
  });
  return (
    <div {...targetProps} onPointerMove={onPointerMove} className="absolute inset-0 rounded-sm">
      {active !== null && (
        <div
          className={mergeClassNames('absolute size-full', band < 6 ? 'bg-line-strong' : 'bg-recessed')}
          style={horizontal ? { top: active * band, height: band } : { left: active * band, width: band }}
        />
      )}
      <ChartTooltip content={active === null ? null : contentOf(active)} />
    </div>
  );
}

const Legend = ({ series }: { series: PlottedSeries[] }) => (
  <div aria-hidden className="flex flex-wrap justify-center gap-x-4 gap-y-1 text-sm text-secondary">
    {series.map(({ name, color, dashed }, index) => (
      <span key={index} className="flex items-center gap-1.5">
        <Swatch color={color} dashed={dashed} />
        {name}
      </span>
    ))}
  </div>
);

const TextAlternative = ({ label, titles, series, format }: TableProps) => (
  // On a wrapper, because a table does not shrink below its content. With fixed columns, more rows don't lay out
  // the earlier ones again.
  <div className="sr-only">
    <table aria-label={label} className="w-full table-fixed">
      <thead>
        <tr>
          <th scope="col">{label}</th>
          {series.map(({ name }, column) => (
            <th key={column} scope="col">
              {name}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        <TextRows first={0} titles={titles} series={series} format={format} />
      </tbody>
    </table>
  </div>
);

/** The rows of a whole year, laid out at once, would hold the window for several frames. */
const ROWS_PER_FRAME = 60;

/** Some rows from `first` on, and a frame later the next ones. */
function TextRows({ first, ...table }: Omit<TableProps, 'label'> & { first: number }) {
  const { titles, series, format } = table;
  const next = first + ROWS_PER_FRAME;
  const hasMore = titles.length > next;
  const [showsMore, setShowsMore] = useState(false);
  useEffect(() => {
    if (!hasMore) return;
    const frame = requestAnimationFrame(() => setShowsMore(true));
    return () => cancelAnimationFrame(frame);
  }, [hasMore]);
  return (
    <>
      {titles.slice(first, next).map((title, index) => (
        <tr key={index}>
          <th scope="row">{title}</th>
          {series.map(({ values }, column) => {
            const value = values[first + index];
            return <td key={column}>{isMaskedAmount(value) ? <MaskedFigure /> : valueText(value, format)}</td>;
          })}
        </tr>
      ))}
      {hasMore && showsMore && <TextRows first={next} {...table} />}
    </>
  );
}
