/**
 * A dialog that opens by itself, whatever the user is doing. While they type in a field it stands beside it and leaves the
 * keyboard there; F6 or a click leads into it, and from then on it is modal. Otherwise it is modal at once.
 */
import { Dialog as Base } from '@base-ui/react/dialog';
import { type ReactNode, type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { mergeClassNames } from '../class-names';
import { KeyHint } from '../controls/kbd';
import { useMergedRefs } from '../hooks/use-merged-refs';
import { Backdrop, CloseButton, DIALOG_WIDTHS, PANEL } from './dialog';
import { DialogPopup, liesUnder } from './dialog-popup';
import { UnreadAtFirst } from './unread-at-first';

type Place = 'centre' | 'left' | 'right' | 'topRight';

const PLACES: Record<Place, string> = {
  centre: 'items-center justify-center',
  left: 'pointer-events-none items-start justify-start',
  // Below the page's main button.
  right: 'pointer-events-none items-start justify-end pt-20 *:max-h-full!',
  // Above the buttons of a dialog that is too wide to stand beside.
  topRight: 'pointer-events-none items-start justify-end',
};

const isInDialog = (control: Element) => control.closest('[role=dialog], [role=alertdialog]') !== null;

const isTypedIn = (element: Element | null): element is Element => element?.matches(':read-write') ?? false;

function sideAwayFrom(control: Element): Place {
  const { left, right } = control.getBoundingClientRect();
  if (!isInDialog(control)) return left + right > innerWidth + 1 ? 'left' : 'right';
  // A field may be so wide that both sides cover some of it, but not what is typed: amounts stand at its right.
  const text = getComputedStyle(control).textAlign === 'right' ? right : left;
  return text > innerWidth / 2 ? 'left' : 'topRight';
}

/** A dialog has its amounts and its main button at the right. */
const sideBeside = (field: Element): Place => (isInDialog(field) ? 'left' : sideAwayFrom(field));

function covers(panel: Element, field: Element): boolean {
  const [a, b] = [panel.getBoundingClientRect(), field.getBoundingClientRect()];
  return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}

/**
 * The page under a modal dialog goes on working and may give the focus to one of its own controls, where an Enter meant for
 * the dialog would charge a sale that nobody can see.
 */
function useKeptFocus(
  panel: RefObject<HTMLElement | null>,
  leftFromRef: RefObject<Element | null>,
  isModal: boolean,
  news: SelfOpeningDialogProps['news'],
): void {
  useLayoutEffect(() => {
    if (!isModal) return;
    const takeBack = () => {
      const { activeElement, body } = document;
      if (!panel.current || !activeElement) return null;
      if (activeElement !== body && !liesUnder(panel.current, activeElement)) return null;
      panel.current.focus();
      return activeElement === body ? null : activeElement;
    };
    // The news may have removed whatever had the focus, or found it in a question that opened in the meantime.
    leftFromRef.current = takeBack() ?? leftFromRef.current;
    document.addEventListener('focusin', takeBack);
    return () => document.removeEventListener('focusin', takeBack);
  }, [panel, leftFromRef, isModal, news]);
}

export interface SelfOpeningDialogProps extends Pick<Base.Popup.Props, 'finalFocus'> {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Changes with each event that the dialog tells of, also while it is open. */
  news?: string | number;
  disablePointerDismissal?: boolean;
  className?: string;
  children: ReactNode;
}

export function SelfOpeningDialog(props: SelfOpeningDialogProps) {
  const { open, onOpenChange, news, finalFocus, className, children, ...rest } = props;
  const panel = useRef<HTMLDivElement>(null);
  const [element, setElement] = useState<HTMLDivElement | null>(null);
  const refs = useMergedRefs(panel, setElement);
  const leftFrom = useRef<Element>(null);
  const [shown, setShown] = useState({ open: false, news, place: 'centre' as Place, isModal: true });
  const { place, isModal } = shown;

  if (shown.open !== open || shown.news !== news) {
    const isNew = open && !(shown.open && isModal);
    const field = isNew && isTypedIn(document.activeElement) ? document.activeElement : null;
    const next = field ? sideBeside(field) : 'centre';
    setShown({ open, news, place: isNew ? next : place, isModal: isNew ? !field : isModal });
  }

  // The field that was left for an earlier opening may lie under what is open now.
  useLayoutEffect(() => {
    if (open) leftFrom.current = null;
  }, [open]);
  // With its news it comes to the front, also of another one that has opened by itself since.
  useLayoutEffect(() => {
    const layer = panel.current?.closest('[data-raised]');
    if (open && isModal && layer?.matches(':has(~ [data-raised])')) layer.parentElement?.append(layer);
  }, [open, isModal, news]);
  useKeptFocus(panel, leftFrom, open && isModal, news);

  useLayoutEffect(() => {
    if (!open || isModal) return;
    const listening = new AbortController();
    const goIn = (event: KeyboardEvent) => {
      if (event.key !== 'F6') return;
      event.preventDefault();
      // The list of notices, which listens at the window, would take the focus with the same key.
      event.stopPropagation();
      panel.current?.focus();
    };
    const makeRoom = () => {
      const control = document.activeElement;
      if (control && panel.current && !panel.current.contains(control) && covers(panel.current, control))
        setShown((current) => ({ ...current, place: sideAwayFrom(control) }));
    };
    // It mounts after this effect, and grows with what it reads.
    const resized = new ResizeObserver(makeRoom);
    if (element) resized.observe(element);
    document.addEventListener('keydown', goIn, listening);
    document.addEventListener('focusin', makeRoom, listening);
    return () => {
      listening.abort();
      resized.disconnect();
    };
  }, [open, isModal, news, element]);

  return (
    <Base.Root
      {...rest}
      open={open}
      modal={isModal}
      disablePointerDismissal={!isModal || rest.disablePointerDismissal}
      onOpenChange={(next, details) => {
        if (isModal || details.reason !== 'escape-key') return onOpenChange(next);
        // It belongs to the field.
        details.cancel();
        details.allowPropagation();
      }}
    >
      {/* Above the dialogs that open while this one waits beside them. */}
      <Base.Portal data-raised className="relative z-10">
        {isModal && <Backdrop />}
        <Base.Viewport className={mergeClassNames('fixed inset-0 flex p-4', PLACES[place])}>
          <DialogPopup
            ref={refs}
            // The next Enter or space must not press one of its buttons.
            initialFocus={isModal ? panel : false}
            leftFrom={leftFrom}
            finalFocus={finalFocus}
            // Announced, because it takes no focus; and what is live stays readable beside a modal dialog.
            aria-live={isModal ? undefined : 'polite'}
            data-beside={isModal ? undefined : ''}
            className={mergeClassNames(
              PANEL,
              place === 'centre' ? DIALOG_WIDTHS.normal : 'pointer-events-auto max-w-96',
              className,
            )}
            onFocus={({ relatedTarget }) => {
              if (isModal) return;
              leftFrom.current = relatedTarget;
              setShown({ ...shown, isModal: true });
            }}
          >
            <UnreadAtFirst key={news} />
            {children}
            {place !== 'centre' && (
              <span className={mergeClassNames('absolute top-5 right-14', isModal && 'invisible')}>
                <KeyHint keys={['F6']}>ir aquí</KeyHint>
              </span>
            )}
            <CloseButton />
          </DialogPopup>
        </Base.Viewport>
      </Base.Portal>
    </Base.Root>
  );
}
