/** The text typed into a number's field is shown as long as it means the field's value, so that it can be emptied. */
import { type FocusEvent, useLayoutEffect, useRef, useState } from 'react';
import { markText } from './marked-number';

/** `typed` is null while the field shows its value. `meansValue` tells whether a text still stands for it. */
export function useTypedNumber(value: number | null | undefined, meansValue: (text: string) => boolean) {
  const [text, setTyped] = useState<string | null>(null);
  const typed = text !== null && meansValue(text) ? text : null;
  const showsTyped = typed !== null;
  const field = useRef<HTMLInputElement>(null);

  // A value set from outside is marked like one found on focus, so that the next digit replaces it.
  useLayoutEffect(() => {
    if (!showsTyped && field.current === document.activeElement) markText(field.current);
  }, [showsTyped, value]);

  /** Not when only another window has come to the front. */
  const forgetOnLeaving = ({ target }: FocusEvent) => {
    if (target !== document.activeElement) setTyped(null);
  };
  return { field, typed, setTyped, forgetOnLeaving };
}
