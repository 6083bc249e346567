/** Asks before unsaved changes are lost: `UnsavedChangesGuard` and `GuardedEdits` for a page; dialogs have `GuardedDialog`. */
import { type ReactNode, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { useLocation } from 'wouter';
import { ConfirmDialog } from '../overlays/confirm-dialog';
import { beforeUse, type UserChanges } from './user-changes';

interface UnsavedChanges {
  /** A function is asked when the user leaves, as `hasChanges` of a form. */
  when: boolean | (() => boolean);
  /** Completes "se pierden …": "los cambios de «Recepción»". */
  what?: string;
  onDiscard?: () => void;
}

const isUnsaved = ({ when }: UnsavedChanges) => (typeof when === 'function' ? when() : when);

/**
 * `confirmDiscard(leave)` runs `leave` at once when nothing is unsaved, and otherwise once the user agrees. Render
 * `discardDialog` inside the dialog or sheet that it guards, so that Escape closes only the question. Whatever closes by
 * itself meanwhile, but stays mounted, calls `dismissQuestion`.
 */
export function useDiscardConfirmation(changes: UnsavedChanges) {
  const { what = 'los datos que escribiste', onDiscard } = changes;
  const [isAsking, setIsAsking] = useState(false);
  const pending = useRef<(() => void) | null>(null);

  function confirmDiscard(leave: () => void) {
    if (!isUnsaved(changes)) return leave();
    pending.current = leave;
    setIsAsking(true);
  }

  function answer(isDiscarded: boolean) {
    // Taken once: the buttons can still be pressed while the dialog fades out.
    const leave = pending.current;
    pending.current = null;
    setIsAsking(false);
    if (!isDiscarded || !leave) return;
    onDiscard?.();
    leave();
  }

  const discardDialog = (
    <ConfirmDialog
      open={isAsking}
      onOpenChange={() => answer(false)}
      title="¿Descartar los cambios?"
      description={`Si sales ahora se pierden ${what}. Nada de eso se ha guardado todavía.`}
      cancelLabel="Seguir editando"
      actionLabel="Descartar cambios"
      variant="danger"
      returnsToField
      onConfirm={() => answer(true)}
    />
  );
  return { confirmDiscard, discardDialog, dismissQuestion: () => answer(false) };
}

/** The link that this click would follow in this window, unless it is marked `data-sin-aviso`. */
function guardedLinkOf(click: MouseEvent): HTMLAnchorElement | null {
  const hasModifier = click.metaKey || click.ctrlKey || click.shiftKey || click.altKey;
  if (click.defaultPrevented || click.button !== 0 || hasModifier || !(click.target instanceof Element)) return null;
  const link = click.target.closest<HTMLAnchorElement>('a[href]');
  return link?.matches('[target="_blank"], [data-sin-aviso]') ? null : link;
}

const CONFIRMED = 'discard-confirmed';

/** Shared by all guards: a dialog and the page under it ask once between them. */
let isConfirmed = false;

function leaveConfirmed(leave: () => void) {
  isConfirmed = true;
  leave();
  isConfirmed = false;
}

/** The router keeps the path in the hash in the desktop program, in the path in a browser. */
const pathOf = ({ hash, pathname }: URL | Location) => (hash.startsWith('#/') ? hash.slice(1) : pathname);

const LEAVING = 'leaving';

/** For what takes the page away without opening another one, as signing out does. */
export function confirmLeaving(leave: () => void): void {
  if (document.dispatchEvent(new CustomEvent(LEAVING, { cancelable: true, detail: leave }))) leave();
}

interface GuardedWays {
  /** Also asks on going back or forward and when the window is closed, for a page whose edits are not kept in a store. */
  guardsHistory?: boolean;
  /** Also asks when the program opens another page, as a notice's button does. `when` must be false once all is saved. */
  guardsProgram?: boolean;
}

/** The same, and it also asks before the page is left. */
export function useLeavingGuard({ guardsHistory, guardsProgram, ...changes }: UnsavedChanges & GuardedWays) {
  const question = useDiscardConfirmation(changes);
  const { confirmDiscard } = question;
  const [, navigate] = useLocation();

  const onClick = useEffectEvent((click: MouseEvent) => {
    const link = guardedLinkOf(click);
    if (!link || isConfirmed || !isUnsaved(changes)) return;
    click.preventDefault();
    click.stopPropagation();
    confirmDiscard(() => leaveConfirmed(() => link.click()));
  });

  const onNavigate = useEffectEvent((event: NavigateEvent) => {
    const { navigationType, destination, info } = event;
    if (!event.cancelable || event.defaultPrevented || isConfirmed || info === CONFIRMED) return;
    if (navigationType === 'traverse' && guardsHistory && isUnsaved(changes)) {
      event.preventDefault();
      confirmDiscard(() => navigation.traverseTo(destination.key, { info: CONFIRMED }));
    } else if (navigationType === 'push' && guardsProgram && isUnsaved(changes)) {
      const target = new URL(destination.url);
      const path = pathOf(target);
      if (path === pathOf(location)) return;
      event.preventDefault();
      confirmDiscard(() => leaveConfirmed(() => navigate(path + target.search)));
    }
  });

  const onLeaving = useEffectEvent((event: Event) => {
    if (event.defaultPrevented || !isUnsaved(changes)) return;
    event.preventDefault();
    confirmDiscard((event as CustomEvent<() => void>).detail);
  });

  const onClose = useEffectEvent((event: BeforeUnloadEvent) => {
    if (guardsHistory && isUnsaved(changes)) event.preventDefault();
  });

  const mayAsk = Boolean(changes.when);
  // Not a passive effect, which would end only after the page that follows a lost right has navigated.
  useLayoutEffect(() => {
    if (!mayAsk) return;
    const listening = new AbortController();
    // In the capture phase, before the router's own handler on the link.
    document.addEventListener('click', onClick, { capture: true, signal: listening.signal });
    document.addEventListener(LEAVING, onLeaving, { signal: listening.signal });
    navigation.addEventListener('navigate', onNavigate, { signal: listening.signal });
    window.addEventListener('beforeunload', onClose, { signal: listening.signal });
    return () => listening.abort();
  }, [mayAsk]);

  return question;
}

/** It always guards links. A button that should ask goes through `confirmDiscard`, unless `guardsProgram` is on. */
export const UnsavedChangesGuard = (changes: UnsavedChanges & GuardedWays) => useLeavingGuard(changes).discardDialog;

/** Around the fields of a page that holds its edits itself. It calls `edits.forget()` before it leaves after saving. */
export const GuardedEdits = ({ edits, children }: { edits: UserChanges; children: ReactNode }) => (
  <div className="contents" {...beforeUse(edits.noteUse)}>
    {children}
    <UnsavedChangesGuard guardsHistory guardsProgram when={edits.hasChanges} />
  </div>
);
