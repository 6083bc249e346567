/** The colours of series and slices, by role, so that they follow the theme and the accent. */

const COLORS = {
  'chart-1': 'var(--chart-1)',
  'chart-2': 'var(--chart-2)',
  'chart-3': 'var(--chart-3)',
  'chart-4': 'var(--chart-4)',
  'chart-5': 'var(--chart-5)',
  help: 'var(--help)',
  neutral: 'var(--secondary)',
  // Last, because they suggest a meaning.
  success: 'var(--success)',
  warning: 'var(--warning-fill)',
  danger: 'var(--danger)',
  info: 'var(--info)',
};

export type ChartColor = keyof typeof COLORS;

const IN_ORDER = Object.values(COLORS);

/** The CSS colour of a role or, without one, of a place in the list of series. */
export const cssColor = (color: ChartColor | undefined, index = 0): string =>
  color ? COLORS[color] : IN_ORDER[index % IN_ORDER.length]!;
