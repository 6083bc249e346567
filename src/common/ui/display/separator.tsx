/** A hairline between groups. */
import { Separator as Base } from '@base-ui/react/separator';
import { mergeClassNames } from '../class-names';

/**
 * Base UI also takes a function of the state as `className`. Here it must be a string, which can
 * be merged with the fixed classes.
 */
export const Separator = ({ className, ...rest }: Omit<Base.Props, 'className'> & { className?: string }) => (
  <Base
    {...rest}
    className={mergeClassNames(
      'shrink-0 bg-line data-[orientation=horizontal]:h-px data-[orientation=horizontal]:w-full data-[orientation=vertical]:w-px data-[orientation=vertical]:self-stretch',
      className,
    )}
  />
);
