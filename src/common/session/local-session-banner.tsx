/** Says that the session was opened without the server. */
import { CloudOff } from 'lucide-react';
import { esTokenDeSesionLocal } from './token-claims';
import { useSessionToken } from './use-session-token';

export function LocalSessionBanner() {
  if (!esTokenDeSesionLocal(useSessionToken())) return null;
  return (
    <p
      role="status"
      className="sticky top-0 z-20 flex shrink-0 items-center justify-center gap-2 border-b border-line bg-bar px-4 py-1.5 text-center text-sm"
    >
      <CloudOff aria-hidden className="size-4 shrink-0 text-warning" />
      Sesión local sin conexión con el servidor: tus cambios se guardan en este equipo y se sincronizarán cuando vuelva
      la conexión e inicies sesión de nuevo.
    </p>
  );
}
