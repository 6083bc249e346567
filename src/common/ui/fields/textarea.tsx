/** A text field of several lines. */
import type { ComponentProps, ReactNode } from 'react';
import { mergeClassNames } from '../class-names';
import { CONTROL } from './control-style';
import { WithError } from './error-line';
import { useControlState } from './field-context';

/**
 * The error is taken out of the props so that it never reaches the DOM element as an attribute.
 */
export function Textarea({ error, className, ...rest }: ComponentProps<'textarea'> & { error?: ReactNode }) {
  // The hook still needs the error beside the other props. Its result is spread after them below,
  // so it wins where both set the same attribute.
  const state = useControlState({ ...rest, error });
  return (
    <WithError error={error}>
      <textarea {...rest} {...state} className={mergeClassNames(CONTROL, 'min-h-15 px-3 py-2', className)} />
    </WithError>
  );
}
