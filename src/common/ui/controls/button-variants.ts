/** The look of a button, for buttons and for whatever must look like one (links, day cells). */
import { mergeClassNames } from '../class-names';

export const BUTTON_VARIANTS = [
  'primary',
  'secondary',
  'success',
  'info',
  'warning',
  'help',
  'danger',
  'neutral',
] as const;
export type ButtonVariant = (typeof BUTTON_VARIANTS)[number];
type ButtonSize = 'small' | 'normal' | 'large';

export interface ButtonLook {
  variant?: ButtonVariant | undefined;
  size?: ButtonSize | undefined;
  /** Pill-shaped. */
  rounded?: boolean | undefined;
  /** A frame and text in the variant's tone. */
  outline?: boolean | undefined;
  /** Only text in the variant's tone. */
  text?: boolean | undefined;
  hasIcon?: boolean | undefined;
  /** A square, for an icon without text. */
  hasOnlyIcon?: boolean | undefined;
  className?: string | undefined;
}

/**
 * While it is pressed, a button shrinks. It still reacts over its full size, or a press near the edge would end beside it.
 * It shrinks at once: until then it would reach beyond its list, which would show a scroll bar.
 */
const PRESSED =
  'active:scale-[0.97] active:transition-none ' +
  "active:before:absolute active:before:inset-[calc(-1.55%-1px)] active:before:content-[''] ";

const BASE =
  'inline-flex shrink-0 items-center justify-center border border-transparent font-medium whitespace-nowrap ' +
  'transition-[background-color,border-color,color,scale] select-none ' +
  PRESSED +
  'disabled:pointer-events-none disabled:opacity-50 aria-disabled:pointer-events-none aria-disabled:opacity-50 [&_svg]:shrink-0';

const SIZES: Record<ButtonSize, string> = {
  small: 'h-8 px-2.5 text-sm [&_svg]:size-3.5',
  normal: 'h-9 px-3 text-base [&_svg]:size-4',
  large: 'h-10 px-4 text-lg [&_svg]:size-4',
};

const NEUTRAL = 'border-line bg-control text-main shadow-[0_1px_1px_rgb(var(--shade)/4%)] hover:bg-hovered';

const FILLED: Record<ButtonVariant, string> = {
  primary:
    'bg-accent bg-(image:--accent-image) text-on-accent shadow-[0_1px_2px_rgb(var(--shade)/18%)] hover:bg-accent-hover',
  secondary: NEUTRAL,
  neutral: NEUTRAL,
  success: 'bg-success-fill text-white hover:brightness-90',
  info: 'bg-info-fill text-white hover:brightness-90',
  warning: 'bg-warning-fill text-on-warning hover:brightness-105',
  help: 'bg-help-fill text-white hover:brightness-90',
  danger: 'bg-danger-fill text-white hover:brightness-90',
};

const TONES: Record<ButtonVariant, string> = {
  primary: 'text-accent-tone hover:bg-accent-soft',
  secondary: 'text-secondary hover:bg-hovered hover:text-main',
  neutral: 'text-secondary hover:bg-hovered hover:text-main',
  success: 'text-success hover:bg-success-soft',
  info: 'text-info hover:bg-info-soft',
  warning: 'text-warning hover:bg-warning-soft',
  help: 'text-help hover:bg-help-soft',
  danger: 'text-danger hover:bg-danger-soft',
};

export function buttonVariants(look: ButtonLook = {}): string {
  const { variant = 'primary', size = 'normal', rounded, outline, text, hasIcon, hasOnlyIcon, className } = look;
  const neutral = variant === 'neutral' || variant === 'secondary';
  return mergeClassNames(
    BASE,
    SIZES[size],
    rounded ? 'rounded-full' : 'rounded-control',
    text || outline ? TONES[variant] : FILLED[variant],
    outline && !text && (neutral ? 'border-line-strong text-main' : 'border-current/40'),
    hasIcon && 'gap-2',
    hasOnlyIcon && 'aspect-square p-0',
    className,
  );
}
