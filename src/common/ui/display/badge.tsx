/** A small label in a tone. */
import type { ComponentProps } from 'react';
import { mergeClassNames } from '../class-names';

export const BADGE_COLORS = ['default', 'green', 'red', 'orange', 'yellow', 'blue', 'purple'] as const;
export type BadgeColor = (typeof BADGE_COLORS)[number];

const TONES: Record<BadgeColor, string> = {
  default: 'bg-recessed text-secondary',
  green: 'bg-success-soft text-success',
  red: 'bg-danger-soft text-danger',
  orange: 'bg-warning-soft text-warning',
  yellow: 'bg-warning-soft text-warning',
  blue: 'bg-accent-soft text-accent-tone',
  purple: 'bg-accent-soft text-accent-tone',
};

export interface BadgeLook {
  color?: BadgeColor | undefined;
  outline?: boolean | undefined;
  className?: string | undefined;
}

export const badgeVariants = ({ color = 'default', outline, className }: BadgeLook = {}): string =>
  mergeClassNames(
    'inline-flex h-5 w-fit shrink-0 items-center gap-1.5 rounded-full border border-transparent px-2 text-xs font-medium whitespace-nowrap [&_svg]:size-3',
    TONES[color],
    outline && 'border-current/35 bg-transparent',
    className,
  );

export const Badge = ({ color, outline, className, ...rest }: Omit<ComponentProps<'span'>, 'color'> & BadgeLook) => (
  <span className={badgeVariants({ color, outline, className })} {...rest} />
);
