/**
 * A control that is disabled while its form is being saved loses the focus. When it can be used again it gets the focus
 * back, so that whoever works with the keys can correct and send again.
 */
import { useLayoutEffect, useRef } from 'react';

export function useFocusWhenBack<Control extends HTMLElement>(isOff: boolean) {
  const control = useRef<Control>(null);
  const hadFocus = useRef(false);
  useLayoutEffect(() => {
    const { activeElement } = document;
    if (isOff) hadFocus.current = activeElement === control.current;
    // Only where it fell, on the page or the dialog around: the user may have gone on.
    else if (hadFocus.current && activeElement?.contains(control.current)) control.current?.focus();
  }, [isOff]);
  return control;
}
