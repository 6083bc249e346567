/**
 * A dialog that opens by itself, whatever the user is doing. While they type in a field it stands beside it and leaves the
 * keyboard there; F6 or a click leads into it, and from then on it is modal. Otherwise it is modal at once.
 */
import { Dialog as Base } from '@base-ui/react/dialog';
import { type ReactNode, type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { mergeClassNames } from '../class-names';
import { KeyHint } from '../controls/kbd';
import { Backdrop, CloseButton, DIALOG_WIDTHS, PANEL } from './dialog';
import { DialogPopup } from './dialog-popup';

type Place = 'centre' | 'left' | 'right';

const PLACES: Record<Place, string> = {
  centre: 'items-center justify-center',
  left: 'pointer-events-none items-start justify-start',
  right: 'pointer-events-none items-start justify-end',
};

const isTypedIn = (element: Element | null): element is Element => element?.matches(':read-write') ?? false;

function sideAwayFrom(field: Element): Place {
  const { left, right } = field.getBoundingClientRect();
  return left + right > innerWidth + 1 ? 'left' : 'right';
}

function covers(panel: Element, field: Element): boolean {
  const [a, b] = [panel.getBoundingClientRect(), field.getBoundingClientRect()];
  return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}

/** Whatever opens over the dialog comes later in the document. */
function liesUnder(panel: Element, target: Element): boolean {
  const layer = panel.closest('[data-base-ui-portal]') ?? panel;
  return layer.compareDocumentPosition(target) === Node.DOCUMENT_POSITION_PRECEDING && !target.closest('[data-toasts]');
}

/**
 * The page under a modal dialog goes on working and may give the focus to one of its own controls, where an Enter meant for
 * the dialog would charge a sale that nobody can see.
 */
function useKeptFocus(panel: RefObject<HTMLElement | null>, isModal: boolean, news: unknown): void {
  useLayoutEffect(() => {
    if (!isModal) return;
    const takeBack = () => {
      const { activeElement, body } = document;
      if (!panel.current || !activeElement) return;
      if (activeElement === body || liesUnder(panel.current, activeElement)) panel.current.focus();
    };
    // The news may have removed whatever had the focus.
    takeBack();
    document.addEventListener('focusin', takeBack);
    return () => document.removeEventListener('focusin', takeBack);
  }, [panel, isModal, news]);
}

interface SelfOpeningDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Changes with each event that the dialog tells of, also while it is open. */
  news?: unknown;
  disablePointerDismissal?: boolean;
  className?: string;
  children: ReactNode;
}

export function SelfOpeningDialog({ open, onOpenChange, news, className, children, ...rest }: SelfOpeningDialogProps) {
  const panel = useRef<HTMLDivElement>(null);
  const leftFrom = useRef<Element>(null);
  const [shown, setShown] = useState({ open: false, news, place: 'centre' as Place, isModal: true });
  const { place, isModal } = shown;

  if (shown.open !== open || shown.news !== news) {
    const isNew = open && !(shown.open && isModal);
    const field = isNew && isTypedIn(document.activeElement) ? document.activeElement : null;
    const next = field ? sideAwayFrom(field) : 'centre';
    setShown({ open, news, place: isNew ? next : place, isModal: isNew ? !field : isModal });
  }

  useKeptFocus(panel, open && isModal, news);

  useEffect(() => {
    if (!open || isModal) return;
    const listening = new AbortController();
    const goIn = (event: KeyboardEvent) => {
      if (event.key !== 'F6') return;
      event.preventDefault();
      panel.current?.focus();
    };
    const makeRoom = ({ target }: FocusEvent) => {
      const field = target as Element;
      if (isTypedIn(field) && panel.current && covers(panel.current, field))
        setShown((current) => ({ ...current, place: sideAwayFrom(field) }));
    };
    document.addEventListener('keydown', goIn, listening);
    document.addEventListener('focusin', makeRoom, listening);
    return () => listening.abort();
  }, [open, isModal]);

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
      <Base.Portal className="relative z-10">
        {isModal && <Backdrop />}
        <Base.Viewport className={mergeClassNames('fixed inset-0 flex p-4', PLACES[place])}>
          <DialogPopup
            ref={panel}
            // The next Enter or space must not press one of its buttons.
            initialFocus={isModal ? panel : false}
            leftFrom={leftFrom}
            // Announced, because it takes no focus; and what is live stays readable beside a modal dialog.
            aria-live={isModal ? undefined : 'polite'}
            data-beside={isModal ? undefined : ''}
            className={mergeClassNames(
              PANEL,
              place === 'centre' ? DIALOG_WIDTHS.normal : `pointer-events-auto ${DIALOG_WIDTHS.narrow}`,
              className,
            )}
            onFocus={({ relatedTarget }) => {
              if (isModal) return;
              leftFrom.current = relatedTarget;
              setShown({ ...shown, isModal: true });
            }}
          >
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
