/** Asks before a credential is revoked or one of its secrets replaced, and stays open until that is done. */
import type { ReactNode } from 'react';
import { toast } from '@/common/ui/feedback/toast';
import { ConfirmDialog, type ConfirmDialogProps } from '@/common/ui/overlays/confirm-dialog';
import type {
  CredentialTarget,
  CredentialWithClientSecret,
  CredentialWithWebhookSecret,
  PartnerCredential,
} from './partner-credentials-service';
import {
  tellFailure,
  useRevokePartnerCredential,
  useRotateClientSecret,
  useRotateWebhookSecret,
} from './use-partner-credentials';

export interface CredentialDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /**
   * The row as the list had it. Its id and gym say what is written to, its name is for the texts.
   */
  credential: PartnerCredential;
}

interface ConfirmationProps extends CredentialDialogProps, Pick<ConfirmDialogProps, 'variant'> {
  title: string;
  description: ReactNode;
  actionLabel: string;
  busyLabel: string;
  /**
   * The part of a mutation that the question needs. What the write returns is left out, so
   * revoking and both rotations fit although their results differ.
   */
  write: { isPending: boolean; mutate: (target: CredentialTarget) => void };
}

/**
 * The shared frame of the three questions. It starts the write and shows its progress, while
 * closing after success is left to each caller's `onSuccess`. While the write is pending, requests
 * to close are ignored: a rotated secret is shown just once, so its answer must not arrive at a
 * dialog that is gone.
 */
function Confirmation({ open, onOpenChange, credential, actionLabel, busyLabel, write, ...rest }: ConfirmationProps) {
  const { id, gymId } = credential;
  return (
    <ConfirmDialog
      {...rest}
      open={open}
      onOpenChange={(next) => write.isPending || onOpenChange(next)}
      actionLabel={write.isPending ? busyLabel : actionLabel}
      isLoading={write.isPending}
      onConfirm={(event) => {
        // Keeps the confirming click from closing the dialog by itself. After a failure it is
        // still open and the same button tries again.
        event.preventDefault();
        // A click on a dialog that is already closed but still on screen sends nothing. A second
        // rotation would make the secret just handed out invalid.
        if (open) write.mutate({ id, gymId });
      }}
    />
  );
}

/**
 * `onRotated` is taken out of the props so that the rest can be spread onto `Confirmation` as they
 * are.
 */
export function RotateClientSecretDialog({
  onRotated,
  ...dialog
}: CredentialDialogProps & { onRotated: (credential: CredentialWithClientSecret) => void }) {
  const rotation = useRotateClientSecret({
    // The question closes and the credential goes up to the page, which shows the secret in a
    // dialog of its own.
    onSuccess(rotated) {
      dialog.onOpenChange(false);
      onRotated(rotated);
    },
    // Doesn't close the dialog, so the operator can rotate again, also when it is unclear whether
    // the first attempt got through.
    onError: (error) => tellFailure('No se pudo rotar el client secret', error),
  });
  return (
    <Confirmation
      {...dialog}
      write={rotation}
      variant="warning"
      title="¿Rotar el client secret?"
      description={
        <>
          Se generará un nuevo client secret para <b>{dialog.credential.name}</b> y el anterior dejará de funcionar para
          nuevos tokens. Los tokens ya emitidos siguen vigentes hasta su expiración (15 min). El secreto nuevo se
          mostrará una sola vez.
        </>
      }
      actionLabel="Rotar secret"
      busyLabel="Rotando..."
    />
  );
}

/**
 * Works like the client secret's rotation, but its result carries the webhook signing secret and
 * so needs another dialog to show it.
 */
export function RotateWebhookSecretDialog({
  onRotated,
  ...dialog
}: CredentialDialogProps & { onRotated: (credential: CredentialWithWebhookSecret) => void }) {
  const rotation = useRotateWebhookSecret({
    onSuccess(rotated) {
      dialog.onOpenChange(false);
      onRotated(rotated);
    },
    onError: (error) => tellFailure('No se pudo rotar el webhook signing secret', error),
  });
  return (
    <Confirmation
      {...dialog}
      write={rotation}
      variant="warning"
      title="¿Rotar el webhook signing secret?"
      description={
        <>
          Se generará un nuevo secret de firma para <b>{dialog.credential.name}</b>. Con él se firman los webhooks
          salientes y las consultas a la app del partner (p. ej. estadísticas de entrenadores).{' '}
          <b>El partner debe registrar el valor nuevo de su lado</b> — hasta entonces rechazará nuestras firmas. El
          secreto se mostrará una sola vez.
        </>
      }
      actionLabel="Rotar webhook secret"
      busyLabel="Rotando..."
    />
  );
}

/**
 * There is no secret to hand over afterwards, so a toast is the only confirmation besides the list
 * itself.
 */
export function RevokeCredentialDialog(dialog: CredentialDialogProps) {
  // Read while the question is shown, so the toast names the credential that was asked about.
  const { name } = dialog.credential;
  const revocation = useRevokePartnerCredential({
    onSuccess() {
      dialog.onOpenChange(false);
      toast.success(`Credencial "${name}" revocada`);
    },
    onError: (error) => tellFailure('No se pudo revocar la credencial', error),
  });
  return (
    <Confirmation
      {...dialog}
      write={revocation}
      variant="danger"
      title="¿Revocar credencial?"
      description={
        <>
          La credencial <b>{name}</b> quedará revocada permanentemente. Los tokens del partner serán rechazados desde la
          próxima request — esta acción <b>no se puede deshacer</b>. Para volver a habilitar el partner, deberás crear
          una credencial nueva.
        </>
      }
      actionLabel="Revocar"
      busyLabel="Revocando..."
    />
  );
}
