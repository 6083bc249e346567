/** Offers to install an update that is already here, but never while somebody is being charged. */
import { useState } from 'react';
import { countOf } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { toast } from '@/common/ui/feedback/toast';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import { useVisitCredits } from '@/features/sales/records/public/visit-credits';
import type { EstadoDeActualizacion } from '@main/bridge/types/system.types';
import { InstallSteps } from '../install-steps';
import { useDeskUpdate } from '../use-desk-update';

interface UpdateReadyNoticeProps {
  estado: EstadoDeActualizacion | null;
  ventaEnCurso: boolean;
  pospuesta: boolean;
  onInstalar: () => void;
  onMasTarde: () => void;
}

/**
 * Draws the notice and holds no state: the banner below decides what is postponed and opens the
 * dialog.
 */
function UpdateReadyNotice(props: UpdateReadyNoticeProps) {
  const { estado, ventaEnCurso, pospuesta, onInstalar, onMasTarde } = props;
  // Nothing shows until the download is complete and its version is known, since the title names
  // it.
  if (estado?.fase !== 'lista' || !estado.version || pospuesta) return null;
  return (
    <Alert
      title={`Hay una versión nueva de Nubo Desk (${estado.version}) lista para instalar.`}
      action={
        <>
          <Button size="small" disabled={ventaEnCurso} onClick={onInstalar}>
            Instalar y reiniciar
          </Button>
          <Button variant="neutral" outline size="small" onClick={onMasTarde}>
            Más tarde
          </Button>
        </>
      }
    >
      {ventaEnCurso && 'Cobra o vacía la venta en curso para instalarla.'}
    </Alert>
  );
}

export function UpdateReadyBanner() {
  const { estado, ventaEnCurso, instalar, instalando } = useDeskUpdate();
  // Holds the version, not a yes or no: with "1.0.1" postponed, the arrival of "1.0.2" no longer
  // matches and the notice returns. It lives as long as this component is mounted.
  const [postponed, setPostponed] = useState<string | null>(null);
  // Separate from the notice, so a sale that begins with the dialog already open doesn't close it;
  // `disabledReason` then stops the confirmation.
  const [isAsking, setAsking] = useState(false);
  const unusedEntries = useVisitCredits(({ credits }) => credits);
  const version = estado?.version ?? null;

  // `instalar` gives back the text of a refusal, or nothing. The dialog closes after the answer in
  // both cases, so the user sees the closing state until then and a refusal stays readable in the
  // toast for ten seconds.
  const install = async () => {
    const refusal = await instalar({ ventaEnCurso });
    if (refusal) toast.error(refusal, { duration: 10_000 });
    setAsking(false);
  };

  return (
    <>
      <UpdateReadyNotice
        estado={estado}
        ventaEnCurso={ventaEnCurso}
        pospuesta={postponed !== null && postponed === version}
        onInstalar={() => setAsking(true)}
        onMasTarde={() => setPostponed(version)}
      />
      <ConfirmDialog
        open={isAsking}
        onOpenChange={(isOpen) => instalando || setAsking(isOpen)}
        title={`Instalar Nubo Desk ${version}`}
        description="Nubo Desk se cerrará para instalar la versión nueva."
        actionLabel={instalando ? 'Cerrando Nubo Desk…' : 'Instalar y reiniciar'}
        isLoading={instalando}
        disabledReason={ventaEnCurso && 'Hay una venta en curso.'}
        onConfirm={(event) => {
          // The click itself must not end the dialog: `install` closes it once the answer is
          // there, and meanwhile `onOpenChange` ignores every request because `instalando` is
          // true.
          event.preventDefault();
          void install();
        }}
      >
        <InstallSteps />
        {/* Of what is half filled in, the program keeps nothing. */}
        <p className="font-medium">
          Lo que no hayas guardado se pierde.
          {unusedEntries > 0 && ` También ${countOf(unusedEntries, 'entrada', 'entradas')} de visita sin usar.`}
        </p>
      </ConfirmDialog>
    </>
  );
}
