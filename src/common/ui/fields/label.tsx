/** The label above a control. */
import type { ComponentProps, ReactNode } from 'react';
import { mergeClassNames } from '../class-names';

export const Label = ({ className, htmlFor, children, ...rest }: ComponentProps<'label'>) => (
  <label htmlFor={htmlFor} className={mergeClassNames('block text-sm font-medium text-main', className)} {...rest}>
    {withRequiredMark(children)}
  </label>
);

/** The asterisk at the end of a required field's label stands out, always at the same distance. */
export function withRequiredMark(label: ReactNode, required = false): ReactNode {
  if (typeof label === 'string' && label.endsWith('*'))
    return (
      <>
        {label.slice(0, -1)}
        <span className={label.endsWith(' *') ? 'text-danger' : 'ml-[0.28em] text-danger'}>*</span>
      </>
    );
  // Drawn, not written: the control itself tells screen readers that it is required.
  return required ? <span className="after:ml-[0.28em] after:text-danger after:content-['*'/'']">{label}</span> : label;
}

/** Placed after the label of a field that may stay empty. */
export const OptionalMark = () => <span className="font-normal text-secondary"> · opcional</span>;
