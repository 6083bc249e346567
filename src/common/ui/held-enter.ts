import { consume } from './consume';

/** Two presses that are this close are one double press: the second was meant for what took the first. */
export const DOUBLE_PRESS_MS = 300;

/** Nobody has read yet what has come up since the last press, if that was so short a time ago. */
export const UNREAD_MS = 500;

/** Enter only opens them. */
const PICKER = '[role=combobox], [aria-haspopup]';

let last = { at: -Infinity, forms: new WeakSet<Element>() };

/** A form often opens with everything filled in, so that one press too many would pay or save what nobody has read. */
function isForNewForm({ target, timeStamp: at }: KeyboardEvent): boolean {
  const form = target instanceof Element && !target.matches(PICKER) ? target.closest('form') : null;
  if (form && at - last.at < UNREAD_MS && !last.forms.has(form)) return true;
  last = { at, forms: new WeakSet(document.forms) };
  return false;
}

/** Whoever has done something in between has read the form. */
const forget = () => {
  last.at = -Infinity;
};

const layerOf = (element: Element) => element.closest('[data-base-ui-portal]');

/** A closed dialog is still there while it fades out: a second press would send an order again. */
const FADING = ':is([role=dialog], [role=alertdialog])[data-closed]';

/** Whether it is meant for what lay there before a dialog or notice came up, which `UnreadAtFirst` marks, or for one that is gone. */
function isTooSoonOrLate({ target }: Event): boolean {
  const layer = target instanceof Element && layerOf(target);
  if (!layer) return false;
  const isUnread = [...document.querySelectorAll('[data-unread]')].some((mark) => layerOf(mark) === layer);
  return isUnread || target.closest(FADING) !== null;
}

function refuse(event: KeyboardEvent): void {
  const { key, target, repeat } = event;
  if (key !== 'Enter') forget();
  if ((key === 'Enter' || key === 'Escape') && isTooSoonOrLate(event)) consume(event);
  else if (key === 'Enter' && !(target instanceof HTMLTextAreaElement) && (repeat || isForNewForm(event)))
    consume(event);
}

/**
 * A browser presses a focused button again and again while Enter is held down. The next presses would sell a product many
 * times, or decide about something that nobody has read yet. A quick second press does the latter too.
 */
export function ignoreHeldEnter(): void {
  addEventListener('keydown', refuse, true);
  for (const type of ['input', 'pointerdown']) addEventListener(type, forget, true);
  // A key that presses a button makes a click too.
  const refuseClick = (event: MouseEvent) => isTooSoonOrLate(event) && consume(event);
  addEventListener('click', refuseClick, true);
}
