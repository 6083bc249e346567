/**
 * Many people press every button twice. The second click counts only on the button that took the first. What opens with
 * the first click must not take it: a dialog would be gone before it was seen, or the button of a question pressed before
 * it was read. Nor must what has moved under the pointer: after a deleted row, the next one would go too. Where a button is
 * off while it works, the second click would mark the text beside it and take the focus away. And where the first click
 * leads to another page, it would press what lies there: at the till, a payment method.
 */
import { DOUBLE_PRESS_MS, UNREAD_MS } from './held-enter';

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

function placeOf(target: EventTarget | null) {
  const element = target instanceof Element ? target : null;
  const [page] = location.hash.split('?');
  return { page, layer: element?.closest(LAYER) ?? null, control: controlOf(element) };
}

/** A hand moves the mouse this far between two clicks in one place. */
const SERIES_RADIUS_PX = 10;

type Point = Pick<MouseEvent, 'clientX' | 'clientY'>;

export const isInOnePlace = (one: Point, other: Point): boolean =>
  Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY) <= SERIES_RADIUS_PX;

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
  let first = placeOf(null);
  let count = 0;
  let last = { timeStamp: -Infinity, clientX: 0, clientY: 0 };
  /** What the last press could have been meant for. */
  let present = new WeakSet<Element>();

  // A disabled button hears of a press, but of no click.
  const notePress = (press: PointerEvent) => {
    const place = placeOf(press.target);
    const isNew = [place.layer, place.control].some((element) => element && !present.has(element));
    const isNext =
      press.timeStamp - last.timeStamp <= (isNew ? UNREAD_MS : DOUBLE_PRESS_MS) && isInOnePlace(press, last);
    count = isNext ? count + 1 : 1;
    if (!isNext) first = place;
    last = press;
    present = new WeakSet(document.querySelectorAll(`${LAYER}, ${CONTROL}`));
  };

  const follow = (event: MouseEvent) => {
    // A key's or a program's click counts 0.
    if (event.detail === 0) return;
    // The browser counts anew when the mouse has moved a little, and after three clicks. Everybody after this reads our count.
    Object.defineProperty(event, 'detail', { value: count });
    const place = placeOf(event.target);
    const isTogether = place.page === first.page && place.layer === first.layer;
    const isSame = place.control === first.control && !first.control?.matches(TOGGLE);
    if (count === 1 || (isTogether && (!first.control || isSame))) return;
    event.preventDefault();
    event.stopImmediatePropagation();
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
