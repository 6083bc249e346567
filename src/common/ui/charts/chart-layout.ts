/** Where the axes, labels and values of a bar or line chart go, in pixels. */
import type { Size } from '../hooks/use-element-size';

/** Round whole numbers that include zero and every value, in about `steps` steps at most. */
export function valueTicks(values: readonly number[], steps: number): number[] {
  const min = Math.min(0, ...values);
  // With nothing but zeros the axis still needs a length.
  const max = Math.max(min < 0 ? 0 : 1, ...values);
  const smallest = Math.max(1, (max - min) / steps);
  const power = 10 ** Math.floor(Math.log10(smallest));
  const step = [1, 2, 2.5, 5, 10]
    .map((factor) => factor * power)
    .find((size) => size >= smallest && Number.isInteger(size))!;
  const first = Math.floor(min / step);
  return Array.from({ length: Math.ceil(max / step) - first + 1 }, (_, index) => (first + index) * step);
}

/** Every `stride`th index, always with the first and the last. */
function labelledIndexes(count: number, stride: number): number[] {
  const last = count - 1;
  return Array.from({ length: count }, (_, index) => index).filter(
    (index) => index === 0 || index === last || (index % stride === 0 && last - index >= stride),
  );
}

const CHARACTER_WIDTH = 6.2;
const LABEL_GAP = 8;
/** The height of the row of labels under the plot. */
export const AXIS_HEIGHT = 22;
/** A category this wide keeps its label, shortened if need be; of narrower ones only some are labelled. */
const WIDE_BAND = 56;

const widthOf = (texts: readonly string[]) =>
  Math.max(0, ...texts.map(({ length }) => length)) * CHARACTER_WIDTH + LABEL_GAP;

const clamp = (value: number, min: number, max: number) => Math.max(min, Math.min(max, value));

export interface ChartLayout {
  horizontal: boolean;
  /** The area inside the axes. Positions are relative to it. */
  plot: Size & { left: number; top: number };
  /** The room of one category along its axis. */
  band: number;
  /** The middle of a category's band. */
  categoryAt: (index: number) => number;
  valueAt: (value: number) => number;
  ticks: number[];
  labelled: number[];
  /** The room of one label under the plot. */
  labelWidth: number;
}

interface LayoutInput {
  size: Size;
  categories: readonly string[];
  values: readonly number[];
  formatTick: (value: number) => string;
}

function scales(count: number, categoryLength: number, ticks: number[], [from, to]: [number, number]) {
  const band = categoryLength / Math.max(1, count);
  const [min, max] = [ticks[0]!, ticks.at(-1)!];
  return {
    band,
    ticks,
    categoryAt: (index: number) => (index + 0.5) * band,
    valueAt: (value: number) => from + ((value - min) / (max - min)) * (to - from),
  };
}

export function verticalLayout({ size, categories, values, formatTick }: LayoutInput): ChartLayout {
  const count = categories.length;
  const height = Math.max(1, size.height - AXIS_HEIGHT - LABEL_GAP);
  const ticks = valueTicks(values, clamp(Math.floor(height / 22), 2, 5));
  const tickWidth = widthOf(ticks.map(formatTick)) + 4;

  const wanted = clamp(widthOf(categories) + LABEL_GAP, 32, 112);
  const roughBand = (size.width - tickWidth) / Math.max(1, count);
  // The first and last label reach beyond their bands when those are narrow.
  const overhang = roughBand >= WIDE_BAND ? 0 : Math.max(0, (wanted - roughBand) / 2);
  const left = Math.max(tickWidth, overhang);
  const width = Math.max(1, size.width - left - overhang);

  const scale = scales(count, width, ticks, [height, 0]);
  const stride = roughBand >= WIDE_BAND ? 1 : Math.ceil(wanted / scale.band);
  return {
    ...scale,
    horizontal: false,
    plot: { left, top: LABEL_GAP, width, height },
    labelled: labelledIndexes(count, stride),
    labelWidth: scale.band + 2 * overhang,
  };
}

export function horizontalLayout({ size, categories, values, formatTick }: LayoutInput): ChartLayout {
  const left = Math.min(widthOf(categories) + LABEL_GAP, 150, size.width / 2);
  const ticks = valueTicks(values, clamp(Math.floor((size.width - left) / 80), 2, 5));
  const labelWidth = widthOf(ticks.map(formatTick)) + 4;
  const width = Math.max(1, size.width - left - labelWidth / 2);
  const height = Math.max(1, size.height - AXIS_HEIGHT);
  return {
    ...scales(categories.length, height, ticks, [0, width]),
    horizontal: true,
    plot: { left, top: 0, width, height },
    labelled: labelledIndexes(categories.length, 1),
    labelWidth,
  };
}
