/** The kit's button; with `linkTo` a link of the router that looks like one. */
import { LoaderCircle } from 'lucide-react';
import {
  cloneElement,
  isValidElement,
  useLayoutEffect,
  useRef,
  type ComponentProps,
  type MouseEvent,
  type ReactElement,
  type ReactNode,
} from 'react';
import { Link } from 'wouter';
import { useOpensPage } from '../../routing/page-access';
import { mergeClassNames } from '../class-names';
import { useFocusWhenBack } from '../hooks/use-focus-when-back';
import { useMergedRefs } from '../hooks/use-merged-refs';
import { buttonVariants, type ButtonLook } from './button-variants';
import { DisabledReason } from './disabled-reason';

export interface ButtonProps
  extends Omit<ComponentProps<'button'>, 'className'>, Omit<ButtonLook, 'hasIcon' | 'hasOnlyIcon'> {
  icon?: ReactNode;
  isLoading?: boolean;
  /**
   * Disables the button and says why, in a tooltip and to screen readers. The button stays focusable. Use it instead of
   * `disabled` for a main action.
   */
  disabledReason?: string | false | null | undefined;
  /** Lends the look to the only child instead of rendering a button element. */
  asChild?: boolean;
  /**
   * A path of the router. Nothing shows for whoever may not open its page. A link takes no click handler; one with a
   * `disabledReason` is a disabled button instead.
   */
  linkTo?: string | undefined;
}

/** The pointer must reach the button for its reason to show. */
const EXPLAINED = 'cursor-not-allowed active:scale-100 aria-disabled:pointer-events-auto';

/** Also keeps a submit button from submitting its form. */
const refuseClick = (event: MouseEvent) => event.preventDefault();

/** When the work is quick, it is done before the second click of a double one, which would do it again. */
function useOnceForDoubleClick(isLoading: boolean, onClick: ButtonProps['onClick']) {
  const hasWorked = useRef(false);
  useLayoutEffect(() => {
    if (isLoading) hasWorked.current = true;
  }, [isLoading]);
  return (event: MouseEvent<HTMLButtonElement>) => {
    if (event.detail > 1 && hasWorked.current) return refuseClick(event);
    hasWorked.current = false;
    onClick?.(event);
  };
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
  disabledReason,
  children,
  type = 'button',
  ...rest
}: ButtonProps) {
  const button = useFocusWhenBack<HTMLButtonElement>(isLoading);
  const refs = useMergedRefs(button, rest.ref);
  const onClick = useOnceForDoubleClick(isLoading, rest.onClick);
  const opensPage = useOpensPage();
  const shownIcon = isLoading ? <LoaderCircle aria-hidden className="size-4 animate-spin" /> : icon;
  const hasIcon = shownIcon != null;
  const hasOnlyIcon = hasIcon && (children === undefined || children === null || children === false);
  const look = buttonVariants({ variant, size, rounded, outline, text, className, hasIcon, hasOnlyIcon });

  if (linkTo !== undefined && !disabledReason)
    return (
      opensPage(linkTo) && (
        <Link href={linkTo} className={look} title={rest.title} aria-label={rest['aria-label']}>
          {shownIcon}
          {children}
        </Link>
      )
    );

  if (asChild && isValidElement(children)) {
    const child = children as ReactElement<{ className?: string }>;
    return cloneElement(child, { ...rest, className: mergeClassNames(look, child.props.className) } as object);
  }

  const reason = !isLoading && disabledReason;
  return (
    <>
      <button
        {...rest}
        onClick={onClick}
        {...(reason && { 'aria-disabled': true, 'aria-description': reason, onClick: refuseClick })}
        ref={refs}
        type={type}
        className={reason ? mergeClassNames(look, EXPLAINED) : look}
        disabled={!reason && (disabled || isLoading)}
        aria-busy={isLoading || undefined}
      >
        {shownIcon}
        {children}
      </button>
      {reason && <DisabledReason button={button}>{reason}</DisabledReason>}
    </>
  );
}
