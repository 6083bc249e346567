/** The panel of every dialog: when it closes, the focus goes back to whoever opened it. */
import { Dialog as Base } from '@base-ui/react/dialog';
import { type RefObject, use, useEffect, useEffectEvent, useRef, useState } from 'react';
import { focusWhenEnabled, lastFieldIn, successorFinder } from '../focus-after-removal';
import { beforeUse, DialogEditsContext } from '../forms/user-changes';
import { useMergedRefs } from '../hooks/use-merged-refs';

/**
 * An entry of a menu or select is gone when the dialog closes; the button that opened the list is not. The focus rests on the page
 * itself when nobody's button opened the dialog, or a button that was off by then.
 */
function openerOf(focused: Element | null): Element | null {
  if (focused?.matches('body, main')) return null;
  const list = focused?.closest('[role=menu], [role=listbox]');
  return list ? document.getElementById(list.getAttribute('aria-labelledby') ?? '') : focused;
}

/** What may take the focus: the opener or, when it went away with its row, a row beside it. */
function heirsOf(opener: Element | null): Element[] {
  const row = opener?.closest('li, tr');
  const beside = [row?.nextElementSibling, row?.previousElementSibling].map(
    (next) => next?.querySelector('button') ?? (next?.matches('[tabindex]') ? next : null),
  );
  return [opener, ...beside].filter((heir) => heir != null);
}

/** By dialog. One that replaces another, as a payment does a sale's detail, returns the focus to that one's opener. */
const heirsByDialog = new WeakMap<Element, Element[]>();

/** The one that is still open under this one. One that waits beside a field takes no focus. */
function dialogUnder(dialog: Element | null): HTMLElement | undefined {
  const others = [...document.querySelectorAll<HTMLElement>('[data-open]:not([data-beside])')].filter(
    (other) => other !== dialog && heirsByDialog.has(other),
  );
  return others.findLast((other) => other.closest('[data-raised]')) ?? others.at(-1);
}

/** Raised dialogs stand above all others, also above those that opened later, and what a dialog opens stands after or inside it. */
export function liesUnder(dialog: Element, target: Element): boolean {
  const raised = dialog.closest('[data-raised]');
  const layer = raised ?? dialog;
  if (layer.contains(target) || target.closest('[data-toasts]')) return false;
  const isLater = layer.compareDocumentPosition(target) === Node.DOCUMENT_POSITION_FOLLOWING;
  return !isLater || (raised !== null && !target.closest('[data-raised]'));
}

const FIELD = 'input, select, textarea, [role=combobox], [role=radio], [role=checkbox], [role=switch]';

/**
 * The first field in sight, or else the title: never a button that acts or closes. A field further down would scroll away
 * what the dialog says first.
 */
function startOf(popup: HTMLElement): HTMLElement {
  const { bottom } = popup.getBoundingClientRect();
  const field = [...popup.querySelectorAll<HTMLElement>(FIELD)].find(
    (element) =>
      element.tabIndex >= 0 &&
      !element.matches(':disabled, [data-disabled]') &&
      element.checkVisibility({ visibilityProperty: true }) &&
      element.getBoundingClientRect().bottom < bottom,
  );
  return field ?? document.getElementById(popup.getAttribute('aria-labelledby') ?? '') ?? popup;
}

type InitialFocus = Base.Popup.Props['initialFocus'];

/** By dialog, where it wants its focus to begin. */
const initialFocusByDialog = new WeakMap<Element, InitialFocus>();

/** For a dialog that is given the focus before it took it by itself. */
function beginningOf(dialog: HTMLElement): HTMLElement {
  const initial = initialFocusByDialog.get(dialog);
  const wanted = typeof initial === 'function' ? initial('') : initial;
  const element = wanted && typeof wanted === 'object' && 'current' in wanted ? wanted.current : wanted;
  return element instanceof HTMLElement ? element : startOf(dialog);
}

interface DialogPopupProps extends Base.Popup.Props {
  /** What the user left for a dialog that took no focus when it opened. */
  leftFrom?: RefObject<Element | null>;
  /** For a question about what is being typed: closing it leads back to the field, not to the button that asked. */
  returnsToField?: boolean | undefined;
}

export function DialogPopup({ ref, initialFocus, finalFocus, leftFrom, returnsToField, ...rest }: DialogPopupProps) {
  const [{ heirs, findSuccessor, outerHeirs }] = useState(() => {
    const opener = openerOf(document.activeElement);
    const outer = opener?.closest('[role=dialog], [role=alertdialog]');
    return {
      heirs: heirsOf(opener),
      findSuccessor: successorFinder(opener?.parentElement),
      outerHeirs: (outer && heirsByDialog.get(outer)) ?? [],
    };
  });
  const popup = useRef<HTMLDivElement>(null);
  const refs = useMergedRefs(popup, ref);

  useEffect(() => {
    if (popup.current) heirsByDialog.set(popup.current, [...heirs, ...outerHeirs]);
  }, [heirs, outerHeirs]);
  useEffect(() => {
    if (popup.current) initialFocusByDialog.set(popup.current, initialFocus);
  }, [initialFocus]);

  const returnFocus = () => {
    const { activeElement, body } = document;
    // Whatever the program gave the focus to in the meantime keeps it.
    if (activeElement !== body && !popup.current?.contains(activeElement)) return false;
    const under = dialogUnder(popup.current);
    const main = document.querySelector('main');
    const field = returnsToField && lastFieldIn(under ?? main);
    if (field) return field;
    // A dialog gets its focus a moment after it opens. When this one came first, the opener is a button that the other covers.
    const canTake = (heir: Element | null | undefined) => heir?.isConnected && !(under && liesUnder(under, heir));
    const next =
      [leftFrom?.current, ...heirs].find(canTake) ??
      [findSuccessor(), ...outerHeirs].find(canTake) ??
      (under ? beginningOf(under) : main);
    // The opener may be off by now, while what was confirmed is under way.
    if (next?.matches(':disabled')) focusWhenEnabled(next);
    if (!next?.matches('[tabindex="-1"]')) return next as HTMLElement | null;
    // Not left to the library: it would take the first control inside, such as the one that removes what was chosen.
    (next as HTMLElement).focus({ preventScroll: true });
    return false;
  };

  // A question that goes away with the row it asks about was never closed. Nor was a dialog that another takes the place of:
  // by then that one has the focus, which the library would take from it.
  const takeFocusBack = useEffectEvent(() => {
    const next = returnFocus();
    if (next) next.focus({ preventScroll: true });
  });
  useEffect(() => () => void setTimeout(takeFocusBack), []);
  const returnFocusOfClosed = () => popup.current?.isConnected === true && returnFocus();

  const edits = use(DialogEditsContext);
  return (
    <Base.Popup
      {...(edits && beforeUse(edits.noteUse))}
      {...rest}
      initialFocus={initialFocus ?? (() => popup.current && startOf(popup.current))}
      ref={refs}
      finalFocus={
        typeof finalFocus === 'function'
          ? (closedBy) => finalFocus(closedBy) ?? returnFocusOfClosed()
          : (finalFocus ?? returnFocusOfClosed)
      }
    />
  );
}
