/**
 * Many people press every button twice. What opens or closes on the first click must not take the second one: a dialog
 * would be gone before it was seen, or the button of a question pressed before it was read. And where a button is off
 * while it works, the second click would mark the text beside it and take the focus away. Where the first click leads to
 * another page, the second would press what lies there: at the till, a payment method.
 */

/** What stands over the page: dialogs, menus and lists in portals of their own, and a main action that may float. */
const LAYER = '[data-base-ui-portal], [data-main-action]';

const placeOf = (target: EventTarget | null) => {
  const element = target instanceof Element ? target : null;
  const [page] = location.hash.split('?');
  return { page, layer: element?.closest(LAYER), isButton: Boolean(element?.closest('button')) };
};

/**
 * For a button that moves its neighbours, as one that takes its row off a list: the second click would press another
 * row's button.
 */
export const onFirstClick =
  <Click extends { detail: number }>(act: (click: Click) => void) =>
  (click: Click): void => {
    if (click.detail <= 1) act(click);
  };

/** Returns how to stop. */
export function keepDoubleClicksTogether(): () => void {
  let first = placeOf(null);
  const follow = (event: MouseEvent) => {
    const place = placeOf(event.target);
    if (event.type === 'mousedown' && event.detail <= 1) first = place;
    const isTogether = place.page === first.page && place.layer === first.layer;
    // A key's or a program's click counts 0.
    if (event.detail <= 1 || (isTogether && (place.isButton || !first.isButton))) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  const types = ['mousedown', 'mouseup', 'click', 'dblclick'] as const;
  // Before anybody else hears of it.
  for (const type of types) window.addEventListener(type, follow, true);
  return () => {
    for (const type of types) window.removeEventListener(type, follow, true);
  };
}
