/** Says why a button can't be used, while the pointer or the focus is on it. */
import { useEffect, useState, type RefObject } from 'react';
import { Tooltip, TooltipContent } from '../overlays/tooltip';

interface DisabledReasonProps {
  button: RefObject<HTMLElement | null>;
  children: string;
}

/** Rendered beside the button, not around it: wrapping would remount the button and drop its focus. */
export function DisabledReason({ button, children }: DisabledReasonProps) {
  const [open, setOpen] = useState(false);
  useEffect(() => {
    const listening = new AbortController();
    const on = (types: string[], next: boolean) => {
      for (const type of types) button.current?.addEventListener(type, () => setOpen(next), listening);
    };
    // Enter in a field clicks the form's submit button, so the reason shows then too, until the user types again.
    on(['pointerenter', 'focus', 'click'], true);
    on(['pointerleave', 'blur'], false);
    document.addEventListener('input', () => setOpen(false), listening);
    return () => listening.abort();
  }, [button]);
  return (
    <Tooltip open={open} onOpenChange={setOpen} disableHoverablePopup>
      <TooltipContent role="tooltip" anchor={button}>
        {children}
      </TooltipContent>
    </Tooltip>
  );
}
