/**
 * Many people press every button twice. The second click counts only on the button that took the first. What opens with
 * the first click must not take it: a dialog would be gone before it was seen, or the button of a question pressed before
 * it was read. Nor must what has moved under the pointer: after a deleted row, the next one would go too. Where a button is
 * off while it works, the second click would mark the text beside it and take the focus away. And where the first click
 * leads to another page, it would press what lies there: at the till, a payment method.
 */
import { DOUBLE_PRESS_MS } from './held-enter';

/** What stands over the page: dialogs, menus and lists in portals of their own, and a main action that may float. */
const LAYER = '[data-base-ui-portal], [data-main-action]';

/** The rows that open by a click take the focus too. */
const CONTROL =
  'button, a[href], input, select, textarea, summary, label, tr[tabindex], [role=row], ' +
  '[role=button], [role=checkbox], [role=radio], [role=switch], [role=option], [role^=menuitem]';

/** A click on a label, or on a box in it, is followed by one on its hidden field. */
function controlOf(element: Element | null): Element | null {
  const control = element?.closest(CONTROL) ?? null;
  const label = control?.matches('button, a') ? null : control?.closest('label');
  return label?.control ?? control;
}

/** They open and close something, or turn it on and off: a second click would take back at once what the first one did. */
const TOGGLE =
  'button[aria-expanded], summary, button[aria-pressed], [role=switch], [role=checkbox], ' +
  // What their labels press.
  'input[type=checkbox]';

/**
 * Notices are closed one after the other by clicks in the same place. Only the second of them may be a double click's; who
 * goes on means each one.
 */
const CLOSES_ONE_OF_MANY = '[data-closes-one]';

function placeOf(target: EventTarget | null) {
  const element = target instanceof Element ? target : null;
  const [page] = location.hash.split('?');
  return { page, layer: element?.closest(LAYER), control: controlOf(element) };
}

/** Whether something has appeared over it, as a tile's "+" and "−" do. */
const isCovered = (control: Element, { target, clientX, clientY }: MouseEvent) =>
  !(target as Element).contains(control) && document.elementsFromPoint(clientX, clientY).includes(control);

/** The browser's limit for the way between two clicks of a series. */
const SERIES_RADIUS_PX = 4;

/**
 * The browser counts the clicks of a series to three and begins again at one. Without this, the fourth click on a tile
 * would press the "−" that has appeared there. Everybody after it reads the right `detail`.
 */
function createClickCount() {
  let counted = 0;
  let last: MouseEvent | null = null;
  const isBegunAgain = (press: MouseEvent) =>
    last?.detail === counted + 3 &&
    last.button === press.button &&
    press.timeStamp - last.timeStamp <= DOUBLE_PRESS_MS &&
    Math.hypot(press.clientX - last.clientX, press.clientY - last.clientY) <= SERIES_RADIUS_PX;
  return (event: MouseEvent) => {
    const isPress = event.type === 'mousedown';
    if (isPress && event.detail <= 1) counted = isBegunAgain(event) ? counted + 3 : 0;
    if (counted > 0 && event.detail > 0) Object.defineProperty(event, 'detail', { value: counted + event.detail });
    if (isPress) last = event;
  };
}

/**
 * For a button that stays in place and then means something else, as in a list whose keys are its indexes: the second
 * click would decide about what has just come up.
 */
export const onFirstClick =
  <Click extends { detail: number }>(act: (click: Click) => void) =>
  (click: Click): void => {
    if (click.detail <= 1) act(click);
  };

/** Returns how to stop. */
export function keepDoubleClicksTogether(): () => void {
  /** Where the last presses went. A disabled button hears of a press, but of no click. */
  let presses: ReturnType<typeof placeOf>[] = [];
  const notePress = ({ target }: Event) => void presses.push(placeOf(target));

  const countOn = createClickCount();
  const follow = (event: MouseEvent) => {
    countOn(event);
    if (event.type === 'mousedown') presses = presses.slice(-Math.max(event.detail, 1));
    const place = placeOf(event.target);
    const [first = place] = presses;
    const isTogether = place.page === first.page && place.layer === first.layer;
    const isSame = place.control === first.control;
    // A key's or a program's click counts 0.
    if (event.detail <= 1 || (isTogether && (!first.control || (isSame && !first.control.matches(TOGGLE))))) return;
    const isNextOfMany = [first, place].every(({ control }) => control?.matches(CLOSES_ONE_OF_MANY));
    if (isNextOfMany && event.detail > 2) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (event.type === 'click' && isTogether && !isSame && isCovered(first.control!, event))
      first.control!.dispatchEvent(new MouseEvent('click', event));
  };
  const types = ['mousedown', 'mouseup', 'click', 'dblclick'] as const;
  // Before anybody else hears of it.
  window.addEventListener('pointerdown', notePress, true);
  for (const type of types) window.addEventListener(type, follow, true);
  return () => {
    window.removeEventListener('pointerdown', notePress, true);
    for (const type of types) window.removeEventListener(type, follow, true);
  };
}
