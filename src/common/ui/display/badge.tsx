/** A small label in a tone. */
import type { ComponentProps } from 'react';
import { mergeClassNames } from '../class-names';

/**
 * `BadgeColor` is derived from this tuple, and `TONES` must have an entry for each of its names,
 * so a colour added here without classes does not compile.
 */
export const BADGE_COLORS = ['default', 'green', 'red', 'orange', 'yellow', 'blue', 'purple'] as const;
export type BadgeColor = (typeof BADGE_COLORS)[number];

/**
 * Some names share their classes: orange looks like yellow, and blue like purple.
 */
const TONES: Record<BadgeColor, string> = {
  default: 'bg-tint text-secondary',
  green: 'bg-tint text-success',
  red: 'bg-tint text-danger',
  orange: 'bg-tint text-warning',
  yellow: 'bg-tint text-warning',
  blue: 'bg-tint text-accent-tone',
  purple: 'bg-tint text-accent-tone',
};

export interface BadgeLook {
  color?: BadgeColor | undefined;
  outline?: boolean | undefined;
  className?: string | undefined;
}

/**
 * Without an argument, or with an undefined colour, the result is the 'default' tone.
 */
export const badgeVariants = ({ color = 'default', outline, className }: BadgeLook = {}): string =>
  mergeClassNames(
    'inline-flex h-5 w-fit shrink-0 items-center gap-1.5 rounded-full border border-current/12 px-2 text-xs font-medium whitespace-nowrap [&_svg]:size-3',
    TONES[color],
    outline && 'border-current/35 bg-transparent',
    className,
  );

/**
 * The span's own `color` attribute is left out of the props because it takes any string.
 */
export const Badge = ({ color, outline, className, ...rest }: Omit<ComponentProps<'span'>, 'color'> & BadgeLook) => (
  <span className={badgeVariants({ color, outline, className })} {...rest} />
);
