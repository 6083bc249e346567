/** Shows the server's verdict on this version, also before anybody has signed in. */
import { useState } from 'react';
import { isDesktopApp } from '@/common/desktop-app';
import { useSyncStatus } from '@/common/replica/use-sync-status';
import { useAuthStore } from '@/common/session/session';
import { useDeskUpdate } from '../use-desk-update';
import { VersionGateNotice } from '../version-gate-notice';

export function VersionGateBanner() {
  const { versionGate } = useSyncStatus();
  const { estado, instalar, instalando } = useDeskUpdate();
  const [dismissed, setDismissed] = useState<string | null>(null);
  const [fallo, setFallo] = useState<string | null>(null);
  const notice = versionGate?.aviso ?? null;

  const install = async () => {
    setFallo(null);
    // The block hides the way out of a role preview, which would refuse the installation.
    useAuthStore.getState().stopPreview();
    // Behind a block no sale can be finished: the cart is kept and opens again after the update.
    setFallo(await instalar({ ventaEnCurso: false }));
  };

  return (
    <VersionGateNotice
      veredicto={versionGate}
      esWeb={!isDesktopApp()}
      // Another text is another notice.
      cerrado={dismissed !== null && dismissed === notice}
      onCerrar={() => setDismissed(notice)}
      actualizacion={
        estado?.fase === 'lista' && estado.version
          ? { version: estado.version, instalando, instalar: () => void install(), fallo }
          : null
      }
      descargando={estado?.fase === 'descargando' ? (estado.porcentaje ?? 0) : null}
    />
  );
}
