/** Hands out a new client secret, after a creation or a rotation. */
import { integrationBundle } from './hand-off-bundles';
import type { CredentialWithClientSecret } from './partner-credentials-service';
import { CopyValue, HandedOutValue, SecretOnceDialog } from './secret-once-dialog';

interface ClientSecretOnceDialogProps {
  /**
   * Must carry the plain client secret, which an ordinary row of the list doesn't have. The
   * webhook signing secret may be missing.
   */
  credential: CredentialWithClientSecret;
  /**
   * Chooses the title and the description. The fields, the warning and the bundle are the same for
   * both.
   */
  mode: 'create' | 'rotate';
  /** What the partner puts before its paths. */
  baseUrl: string;
  /**
   * The page drops the credential here, and with it the last reference that it holds to the
   * secret.
   */
  onClose: () => void;
}

/**
 * `SecretOnceDialog` keeps track of what is revealed and calls the child function with what the
 * fields need: `shown` gives the text to display for a secret, masked or plain, and `revealButton`
 * switches between them. `secure` is handed to the client secret's copy button and runs once that
 * copy has worked. The other copy buttons don't get it, so copying the client ID or the webhook
 * secret doesn't count as having put the client secret away.
 */
export function ClientSecretOnceDialog({ credential, mode, baseUrl, onClose }: ClientSecretOnceDialogProps) {
  // A missing gym name shows as "—" without a copy button, and a missing webhook secret leaves out
  // its whole field, just as `integrationBundle` leaves out its key.
  const { name, gymId, gymName, clientId, clientSecret, webhookSigningSecret } = credential;
  // The copy buttons get the secrets themselves and not the result of `shown`, so a copy is right
  // even while the field displays dots.
  return (
    <SecretOnceDialog
      title={mode === 'create' ? 'Credencial creada' : 'Client secret rotado'}
      description={
        mode === 'create' ? (
          <>
            La credencial <b>{name}</b> quedó activa. Guarda el <b>client secret</b> en un lugar seguro — no podrás
            verlo de nuevo.
          </>
        ) : (
          <>
            El client secret de <b>{name}</b> se rotó. El secreto anterior queda invalidado para nuevos token grants.
          </>
        )
      }
      warning={
        <>
          <b>Esta es la única vez que verás este client secret.</b> Nubo Desk solo guarda un hash; si lo pierdes,
          deberás rotarlo de nuevo.
        </>
      }
      bundle={integrationBundle(credential, baseUrl)}
      bundleCopied={{
        title: 'Bundle de integración copiado',
        description: 'Pégalo en un canal seguro (1Password, mail cifrado) para el partner.',
      }}
      onClose={onClose}
    >
      {({ shown, revealButton, secure }) => (
        <>
          <HandedOutValue
            label="Base URL del API"
            value={baseUrl}
            className="col-span-full"
            note={
              <>
                Es la <b>raíz del host</b>, <b>sin</b> <code>/api/v1</code> — los endpoints del partner (
                <code>/integration/v1/…</code>) viven en la raíz. El partner añade él mismo el path; entregar con
                /api/v1 haría 404 el token.
              </>
            }
          >
            <CopyValue value={baseUrl} what="Base URL" label="Copiar Base URL" />
          </HandedOutValue>
          <HandedOutValue label="Gym ID" value={gymId}>
            <CopyValue value={gymId} what="Gym ID" label="Copiar Gym ID" />
          </HandedOutValue>
          <HandedOutValue label="Nombre del gym" value={gymName || '—'} isCode={false}>
            {gymName && <CopyValue value={gymName} what="Nombre del gym" label="Copiar nombre" />}
          </HandedOutValue>
          <HandedOutValue label="Client ID" value={clientId} className="col-span-full">
            <CopyValue value={clientId} what="Client ID" label="Copiar Client ID" />
          </HandedOutValue>
          <HandedOutValue
            isSecret
            label="Client Secret (uso único)"
            value={shown(clientSecret)}
            className="col-span-full"
          >
            {revealButton}
            <CopyValue value={clientSecret} what="Client secret" onCopied={secure} />
          </HandedOutValue>
          {webhookSigningSecret && (
            <HandedOutValue
              isSecret
              label="Webhook Signing Secret"
              value={shown(webhookSigningSecret)}
              className="col-span-full"
              note="Con este valor el partner verifica las firmas de los webhooks de Nubo Desk. Va incluido en el bundle."
            >
              <CopyValue value={webhookSigningSecret} what="Webhook signing secret" />
            </HandedOutValue>
          )}
        </>
      )}
    </SecretOnceDialog>
  );
}
