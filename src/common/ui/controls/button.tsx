/** The kit's button; with `linkTo` a link of the router that looks like one. */
import { LoaderCircle } from 'lucide-react';
import { cloneElement, isValidElement, type ComponentProps, type ReactElement, type ReactNode } from 'react';
import { Link } from 'wouter';
import { mergeClassNames } from '../class-names';
import { useFocusWhenBack } from '../hooks/use-focus-when-back';
import { useMergedRefs } from '../hooks/use-merged-refs';
import { buttonVariants, type ButtonLook } from './button-variants';

export interface ButtonProps extends Omit<ComponentProps<'button'>, 'className'>, Omit<ButtonLook, 'hasIcon'> {
  icon?: ReactNode;
  isLoading?: boolean;
  /** Lends the look to the only child instead of drawing a button element. */
  asChild?: boolean;
  /** A path of the router. A link takes no click handler and is never disabled. */
  linkTo?: string | undefined;
}

export function Button({
  variant,
  size,
  rounded,
  outline,
  text,
  className,
  icon,
  isLoading = false,
  asChild = false,
  linkTo,
  disabled,
  children,
  type = 'button',
  ...rest
}: ButtonProps) {
  const refs = useMergedRefs(useFocusWhenBack<HTMLButtonElement>(isLoading), rest.ref);
  const shownIcon = isLoading ? <LoaderCircle aria-hidden className="size-4 animate-spin" /> : icon;
  const look = buttonVariants({ variant, size, rounded, outline, text, className, hasIcon: shownIcon != null });

  if (linkTo !== undefined)
    return (
      <Link href={linkTo} className={look} title={rest.title} aria-label={rest['aria-label']}>
        {shownIcon}
        {children}
      </Link>
    );

  if (asChild && isValidElement(children)) {
    const child = children as ReactElement<{ className?: string }>;
    return cloneElement(child, { ...rest, className: mergeClassNames(look, child.props.className) } as object);
  }

  return (
    <button
      {...rest}
      ref={refs}
      type={type}
      className={look}
      disabled={disabled || isLoading}
      aria-busy={isLoading || undefined}
    >
      {shownIcon}
      {children}
    </button>
  );
}
