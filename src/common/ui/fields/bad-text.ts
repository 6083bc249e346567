/**
 * Text that a field shows but can't read, such as the 31st of February or half a day. The browser reports an empty value
 * for it, which filters and forms would take for "no limit".
 */
import { type RefObject, useLayoutEffect, useRef, useState } from 'react';

export const BAD_DAY_TEXT = 'Esa fecha no existe o le falta una parte.';

/** What a locked field holds is nobody's to correct here. */
export const isBadText = (element: Element): element is HTMLInputElement =>
  element instanceof HTMLInputElement &&
  element.willValidate &&
  (element.validity.badInput || element.validity.customError) &&
  element.checkVisibility();

const badFieldsIn = (element: HTMLElement | null) => [...(element?.querySelectorAll('input') ?? [])].filter(isBadText);

export interface BadTextWatch<Around extends HTMLElement> {
  hasBadText: boolean;
  /** Emptying the criteria changes no value there, so the text would stay. */
  emptyBadText: () => void;
  /** For the element around the fields. */
  around: {
    ref: RefObject<Around | null>;
    onInput: () => void;
    onKeyDown: () => void;
    onKeyUp: () => void;
    onBlur: () => void;
  };
}

/** Whether a field in an element holds such text, for what applies its criteria without a `Form`. */
export function useBadText<Around extends HTMLElement>(): BadTextWatch<Around> {
  const ref = useRef<Around>(null);
  const [hasBadText, setBadText] = useState(false);
  const check = () => setBadText(badFieldsIn(ref.current).length > 0);
  // After every render: something else than the user may have put the field right.
  // oxlint-disable-next-line react/exhaustive-deps -- ends as soon as the state tells what the fields hold
  useLayoutEffect(() => setBadText(badFieldsIn(ref.current).length > 0));
  return {
    hasBadText,
    emptyBadText() {
      for (const field of badFieldsIn(ref.current)) field.value = '';
      check();
    },
    // The browser fires no event for a change from one unreadable text to another, or to none. Enter submits before its
    // key, or the one before, is released.
    around: { ref, onInput: check, onKeyDown: check, onKeyUp: check, onBlur: check },
  };
}
