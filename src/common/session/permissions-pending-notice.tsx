/** Says that the menu is still to come, and offers to try again when it takes long. */
import { LoaderCircle } from 'lucide-react';
import { useState } from 'react';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import { Alert } from '../ui/feedback/alert';
import { useAuthStore } from './session';
import { usePermissionsPending } from './use-permissions-pending';

/**
 * Shows nothing while no permissions are pending, a spinner while the wait is still young, and a
 * warning with a retry button once it has expired. The hooks all run before the first return,
 * because React needs the same hooks in the same order at every render.
 */
export function PermissionsPendingNotice() {
  const { pendiente, vencida } = usePermissionsPending();
  const refreshPermissions = useAuthStore((state) => state.refreshPermissions);
  const [isRetrying, setRetrying] = useState(false);
  if (!pendiente) return null;
  if (!vencida)
    return (
      <Alert
        title="Cargando tus permisos…"
        action={<LoaderCircle aria-hidden className="size-4 animate-spin text-accent-tone" />}
      >
        El menú aparecerá en cuanto terminen de sincronizarse.
      </Alert>
    );
  // The outcome of the refresh isn't read here: whether the notice stays is decided by the pending
  // flag at the next render.
  const retry = async () => {
    setRetrying(true);
    await refreshPermissions();
    setRetrying(false);
  };
  return (
    <Alert
      kind="warning"
      title="Tus permisos no han llegado"
      action={<RetryButton isLoading={isRetrying} onClick={retry} />}
    >
      El menú aparecerá en cuanto lleguen. Si tardan, revisa la conexión y vuelve a intentarlo.
    </Alert>
  );
}
