/**
 * A control that is taken away while it has the focus, as the button of a deleted row is, leaves the focus to nobody: the
 * keys would do nothing. What stands beside it takes over.
 */

const CONTROL = 'button:enabled, input:enabled, a[href], [tabindex]';

/**
 * The place where a control stands and what is around it: another control may have taken over there. Outside its own part
 * of the page the focus would only seem lost.
 */
export function surroundingsOf(place: Element | null | undefined): Element[] {
  const part = place?.closest('section, form, [role=dialog]') ?? place;
  const around: Element[] = [];
  for (let next = place; next && part?.contains(next); next = next.parentElement) around.push(next);
  return around;
}

const controlIn = (place: Element) => (place.matches(CONTROL) ? place : place.querySelector(CONTROL));

/** The first place that is still there and has a control gives it. */
export const firstControlIn = (places: readonly Element[]): Element | null =>
  places.map((place) => (place.isConnected ? controlIn(place) : null)).find((control) => control !== null) ?? null;

const LAYER = 'main, [role=dialog], [role=alertdialog]';

function siblingsOf({ nextSibling, previousSibling }: MutationRecord): Element[] {
  let [next, previous] = [nextSibling, previousSibling];
  while (next && !(next instanceof Element)) next = next.nextSibling;
  while (previous && !(previous instanceof Element)) previous = previous.previousSibling;
  return [next, previous].filter((sibling) => sibling !== null);
}

/** Long enough for whoever removed the control to give the focus to another one. */
const GRACE_MS = 50;

/** Returns how to stop. */
export function keepFocusAfterRemovals(): () => void {
  let focused: Element | null = null;
  const noteFocus = ({ target }: FocusEvent) => (focused = target as Element);
  const noteBlur = ({ target }: FocusEvent) => {
    const left = target as Element;
    // One that is being removed is still in its place now; one that is off while it works loses the focus too.
    queueMicrotask(() => {
      if (focused === left && left.isConnected && !left.matches(':disabled') && document.hasFocus()) focused = null;
    });
  };

  const observer = new MutationObserver((records) => {
    if (!focused || focused.isConnected) return;
    const removed = focused;
    const removal = records.find(({ removedNodes }) => [...removedNodes].some((node) => node.contains(removed)));
    focused = null;
    const place = removal?.target as Element | undefined;
    const layer = place?.closest<HTMLElement>(LAYER);
    if (!removal || !layer) return;
    const places = [...siblingsOf(removal), ...surroundingsOf(place), layer];
    setTimeout(() => {
      if (document.activeElement !== document.body) return;
      (firstControlIn(places) as HTMLElement | null)?.focus({ preventScroll: true });
    }, GRACE_MS);
  });

  document.addEventListener('focusin', noteFocus);
  document.addEventListener('focusout', noteBlur);
  observer.observe(document.body, { childList: true, subtree: true });
  return () => {
    document.removeEventListener('focusin', noteFocus);
    document.removeEventListener('focusout', noteBlur);
    observer.disconnect();
  };
}
