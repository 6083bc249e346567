/** For what is of no use without a terminal that answers. */
import { presenceBadge } from '../status/presence-badges';
import { refreshTerminalStatus, useTerminalStatusStore } from '../status/terminal-status-store';

const terminals = () => Object.values(useTerminalStatusStore.getState().byDeviceId);
const isAnyOnline = () => terminals().some(({ state }) => state === 'ONLINE');

/** Null as soon as one answers; has them probed before it says that none does. */
export async function whyNoTerminalAnswers(): Promise<string | null> {
  if (isAnyOnline()) return null;
  await refreshTerminalStatus();
  if (isAnyOnline()) return null;
  const [first] = terminals();
  if (!first)
    return 'No se detectó ningún terminal de control de acceso activo. Configúralo antes de registrar huellas.';
  const { label, remedy } = presenceBadge(first);
  return `El terminal de acceso no está disponible (${label}). ${remedy}`.trim();
}
