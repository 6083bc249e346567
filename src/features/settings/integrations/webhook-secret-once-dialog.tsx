/** Hands out a new webhook signing secret. */
import { webhookSecretBundle } from './hand-off-bundles';
import type { CredentialWithWebhookSecret } from './partner-credentials-service';
import { CopyValue, HandedOutValue, SecretOnceDialog } from './secret-once-dialog';

interface WebhookSecretOnceDialogProps {
  credential: CredentialWithWebhookSecret;
  /**
   * `SecretOnceDialog` calls it once the closing has completed, which it allows only after the
   * secret was secured. Drop the credential then, as the secret lives in this prop.
   */
  onClose: () => void;
}

/**
 * Supplies the texts and values, while `SecretOnceDialog` keeps the state: whether the secret is
 * revealed and whether it is secured. Two values are passed for the secret. The field gets
 * `shown(...)`, so a hidden secret of 64 characters appears as 40 bullets; the copy button gets
 * the real one, so copying works without revealing it. Copying the secret calls `secure`, which
 * unlocks closing; copying the Gym ID doesn't, as that leaves the secret unsaved.
 */
export function WebhookSecretOnceDialog({ credential, onClose }: WebhookSecretOnceDialogProps) {
  const { name, gymId, gymName, webhookSigningSecret } = credential;
  return (
    <SecretOnceDialog
      title="Webhook signing secret rotado"
      description={
        <>
          Nuevo secret de firma para <b>{name}</b>
          {gymName && ` (${gymName})`}. Pásalo al partner por canal seguro y coordina su re-registro — hasta entonces
          rechazará las firmas de Nubo Desk con 401.
        </>
      }
      warning={
        <>
          <b>Webhooks y consultas al partner quedan sin autenticar</b> hasta que el partner registre este valor de su
          lado. Cópialo y coordina el handoff ahora.
        </>
      }
      bundle={webhookSecretBundle(credential)}
      bundleCopied={{
        title: 'Bundle del webhook secret copiado',
        description: 'Pégalo en un canal seguro para que el partner lo re-registre (su PUT).',
      }}
      onClose={onClose}
    >
      {({ shown, revealButton, secure }) => (
        <>
          <HandedOutValue label="Gym ID" value={gymId} className="col-span-full">
            <CopyValue value={gymId} what="Gym ID" label="Copiar Gym ID" />
          </HandedOutValue>
          <HandedOutValue
            isSecret
            label="Webhook Signing Secret"
            value={shown(webhookSigningSecret)}
            className="col-span-full"
          >
            {revealButton}
            <CopyValue value={webhookSigningSecret} what="Webhook signing secret" onCopied={secure} />
          </HandedOutValue>
        </>
      )}
    </SecretOnceDialog>
  );
}
