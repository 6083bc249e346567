/** Gives somebody's account a new password, which shows once. */
import { useState } from 'react';
import { isLongEnough } from '@/common/rules/people/password-length';
import { type ServerAction, useServerAction } from '@/common/server/use-server-action';
import { remoteAuthService } from '@/common/session/session';
import { Button } from '@/common/ui/controls/button';
import { CopyButton } from '@/common/ui/controls/copy-button';
import { Alert } from '@/common/ui/feedback/alert';
import { toast } from '@/common/ui/feedback/toast';
import { Field } from '@/common/ui/fields/field';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { GuardedDialog } from '@/common/ui/forms/guarded-dialog';
import { useDialogEdits } from '@/common/ui/forms/user-changes';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import {
  DialogCancel,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@/common/ui/overlays/dialog';
import { UnreadAtFirst } from '@/common/ui/overlays/unread-at-first';
import { NewPasswordInput, TOO_SHORT } from './new-password-input';

interface ResetPasswordDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  userId: string;
  userName: string;
}

/**
 * What the form hands to the request; the account id is added by the dialog, which knows it.
 */
interface NewPassword {
  newPassword: string;
  mustChange: boolean;
}

/**
 * The request lives here and the typed password in the form below. The dialog has to know whether
 * a request is running, while the password should not outlive the content.
 */
export function ResetPasswordDialog({ open, onOpenChange, userId, userName }: ResetPasswordDialogProps) {
  const resetting = useServerAction({
    send: ({ newPassword, mustChange }: NewPassword) =>
      remoteAuthService.resetPassword(userId, newPassword, mustChange),
    failure: 'Error al restablecer la contraseña',
    mayHaveHappened: 'la contraseña sí se haya cambiado',
    // Only announces the result. The switch to the screen with the password happens in the form,
    // after its `mutateAsync` resolves.
    onSuccess: () => toast.success(`Contraseña restablecida para ${userName}`),
    // The form catches the same error and keeps its message in an alert, which remains there until
    // the next attempt or a change of the password.
    onError: ({ message }) => toast.error(message),
  });
  // The dialog must stay while the request runs: closing it would drop the form, and with it the
  // password that is just being set.
  return (
    <GuardedDialog open={open} mustStay={resetting.isPending} onOpenChange={onOpenChange}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Restablecer Contraseña</DialogTitle>
          <DialogDescription>
            Establece una contraseña nueva para <strong className="font-semibold text-main">{userName}</strong>. No
            necesitas conocer la anterior.
          </DialogDescription>
        </DialogHeader>
        {/* Leaves with the dialog, and the password with it. */}
        <NewPasswordForm userName={userName} resetting={resetting} />
      </DialogContent>
    </GuardedDialog>
  );
}

interface NewPasswordFormProps {
  userName: string;
  /**
   * The answer is `unknown` because the form only waits for success or failure and reads nothing
   * from it.
   */
  resetting: ServerAction<NewPassword, unknown>;
}

/**
 * Has two faces: the fields until the reset succeeds, then the password to copy. Submitting opens
 * a question, and only its confirmation calls `reset`.
 */
function NewPasswordForm({ userName, resetting }: NewPasswordFormProps) {
  const [newPassword, setNewPassword] = useState('');
  // Starts ticked, so a password that stays for good has to be chosen on purpose.
  const [mustChange, setMustChange] = useState(true);
  const [isConfirming, setConfirming] = useState(false);
  const [failure, setFailure] = useState<string | null>(null);
  // Never goes back to false. Another reset needs a newly mounted form.
  const [isDone, setDone] = useState(false);
  const isBusy = resetting.isPending;
  // Once done it reports an empty password, the same as at the start, although the state still
  // holds the one on display. The call must stay above the early return below, since hooks have to
  // run on every render.
  useDialogEdits({ newPassword: isDone ? '' : newPassword });

  // Handles its own failure, so the promise doesn't reject and `onConfirm` can drop it with
  // `void`.
  async function reset() {
    setFailure(null);
    try {
      // The fields are disabled while this is pending, so the password shown afterwards is the one
      // that was sent.
      await resetting.mutateAsync({ newPassword, mustChange });
      setDone(true);
    } catch (error) {
      // `setDone` was not reached, so the form stays filled in and can be sent again.
      setFailure((error as Error).message);
    }
  }

  // Replaces the whole form, including the question. The text comes from local state and not from
  // the server's answer, so it is gone once this component unmounts.
  if (isDone)
    return (
      <>
        <UnreadAtFirst />
        <Alert kind="success" title="Contraseña restablecida">
          Comunícala de forma segura. No podrás volver a verla al cerrar esta ventana.
        </Alert>
        <code className="rounded-control border border-line bg-recessed px-3 py-2.5 text-center text-lg whitespace-pre-wrap select-all">
          {newPassword}
        </code>
        <DialogFooter>
          <DialogCancel>Cerrar</DialogCancel>
          <CopyButton autoFocus variant="primary" value={newPassword} success="Contraseña copiada al portapapeles">
            Copiar Contraseña
          </CopyButton>
        </DialogFooter>
      </>
    );

  // `noValidate` leaves the messages to the form. An empty field shows no error, only a disabled
  // button; the complaint about the length starts with the first character.
  return (
    <form
      noValidate
      className="flex flex-col gap-3"
      onSubmit={(event) => {
        // Keeps the browser from submitting the form itself, which would reload the page.
        event.preventDefault();
        // Repeats the conditions of the button, so that a submit by another way, such as the Enter
        // key, can't open the question for a short password or during a request.
        if (isLongEnough(newPassword) && !isBusy && !resetting.blocked) setConfirming(true);
      }}
    >
      <Field label="Contraseña nueva *" error={newPassword !== '' && !isLongEnough(newPassword) && TOO_SHORT}>
        <NewPasswordInput
          value={newPassword}
          disabled={isBusy}
          onChange={(password) => {
            setNewPassword(password);
            // The message was about the earlier password. Changing the checkbox leaves it in
            // place.
            setFailure(null);
          }}
        />
      </Field>
      <LabeledCheckbox
        label="Debe cambiarla al iniciar sesión"
        checked={mustChange}
        disabled={isBusy}
        onCheckedChange={setMustChange}
      />
      <Alert kind="warning">
        {mustChange
          ? 'Se le pedirá una contraseña propia en su próximo inicio de sesión.'
          : 'La contraseña quedará como definitiva: no se le pedirá cambiarla.'}
      </Alert>
      {failure && <Alert kind="danger">{failure}</Alert>}
      <DialogFooter hint={resetting.reason}>
        <DialogCancel disabled={isBusy} />
        <Button type="submit" isLoading={isBusy} disabled={!isLongEnough(newPassword) || resetting.blocked}>
          {isBusy ? 'Restableciendo...' : 'Restablecer Contraseña'}
        </Button>
      </DialogFooter>
      <ConfirmDialog
        open={isConfirming}
        onOpenChange={setConfirming}
        title="Confirmar cambio de contraseña"
        description={
          <>
            La contraseña actual de <strong className="font-semibold text-main">{userName}</strong> será reemplazada de
            inmediato
            {mustChange
              ? ' y deberá elegir una nueva al iniciar sesión.'
              : ', y quedará como su contraseña definitiva.'}
          </>
        }
        actionLabel="Confirmar"
        onConfirm={() => void reset()}
      />
    </form>
  );
}
