/** Says that the session was opened without the server, and opens the dialog that makes it one of the server's in place. */
import { CloudOff } from 'lucide-react';
import { Button } from '../ui/controls/button';
import { useVolverAEntrar } from './session';
import { esTokenDeSesionLocal } from './token-claims';
import { useSessionToken } from './use-session-token';

export function LocalSessionBanner() {
  const openRelogin = useVolverAEntrar((state) => state.abrir);
  if (!esTokenDeSesionLocal(useSessionToken())) return null;
  return (
    <div className="sticky top-0 z-20 flex shrink-0 items-center justify-center gap-3 border-b border-line bg-bar px-4 py-1.5 text-sm max-lg:pl-16">
      <CloudOff aria-hidden className="size-4 shrink-0 text-warning" />
      <p role="status">
        Sesión local sin conexión con el servidor: tus cambios se guardan en este equipo y se sincronizarán cuando
        vuelva la conexión e inicies sesión de nuevo.
      </p>
      <Button variant="neutral" size="small" onClick={openRelogin}>
        Volver a entrar
      </Button>
    </div>
  );
}
