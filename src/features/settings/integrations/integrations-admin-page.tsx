/** Which partner applications may call the gym's API, and the notices that the gym sends through the member app. */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { readApiAddress } from '@/common/rest/api-address';
import { useGymContext } from '@/common/session/use-gym-context';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { AvisosAutomaticosCard } from '@/features/people/notices/public/avisos-automaticos-card';
import { CorreoASociosCard } from '@/features/people/notices/public/correo-a-socios-card';
import { VentanaDeAvisosCard } from '@/features/people/notices/public/ventana-de-avisos-card';
import { SettingsGuard, SettingsPage } from '@/features/settings/layout/public/settings-page';
import { ClientSecretOnceDialog } from './client-secret-once-dialog';
import { CreatePartnerCredentialDialog } from './create-partner-credential-dialog';
import {
  RevokeCredentialDialog,
  RotateClientSecretDialog,
  RotateWebhookSecretDialog,
} from './credential-confirmations';
import { partnerApiRoot } from './hand-off-bundles';
import type { CredentialAction } from './partner-credential-row';
import { PartnerCredentialsCard } from './partner-credentials-card';
import type {
  CredentialWithClientSecret,
  CredentialWithWebhookSecret,
  PartnerCredential,
} from './partner-credentials-service';
import { WebhookSecretOnceDialog } from './webhook-secret-once-dialog';
import { WebhookUrlDialog } from './webhook-url-dialog';

const PARTNER_API_BASE_URL = partnerApiRoot(readApiAddress());

/** The only place where a secret is while the operator passes it on. */
type HandOff =
  | { mode: 'create' | 'rotate'; credential: CredentialWithClientSecret }
  | { mode: 'webhook'; credential: CredentialWithWebhookSecret };

/**
 * The guard is around `Integrations` and not inside it, so the page's state and hooks belong to
 * what the guard encloses.
 */
export const IntegrationsAdminPage = () => (
  <SettingsGuard
    access="settings.integrations"
    refusal="No tienes permisos para administrar integraciones"
    description="Necesitas permisos de administración en el módulo de Configuración para gestionar credenciales de partners."
  >
    <Integrations />
  </SettingsGuard>
);

/**
 * Holds which dialog is open, while the dialogs do the writing. A row's action goes through `show`
 * into `subject`, which picks one of four dialogs. A creation or a rotation then hands its
 * credential up into `handOff`, and that opens the dialog with the secret. The two states are
 * separate, so the question can close while the secret stays on screen.
 */
function Integrations() {
  // Without a gym there is nothing to create a credential for: the creation dialog isn't rendered,
  // and the button at the top gives the reason why it is disabled.
  const { gymId } = useGymContext();
  // Only a flag, as the creation dialog stays mounted while there is a gym. That is how it keeps
  // what was typed from one opening to the next.
  const [isCreating, setIsCreating] = useState(false);
  // `mode` tells which secret the credential carries. "webhook" opens the webhook secret's dialog;
  // "create" and "rotate" share the client secret's, which gets both fields by the spread.
  const [handOff, setHandOff] = useState<HandOff | null>(null);
  // The `key` goes to each of the four dialogs. When it changes, React mounts a new one, so an
  // earlier write's progress or a typed address doesn't carry over to another credential.
  const { subject, key, show, dialog } = useDialogFor<{ action: CredentialAction; credential: PartnerCredential }>();
  // Closing must empty the state and not just hide the dialog, or the secret would stay in memory
  // for as long as the page is open.
  const close = () => setHandOff(null);

  return (
    <SettingsPage
      title="Integraciones"
      subtitle="Credenciales de partners (p. ej. la app Nubo) que consumen el API de Nubo Desk"
      actions={[
        {
          label: 'Nueva credencial',
          icon: <Plus aria-hidden />,
          access: 'settings.integrations',
          disabledReason: !gymId && 'No hay contexto de gimnasio activo.',
          onClick: () => setIsCreating(true),
        },
      ]}
    >
      <div className="grid gap-3 xl:grid-cols-3">
        <VentanaDeAvisosCard />
        <AvisosAutomaticosCard />
        <CorreoASociosCard />
      </div>
      <PartnerCredentialsCard
        onCreate={() => setIsCreating(true)}
        onAction={(action, credential) => show({ action, credential })}
      />

      {gymId && (
        <CreatePartnerCredentialDialog
          open={isCreating}
          onOpenChange={setIsCreating}
          gymId={gymId}
          onCreated={(credential) => setHandOff({ mode: 'create', credential })}
        />
      )}
      {subject?.action === 'rotate-secret' && (
        <RotateClientSecretDialog
          {...dialog}
          key={key}
          credential={subject.credential}
          onRotated={(credential) => setHandOff({ mode: 'rotate', credential })}
        />
      )}
      {subject?.action === 'rotate-webhook-secret' && (
        <RotateWebhookSecretDialog
          {...dialog}
          key={key}
          credential={subject.credential}
          onRotated={(credential) => setHandOff({ mode: 'webhook', credential })}
        />
      )}
      {subject?.action === 'webhook-url' && <WebhookUrlDialog {...dialog} key={key} credential={subject.credential} />}
      {subject?.action === 'revoke' && <RevokeCredentialDialog {...dialog} key={key} credential={subject.credential} />}
      {handOff?.mode === 'webhook' && <WebhookSecretOnceDialog credential={handOff.credential} onClose={close} />}
      {handOff && handOff.mode !== 'webhook' && (
        <ClientSecretOnceDialog {...handOff} baseUrl={PARTNER_API_BASE_URL} onClose={close} />
      )}
    </SettingsPage>
  );
}
