/** Asks before unsaved changes are lost: `UnsavedChangesGuard` for a page, `useDiscardConfirmation` for a dialog or sheet. */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { ConfirmDialog } from '../overlays/confirm-dialog';

interface UnsavedChanges {
  when: boolean;
  /** Completes "se pierden …": "los cambios de «Recepción»". */
  what: string;
  onDiscard?: () => void;
}

/**
 * `confirmDiscard(leave)` runs `leave` at once when nothing is unsaved, and otherwise once the user agrees. Render
 * `discardDialog` inside the dialog or sheet that it guards, so that Escape closes only the question.
 */
export function useDiscardConfirmation({ when, what, onDiscard }: UnsavedChanges) {
  const [isAsking, setIsAsking] = useState(false);
  const pending = useRef<(() => void) | null>(null);

  function confirmDiscard(leave: () => void) {
    if (!when) return leave();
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
      onConfirm={() => answer(true)}
    />
  );
  return { confirmDiscard, discardDialog };
}

/** The link that this click would follow in this window, unless it is marked `data-sin-aviso`. */
function guardedLinkOf(click: MouseEvent): HTMLAnchorElement | null {
  const hasModifier = click.metaKey || click.ctrlKey || click.shiftKey || click.altKey;
  if (click.defaultPrevented || click.button !== 0 || hasModifier || !(click.target instanceof Element)) return null;
  const link = click.target.closest<HTMLAnchorElement>('a[href]');
  return link?.matches('[target="_blank"], [data-sin-aviso]') ? null : link;
}

const CONFIRMED = 'discard-confirmed';

interface UnsavedChangesGuardProps extends UnsavedChanges {
  /** Also asks on going back or forward, for a page whose edits are not kept in a store. */
  guardsHistory?: boolean;
}

/**
 * Guards link clicks. Navigation by code passes, since pages navigate after saving and at sign-out: a button that should
 * ask goes through `confirmDiscard`.
 */
export function UnsavedChangesGuard({ guardsHistory, ...changes }: UnsavedChangesGuardProps) {
  const { confirmDiscard, discardDialog } = useDiscardConfirmation(changes);
  const isReplaying = useRef(false);

  const onClick = useEffectEvent((click: MouseEvent) => {
    const link = guardedLinkOf(click);
    if (!link || isReplaying.current) return;
    click.preventDefault();
    click.stopPropagation();
    confirmDiscard(() => {
      isReplaying.current = true;
      link.click();
      isReplaying.current = false;
    });
  });

  const onNavigate = useEffectEvent((event: NavigateEvent) => {
    if (!guardsHistory || event.navigationType !== 'traverse' || !event.cancelable || event.info === CONFIRMED) return;
    event.preventDefault();
    const { key } = event.destination;
    confirmDiscard(() => navigation.traverseTo(key, { info: CONFIRMED }));
  });

  useEffect(() => {
    if (!changes.when) return;
    const listening = new AbortController();
    // In the capture phase, before the router's own handler on the link.
    document.addEventListener('click', onClick, { capture: true, signal: listening.signal });
    navigation.addEventListener('navigate', onNavigate, { signal: listening.signal });
    return () => listening.abort();
  }, [changes.when]);

  return discardDialog;
}
