/**
 * A control that is taken away while it has the focus, as the button of a deleted row is, leaves the focus to nobody: the
 * keys would do nothing. What stands beside it takes over. One that is only off for a while gets the focus back.
 */

const CONTROL = 'button:enabled, input:enabled, a[href], [tabindex]';

/** The first place that is still there and has a control gives it. A hidden one, as a file chooser's input, takes no focus. */
function firstControlIn(places: readonly (Element | null)[]): Element | null {
  for (const place of places) {
    if (!place?.isConnected) continue;
    const controls = place.matches(CONTROL) ? [place] : place.querySelectorAll(CONTROL);
    const control = [...controls].find((candidate) => candidate.checkVisibility());
    if (control) return control;
  }
  return null;
}

/**
 * Finds what takes over from a control that goes away: whatever has taken its place, else the closest control around it.
 * Outside its own part of the page the focus would only seem lost, unless that part went away too, as a deleted card does.
 */
export function successorFinder(place: Element | null | undefined): () => Element | null {
  const part = place?.closest('section, form, [role=dialog]') ?? place;
  const around: Element[] = [];
  for (let next = place; next && part?.contains(next); next = next.parentElement) around.push(next);
  const neighbours = part?.matches('section, form') ? [part.nextElementSibling, part.previousElementSibling] : [];
  return () => firstControlIn(part?.isConnected ? around : neighbours);
}

const LAYER = 'main, [role=dialog], [role=alertdialog]';

function siblingsOf({ nextSibling, previousSibling }: MutationRecord): Element[] {
  let [next, previous] = [nextSibling, previousSibling];
  while (next && !(next instanceof Element)) next = next.nextSibling;
  while (previous && !(previous instanceof Element)) previous = previous.previousSibling;
  return [next, previous].filter((sibling) => sibling !== null);
}

/** Long enough for whoever removed the control to give the focus to another one. */
const GRACE_MS = 50;

/** Whoever has the focus, or gets it as soon as it can be used. */
let focused: Element | null = null;

let typedIn: WeakRef<Element> | null = null;

/** Where the user last typed in this part of the page, if it is still there. */
export function lastFieldIn(part: Element | null | undefined): HTMLElement | null {
  const field = typedIn?.deref();
  return field?.isConnected && part?.contains(field) ? (field as HTMLElement) : null;
}

/** For a control that is off while it works: until then the focus is on nothing. */
export const focusWhenEnabled = (control: Element): void => void (focused = control);

/** Returns how to stop. */
export function keepFocusAfterRemovals(): () => void {
  const noteFocus = ({ target }: FocusEvent) => {
    focused = target as Element;
    if (focused.matches('input, textarea')) typedIn = new WeakRef(focused);
  };
  const noteBlur = ({ target }: FocusEvent) => {
    const left = target as Element;
    // One that is being removed is still in its place now; one that is off while it works loses the focus too.
    queueMicrotask(() => {
      if (focused === left && left.isConnected && !left.matches(':disabled') && document.hasFocus()) focused = null;
    });
  };

  const observer = new MutationObserver((records) => {
    if (!focused) return;
    const owner = focused as HTMLElement;
    if (owner.isConnected) {
      const isBack = records.some(({ attributeName, target }) => attributeName && target === owner);
      if (isBack && !owner.matches(':disabled') && document.activeElement === document.body) owner.focus();
      return;
    }
    const removal = records.find(({ removedNodes }) => [...removedNodes].some((node) => node.contains(owner)));
    focused = null;
    const place = removal?.target as Element | undefined;
    const layer = place?.closest<HTMLElement>(LAYER);
    if (!removal || !layer) return;
    const findSuccessor = successorFinder(place);
    setTimeout(() => {
      if (document.activeElement !== document.body) return;
      const next = firstControlIn(siblingsOf(removal)) ?? findSuccessor() ?? layer;
      (next as HTMLElement).focus({ preventScroll: true });
    }, GRACE_MS);
  });

  document.addEventListener('focusin', noteFocus);
  document.addEventListener('focusout', noteBlur);
  observer.observe(document.body, { childList: true, attributeFilter: ['disabled'], subtree: true });
  return () => {
    document.removeEventListener('focusin', noteFocus);
    document.removeEventListener('focusout', noteBlur);
    observer.disconnect();
  };
}
