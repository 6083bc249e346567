/** After a choice in a picker, Enter moves on instead of opening the picker again. */
import { useRef, type KeyboardEvent } from 'react';
import { consume } from '../consume';

const FIELD = 'input, select, textarea, [role=combobox], [role=checkbox], [role=radio], [role=switch], [data-field]';

const isUsable = (element: HTMLElement) =>
  element.tabIndex >= 0 && !element.matches(':disabled') && element.checkVisibility({ visibilityProperty: true });

/**
 * Focuses the next field or, after the last one, the form's submit button (without a form, the next button). It never
 * submits: Enter also opens a picker and chooses in it, so one press too many would save a form that isn't finished.
 */
export function goOnFrom(control: HTMLElement): void {
  const form = control.closest('form');
  const scope = form ?? control.closest('[role=dialog], main') ?? document.body;
  const following = [...scope.querySelectorAll<HTMLElement>(`${FIELD}, button`)].filter(
    (element) => control.compareDocumentPosition(element) === Node.DOCUMENT_POSITION_FOLLOWING && isUsable(element),
  );
  const first = (selector: string) => following.find((element) => element.matches(selector));
  // In a text area Enter starts a new line, and would never reach the submit button.
  const next = form ? first(`:is(${FIELD}):not(textarea), [type=submit]`) : first(FIELD);
  const target = next ?? following[0];
  // A dialog's footer begins with "Cancelar", which the next Enter would press, and ends with the main action.
  const footer = form ? null : target?.closest('footer');
  (footer ? [...footer.querySelectorAll('button')].at(-1) : target)?.focus();
}

/** The longest pause between two Enters of a scanner, in milliseconds. No person presses the key twice as fast. */
const SECOND_ENTER_MS = 100;

/** Some scanners end a code with two Enters. The second would press whatever has the focus by then. */
export function ignoreSecondEnter(firstAt: number): void {
  const onNextKey = (event: globalThis.KeyboardEvent) => {
    // When the key was pressed, not when a busy page got to it.
    if (event.key === 'Enter' && Math.abs(event.timeStamp - firstAt) <= SECOND_ENTER_MS) consume(event);
  };
  addEventListener('keydown', onNextKey, { capture: true, once: true });
}

/** For fields that a scanner fills: it ends every code with Enter, which would submit the form. */
export function goOnAfterScan(event: KeyboardEvent<HTMLElement>): void {
  if (event.key !== 'Enter') return;
  event.preventDefault();
  ignoreSecondEnter(event.timeStamp);
  goOnFrom(event.target as HTMLElement);
}

/**
 * For a picker that opens from a button. Spread `triggerProps` on the button and call `noteChoice` on every choice.
 * Space still opens the picker, and so does Enter once the user has left it and come back.
 */
export function useEnterGoesOn() {
  const trigger = useRef<HTMLButtonElement>(null);
  const hasChosen = useRef(false);
  const note = () => {
    trigger.current?.focus();
    hasChosen.current = true;
  };
  const forgetChoice = () => {
    hasChosen.current = false;
  };
  return {
    trigger,
    forgetChoice,
    // The popup returns the focus only after fading out, too late for a quick second Enter. Deferred, because the
    // option's own click handler focuses the option.
    noteChoice: () => (document.activeElement === trigger.current ? note() : queueMicrotask(note)),
    triggerProps: {
      onBlurCapture: forgetChoice,
      onKeyDownCapture: (event: KeyboardEvent<HTMLElement>) => {
        if (event.key !== 'Enter' || !hasChosen.current || event.currentTarget.ariaExpanded === 'true') return;
        event.preventDefault();
        event.stopPropagation();
        // A key that is held down made the choice; it must not also move on.
        if (!event.repeat) goOnFrom(event.currentTarget);
      },
    },
  };
}
