/** The parts of a whole as a ring, with the total inside and a table that is both legend and text alternative. */
import { arc, pie } from 'd3-shape';
import { roundMoney, sumMoney } from '../../money/cents';
import { isMaskedAmount, MASKED_AMOUNT, type MaybeMasked } from '../../money/money-display';
import { mergeClassNames } from '../class-names';
import { MaskedFigure } from '../display/masked-figure';
import { type ChartColor, cssColor } from './chart-colors';
import { ChartTooltip, Swatch } from './chart-tooltip';
import { COUNT_FORMAT, isDrawable, type ValueFormat, valueText } from './chart-values';
import { useActivePoint } from './use-active-point';

export interface RingSlice {
  name: string;
  /**
   * A single masked value here is enough to empty the whole ring and hide the percentages, though
   * the other values stay readable in the table.
   */
  value: MaybeMasked;
  color?: ChartColor;
  /** Replaces the value in the tooltip: "$500.00 (3 ventas)". */
  tooltip?: string;
}

interface RingChartProps {
  /** The accessible name. */
  label: string;
  /**
   * The order given is the order around the ring and in the table. Rows and arcs are keyed by
   * index, so duplicate names do no harm. An empty list draws the plain grey ring.
   */
  slices: readonly RingSlice[];
  /** What the values are: "Monto". */
  valueName?: string;
  /** When the whole is more than the slices; by default their sum. */
  total?: MaybeMasked;
  /** `COUNT_FORMAT` by default. */
  format?: ValueFormat;
  className?: string;
}

/**
 * The view box is centred on the origin and 2 × 86 = 172 units wide, which matches `size-43` at
 * Tailwind's default spacing, so one unit is about one pixel.
 */
const OUTER_RADIUS = 86;
const INNER_RADIUS = 62;
/** A longer total is abbreviated to fit inside the ring. */
const MAX_TOTAL_LENGTH = 11;

/** A smaller slice would vanish in the gaps beside it. */
const LEAST_SHARE = 0.012;

/**
 * By default d3 gives the largest value the first angle. Null keeps the given order, so the arcs
 * run clockwise in the order of the table rows.
 */
const anglesOf = pie<number>().sortValues(null);
/**
 * The pad angle is in radians. The smallest share, 0.012 of a turn, is about 0.075 radians, so an
 * arc is left after the 0.03 for the gap.
 */
const slicePath = arc<{ startAngle: number; endAngle: number }>()
  .innerRadius(INNER_RADIUS)
  .outerRadius(OUTER_RADIUS)
  .padAngle(0.03)
  .cornerRadius(4);

/**
 * Shares are computed from the true sizes, while arcs are drawn with a minimum. With slices of 999
 * and 1 the second arc is drawn as if it were 12 (1000 × 0.012), yet its row says 0%. A size of 0
 * stays 0, gets no arc and shows a dash, which also avoids dividing by a `whole` of 0.
 */
export function RingChart({ label, slices, valueName = 'Total', format = COUNT_FORMAT, ...props }: RingChartProps) {
  // The index is shared: pointer and arrow keys set it, and it picks the arc, the table row and
  // the tooltip.
  const { active, setActive, targetProps } = useActivePoint(label, slices.length);
  const values = slices.map(({ value }) => value);
  // A total, a share or an angle next to the visible slices would give a masked value away.
  const isMasked = [...values, props.total].some(isMaskedAmount);
  // A given total wins, even 0. The default sum includes negative values: 100 and -20 show a total
  // of 80, while the sizes are 100 and 0.
  const total = isMasked ? MASKED_AMOUNT : (props.total ?? sumMoney(values.filter(isDrawable)));
  // A negative value is listed, but is no part of the ring.
  const sizes = values.map((value) => (!isMasked && isDrawable(value) ? Math.max(0, roundMoney(value)) : 0));
  // The larger of the two keeps a share from exceeding 100%. For 100 and -20 it is 100, not 80;
  // slices of 30 and 20 with a given total of 100 get 30% and 20%.
  const whole = Math.max(sumMoney(sizes), isDrawable(total) ? total : 0);
  const colors = slices.map(({ color }, index) => cssColor(color, index));

  function contentOf(index: number) {
    // The index is in range, because `useActivePoint` returns null once it reaches the number of
    // slices.
    const { name, value, tooltip } = slices[index]!;
    // A caller's tooltip may spell out amounts, so it is ignored while anything is masked. An
    // empty one falls back to the value too.
    const text = (!isMasked && tooltip) || valueText(value, format);
    // The tooltip sits in the middle of the ring, where the total is made invisible as long as a
    // slice is active.
    const position = { left: '50%', top: '50%', translate: '-50% -50%' };
    return { title: name, rows: [{ name: valueName, color: colors[index]!, text }], position };
  }

  return (
    <figure
      aria-label={label}
      className={mergeClassNames('flex min-w-0 flex-wrap items-center justify-center gap-x-6 gap-y-4', props.className)}
    >
      <div {...targetProps} className="relative size-43 shrink-0 rounded-full">
        <svg aria-hidden viewBox={`${-OUTER_RADIUS} ${-OUTER_RADIUS} ${2 * OUTER_RADIUS} ${2 * OUTER_RADIUS}`}>
          {sizes.every((size) => size === 0) && (
            <circle
              r={(OUTER_RADIUS + INNER_RADIUS) / 2}
              strokeWidth={OUTER_RADIUS - INNER_RADIUS}
              className="fill-none stroke-recessed"
            />
          )}
          {anglesOf(sizes.map((size) => size && Math.max(size, whole * LEAST_SHARE))).map(
            (angles, index) =>
              angles.value > 0 && (
                <path
                  key={index}
                  d={slicePath(angles) ?? undefined}
                  fill={colors[index]}
                  opacity={active === null || active === index ? 1 : 0.4}
                  onPointerEnter={() => setActive(index)}
                />
              ),
          )}
        </svg>
        <p
          className={mergeClassNames(
            'pointer-events-none absolute inset-0 flex flex-col items-center justify-center',
            active !== null && 'invisible',
          )}
        >
          <span className="text-sm text-secondary">Total</span>
          <span className="font-display text-lg font-semibold tabular-nums">
            {isDrawable(total) ? totalText(total, format) : <MaskedFigure />}
          </span>
        </p>
        <ChartTooltip content={active === null ? null : contentOf(active)} />
      </div>
      <table aria-label={label} className="min-w-0 flex-1 basis-64 text-sm tabular-nums">
        <tbody>
          {slices.map(({ name, value }, index) => (
            <tr key={index} className={mergeClassNames('h-7', active === index && 'bg-hovered')}>
              <th scope="row" className="w-full max-w-0 pl-1 text-left font-normal">
                <span className="flex items-center gap-2" title={name}>
                  <Swatch color={colors[index]!} />
                  <span className="truncate">{name}</span>
                </span>
              </th>
              <td className="pl-3 text-right whitespace-nowrap">
                {isMaskedAmount(value) ? <MaskedFigure /> : valueText(value, format)}
              </td>
              {!isMasked && (
                <td className="pr-1 pl-4 text-right whitespace-nowrap text-secondary">
                  {sizes[index] ? `${Math.round((sizes[index] / whole) * 100)}%` : '—'}
                </td>
              )}
            </tr>
          ))}
        </tbody>
      </table>
    </figure>
  );
}

/**
 * The limit counts the characters of the formatted text, not digits: "$999,999.99" has 11 and
 * stays exact, while a twelfth character switches to the short form.
 */
function totalText(total: number, format: ValueFormat): string {
  const exact = format.exact(total);
  return exact.length > MAX_TOTAL_LENGTH ? format.short(total) : exact;
}
