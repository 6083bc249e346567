/** The label above a control. */
import type { ComponentProps } from 'react';
import { mergeClassNames } from '../class-names';

export const Label = ({ className, htmlFor, children, ...rest }: ComponentProps<'label'>) => (
  <label htmlFor={htmlFor} className={mergeClassNames('block text-sm font-medium text-main', className)} {...rest}>
    {children}
  </label>
);

/** Placed after the label of a field that may stay empty. */
export const OptionalMark = () => <span className="font-normal text-secondary"> · opcional</span>;
