import { consume } from './consume';

/** Two presses of a key or button that are this close are one double press: the second decides about nothing that has just come up. */
export const DOUBLE_PRESS_MS = 500;

const DIALOG = '.glass-dialog';
/** Enter only opens them. */
const PICKER = '[role=combobox], [aria-haspopup]';

let last = { at: -Infinity, dialogs: new Set<Element>() };

/** A dialog often opens with everything filled in, so that one press too many would pay or save what nobody has read. */
function isForNewDialog({ target, timeStamp: at }: KeyboardEvent): boolean {
  const dialog = target instanceof Element && !target.matches(PICKER) ? target.closest(DIALOG) : null;
  if (dialog && at - last.at < DOUBLE_PRESS_MS && !last.dialogs.has(dialog)) return true;
  last = { at, dialogs: new Set(document.querySelectorAll(DIALOG)) };
  return false;
}

/** Whoever has done something in between has read the dialog. */
const forget = () => {
  last.at = -Infinity;
};

function refuse(event: KeyboardEvent): void {
  if (event.key !== 'Enter') forget();
  else if (!(event.target instanceof HTMLTextAreaElement) && (event.repeat || isForNewDialog(event))) consume(event);
}

/**
 * A browser presses a focused button again and again while Enter is held down. The next presses would sell a product many
 * times, or decide about something that nobody has read yet. A quick second press does the latter too.
 */
export function ignoreHeldEnter(): void {
  addEventListener('keydown', refuse, true);
  for (const type of ['input', 'pointerdown']) addEventListener(type, forget, true);
}
