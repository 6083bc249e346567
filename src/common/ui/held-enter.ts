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

function refuse(event: KeyboardEvent): void {
  // Whoever has typed something in between has read the dialog.
  if (event.key !== 'Enter') last.at = -Infinity;
  else if (!(event.target instanceof HTMLTextAreaElement) && (event.repeat || isForNewDialog(event))) {
    event.preventDefault();
    // Rows and other elements act on the key by themselves.
    event.stopPropagation();
  }
}

/**
 * A browser presses a focused button again and again while Enter is held down. The next presses would sell a product many
 * times, or decide about something that nobody has read yet. A quick second press does the latter too.
 */
export const ignoreHeldEnter = (): void => addEventListener('keydown', refuse, true);
