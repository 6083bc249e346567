/** The shape of a series, without axes. It is decoration: the figure beside it carries the information. */
import { mergeClassNames } from '../class-names';
import { type ChartColor, cssColor } from './chart-colors';
import { type ChartValue, isDrawable } from './chart-values';

interface SparklineProps {
  values: readonly ChartValue[] | undefined;
  color?: ChartColor;
  className?: string;
}

/** With fewer than two values, or a masked or missing one, it is an empty space of the same height. */
export function Sparkline({ values = [], color, className }: SparklineProps) {
  const points = values.length > 1 && values.every(isDrawable) && pointsOf(values);
  return (
    <svg
      aria-hidden
      viewBox="0 0 100 28"
      preserveAspectRatio="none"
      className={mergeClassNames('h-8 w-full', className)}
      style={{ color: cssColor(color) }}
    >
      {points && (
        <>
          <polygon points={`0,28 ${points} 100,28`} fill="currentColor" fillOpacity={0.1} />
          <polyline
            points={points}
            fill="none"
            stroke="currentColor"
            strokeWidth={1.5}
            strokeLinecap="round"
            strokeLinejoin="round"
            vectorEffect="non-scaling-stroke"
          />
        </>
      )}
    </svg>
  );
}

function pointsOf(values: readonly number[]): string {
  const min = Math.min(...values);
  const span = Math.max(...values) - min || 1;
  return values
    .map(
      (value, index) =>
        `${((index / (values.length - 1)) * 100).toFixed(2)},${(26 - ((value - min) / span) * 24).toFixed(2)}`,
    )
    .join(' ');
}
