/**
 * A day for a form that must tell one typed in part, or one that doesn't exist, from none: the browser reports both as
 * empty. With `data-own-partial-error` the form words the error itself.
 */
import { type SyntheticEvent, useLayoutEffect, useRef } from 'react';
import { useMergedRefs } from '../hooks/use-merged-refs';
import { Input, type InputProps } from './input';

/** What the form holds instead of such a day. */
export const PARTIAL_DAY = 'partial';

interface PartialDayInputProps extends Omit<InputProps, 'type' | 'value' | 'onChange' | 'onKeyDown' | 'onKeyUp'> {
  /** "yyyy-MM-dd", empty, or `PARTIAL_DAY`. */
  value: string;
  onChange: (day: string) => void;
  'data-own-partial-error'?: boolean;
}

export function PartialDayInput({ value, onChange, ref, ...props }: PartialDayInputProps) {
  const input = useRef<HTMLInputElement>(null);
  const refs = useMergedRefs(input, ref);
  const isPartial = value === PARTIAL_DAY;
  const report = ({ currentTarget: field }: SyntheticEvent<HTMLInputElement>) =>
    onChange(field.validity.badInput ? PARTIAL_DAY : field.value);
  // From no day to a partial one, and back, the browser fires no change. Any other key leaves the value alone, which may be
  // one that the field can't show.
  const noteKey = (event: SyntheticEvent<HTMLInputElement>) => {
    if (event.currentTarget.validity.badInput !== isPartial) report(event);
  };
  // A field that is drawn anew shows nothing of such a day, and the browser drops it when the field gets other limits.
  // After every render, and before the next key: later, this could overwrite what was typed meanwhile.
  useLayoutEffect(() => {
    const { validity, value: shown } = input.current!;
    if (isPartial && !validity.badInput) onChange(shown);
  });
  return (
    <Input
      {...props}
      ref={refs}
      type="date"
      value={isPartial ? '' : value}
      onChange={report}
      // Enter submits before the key pressed before it is released.
      onKeyDown={noteKey}
      onKeyUp={noteKey}
    />
  );
}
