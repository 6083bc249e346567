/** Sends this computer back to its first run, after asking. */
import { useState, type MouseEvent } from 'react';
import { Button } from '@/common/ui/controls/button';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import { useOnboardingStore } from '../onboarding-store';

/**
 * `open` and `onOpenChange` share `isAsking`, so the button, a cancel and the dialog itself all
 * work on the same flag.
 */
export function ResetSetupButton() {
  const [isAsking, setAsking] = useState(false);
  const [isResetting, setResetting] = useState(false);

  // Runs as the dialog's `onConfirm`. While it waits for the store, `isResetting` changes the
  // label and shows the loading state.
  const reset = async (event: MouseEvent) => {
    // The question stays until the program starts anew, or until the user gives up.
    event.preventDefault();
    setResetting(true);
    // A truthy answer reloads the page and leaves `isResetting` on, so the dialog stays busy until
    // the page is gone. A falsy one brings the question back for another try.
    if (await useOnboardingStore.getState().reset()) return location.reload();
    setResetting(false);
  };

  return (
    <>
      <Button variant="danger" text onClick={() => setAsking(true)}>
        Reiniciar configuración inicial
      </Button>
      <ConfirmDialog
        open={isAsking}
        onOpenChange={setAsking}
        title="¿Reiniciar la configuración inicial?"
        description="La aplicación volverá a mostrar el asistente de configuración desde el inicio (login incluido). Tus datos en la nube NO se borran. Úsalo solo si vas a reconfigurar esta computadora desde cero."
        actionLabel={isResetting ? 'Reiniciando…' : 'Sí, reiniciar'}
        variant="danger"
        isLoading={isResetting}
        onConfirm={reset}
      />
    </>
  );
}
