/** A `Dialog` or `Sheet` in which something is typed: the user isn't let out of it before they agree to lose that. */
import { type ReactNode, useEffectEvent, useLayoutEffect, useMemo, useRef } from 'react';
import { useLatestRef } from '../hooks/use-latest-ref';
import { Dialog } from '../overlays/dialog';
import { useLeavingGuard } from './unsaved-changes-guard';
import { type DialogEdits, DialogEditsContext, useUserChanges } from './user-changes';

interface GuardedDialogProps {
  open: boolean;
  /** Called with false once the user agreed. Whatever else closes the dialog doesn't ask, such as a finished save. */
  onOpenChange: (open: boolean) => void;
  onOpenChangeComplete?: (open: boolean) => void;
  /** Closing never asks, for a dialog that keeps what was typed or is closed as soon as the user likes. */
  closesAtOnce?: boolean;
  /** It can't be closed meanwhile. */
  mustStay?: boolean;
  /** What the user edits in it, for a dialog that holds that itself. */
  edits?: object;
  /** Completes "se pierden …" where nothing is written: "los cambios de la foto". */
  what?: string;
  children: ReactNode;
}

/** Every `Form` inside is guarded by itself. What else is edited comes as `edits`, or from inside by `useDialogEdits`. */
export function GuardedDialog({
  open,
  onOpenChange,
  closesAtOnce,
  mustStay,
  edits,
  what,
  children,
  ...rest
}: GuardedDialogProps) {
  const own = useUserChanges(() => edits ?? {});
  const forms = useRef(new Set([useLatestRef(own)]));
  const { confirmDiscard, discardDialog, dismissQuestion } = useLeavingGuard({
    guardsHistory: true,
    what,
    when: open && !closesAtOnce && (() => [...forms.current].some(({ current }) => current.hasChanges())),
  });

  const end = useEffectEvent(() => {
    dismissQuestion();
    own.forget();
  });
  useLayoutEffect(() => {
    if (!open) end();
  }, [open]);

  const context = useMemo(
    (): DialogEdits => ({
      register(form) {
        forms.current.add(form);
        return () => void forms.current.delete(form);
      },
      noteUse: () => forms.current.forEach(({ current }) => current.noteUse()),
    }),
    [],
  );
  return (
    <DialogEditsContext value={context}>
      <Dialog
        {...rest}
        open={open}
        onOpenChange={(next) => {
          if (next) onOpenChange(true);
          else if (!mustStay) confirmDiscard(() => onOpenChange(false));
        }}
      >
        {children}
        {discardDialog}
      </Dialog>
    </DialogEditsContext>
  );
}
