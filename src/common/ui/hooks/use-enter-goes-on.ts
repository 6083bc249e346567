/** After a choice in a picker, Enter does what it does in a text field instead of opening the picker again. */
import { useRef, type KeyboardEvent } from 'react';

const FIELD = 'input, select, textarea, [role=combobox], [role=checkbox], [role=radio], [role=switch]';

const isUsable = (element: HTMLElement) =>
  element.tabIndex >= 0 && !element.matches(':disabled') && element.checkVisibility({ visibilityProperty: true });

/** Submits the control's form. Without one, focuses the next field or, after the last field, the next button. */
export function goOnFrom(control: HTMLElement): void {
  // By its button, like the browser: a disabled one submits nothing.
  const submit = [...(control.closest('form')?.elements ?? [])].find((element) => element.matches('[type=submit]'));
  if (submit instanceof HTMLElement) return submit.click();

  const scope = control.closest('[role=dialog], main') ?? document.body;
  const following = [...scope.querySelectorAll<HTMLElement>(`${FIELD}, button`)].filter(
    (element) => control.compareDocumentPosition(element) === Node.DOCUMENT_POSITION_FOLLOWING && isUsable(element),
  );
  (following.find((element) => element.matches(FIELD)) ?? following[0])?.focus();
}

/**
 * For a picker that opens from a button. Spread `triggerProps` on the button and call `noteChoice` on every choice.
 * Space still opens the picker, and so does Enter once the user has left it and come back.
 */
export function useEnterGoesOn() {
  const trigger = useRef<HTMLButtonElement>(null);
  const hasChosen = useRef(false);
  return {
    trigger,
    // The popup returns the focus only after fading out, too late for a quick second Enter. Deferred, because the
    // option's own click handler focuses the option.
    noteChoice: () =>
      queueMicrotask(() => {
        trigger.current?.focus();
        hasChosen.current = true;
      }),
    triggerProps: {
      onBlurCapture: () => {
        hasChosen.current = false;
      },
      onKeyDownCapture: (event: KeyboardEvent<HTMLElement>) => {
        if (event.key !== 'Enter' || !hasChosen.current || event.currentTarget.ariaExpanded === 'true') return;
        event.preventDefault();
        event.stopPropagation();
        // A key that is held down made the choice; it must not also submit.
        if (!event.repeat) goOnFrom(event.currentTarget);
      },
    },
  };
}
