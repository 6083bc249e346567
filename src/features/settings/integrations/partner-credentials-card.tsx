/** The partner applications that may call the integration API for this gym. */
import { Plug, Plus } from 'lucide-react';
import { useGymContext } from '@/common/session/use-gym-context';
import { Button } from '@/common/ui/controls/button';
import { EmptyNotice, FailedNotice } from '@/common/ui/feedback/data-view';
import { SkeletonLines } from '@/common/ui/feedback/skeleton';
import { SettingsCard } from '@/features/settings/layout/public/settings-cards';
import { type CredentialAction, PartnerCredentialRow } from './partner-credential-row';
import type { PartnerCredential } from './partner-credentials-service';
import { usePartnerCredentials } from './use-partner-credentials';

interface PartnerCredentialsCardProps {
  onCreate: () => void;
  /**
   * Handed down unchanged to every row, which calls it with its own credential.
   */
  onAction: (action: CredentialAction, credential: PartnerCredential) => void;
}

/**
 * The title and the description stay in place while the list loads, fails or is empty, because
 * those states are chosen inside the card, by `Credentials`.
 */
export const PartnerCredentialsCard = (props: PartnerCredentialsCardProps) => (
  <SettingsCard
    flush
    title="Partner credentials"
    description={
      <>
        Cada fila representa una aplicación externa autorizada a llamar al API de integración. El{' '}
        <code>client_secret</code> solo se muestra en el momento de crear o rotar.
      </>
    }
  >
    <Credentials {...props} />
  </SettingsCard>
);

/**
 * The order of the checks matters: loading, no gym, no data, empty list, rows. Each one relies on
 * those before it having been ruled out.
 */
function Credentials({ onCreate, onAction }: PartnerCredentialsCardProps) {
  const { gymId, isLoading } = useGymContext();
  // The query is disabled while `gymId` is null or empty, so it can't bring data until the session
  // has a gym.
  const { data: credentials, error, ...read } = usePartnerCredentials(gymId);
  // Covers two waits, first for the gym and then for its list. Checked first so that a gym still
  // being loaded isn't reported as missing.
  if (isLoading || read.isLoading)
    return (
      <div className="px-4 pb-4">
        <p className="pb-2 text-sm text-secondary">Cargando credenciales...</p>
        <SkeletonLines />
      </div>
    );
  // Must come before the check for data: without a gym nothing is requested, and the missing data
  // would be shown as a failed read with a retry that can't help.
  if (!gymId) return <EmptyNotice title="No hay contexto de gimnasio activo." />;
  // Looks at the data, not at `error`: when there is a list as well as an error, the list stays on
  // screen.
  if (!credentials)
    return (
      <FailedNotice
        title="No se pudieron cargar las credenciales"
        message={error?.message || 'Error desconocido'}
        retry={() => void read.refetch()}
        retrying={read.isFetching}
      />
    );
  // An empty array is truthy, so it gets past the check above and is told apart from a failed
  // read.
  if (credentials.length === 0) return <IntegrationsEmptyState onCreate={onCreate} />;
  return (
    <ul>
      {credentials.map((credential) => (
        <PartnerCredentialRow key={credential.id} credential={credential} onAction={onAction} />
      ))}
    </ul>
  );
}

const IntegrationsEmptyState = ({ onCreate }: { onCreate: () => void }) => (
  <EmptyNotice
    icon={<Plug aria-hidden />}
    title="Sin integraciones configuradas"
    description={'Crea una credencial de partner para habilitar el "Invitar a Nubo" en los perfiles de socios.'}
    action={
      <Button variant="neutral" icon={<Plus aria-hidden />} onClick={onCreate}>
        Crear primera credencial
      </Button>
    }
  />
);
