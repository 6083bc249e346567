/**
 * Many people press every button twice. What opens or closes on the first click must not take the second one: a dialog
 * would be gone before it was seen, or the button of a question pressed before it was read.
 */

/** Dialogs, menus and lists stand in portals of their own; the page is in none. */
const layerOf = (target: EventTarget | null) =>
  target instanceof Element ? target.closest('[data-base-ui-portal]') : null;

/** Returns how to stop. */
export function keepDoubleClicksInOneLayer(): () => void {
  let first: Element | null = null;
  const follow = (event: MouseEvent) => {
    if (event.type === 'mousedown' && event.detail <= 1) first = layerOf(event.target);
    // A key's or a program's click counts 0.
    if (event.detail <= 1 || layerOf(event.target) === first) return;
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
