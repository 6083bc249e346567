/** The label above a control. */
import type { ComponentProps, ReactNode } from 'react';
import { mergeClassNames } from '../class-names';

export const Label = ({ className, htmlFor, children, ...rest }: ComponentProps<'label'>) => (
  <label htmlFor={htmlFor} className={mergeClassNames('block text-sm font-medium text-main', className)} {...rest}>
    {withRequiredMark(children)}
  </label>
);

/** The asterisk at the end of a required field's label stands out, always at the same distance. */
export const withRequiredMark = (label: ReactNode): ReactNode =>
  typeof label === 'string' && label.endsWith('*') ? (
    <>
      {label.slice(0, -1)}
      <span className={label.endsWith(' *') ? 'text-danger' : 'ml-[0.28em] text-danger'}>*</span>
    </>
  ) : (
    label
  );

export type FieldMark = 'required' | 'optional';

/**
 * Drawn, not written: the control itself tells screen readers whether it is required. A slider can't be emptied, nor can a
 * select once something is chosen.
 */
const DRAWN: Record<FieldMark, string> = {
  required:
    "after:ml-[0.28em] after:text-danger after:content-['*'/''] group-has-[input[type=range]]/field:after:content-none",
  optional:
    "after:font-normal after:text-secondary after:content-['_·_opcional'/''] group-has-[input[type=range]]/field:after:content-none " +
    'group-has-[button[role=combobox]:not([data-placeholder])]/field:after:content-none',
};

/** A label whose own text says it already stays as it is. */
export const withMark = (label: ReactNode, mark: FieldMark | undefined): ReactNode =>
  mark && !(typeof label === 'string' && /\*$|opcional|obligatori|requerid|recomendad/i.test(label)) ? (
    <span className={DRAWN[mark]}>{label}</span>
  ) : (
    withRequiredMark(label)
  );

/** Placed after the label of a field that may stay empty. */
export const OptionalMark = () => <span className="font-normal text-secondary"> · opcional</span>;
